#include "script/run/code_block.h"

#include <algorithm>

#include "content/upward_calls.h"
#include "script/run/constant_pool.h"

CodeBlock::CodeBlock(std::span<const uint8_t> code) : bytes(code.begin(), code.end()) {}

CodeBlock::~CodeBlock() = default;

Shared<CodeBlock> make_code_block(std::span<const uint8_t> code)
{
    return make_shared_value<CodeBlock>(code);
}

CodeSlice::CodeSlice(Shared<CodeBlock> whole)
    : block(std::move(whole)), end(block ? uint32_t(block->bytes.size()) : 0)
{
}

CodeSlice::CodeSlice(Shared<CodeBlock> of, uint32_t from, uint32_t to)
    : block(std::move(of)), begin(from), end(to)
{
}
