/*
 * Sorts the edges of a shape by style and joins them into paths. An edge is hung on the latest
 * chain of its unit or begins a new one; chains link edges by index, so the links survive when the
 * vector grows. Once the edges are in, q5_generateVGPaths merges the chains of each unit and adds
 * fill or stroke paths to the SubShape. Merging alters the chains, so a unit must have its edges
 * before that.
 */
#include "content/shapes/edge_chains.h"

#include <algorithm>
#include <cstdlib>
#include <functional>

#include "content/shapes/shape_object.h"

namespace {

struct PointHash {
    size_t operator()(vspoint point) const
    {
        // Going through uint32_t keeps the sign bits of a negative y out of the half that holds x.
        const uint64_t both = uint64_t{uint32_t(point.x)} << 32 | uint32_t(point.y);
        return size_t((both * 0x9E3779B97F4A7C15u) >> 20);
    }
};

// Most edges go on where the one before ended, or lead to where it began. All others begin a chain.
void add_edge(StyleUnit& unit, ShapeEdge edge)
{
    const auto place = uint32_t(unit.edges.size());
    EdgeChain* const chain = unit.chains.empty() ? nullptr : &unit.chains.back();
    edge.next = kNoEdge;
    // Turned edges make a chain grow at its front: A to B and B to C on side fill1 arrive as B to
    // A and C to B, and the second ends where the chain starts.
    if (chain && chain->start == edge.end) {
        edge.next = chain->first;
        chain->first = place;
        chain->start = edge.start;
    } else if (chain && chain->end == edge.start) {
        unit.edges[chain->last].next = place;
        chain->last = place;
        chain->end = edge.end;
    } else {
        unit.chains.push_back({place, place, edge.start, edge.end});
    }
    unit.edges.push_back(edge);
}

// Chains by the point where they start. Each is handed out once.
class ChainsByStart {
public:
    explicit ChainsByStart(const Vector<EdgeChain>& chains) : next_(chains.size(), kNone)
    {
        // Going backwards puts the lowest number at the head of each list. If chains 0 and 2 share
        // a start, first is 0, next_[0] is 2 and next_[2] is kNone.
        for (size_t i = chains.size(); i-- > 0;) {
            uint32_t& first = first_.try_emplace(chains[i].start, kNone).first->second;
            next_[i] = std::exchange(first, uint32_t(i));
        }
    }

    // kNone when no chain but `other_than` is left there.
    uint32_t take(vspoint start, uint32_t other_than)
    {
        const auto found = first_.find(start);
        if (found == first_.end()) return kNone;
        uint32_t* place = &found->second;
        // The asking chain is stepped over but stays listed, so that another chain can still take
        // it.
        if (*place == other_than) place = &next_[*place];
        return *place == kNone ? kNone : std::exchange(*place, next_[*place]);
    }

    static constexpr uint32_t kNone = UINT32_MAX;

private:
    HashMap<vspoint, uint32_t, PointHash> first_;
    Vector<uint32_t> next_;
};

void add_chain(PathBuilder& path, const StyleUnit& unit, const EdgeChain& chain)
{
    path.move_to(chain.start);
    for (uint32_t i = chain.first; i != kNoEdge; i = unit.edges[i].next) {
        const ShapeEdge& edge = unit.edges[i];
        if (edge.is_straight) {
            path.line_to(edge.end);
        } else {
            path.quad_to(edge.control, edge.end);
        }
    }
}

uint32_t q5_getFillPath(SubShape& sub_shape, uint32_t style, StyleUnit& unit)
{
    q5_mergeUnits(unit);
    q5_removeUnusedFillPath(unit);
    PathBuilder path;
    for (const EdgeChain& chain : unit.chains) add_chain(path, unit, chain);
    // Closing comes once, after the last chain, which is the one that may have stayed open.
    path.close();
    return add_fill_path(sub_shape, path.build(), style);
}

// A level or upright line of up to two pixels that no other one continues.
bool is_dot(const StyleUnit& unit, const EdgeChain& chain)
{
    const int64_t width = std::abs(int64_t{chain.end.x} - chain.start.x);
    const int64_t height = std::abs(int64_t{chain.end.y} - chain.start.y);
    return chain.first == chain.last && unit.edges[chain.first].is_straight &&
           (width == 0 || height == 0) && width + height <= 2 * kUnitsPerPixel;
}

uint32_t q5_getStrokePath(SubShape& sub_shape, uint32_t style, StyleUnit& unit)
{
    q5_mergeUnits(unit);
    uint32_t count = 0;
    PathBuilder path;
    for (size_t i = 0; i < unit.chains.size(); ++i) {
        const EdgeChain& chain = unit.chains[i];
        add_chain(path, unit, chain);
        if (chain.is_closed()) path.close();
        // A dot waits in the builder while the next chain is a dot too. Two dots, a long line and
        // another dot thus make three paths.
        const bool shares_path =
            i + 1 < unit.chains.size() && is_dot(unit, chain) && is_dot(unit, unit.chains[i + 1]);
        if (shares_path) continue;
        count += add_stroke_path(sub_shape, path.build(), style);
    }
    return count;
}

}  // namespace

void q5_VGAddLine(StyleUnit& unit, EdgeSide side, vspoint from, vspoint to)
{
    if (side == EdgeSide::fill1) std::swap(from, to);
    add_edge(unit, {.start = from, .control = {}, .end = to});
}

void q5_VGAddCurve(StyleUnit& unit, EdgeSide side, vspoint from, vspoint to, vspoint control)
{
    // The control point serves both directions, so only the ends are exchanged.
    if (side == EdgeSide::fill1) std::swap(from, to);
    add_edge(unit, {.start = from, .control = control, .end = to, .is_straight = false});
}

void add_to_units(std::span<StyleUnit> units, size_t fill_count, const CurveRecord& edge,
                  const StyleRun& run)
{
    const auto add = [&](std::span<StyleUnit> styles, uint16_t style, EdgeSide side) {
        if (style == kNoStyle || style >= styles.size()) return;
        if (edge.is_straight) {
            q5_VGAddLine(styles[style], side, edge.start, edge.end);
        } else {
            q5_VGAddCurve(styles[style], side, edge.start, edge.end, edge.control);
        }
    };
    add(units.first(fill_count), run.fill0, EdgeSide::fill0);
    add(units.first(fill_count), run.fill1, EdgeSide::fill1);
    add(units.subspan(fill_count), run.line, EdgeSide::line);
}

void add_runs_to_units(std::span<StyleUnit> units, size_t fill_count,
                       std::span<const CurveRecord> curves, std::span<const StyleRun> runs)
{
    size_t next = 0;
    for (const StyleRun& run : runs) {
        const size_t end = std::min<size_t>(run.end, curves.size());
        for (; next < end; ++next) add_to_units(units, fill_count, curves[next], run);
    }
}

void q5_mergeUnits(StyleUnit& unit)
{
    if (std::ranges::all_of(unit.chains, &EdgeChain::is_closed)) return;

    // Merging moves the end of a chain but not its start, so this table stays right during the
    // loop.
    ChainsByStart by_start(unit.chains);
    for (uint32_t i = 0; i < unit.chains.size(); ++i) {
        EdgeChain& chain = unit.chains[i];
        while (!chain.is_empty() && !chain.is_closed()) {
            const uint32_t following = by_start.take(chain.end, i);
            if (following == ChainsByStart::kNone) break;
            // A closed chain is an outline of its own and is not joined. take has already unlinked
            // it, so the next round finds another or none.
            if (unit.chains[following].is_closed()) continue;
            // The taken chain is only emptied here, because by_start and the loop rely on the
            // places of the chains; erasing waits until the end.
            const EdgeChain taken = std::exchange(unit.chains[following], {});
            unit.edges[chain.last].next = taken.first;
            chain.last = taken.last;
            chain.end = taken.end;
        }
    }
    std::erase_if(unit.chains, std::mem_fn(&EdgeChain::is_empty));
}

void q5_removeUnusedFillPath(StyleUnit& unit)
{
    if (unit.chains.empty()) return;
    const EdgeChain* const last = &unit.chains.back();
    std::erase_if(unit.chains, [&](const EdgeChain& chain) {
        // A chain from (0, 0) to (0, 64) stays, while one from (0, 0) to (32, 0) goes unless it is
        // the last.
        return &chain != last && chain.start.x != chain.end.x;
    });
}

uint32_t q5_generateVGPaths(SubShape& sub_shape, std::span<StyleUnit> units)
{
    uint32_t count = 0;
    for (uint32_t style = 0; style < units.size(); ++style) {
        // Units and styles share their numbers, so there must not be more units than styles.
        const StyleLook& look = sub_shape.styles[style].look;
        if (units[style].chains.empty() || std::holds_alternative<std::monostate>(look)) continue;
        count += std::holds_alternative<StrokeLook>(look)
                     ? q5_getStrokePath(sub_shape, style, units[style])
                     : q5_getFillPath(sub_shape, style, units[style]);
    }
    return count;
}
