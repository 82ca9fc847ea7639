// A character is what a definition tag of a movie describes: a shape, a sprite, a font and so on.
//
// Characters live as Shared<Character>: the library of the movie holds one reference, whoever works
// with a character holds another, and the last of them ends the record as what it is.

#pragma once

#include "base/memory.h"
#include "kernel/actor_type.h"

// What every character begins with. A record built on it says with `is_kind` which codes it serves.
// There are no virtual functions: the record stands at the address of its Character.
struct Character {
    ActorTypeCode type = ActorTypeCode::none;
};

template <class Record>
Shared<Record> make_character(ActorTypeCode type)
{
    auto record = make_shared_value<Record>();
    record->type = type;
    return record;
}

// The character as the record that it is; none for another kind of character.
template <class Record>
Shared<Record> character_as(const Shared<Character>& character)
{
    if (!character || !Record::is_kind(character->type)) return {};
    return Shared<Record>::of(static_cast<Record*>(character.get()));
}

template <class Record>
Shared<Character> as_character(const Shared<Record>& record)
{
    return Shared<Character>::of(record.get());
}
