/*
 * Builds a whole SWF movie in memory. A TimelineWriter gathers tags as bytes and counts frames;
 * MovieWriter is a timeline too, and adds character definitions and the file header. Both hand
 * finished bodies to tag, which puts code and length before them. define_sprite records a second
 * timeline and wraps it in one tag. finish joins the header and the gathered tags, and write_file
 * stores such bytes. Tags stand in the order of the calls, so a character is to be defined before
 * it is placed.
 */
#include "authoring/writers/movies/movie_writer.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <numbers>
#include <stdexcept>

#include "authoring/compiler/script_compiler.h"
#include "authoring/writers/movies/shape_writer.h"

namespace {

enum Tag {
    kEnd = 0,
    kShowFrame = 1,
    kDefineShape = 2,
    kPlaceObject = 4,
    kSetBackgroundColor = 9,
    kDoAction = 12,
    kDefineShape2 = 22,
    kPlaceObject2 = 26,
    kRemoveObject2 = 28,
    kDefineShape3 = 32,
    kDefineSprite = 39,
    kFrameLabel = 43,
    kFileAttributes = 69,
    kPlaceObject3 = 70,
    kDefineShape4 = 83,
};

Transform transform_of(const Placement& p) { return {p.x, p.y, p.scale_x, p.scale_y, p.rotation}; }

// Writes the union of all events, then one record for each action, then four zero bytes as the
// end. A key goes in front of the code and counts in its size: a key and 10 bytes of code give 11.
void write_clip_actions(ByteWriter& out, const std::vector<ClipAction>& actions, int swf_version)
{
    uint32_t all_events = 0;
    for (const ClipAction& action : actions) all_events |= action.events;
    out.word(0);
    out.number(all_events, 4);
    for (const ClipAction& action : actions) {
        std::vector<uint8_t> code = compile_script(action.script, swf_version);
        if (action.key) code.insert(code.begin(), uint8_t(action.key));
        out.number(action.events, 4);
        out.number(uint32_t(code.size()), 4);
        out.append(code);
    }
    out.number(0, 4);
}

}  // namespace

Outline rectangle(double x, double y, double width, double height)
{
    return {{x, y}, {x + width, y}, {x + width, y + height}, {x, y + height}};
}

Outline circle(double x, double y, double radius)
{
    constexpr int arcs = 8;
    // The control point of each arc lies where the tangents at its ends meet, halfway in angle and
    // farther out: for radius 100, 100 / cos(22.5°) is about 108.2.
    const double control_radius = radius / std::cos(std::numbers::pi / arcs);
    const auto at = [&](double step, double distance) {
        const double angle = step * 2 * std::numbers::pi / arcs;
        return std::pair(x + std::cos(angle) * distance, y + std::sin(angle) * distance);
    };
    Outline outline = {{x + radius, y}};
    for (int arc = 1; arc <= arcs; ++arc) {
        const auto [end_x, end_y] = at(arc, radius);
        outline.push_back({end_x, end_y, at(arc - 0.5, control_radius)});
    }
    return outline;
}

ShapePart filled(const FillLook& fill, Outline outline)
{
    // Closes the outline, which must have at least one point. The 1 below means the first fill, as
    // styles count from 1.
    outline.push_back(outline.front());
    return {.fills = {fill}, .edges = {{.points = outline, .right = 1}}};
}

void TimelineWriter::tag(int code, const std::vector<uint8_t>& body)
{
    ByteWriter out;
    // The code stands above six bits of length: code 12 with 5 bytes gives 12 << 6 | 5 = 773. A
    // length of 63 says that the real one follows in four bytes, so a body of exactly 63 needs
    // them too.
    out.number(uint32_t(code) << 6 | uint32_t(std::min<size_t>(body.size(), 63)), 2);
    if (body.size() >= 63) out.number(uint32_t(body.size()), 4);
    out.append(body);
    bytes_.insert(bytes_.end(), out.bytes.begin(), out.bytes.end());
}

void TimelineWriter::place(const Placement& p)
{
    enum Flags {
        move = 1,
        character = 2,
        matrix = 4,
        color_transform = 8,
        ratio = 16,
        name = 32,
        clip_depth = 64,
        actions = 128
    };
    if (p.form == 1) {
        ByteWriter out;
        out.number(uint32_t(p.character), 2);
        out.number(uint32_t(p.depth), 2);
        write_matrix(out, transform_of(p));
        tag(kPlaceObject, out.bytes);
        return;
    }

    ByteWriter out;
    // The flags tell a reader which fields follow, in a fixed order, so each condition here has to
    // match the one that writes its field. Without a character the record changes what already
    // stands at the depth. A ratio of 0 is still written, a clip depth of 0 is not.
    out.number(
        uint32_t((p.character ? character : move) | matrix | (p.alpha ? color_transform : 0) |
                 (p.ratio ? ratio : 0) | (p.name.empty() ? 0 : name) |
                 (p.clip_depth ? clip_depth : 0) | (p.actions.empty() ? 0 : actions)),
        1);
    // Filters and a blend mode, and whether it is cached.
    if (p.form == 3) out.number(1 | 2 | (p.is_cached ? 4 : 0), 1);
    out.number(uint32_t(p.depth), 2);
    if (p.character) out.number(uint32_t(p.character), 2);
    write_matrix(out, transform_of(p));
    if (p.alpha) {
        out.bits(0b01, 2);  // multipliers only
        // 256 stands for 1: an alpha of 0.5 gives 128.
        out.signed_fields({256, 256, 256, int(std::lround(*p.alpha * 256))}, 4);
    }
    if (p.ratio) out.number(uint32_t(*p.ratio), 2);
    if (!p.name.empty()) out.text(p.name);
    if (p.clip_depth) out.number(uint32_t(p.clip_depth), 2);
    if (p.form == 3) {
        out.append({1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0});  // one filter: a blur by nothing
        out.number(1, 1);                               // normal blending
        if (p.is_cached) out.number(1, 1);
    }
    if (!p.actions.empty()) write_clip_actions(out, p.actions, swf_version_);
    tag(p.form == 3 ? kPlaceObject3 : kPlaceObject2, out.bytes);
}

void TimelineWriter::replace(int depth, int character)
{
    ByteWriter out;
    out.number(1 | 2, 1);  // moves, and has a character
    out.number(uint32_t(depth), 2);
    out.number(uint32_t(character), 2);
    tag(kPlaceObject2, out.bytes);
}

void TimelineWriter::remove(int depth)
{
    tag(kRemoveObject2, {uint8_t(depth), uint8_t(depth >> 8)});
}

void TimelineWriter::label(std::string_view name)
{
    ByteWriter out;
    out.text(name);
    tag(kFrameLabel, out.bytes);
}

void TimelineWriter::script(std::string_view source)
{
    tag(kDoAction, compile_script(source, swf_version_));
}

void TimelineWriter::show_frame(int times)
{
    for (; times > 0; --times, ++frame_count_) tag(kShowFrame, {});
}

MovieWriter::MovieWriter(const MovieSettings& settings)
    : TimelineWriter(settings.swf_version), settings_(settings)
{
    // From version 8 on this tag has to come first, so it precedes the background.
    if (settings.swf_version > 7) tag(kFileAttributes, {0, 0, 0, 0});
    if (settings.background) {
        ByteWriter out;
        out.rgb(*settings.background);
        tag(kSetBackgroundColor, out.bytes);
    }
}

int MovieWriter::define_shape(const std::vector<ShapeArea>& areas)
{
    ShapePart part;
    for (const ShapeArea& area : areas) {
        if (area.fill) part.fills.push_back({*area.fill, area.fill_alpha});
        if (area.line_width > 0) part.lines.push_back({area.line_width, area.line_color});
        for (const Outline& outline : area.outlines) {
            Edges& edges = part.edges.emplace_back();
            edges.points = outline;
            edges.points.push_back(outline.front());
            // The style just added has the index size(), since styles count from 1; all outlines
            // of an area share it.
            if (area.fill) edges.right = int(part.fills.size());
            if (area.line_width > 0) edges.line = int(part.lines.size());
        }
    }
    return define_shape_parts({part}, 3);
}

int MovieWriter::define_shape_parts(const std::vector<ShapePart>& parts, int form)
{
    constexpr int codes[] = {kDefineShape, kDefineShape2, kDefineShape3, kDefineShape4};
    ByteWriter out;
    const int character = next_character();
    out.number(uint32_t(character), 2);
    write_shape(out, parts, form);
    tag(codes[form - 1], out.bytes);
    return character;
}

int MovieWriter::define_sprite(const std::function<void(TimelineWriter&)>& write_frames)
{
    TimelineWriter frames(swf_version_);
    // Characters that the callback defines in the movie are written at once, so they stand before
    // the sprite's tag and take their numbers before it does.
    write_frames(frames);
    frames.tag(kEnd, {});

    ByteWriter out;
    const int character = next_character();
    out.number(uint32_t(character), 2);
    out.number(uint32_t(frames.frame_count()), 2);
    out.append(frames.bytes());
    tag(kDefineSprite, out.bytes);
    return character;
}

std::vector<uint8_t> MovieWriter::finish() const
{
    ByteWriter body;
    write_rectangle(body, 0, twips(settings_.width), 0, twips(settings_.height));
    // 8.8 fixed point: 12.5 frames a second become 3200.
    body.number(uint32_t(std::lround(settings_.frame_rate * 256)), 2);
    body.number(uint32_t(frame_count()), 2);
    body.append(bytes());
    body.number(kEnd, 2);

    ByteWriter out;
    for (const char letter : settings_.signature) out.number(uint8_t(letter), 1);
    out.number(uint32_t(settings_.swf_version), 1);
    // The length of the whole file before compression; 8 covers the three letters of the
    // signature, the version and this field.
    out.number(uint32_t(body.bytes.size() + 8), 4);
    // Only the body is packed; a reader needs the bytes before it to learn how to go on.
    out.append(settings_.signature.front() == 'C' ? compressed(body.bytes) : body.bytes);
    return out.bytes;
}

void write_file(const std::string& path, const std::vector<uint8_t>& bytes)
{
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
    // A file that could not be opened leaves the stream failed, so this one test catches that as
    // well.
    if (!file) throw std::runtime_error("cannot write " + path);
}
