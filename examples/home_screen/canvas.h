// Paints smooth pictures. The edges of shapes are smooth only on some hosts, so all that is round
// on the home screen is a picture.
//
// A form tells how far a point lies outside of it, in pixels; inside, the distance is negative.
// That gives the share of a pixel that it covers, and soft shadows for nothing.

#pragma once

#include <functional>

#include "authoring/writers/movies/picture_writer.h"

struct Point {
    double x = 0, y = 0;
};

using Form = std::function<double(Point)>;

// Angles are degrees, clockwise from straight up.
Point towards(double angle, double distance);

Form everywhere();
Form disc(Point centre, double radius);
Form box(Point centre, double width, double height, double corner_radius);
Form polygon(std::vector<Point> corners, double corner_radius = 0);
Form line(std::vector<Point> points, double width);
Form arc(Point centre, double radius, double from_angle, double to_angle, double width);

Form operator+(Form a, Form b);
Form operator-(Form a, Form b);
Form operator&(Form a, Form b);  // what both cover
Form outline(Form form, double width);
Form moved(Form form, Point by);
Form turned(Form form, double angle);  // about (0, 0)
Form repeated_around(const Form& form, int times);

// From 0 to 1, and premultiplied.
struct Colour {
    double red = 0, green = 0, blue = 0, alpha = 0;
};

Colour rgb(uint32_t colour, double alpha = 1);

struct ColourStop {
    double y = 0;
    Colour colour = {};
};

// One colour, or colours that change from the top to the bottom.
class Paint {
public:
    Paint(Colour colour) : stops_{{0, colour}} {}
    Paint(std::initializer_list<ColourStop> stops) : stops_(stops) {}

    Colour at(double y) const;

private:
    std::vector<ColourStop> stops_;
};

// Transparent at first. The point (0, 0) is its middle.
class Canvas {
public:
    Canvas(int width, int height);

    // The edge fades over `softness` pixels.
    void fill(const Form& form, const Paint& paint, double softness = 1);

    PictureSource picture() const;
    std::vector<uint8_t> png_file() const;

private:
    int width_, height_;
    std::vector<Colour> pixels_;
};
