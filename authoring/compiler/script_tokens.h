// Cuts the source text of a script into words, numbers, texts and signs.

#pragma once

#include <string>
#include <string_view>
#include <vector>

struct ScriptToken {
    enum class Kind { end, word, number, text, sign };

    Kind kind = Kind::end;
    std::string text;
    double number = 0;
    int line = 1;
};

// Throws what script_error makes. The last token is the end.
std::vector<ScriptToken> read_script_tokens(std::string_view source);

[[noreturn]] void script_error(int line, const std::string& message);
