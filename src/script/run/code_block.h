// Byte code of scripts, shared by all who run it or may run it again: timelines, clip actions, and
// the functions defined in it.
//
// A block is a private copy, so nobody has to keep the content that it came from. It also keeps the
// constant pools that were read from it, each under the position of its record.

#pragma once

#include <cstdint>
#include <span>

#include "base/memory.h"

struct ConstantPool;

struct CodeBlock {
    explicit CodeBlock(std::span<const uint8_t> code);
    ~CodeBlock();

    Vector<uint8_t> bytes;
    Map<uint32_t, Shared<ConstantPool>> constant_pools;
};

Shared<CodeBlock> make_code_block(std::span<const uint8_t> code);

// A part of a block: the whole of it, or the body of a function. `begin` and `end` lie within it.
struct CodeSlice {
    CodeSlice() = default;
    CodeSlice(Shared<CodeBlock> whole);
    CodeSlice(Shared<CodeBlock> of, uint32_t from, uint32_t to);

    Shared<CodeBlock> block;
    uint32_t begin = 0;
    uint32_t end = 0;
};
