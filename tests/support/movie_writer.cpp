#include "support/movie_writer.h"

#include <zlib.h>

#include <algorithm>
#include <cmath>
#include <fstream>
#include <numbers>
#include <stdexcept>

#include "support/script_compiler.h"

namespace {

enum Tag {
    kEnd = 0,
    kShowFrame = 1,
    kSetBackgroundColor = 9,
    kDoAction = 12,
    kPlaceObject2 = 26,
    kRemoveObject2 = 28,
    kDefineShape3 = 32,
    kDefineSprite = 39,
    kFrameLabel = 43,
    kFileAttributes = 69,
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

// Writes the edges of shapes; it knows where the last one ended.
class EdgeWriter {
public:
    EdgeWriter(ByteWriter& out, int fill_bits, int line_bits)
        : out_(out), fill_bits_(fill_bits), line_bits_(line_bits)
    {
    }

    void outline(const Outline& outline, int fill, int line)
    {
        start(outline.front(), fill, line);
        for (size_t i = 1; i < outline.size(); ++i) edge(outline[i]);
        edge(outline.front());
    }

private:
    void start(const OutlinePoint& point, int fill, int line)
    {
        x_ = twips(point.x);
        y_ = twips(point.y);
        out_.bits(0b0'01101, 6);  // a change of line style, second fill style and place
        out_.signed_fields({x_, y_}, 5);
        out_.bits(fill, fill_bits_);
        out_.bits(line, line_bits_);
    }

    void edge(const OutlinePoint& point)
    {
        const int x = twips(point.x), y = twips(point.y);
        if (point.control) {
            const int control_x = twips(point.control->first),
                      control_y = twips(point.control->second);
            fields(0b10, {control_x - x_, control_y - y_, x - control_x, y - control_y});
        } else if (x != x_ || y != y_) {
            fields(0b11, {x - x_, y - y_});
        }
        x_ = x;
        y_ = y;
    }

    void fields(int kind, std::initializer_list<int> deltas)
    {
        const int width = std::max(2, ByteWriter::signed_width(deltas));
        out_.bits(kind, 2);
        out_.bits(width - 2, 4);
        if (kind == 0b11) out_.bits(1, 1);  // a line in any direction
        for (const int delta : deltas) out_.bits(delta, width);
    }

    ByteWriter& out_;
    int fill_bits_, line_bits_;
    int x_ = 0, y_ = 0;
};

void write_bounds(ByteWriter& out, const std::vector<ShapeArea>& areas)
{
    double x1 = 1e9, y1 = 1e9, x2 = -1e9, y2 = -1e9;
    const auto include = [&](double x, double y, double margin) {
        x1 = std::min(x1, x - margin);
        y1 = std::min(y1, y - margin);
        x2 = std::max(x2, x + margin);
        y2 = std::max(y2, y + margin);
    };
    for (const ShapeArea& area : areas) {
        for (const Outline& outline : area.outlines) {
            for (const OutlinePoint& point : outline) {
                include(point.x, point.y, area.line_width / 2);
                if (point.control) include(point.control->first, point.control->second, 0);
            }
        }
    }
    write_rectangle(out, twips(x1), twips(x2), twips(y1), twips(y2));
}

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
    enum { move = 1, character = 2, matrix = 4, color_transform = 8, name = 32, clip_depth = 64 };
    ByteWriter out;
    out.number(
        uint32_t((p.character ? character : move) | matrix | (p.alpha ? color_transform : 0) |
                 (p.name.empty() ? 0 : name) | (p.clip_depth ? clip_depth : 0)),
        1);
    out.number(uint32_t(p.depth), 2);
    if (p.character) out.number(uint32_t(p.character), 2);
    write_matrix(out, p);
    if (p.alpha) {
        out.bits(0b01, 2);  // multipliers only
        out.signed_fields({256, 256, 256, int(std::lround(*p.alpha * 256))}, 4);
    }
    if (!p.name.empty()) out.text(p.name);
    if (p.clip_depth) out.number(uint32_t(p.clip_depth), 2);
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
    ByteWriter out;
    const int character = next_character();
    out.number(uint32_t(character), 2);
    write_bounds(out, areas);

    out.number(
        uint32_t(std::ranges::count_if(areas, [](auto& area) { return area.fill.has_value(); })),
        1);
    for (const ShapeArea& area : areas) {
        if (!area.fill) continue;
        out.number(0, 1);  // one colour
        out.rgb(*area.fill);
        out.number(area.fill_alpha, 1);
    }
    out.number(
        uint32_t(std::ranges::count_if(areas, [](auto& area) { return area.line_width > 0; })), 1);
    for (const ShapeArea& area : areas) {
        if (area.line_width <= 0) continue;
        out.number(uint32_t(twips(area.line_width)), 2);
        out.rgb(area.line_color);
        out.number(255, 1);
    }

    constexpr int style_bits = 8;
    out.bits(style_bits, 4);
    out.bits(style_bits, 4);
    EdgeWriter edges(out, style_bits, style_bits);
    int fills = 0, lines = 0;
    for (const ShapeArea& area : areas) {
        const int fill = area.fill ? ++fills : 0;
        const int line = area.line_width > 0 ? ++lines : 0;
        for (const Outline& outline : area.outlines) edges.outline(outline, fill, line);
    }
    out.bits(0, 6);
    tag(kDefineShape3, out.bytes);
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
