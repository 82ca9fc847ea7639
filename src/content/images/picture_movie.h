// A picture that is loaded like a movie plays as one: its pool has the picture as one character,
// and as another a rectangle that shows it, which the only frame places.

#pragma once

#include <cstdint>

struct ContentInputStream;
struct TagParser;

inline constexpr uint16_t kPictureId = 1;
inline constexpr uint16_t kPictureShapeId = 2;

// Makes what is missing of the two in the parser's pool, from the file that the stream holds. A
// file that cannot be decoded is reported, and the pool stays empty. Lack of memory is thrown.
void q5_parserSetImage(TagParser& parser, ContentInputStream& stream);
