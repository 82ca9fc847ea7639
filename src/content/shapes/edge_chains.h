// From edges to outlines.
//
// A movie gives the edges of a shape in any order, each with the fill on either side and a line
// style. Here every style of a table collects its edges, and they are joined, end to start, to the
// outlines of areas and to lines. An area is filled even-odd, so holes need no care.

#pragma once

#include <span>

#include "base/memory.h"
#include "content/shapes/curve_record.h"

struct SubShape;

// Points are in 1/32 pixel.
struct ShapeEdge {
    vspoint start, control, end;
    bool is_straight = true;
    uint32_t next = 0;  // the edge that follows in its chain; kNoEdge for the last
};

inline constexpr uint32_t kNoEdge = UINT32_MAX;

// Edges that follow each other; empty when another chain has taken them.
struct EdgeChain {
    uint32_t first = kNoEdge;
    uint32_t last = kNoEdge;
    vspoint start, end;

    bool is_empty() const { return first == kNoEdge; }
    bool is_closed() const { return start == end; }
};

// The edges of one style.
struct StyleUnit {
    Vector<ShapeEdge> edges;
    Vector<EdgeChain> chains;
};

// Where the style lies, seen along an edge. Edges of the second side are turned round, so that the
// areas of a style lie on the same side of all its edges.
enum class EdgeSide { fill0, fill1, line };

void q5_VGAddLine(StyleUnit& unit, EdgeSide side, vspoint from, vspoint to);
void q5_VGAddCurve(StyleUnit& unit, EdgeSide side, vspoint from, vspoint to, vspoint control);

// Hands an edge to the styles of its run, or each curve to those of the run that it is in. The
// units of the lines follow those of the fills; a style that has no unit gets nothing.
void add_to_units(std::span<StyleUnit> units, size_t fill_count, const CurveRecord& edge,
                  const StyleRun& run);
void add_runs_to_units(std::span<StyleUnit> units, size_t fill_count,
                       std::span<const CurveRecord> curves, std::span<const StyleRun> runs);

// Joins the chains that lead on from each other, until they are closed or nothing leads on.
void q5_mergeUnits(StyleUnit& unit);

// Drops what is no area because it does not close. Only the last chain may stay open, and ends that
// differ in height alone count as closed.
void q5_removeUnusedFillPath(StyleUnit& unit);

// Makes the paths of a table from the edges of its styles: one for each fill, and one for each
// connected piece of a line. Dots that follow each other share one, since the vector library keeps
// the gaps of a dotted line only where it sees its row. The units are of no use afterwards. Returns
// how many paths were made; what the vector library refuses is left out.
uint32_t q5_generateVGPaths(SubShape& sub_shape, std::span<StyleUnit> units);
