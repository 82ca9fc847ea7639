// Writes small movies for tests and examples.
//
//     MovieWriter movie({.width = 200, .height = 100, .frame_rate = 25});
//     const int red = movie.define_shape({{.fill = 0xFF0000, .outlines = {circle(50, 50, 20)}}});
//     movie.place({.character = red, .depth = 1, .x = 20});
//     movie.script("fscommand2(\"Ready\");");
//     movie.show_frame();
//     const std::vector<uint8_t> file = movie.finish();
//
// Lengths are in pixels, colours are 0xRRGGBB. The other kinds of characters have writers of their
// own beside this one.

#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// A point of an outline. The way to it is a curve when a control point is given.
struct OutlinePoint {
    double x = 0, y = 0;
    std::optional<std::pair<double, double>> control = std::nullopt;
};

// A closed line; the last point is joined to the first one.
using Outline = std::vector<OutlinePoint>;

Outline rectangle(double x, double y, double width, double height);
Outline circle(double x, double y, double radius);

// One colour and one line of a shape. Outlines inside one another are holes.
struct ShapeArea {
    std::optional<uint32_t> fill = std::nullopt;
    uint8_t fill_alpha = 255;
    double line_width = 0;
    uint32_t line_color = 0;
    std::vector<Outline> outlines;
};

struct Transform {
    double x = 0, y = 0;
    double scale_x = 1, scale_y = 1;
    double rotation = 0;  // degrees
};

struct RampStop {
    int ratio = 0;  // 0 to 255
    uint32_t color = 0;
    int alpha = 255;
};

// One colour, or a gradient, or a picture.
struct FillLook {
    uint32_t color = 0;
    int alpha = 255;
    std::vector<RampStop> gradient = {};
    bool is_radial = false;
    int picture = 0;
    bool is_clipped = false;

    // Of a picture its first corner. Of a gradient its middle, and as scales half its size.
    Transform place = {};
};

struct LineLook {
    double width = 1;
    uint32_t color = 0;
};

struct Edges {
    Outline points;           // not closed
    int left = 0, right = 0;  // the fill on either side, seen along the way: its place from 1 on
    int line = 0;             // the same of the line; 0 is none
};

// A shape as its tag stores it: tables of looks, and edges that lie between two areas. The next
// part brings tables of its own.
struct ShapePart {
    std::vector<FillLook> fills = {};
    std::vector<LineLook> lines = {};
    std::vector<Edges> edges = {};
};

// An outline with one fill.
ShapePart filled(const FillLook& fill, Outline outline);

// What a clip does on events, from SWF 6 on.
struct ClipAction {
    uint32_t events = 0;  // bits of ClipEventFlags
    std::string script = {};
    char key = 0;  // of a key press
};

struct Placement {
    int character = 0;  // 0 moves what is at the depth
    int depth = 1;
    double x = 0, y = 0;
    double scale_x = 1, scale_y = 1;
    double rotation = 0;  // degrees
    std::string name = {};
    std::optional<double> alpha = std::nullopt;  // 0 to 1
    int clip_depth = 0;
    std::optional<int> ratio = std::nullopt;
    int form = 2;            // PlaceObject 1 to 3; 1 only places, and 3 also brings a filter
    bool is_cached = false;  // as a bitmap, in form 3
    std::vector<ClipAction> actions = {};
};

// The tags of a timeline, that of the movie or of a sprite.
class TimelineWriter {
public:
    explicit TimelineWriter(int swf_version) : swf_version_(swf_version) {}

    void place(const Placement& placement);
    void replace(int depth, int character);  // by another character in the same place
    void remove(int depth);
    void label(std::string_view name);
    void script(std::string_view source);
    void show_frame(int times = 1);

    // Any tag, for what has no function of its own.
    void tag(int code, const std::vector<uint8_t>& body);

    const std::vector<uint8_t>& bytes() const { return bytes_; }
    int frame_count() const { return frame_count_; }
    int swf_version() const { return swf_version_; }

protected:
    int swf_version_;

private:
    std::vector<uint8_t> bytes_;
    int frame_count_ = 0;
};

struct MovieSettings {
    double width = 240, height = 160;
    double frame_rate = 25;
    int swf_version = 8;
    std::optional<uint32_t> background = 0xFFFFFF;
    std::string signature = "FWS";  // the body is compressed when it begins with C
};

class MovieWriter : public TimelineWriter {
public:
    explicit MovieWriter(const MovieSettings& settings = {});

    // Each definition returns the number of the new character.
    int define_shape(const std::vector<ShapeArea>& areas);
    int define_shape_parts(const std::vector<ShapePart>& parts, int form);  // DefineShape 1 to 4
    int define_sprite(const std::function<void(TimelineWriter&)>& write_frames);
    int next_character() { return ++last_character_; }

    std::vector<uint8_t> finish() const;

private:
    MovieSettings settings_;
    int last_character_ = 0;
};

void write_file(const std::string& path, const std::vector<uint8_t>& bytes);
