/*
 * Turns script source into a list of tokens in one pass. The reader keeps a view of the text still
 * unread, and every piece leaves it through take, which also counts the line breaks it passes, so
 * line numbers stay right across comments and texts. next skips what separates tokens, then picks
 * the kind by the first byte. A byte that begins no token, or a comment or text without an end,
 * throws with its line.
 */
#include "authoring/compiler/script_tokens.h"

#include <cctype>
#include <cstdlib>
#include <stdexcept>

void script_error(int line, const std::string& message)
{
    throw std::runtime_error("line " + std::to_string(line) + ": " + message);
}

namespace {

// Longer signs come before those that they begin with.
constexpr std::string_view kSigns[] = {
    ">>>=", "===", "!==", ">>>", "<<=", ">>=", "==", "!=", "<=", ">=", "&&", "||",
    "<<",   ">>",  "++",  "--",  "+=",  "-=",  "*=", "/=", "%=", "&=", "|=", "^=",
    "{",    "}",   "(",   ")",   "[",   "]",   ";",  ",",  ".",  "?",  ":",  "=",
    "+",    "-",   "*",   "/",   "%",   "<",   ">",  "!",  "~",  "&",  "|",  "^"};

bool is_word_byte(char byte) { return std::isalnum(uint8_t(byte)) || byte == '_' || byte == '$'; }

class Reader {
public:
    explicit Reader(std::string_view source) : rest_(source) {}

    ScriptToken next()
    {
        skip_spaces_and_comments();
        ScriptToken token;
        token.line = line_;
        if (rest_.empty()) return token;

        // Digits are tested before word bytes, because is_word_byte accepts them too; 7 would
        // otherwise begin a word.
        if (std::isdigit(uint8_t(rest_[0]))) return number(token);
        if (rest_[0] == '"' || rest_[0] == '\'') return text(token);
        if (is_word_byte(rest_[0])) {
            token.kind = ScriptToken::Kind::word;
            size_t size = 1;
            while (size < rest_.size() && is_word_byte(rest_[size])) ++size;
            token.text = take(size);
            return token;
        }
        for (const std::string_view sign : kSigns) {
            if (!rest_.starts_with(sign)) continue;
            token.kind = ScriptToken::Kind::sign;
            token.text = take(sign.size());
            return token;
        }
        script_error(line_, "unknown character " + std::string(1, rest_[0]));
    }

private:
    std::string take(size_t size)
    {
        std::string taken(rest_.substr(0, size));
        for (const char byte : taken) line_ += byte == '\n';
        rest_.remove_prefix(taken.size());
        return taken;
    }

    void skip_spaces_and_comments()
    {
        while (!rest_.empty()) {
            if (std::isspace(uint8_t(rest_[0]))) {
                take(1);
            } else if (rest_.starts_with("//")) {
                // On a last line without a break, find gives npos; take then stops at the end of
                // the source, since it removes only as many bytes as substr returned.
                take(rest_.find('\n'));
            } else if (rest_.starts_with("/*")) {
                const size_t end = rest_.find("*/");
                if (end == std::string_view::npos) script_error(line_, "comment without end");
                take(end + 2);
            } else {
                return;
            }
        }
    }

    ScriptToken number(ScriptToken token)
    {
        // strtod needs a terminated string, which a view does not give, so it reads a copy; 400
        // bytes bound the copying for each number. Where it stops decides the length of the token:
        // 1.5e3+x gives 1500 and leaves +x.
        const std::string digits(rest_.substr(0, 400));
        char* end = nullptr;
        token.kind = ScriptToken::Kind::number;
        token.number = std::strtod(digits.c_str(), &end);
        token.text = take(size_t(end - digits.c_str()));
        return token;
    }

    ScriptToken text(ScriptToken token)
    {
        token.kind = ScriptToken::Kind::text;
        const std::string quote = take(1);
        while (!rest_.starts_with(quote)) {
            if (rest_.empty()) script_error(token.line, "text without end");
            const std::string byte = take(1);
            // A backslash as the last byte makes the second take return nothing; the next turn
            // then finds the source empty and throws.
            token.text += byte == "\\" ? escaped(take(1)) : byte;
        }
        take(1);
        return token;
    }

    static std::string escaped(const std::string& byte)
    {
        if (byte == "n") return "\n";
        if (byte == "t") return "\t";
        if (byte == "r") return "\r";
        return byte;
    }

    std::string_view rest_;
    int line_ = 1;
};

}  // namespace

std::vector<ScriptToken> read_script_tokens(std::string_view source)
{
    Reader reader(source);
    std::vector<ScriptToken> tokens;
    do {
        tokens.push_back(reader.next());
    } while (tokens.back().kind != ScriptToken::Kind::end);
    return tokens;
}
