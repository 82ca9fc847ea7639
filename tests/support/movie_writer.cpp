#include "support/movie_writer.h"

#include <zlib.h>

#include <algorithm>
#include <bit>
#include <cmath>
#include <fstream>
#include <numbers>
#include <stdexcept>

#include "support/script_compiler.h"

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

int twips(double pixels) { return int(std::lround(pixels * 20)); }

// Bytes in little-endian order and bit fields from the highest bit on.
class ByteWriter {
public:
    std::vector<uint8_t> bytes;

    void number(uint32_t value, int size)
    {
        align();
        for (int i = 0; i < size; ++i) bytes.push_back(uint8_t(value >> (8 * i)));
    }
    void text(std::string_view text)
    {
        align();
        bytes.insert(bytes.end(), text.begin(), text.end());
        bytes.push_back(0);
    }
    void append(const std::vector<uint8_t>& other)
    {
        align();
        bytes.insert(bytes.end(), other.begin(), other.end());
    }
    void bits(int64_t value, int count)
    {
        for (int bit = count - 1; bit >= 0; --bit) {
            if (free_bits_ == 0) {
                bytes.push_back(0);
                free_bits_ = 8;
            }
            --free_bits_;
            bytes.back() |= uint8_t((value >> bit & 1) << free_bits_);
        }
    }
    // Several signed fields of one width, which stands before them.
    void signed_fields(std::initializer_list<int> values, int width_of_count)
    {
        const int width = signed_width(values);
        bits(width, width_of_count);
        for (const int value : values) bits(value, width);
    }
    void rgb(uint32_t color)
    {
        for (int shift : {16, 8, 0}) number(color >> shift & 0xFF, 1);
    }
    void align() { free_bits_ = 0; }

    static int signed_width(std::initializer_list<int> values)
    {
        int width = 1;
        for (const int value : values) {
            while (value < -(int64_t{1} << (width - 1)) || value >= int64_t{1} << (width - 1))
                ++width;
        }
        return width;
    }

private:
    int free_bits_ = 0;
};

void write_matrix(ByteWriter& out, const Placement& p)
{
    const double angle = p.rotation * std::numbers::pi / 180;
    const auto fixed = [](double value) { return int(std::lround(value * 65536)); };
    out.align();
    out.bits(1, 1);
    out.signed_fields({fixed(std::cos(angle) * p.scale_x), fixed(std::cos(angle) * p.scale_y)}, 5);
    out.bits(1, 1);
    out.signed_fields({fixed(std::sin(angle) * p.scale_x), fixed(-std::sin(angle) * p.scale_y)}, 5);
    out.signed_fields({twips(p.x), twips(p.y)}, 5);
    out.align();
}

void write_rectangle(ByteWriter& out, int x1, int x2, int y1, int y2)
{
    out.align();
    out.signed_fields({x1, x2, y1, y2}, 5);
    out.align();
}

// Writes a DefineShape tag.
class ShapeWriter {
public:
    ShapeWriter(ByteWriter& out, int form) : out_(out), form_(form) {}

    void write(const std::vector<ShapePart>& parts)
    {
        write_bounds(parts);
        for (size_t i = 0; i < parts.size(); ++i) {
            const bool is_first = i == 0;
            if (!is_first) out_.bits(0b0'10000, 6);  // new styles
            write_styles(parts[i]);
            for (const Edges& edges : parts[i].edges) write_edges(edges);
        }
        out_.bits(0, 6);
    }

private:
    void write_bounds(const std::vector<ShapePart>& parts)
    {
        double x1 = 1e9, y1 = 1e9, x2 = -1e9, y2 = -1e9;
        const auto include = [&](double x, double y, double margin) {
            x1 = std::min(x1, x - margin);
            y1 = std::min(y1, y - margin);
            x2 = std::max(x2, x + margin);
            y2 = std::max(y2, y + margin);
        };
        for (const ShapePart& part : parts) {
            for (const Edges& edges : part.edges) {
                const double margin = edges.line ? part.lines[edges.line - 1].width / 2 : 0;
                for (const OutlinePoint& point : edges.points) {
                    include(point.x, point.y, margin);
                    if (point.control) include(point.control->first, point.control->second, 0);
                }
            }
        }
        write_rectangle(out_, twips(x1), twips(x2), twips(y1), twips(y2));
        if (form_ < 4) return;
        write_rectangle(out_, twips(x1), twips(x2), twips(y1), twips(y2));
        out_.number(0, 1);
    }

    void write_styles(const ShapePart& part)
    {
        write_count(part.fills.size());
        for (const FillLook& fill : part.fills) {
            out_.number(0, 1);  // one colour
            write_color(fill.color, fill.alpha);
        }
        write_count(part.lines.size());
        for (const auto& [width, color] : part.lines) {
            out_.number(uint32_t(twips(width)), 2);
            if (form_ == 4) out_.number(0, 2);  // round ends and joins
            write_color(color, 255);
        }
        fill_bits_ = std::bit_width(part.fills.size());
        line_bits_ = std::bit_width(part.lines.size());
        out_.bits(fill_bits_, 4);
        out_.bits(line_bits_, 4);
    }

    void write_count(size_t count)
    {
        out_.number(uint32_t(std::min<size_t>(count, 255)), 1);
        if (count >= 255) out_.number(uint32_t(count), 2);
    }

    void write_color(uint32_t color, int alpha)
    {
        out_.rgb(color);
        if (form_ >= 3) out_.number(uint32_t(alpha), 1);
    }

    void write_edges(const Edges& edges)
    {
        x_ = twips(edges.points.front().x);
        y_ = twips(edges.points.front().y);
        out_.bits(0b0'01111, 6);  // another line style, both fill styles and place
        out_.signed_fields({x_, y_}, 5);
        out_.bits(edges.left, fill_bits_);
        out_.bits(edges.right, fill_bits_);
        out_.bits(edges.line, line_bits_);
        for (size_t i = 1; i < edges.points.size(); ++i) write_edge(edges.points[i]);
    }

    void write_edge(const OutlinePoint& point)
    {
        const int x = twips(point.x), y = twips(point.y);
        if (point.control) {
            const int control_x = twips(point.control->first),
                      control_y = twips(point.control->second);
            write_deltas(0b10, {control_x - x_, control_y - y_, x - control_x, y - control_y});
        } else if (x != x_ && y != y_) {
            write_deltas(0b11, {x - x_, y - y_});
        } else if (x != x_ || y != y_) {
            write_deltas(0b11, {x == x_ ? y - y_ : x - x_}, x == x_);
        }
        x_ = x;
        y_ = y;
    }

    // Two deltas are a line in any direction, one is a level or an upright line.
    void write_deltas(int kind, std::initializer_list<int> deltas, bool is_upright = false)
    {
        const int width = std::max(2, ByteWriter::signed_width(deltas));
        if (width > 17) throw std::runtime_error("an edge is too long");
        out_.bits(kind, 2);
        out_.bits(width - 2, 4);
        if (kind == 0b11) out_.bits(deltas.size() == 2, 1);
        if (deltas.size() == 1) out_.bits(is_upright, 1);
        for (const int delta : deltas) out_.bits(delta, width);
    }

    ByteWriter& out_;
    int form_;
    int fill_bits_ = 0, line_bits_ = 0;
    int x_ = 0, y_ = 0;
};

std::vector<uint8_t> compressed(const std::vector<uint8_t>& bytes)
{
    uLongf size = compressBound(uLong(bytes.size()));
    std::vector<uint8_t> result(size);
    if (compress(result.data(), &size, bytes.data(), uLong(bytes.size())) != Z_OK) {
        throw std::runtime_error("the movie cannot be compressed");
    }
    result.resize(size);
    return result;
}

}  // namespace

Outline rectangle(double x, double y, double width, double height)
{
    return {{x, y}, {x + width, y}, {x + width, y + height}, {x, y + height}};
}

Outline circle(double x, double y, double radius)
{
    constexpr int arcs = 8;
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

void TimelineWriter::tag(int code, const std::vector<uint8_t>& body)
{
    ByteWriter out;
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
        clip_depth = 64
    };
    if (p.form == 1) {
        ByteWriter out;
        out.number(uint32_t(p.character), 2);
        out.number(uint32_t(p.depth), 2);
        write_matrix(out, p);
        tag(kPlaceObject, out.bytes);
        return;
    }

    ByteWriter out;
    out.number(uint32_t((p.character ? character : move) | matrix |
                        (p.alpha ? color_transform : 0) | (p.ratio ? ratio : 0) |
                        (p.name.empty() ? 0 : name) | (p.clip_depth ? clip_depth : 0)),
               1);
    if (p.form == 3) out.number(1 | 2, 1);  // filters and blend mode
    out.number(uint32_t(p.depth), 2);
    if (p.character) out.number(uint32_t(p.character), 2);
    write_matrix(out, p);
    if (p.alpha) {
        out.bits(0b01, 2);  // multipliers only
        out.signed_fields({256, 256, 256, int(std::lround(*p.alpha * 256))}, 4);
    }
    if (p.ratio) out.number(uint32_t(*p.ratio), 2);
    if (!p.name.empty()) out.text(p.name);
    if (p.clip_depth) out.number(uint32_t(p.clip_depth), 2);
    if (p.form == 3) {
        out.append({1, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0});  // one filter: a blur by nothing
        out.number(1, 1);                               // normal blending
    }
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
    ShapeWriter(out, form).write(parts);
    tag(codes[form - 1], out.bytes);
    return character;
}

int MovieWriter::define_sprite(const std::function<void(TimelineWriter&)>& write_frames)
{
    TimelineWriter frames(swf_version_);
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
    body.number(uint32_t(std::lround(settings_.frame_rate * 256)), 2);
    body.number(uint32_t(frame_count()), 2);
    body.append(bytes());
    body.number(kEnd, 2);

    ByteWriter out;
    for (const char letter : settings_.signature) out.number(uint8_t(letter), 1);
    out.number(uint32_t(settings_.swf_version), 1);
    out.number(uint32_t(body.bytes.size() + 8), 4);
    out.append(settings_.signature.front() == 'C' ? compressed(body.bytes) : body.bytes);
    return out.bytes;
}

void write_file(const std::string& path, const std::vector<uint8_t>& bytes)
{
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char*>(bytes.data()), std::streamsize(bytes.size()));
    if (!file) throw std::runtime_error("cannot write " + path);
}
