// The one walk over the records of an outline, as shapes, morph shapes and glyphs store it: edges
// one after the other, and between them moves of the pen and the choice of styles.

#pragma once

#include "content/shapes/curve_record.h"
#include "kernel/streams/content_stream.h"

class ShapeRecords {
public:
    enum class Step {
        edge,
        move,    // of the pen, and nothing else
        styles,  // others are chosen
        end,
        cut,  // the records go on beyond their limit
    };

    // The stream stands at the sizes of the style indexes, which the records follow. They must end
    // at `limit` at the latest.
    ShapeRecords(ContentInputStream& stream, int64_t limit);

    Step next();

    // The last edge that was read.
    const CurveRecord& edge() const { return edge_; }

    // The styles of the edges that follow. The end of the run is not set.
    const StyleRun& styles() const { return styles_; }

    // After a move or a choice of styles: whether new tables of styles follow in the stream.
    bool brings_tables() const;

    // Goes on behind such tables. Of the styles, only those stay that came with them.
    void continue_behind_tables();

private:
    // In twips, so that rounding does not add up.
    struct Pen {
        int32_t x = 0, y = 0;
        vspoint in_units() const;
    };

    void read_index_sizes();
    Step read_style_change();
    void read_straight_edge(uint32_t bits);
    void read_curved_edge(uint32_t bits);
    void move_pen(uint32_t bits);

    ContentInputStream& stream_;
    int64_t limit_;
    uint32_t fill_index_bits_ = 0;
    uint32_t line_index_bits_ = 0;

    uint32_t head_ = 0;  // the first six bits of the last record
    Pen pen_;
    CurveRecord edge_;
    StyleRun styles_;
};
