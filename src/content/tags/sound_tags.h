// DefineSound, and the records that it shares with the tags that play sounds.

#pragma once

#include "content/characters/sound_payload.h"
#include "content/tags/tag_handlers.h"

// What a format byte tells: all but the number of samples.
SoundFormat sound_format_of(uint8_t format);

// The fields of a SOUNDINFO, whose first byte, the flags, was read.
SoundInfoRecord q5_parserSoundInfo(ContentInputStream& stream, uint8_t flags);
