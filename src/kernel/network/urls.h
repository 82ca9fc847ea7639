// Addresses of what movies load: their kinds, what they mean beside a movie, and the names of the
// files that downloads go to.
//
// Addresses come from content and have any length. Schemes count in either case; both slashes
// separate.

#pragma once

#include <string_view>

#include "base/memory.h"

bool is_http_url(std::string_view url);  // https too
bool is_file_url(std::string_view url);
bool is_memmovie_url(std::string_view url);

// The path that a file address names; anything else as it is.
String q5_vgFileUrl2FilePath(std::string_view url);

// What `url` means to a movie at `base`. An address with a scheme stays as it is; one that is
// joined to an http base is encoded. `from_root` reads it as if it began with a separator.
String q5_vgConcatUrlString(std::string_view base, std::string_view url, bool from_root = false);

// Escapes what an address may not hold, the per cent sign too.
String q5_vgUrlEncode(std::string_view text);

// The file for the download of an http address. It never lies outside the folder. It is named after
// the address or, where no such file can be made, after a hash of it: "/items" and "/items/5"
// cannot both have their names.
String q5_actorPoolMakeTempFileName(std::string_view folder, std::string_view url);

// Without the blanks and line breaks at both ends.
String q5_stringLRTrim(std::string_view text);
