// The records of shapes, which morph shapes and glyphs have too.

#pragma once

#include "authoring/writers/movies/byte_writer.h"

// From the sizes of the style indexes on.
class EdgeWriter {
public:
    EdgeWriter(ByteWriter& out, size_t fill_count, size_t line_count);

    void write_edges(const Edges& edges);
    void write_end() { out_.bits(0, 6); }

private:
    void write_edge(const OutlinePoint& point);
    void write_deltas(int kind, std::initializer_list<int> deltas, bool is_upright = false);

    ByteWriter& out_;
    int fill_bits_, line_bits_;
    int x_ = 0, y_ = 0;
};

// The rectangle around all edges with their lines.
void write_bounds(ByteWriter& out, const std::vector<ShapePart>& parts);

// The number of styles in a table.
void write_style_count(ByteWriter& out, size_t count);

// The first byte of a fill, and the matrix of a gradient or a picture.
void write_fill_type(ByteWriter& out, const FillLook& fill);
void write_fill_matrix(ByteWriter& out, const FillLook& fill);

// All behind the id of a DefineShape of the form 1 to 4.
void write_shape(ByteWriter& out, const std::vector<ShapePart>& parts, int form);
