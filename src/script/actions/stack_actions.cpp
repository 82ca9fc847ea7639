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

ScriptValue constant(const ScriptRun& run, size_t index)
{
    const Shared<ConstantPool>& pool = run.running->constant_pool;
    if (!pool) return "constant_pool bad!!!";
    return index < pool->strings.size() ? pool->strings[index] : ScriptValue();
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

ScriptValue read_value(ScriptRun& run)
{
    vparser& reader = run.reader;
    switch (vparser_get_byte(reader)) {
        case kText:
            return vparser_get_string_no_malloc(reader);
        case kSingle:
            return double(std::bit_cast<float>(vparser_get_dword(reader)));
        case kNull:
            return nullptr;
        case kRegister:
            return q5_getRegistersValue(run, vparser_get_byte(reader));
        case kBoolean:
            return vparser_get_byte(reader) != 0;
        case kDouble:
            return read_double(reader);
        case kInteger:
            return int32_t(vparser_get_dword(reader));
        case kConstant:
            return constant(run, vparser_get_byte(reader));
        case kFarConstant:
            return constant(run, vparser_get_word(reader));
    }
    return {};
}

void push(ScriptRun& run)
{
    while (bytes_left(run.reader) > 0) run.values.push(read_value(run));
}

// ---- The order of values

void pop(ScriptRun& run) { run.values.pop(); }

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
    if (const ScriptValue* value = run.values.top()) q5_setRegistersValue(run, number, *value);
}

constexpr ActionRow kActions[] = {
    {0x17, pop},           {0x4C, push_duplicate}, {0x4D, stack_swap}, {0x87, store_register},
    {0x88, constant_pool}, {0x96, push},
};

}  // namespace

std::span<const ActionRow> stack_actions() { return kActions; }
