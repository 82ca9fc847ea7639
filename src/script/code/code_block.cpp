#include "script/code/code_block.h"

#include "base/utf8.h"
#include "content/upward_calls.h"

CodeBlock::CodeBlock(std::span<const uint8_t> code, bool has_utf8)
    : bytes(code.begin(), code.end()), has_utf8(has_utf8)
{
    whole.block = this;
    whole.end = uint32_t(bytes.size());
}

Shared<CodeBlock> make_code_block(std::span<const uint8_t> code, bool has_utf8)
{
    return make_shared_value<CodeBlock>(code, has_utf8);
}

String read_text(const CodeBlock& block, vparser& reader)
{
    const std::string_view bytes = vparser_get_string_no_malloc(reader);
    return block.has_utf8 ? text_of_utf8(bytes) : String(bytes);
}
