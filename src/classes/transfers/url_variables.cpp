#include "classes/transfers/url_variables.h"

#include <algorithm>

#include "script/values/text_encoding.h"

String write_url_variables(std::span<const UrlVariable> variables)
{
    String text;
    for (const UrlVariable& variable : variables) {
        if (variable.name == "contentType" || variable.name == "__proto__") continue;
        if (!text.empty()) text += '&';
        text += variable.name;
        text += '=';
        text += variable.value;
    }
    std::ranges::replace(text, ' ', '+');
    return text;
}

Vector<UrlVariable> read_url_variables(std::string_view text)
{
    Vector<UrlVariable> variables;
    while (!text.empty()) {
        const std::string_view piece = text.substr(0, text.find('&'));
        text.remove_prefix(std::min(piece.size() + 1, text.size()));
        if (piece.empty()) continue;

        const std::string_view name = piece.substr(0, piece.find('='));
        const std::string_view value = piece.substr(std::min(name.size() + 1, piece.size()));
        variables.push_back({String(name), unescape_text(value)});
    }
    return variables;
}
