// A home that loads one or two small widgets, and what they all print.

#pragma once

#include <string>

struct TwoWidgets {
    const char* behaviour;
    std::string outer;   // its functions `first` and `second` run one after the other
    std::string widget;  // a.swf
    std::string prints;
    std::string other_widget = {};  // b.swf
    std::string classes = {};       // of both widgets
    std::string outer_classes = {};
    std::string later_classes = {};  // that `outer` brings in its second frame
    int outer_version = 8;
    // A class that both widgets bring under its name, as compilers do, and `outer` in its second
    // frame.
    std::string package = {};
};

// For `outer`. Of the two widgets b.swf is the first to play, and defines their classes.
inline const std::string kLoadWidget = "createEmptyMovieClip('place', 1).loadMovie('a.swf');";
inline const std::string kLoadBoth = R"(
    createEmptyMovieClip('a', 1).loadMovie('a.swf');
    createEmptyMovieClip('b', 2).loadMovie('b.swf');)";

// The widget is closed, and then it, or the other one, takes the place.
inline const std::string kClosePlace = kLoadWidget + "function first() { place.unloadMovie(); } ";
inline const std::string kOpenAnew =
    kClosePlace + "function second() { place.loadMovie('a.swf'); }";
inline const std::string kOpenNext =
    kClosePlace + "function second() { place.loadMovie('b.swf'); }";

// A class as compilers write it: whoever comes first defines it.
std::string once(const std::string& name, const std::string& definition);

// At the end a key goes down, the screen is touched, and 400 ms pass.
void expect_prints(const TwoWidgets& home);
