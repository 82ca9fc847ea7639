// Compiles the part of ActionScript 2 that tests and examples use to the actions of a movie, so
// that a test shows the script it runs as source text.
//
// All statements but `switch` and those for classes, all operators but `void`, function and object
// and array literals, and the global functions that have actions of their own, such as trace,
// fscommand2, gotoAndPlay and getProperty. There are no types. Semicolons may be left out. A block
// can use the functions that it declares from its beginning on. From version 7 on functions keep
// `this`, their parameters and variables in registers, as compilers of the time do. Only what a
// function inside them names stays a variable.

#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

// The actions with their closing end action: what a DoAction tag holds. Throws std::runtime_error
// with the line of a mistake, or when a part is too long for its code.
std::vector<uint8_t> compile_script(std::string_view source, int swf_version);
