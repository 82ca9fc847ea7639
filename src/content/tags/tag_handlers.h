// The handlers behind the tag reader's table, and what they share.
//
// A handler finds the stream behind the record header. It may stop anywhere up to the end of the
// tag; the reader moves on from there. Positions and lengths come from content, so whatever is read
// by length is measured against bytes_left first.

#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <optional>
#include <span>

#include "content/characters/character.h"
#include "content/library/pool_lists.h"
#include "content/tags/tag_parser.h"

struct Tag {
    uint16_t code = 0;
    int64_t position = 0;  // of the record header
    int64_t end = 0;       // never behind the end of the stream
};

using TagHandler = int32_t (*)(TagParser&, ContentInputStream&, const Tag&);

struct TagRow {
    uint16_t code;
    TagHandler handle;
};

// Handlers by the code of their tag.
class TagTable {
public:
    constexpr explicit TagTable(std::span<const TagRow> rows)
    {
        for (const TagRow& row : rows) handlers_[row.code] = row.handle;
    }

    TagHandler find(uint16_t code) const { return code < kCodes ? handlers_[code] : nullptr; }

private:
    static constexpr size_t kCodes = 85;  // SWF 8 ends with DefineMorphShape2
    std::array<TagHandler, kCodes> handlers_ = {};
};

// Reads a record header. The end of the stream reads as the End tag.
Tag read_tag_header(ContentInputStream& stream);

// Passes over what is left of a tag and reads the next record header.
Tag read_next_header(ContentInputStream& stream, const Tag& tag);

// How much of the tag is still to be read; below 0 when too much was.
inline int64_t bytes_left(const ContentInputStream& stream, const Tag& tag)
{
    return tag.end - q5a_cisGetCurPos(stream);
}

// The rest of the tag.
Vector<uint8_t> read_rest(ContentInputStream& stream, const Tag& tag);

// The next bytes of a tag, to look at: where they stand in a movie in memory, else a copy. A size
// below 0 gives none.
class TagBytes {
public:
    TagBytes(ContentInputStream& stream, int64_t size);
    TagBytes(const TagBytes&) = delete;
    TagBytes& operator=(const TagBytes&) = delete;

    std::span<const uint8_t> span() const { return bytes_; }

private:
    Vector<uint8_t> copy_;
    std::span<const uint8_t> bytes_;
};

// ---- What definitions share

// The main timeline in which the definition stands; that of another movie during an import.
Shared<SpritePayload> movie_being_read(const TagParser& parser);

// The id of a character that can be imported, which then has another one here.
uint16_t read_character_id(const TagParser& parser, ContentInputStream& stream);

// Decides what becomes of a definition. True when nothing is to be read: the character is there
// already, or it is enough to know where it stands.
bool q5_parserResource(TagParser& parser, const Tag& tag, uint16_t id, ActorTypeCode type);

// Enters a character that is complete; kMalformedData when it was read from beyond its tag, else
// kSuccess.
int32_t enter_definition(TagParser& parser, const ContentInputStream& stream, const Tag& tag,
                         uint16_t id, Shared<Character> character);

// A count, and as many ids with their names; none when the tag ends before them.
std::optional<Vector<AssetEntry>> q5_parserReadAssets(ContentInputStream& stream, const Tag& tag);

// ---- Definitions

int32_t q5_parserResShape(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResShape2(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResShape3(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResV8ExtShape(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResShapeMorph(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResV8ExtMorphShape(TagParser& parser, ContentInputStream& stream, const Tag& tag);

int32_t q5_parserJpegTable(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResBits(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResJpeg2(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResJpeg3(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResLossless(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResLossless2(TagParser& parser, ContentInputStream& stream, const Tag& tag);

int32_t q5_parserResButton(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResButton2(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResButtonCxform(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResButtonSound(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResSound(TagParser& parser, ContentInputStream& stream, const Tag& tag);

int32_t q5_parserResFont(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResFont2(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResFont3(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResFontInfo(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResText(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResText2(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResEditText(TagParser& parser, ContentInputStream& stream, const Tag& tag);

int32_t q5_parserResMovieClip(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserResVideoStream(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserExportAssets(TagParser& parser, ContentInputStream& stream, const Tag& tag);
int32_t q5_parserImportAssets(TagParser& parser, ContentInputStream& stream, const Tag& tag);
