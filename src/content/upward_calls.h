// What the library and the tag reader call of the layers above them.

#pragma once

#include <cstdint>
#include <span>

#include "base/memory.h"
#include "content/tags/tag_handlers.h"

struct ActorPool;
struct CodeBlock;
struct ImportRecord;

// ---- display/

// The handler of a tag that acts on a running timeline; null for all others.
TagHandler find_timeline_handler(uint16_t code);

// Marks the characters that are on the stage as in use.
void mark_shown_characters(ActorPool& pool);

// Lets go of the pictures of texts and cached clips that nobody sees, and that were not drawn since
// the last call.
void release_unseen_pictures(ActorPool& pool);

// ---- script/code

// Byte code for the script engine, which copies it.
Shared<CodeBlock> make_code_block(std::span<const uint8_t> code, bool has_utf8);

// ---- classes/transfers

// Fetches the movie that an import names, and hands it to q5_LoadImportAssetsEnd, at once or later.
void q5_vgImportAssetTargetLoad(ActorPool& pool, ImportRecord record);
