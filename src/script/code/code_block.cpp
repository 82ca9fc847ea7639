#include "script/code/code_block.h"

#include "content/upward_calls.h"

CodeBlock::CodeBlock(std::span<const uint8_t> code) : bytes(code.begin(), code.end())
{
    whole.block = this;
    whole.end = uint32_t(bytes.size());
}

Shared<CodeBlock> make_code_block(std::span<const uint8_t> code)
{
    return make_shared_value<CodeBlock>(code);
}
