// Actions that move values: constants, registers, and the order on the stack.

#include <bit>

#include "script/actions/action_table.h"
#include "script/run/call_frame.h"
#include "script/run/constant_pool.h"
#include "script/run/script_run.h"

namespace {

// ---- Constant pools

Shared<ConstantPool> read_constant_pool(vparser& reader)
{
    auto pool = make_shared_value<ConstantPool>();
    const uint16_t count = vparser_get_word(reader);
    for (uint16_t i = 0; i < count && bytes_left(reader) > 0; ++i) {
        pool->strings.push_back(ScriptName(vparser_get_string_no_malloc(reader)).string());
    }
    return pool;
}

// A pool is read when its record first runs, and kept with the code.
void constant_pool(ScriptRun& run)
{
    CodeBlock& code = *run.running->code.block;
    Shared<ConstantPool>& pool = code.constant_pools[run.running->position];
    if (!pool) pool = read_constant_pool(run.reader);
    run.running->constant_pool = pool;
}

void push_constant(ScriptRun& run, size_t index)
{
    const Shared<ConstantPool>& pool = run.running->constant_pool;
    if (!pool) return run.values.push("constant_pool bad!!!");
    if (index >= pool->strings.size()) return run.values.push({});
    run.values.push(pool->strings[index]);
}

// ---- Push

enum PushType : uint8_t {
    kText = 0,
    kSingle = 1,
    kNull = 2,
    kRegister = 4,
    kBoolean = 5,
    kDouble = 6,
    kInteger = 7,
    kConstant = 8,
    kFarConstant = 9
};

// Short texts are mostly names. As such they need no memory when a variable has that name.
//
// Not inlined, because it needs more registers than all other kinds of values together.
[[gnu::noinline]] vparser push_text(ScriptRun& run, vparser reader)
{
    constexpr size_t kLongestName = 32;
    const std::string_view text = vparser_get_string_no_malloc(reader);
    run.values.push(text.size() > kLongestName ? ScriptString(text) : ScriptName(text).string());
    return reader;
}

void push(ScriptRun& run)
{
    vparser reader = run.reader;
    while (bytes_left(reader) > 0) {
        const uint8_t type = vparser_get_byte(reader);
        switch (type) {
            case kText:
                reader = push_text(run, reader);
                break;
            case kSingle:
                run.values.push(double(std::bit_cast<float>(vparser_get_dword(reader))));
                break;
            case kNull:
                run.values.push(nullptr);
                break;
            case kRegister:
                run.values.push(q5_getRegistersValue(run, vparser_get_byte(reader)));
                break;
            case kBoolean:
                run.values.push(vparser_get_byte(reader) != 0);
                break;
            case kDouble:
                run.values.push(read_double(reader));
                break;
            case kInteger:
                run.values.push(int32_t(vparser_get_dword(reader)));
                break;
            case kConstant:
            case kFarConstant:
                push_constant(
                    run, type == kConstant ? vparser_get_byte(reader) : vparser_get_word(reader));
                break;
            default:
                run.values.push({});
        }
    }
}

// ---- The order of values

void pop(ScriptRun& run)
{
    if (run.values.available() > 0) run.values.drop();
}

void push_duplicate(ScriptRun& run)
{
    ScriptValue value = run.values.pop();
    run.values.push(value);
    run.values.push(std::move(value));
}

void stack_swap(ScriptRun& run)
{
    ScriptValue upper = run.values.pop();
    ScriptValue lower = run.values.pop();
    run.values.push(std::move(upper));
    run.values.push(std::move(lower));
}

void store_register(ScriptRun& run)
{
    const uint8_t number = vparser_get_byte(run.reader);
    if (run.values.available() > 0) q5_setRegistersValue(run, number, run.values.top());
}

constexpr ActionRow kActions[] = {
    {0x17, pop},           {0x4C, push_duplicate}, {0x4D, stack_swap}, {0x87, store_register},
    {0x88, constant_pool}, {0x96, push},
};

}  // namespace

std::span<const ActionRow> stack_actions() { return kActions; }
