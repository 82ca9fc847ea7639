#include "kernel/network/urls.h"

#include <algorithm>

#include "base/byte_strings.h"
#include "base/utf8.h"
#include "kernel/streams/file_stream.h"

namespace {

constexpr std::string_view kSeparators = "/\\";
constexpr std::string_view kHttp = "http://", kHttps = "https://", kFile = "file://";
constexpr size_t kNone = std::string_view::npos;
constexpr char kDigits[] = "0123456789abcdef";

bool is_letter(char byte) { return folded(byte) >= 'a' && folded(byte) <= 'z'; }

bool begins_with_separator(std::string_view url) { return url.find_first_of(kSeparators) == 0; }

// The first character stays, whatever it is.
std::string_view without_trailing_blanks(std::string_view url)
{
    while (url.size() > 1 && url.back() == ' ') url.remove_suffix(1);
    return url;
}

// Up to the last separator; empty without one.
std::string_view folder_of(std::string_view path)
{
    return path.substr(0, path.find_last_of(kSeparators) + 1);
}

String joined_to_http_base(std::string_view base, std::string_view url, bool from_root)
{
    const size_t host = begins_loosely(base, kHttps) ? kHttps.size() : kHttp.size();
    const size_t path = base.find_first_of(kSeparators, host);
    const bool has_separator = begins_with_separator(url);
    if (path != kNone && !from_root && !has_separator) return String(folder_of(base)).append(url);
    return String(base.substr(0, path)).append(has_separator ? "" : "/").append(url);
}

bool is_safe_in_url(char byte)
{
    constexpr std::string_view marks = "@;/?:&=+$,#!.~_-'()";
    return is_letter(byte) || (byte >= '0' && byte <= '9') || marks.find(byte) != kNone;
}

void append_escape(String& target, char byte)
{
    target += {'%', kDigits[uint8_t(byte) >> 4], kDigits[byte & 15]};
}

// The host gets the name in UTF-16. What is no proper UTF-8 would come back as other bytes, and the
// file would lie where nobody looks for it.
String with_stray_bytes_escaped(std::string_view name)
{
    String escaped;
    while (!name.empty()) {
        std::string_view rest = name;
        const auto character = take_utf8(rest);
        if (character && (*character < 0xD800 || *character > 0xDFFF)) {
            escaped += name.substr(0, name.size() - rest.size());
            name = rest;
        } else {
            append_escape(escaped, name[0]);
            name.remove_prefix(1);
        }
    }
    return escaped;
}

// Of a path that begins with a separator.
String without_dot_components(std::string_view path)
{
    String kept;
    while (!path.empty()) {
        const std::string_view step = path.substr(0, path.find_first_of(kSeparators, 1));
        if (step.substr(1) != "." && step.substr(1) != "..") kept += step;
        path.remove_prefix(step.size());
    }
    return kept.empty() ? "/" : kept;
}

// The system is asked: it knows what is too long, and where a file or a folder is in the way.
bool can_be_stored(const String& path)
{
    constexpr size_t longest_path = 4095;
    if (path.size() > longest_path) return false;
    if (get_file_size(path) >= 0) return true;
    return q5a_fioOpen(path, FileMode::write) && q5a_fioDelete(path);
}

// FNV-1a, in hexadecimal digits: files of earlier starts have to be found again.
String short_name_of(std::string_view url)
{
    uint64_t hash = 0xCBF29CE484222325;
    for (const char byte : url) hash = (hash ^ uint8_t(byte)) * 0x100000001B3;
    String name;
    for (int shift = 60; shift >= 0; shift -= 4) name += kDigits[(hash >> shift) & 15];
    return name;
}

}  // namespace

bool is_http_url(std::string_view url)
{
    return begins_loosely(url, kHttp) || begins_loosely(url, kHttps);
}
bool is_file_url(std::string_view url) { return begins_loosely(url, kFile); }
bool is_memmovie_url(std::string_view url) { return begins_loosely(url, "memmovie://"); }

String q5_vgFileUrl2FilePath(std::string_view url)
{
    if (!is_file_url(url)) return String(url);
    String path(url.substr(kFile.size()));
    const bool has_slash_before_drive = path.size() > 2 && path[0] == '/' && is_letter(path[1]) &&
                                        (path[2] == ':' || path[2] == '|');
    if (has_slash_before_drive) path.erase(0, 1);
    if (path.size() > 1 && path[1] == '|') path[1] = ':';
    return path;
}

String q5_vgConcatUrlString(std::string_view base, std::string_view url, bool from_root)
{
    url = without_trailing_blanks(up_to_nul(url));
    if (is_http_url(url) || is_file_url(url) || is_memmovie_url(url)) return String(url);
    if (is_http_url(base)) return q5_vgUrlEncode(joined_to_http_base(base, url, from_root));
    if (begins_with_separator(url)) return String(url);
    return String(from_root ? "/" : folder_of(base)).append(url);
}

String q5_vgUrlEncode(std::string_view text)
{
    String encoded;
    for (const char byte : text) {
        if (is_safe_in_url(byte)) {
            encoded += byte;
        } else {
            append_escape(encoded, byte);
        }
    }
    return encoded;
}

// The host is looked for behind the shorter scheme. So it is empty for https, and the real one
// begins the path.
String q5_actorPoolMakeTempFileName(std::string_view folder, std::string_view url)
{
    const std::string_view rest = url.substr(std::min(kHttp.size(), url.size()));
    const std::string_view host = rest.substr(0, rest.find_first_of(":/"));
    const size_t path = rest.find('/');
    const String name = String("/").append(host).append(path == kNone ? "/" : rest.substr(path));
    const String file =
        String(folder).append(without_dot_components(with_stray_bytes_escaped(name)));
    return can_be_stored(file) ? file : String(folder).append("/").append(short_name_of(url));
}

String q5_stringLRTrim(std::string_view text)
{
    constexpr std::string_view blanks = " \r\n";
    const size_t first = text.find_first_not_of(blanks);
    if (first == kNone) return {};
    return String(text.substr(first, text.find_last_not_of(blanks) + 1 - first));
}
