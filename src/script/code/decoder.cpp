#include "script/code/decoder.h"

#include <algorithm>
#include <bit>

#include "kernel/log.h"
#include "script/actions/action_table.h"
#include "script/code/byte_code_reader.h"
#include "script/code/opcodes.h"
#include "script/code/run_writer.h"

namespace {

constexpr uint8_t kHasData = 0x80;
constexpr uint32_t kLongestRun = 250;  // actions

struct Decoder {
    CodeBody& body;
    uint32_t position;  // behind the action that is being decoded
    const ConstantPool* pool;
    vparser data = {};  // of that action
    RunWriter writer = {};
    bool is_at_end = false;
};

// ---- Actions that work on the value stack

void on_value_stack(Decoder& decoder)
{
    decoder.writer.flush();
    decoder.writer.write(Op::long_way).data_size = uint32_t(bytes_left(decoder.data));
}

// ---- Jumps

// Lets the runs that are decoded from now on end there.
void end_runs_at(CodeBody& body, uint32_t position)
{
    const auto place = std::ranges::lower_bound(body.run_ends, position);
    if (place == body.run_ends.end() || *place != position) body.run_ends.insert(place, position);
}

// A jump out of the code ends it.
uint32_t position_after(const Decoder& decoder, int32_t offset)
{
    const int64_t target = int64_t{decoder.position} + offset;
    const bool is_inside = target >= decoder.body.begin && target <= decoder.body.end;
    return is_inside ? uint32_t(target) : decoder.body.end;
}

void end_with_jump(Decoder& decoder, uint32_t target)
{
    decoder.writer.flush();
    decoder.writer.write(target < decoder.body.end ? Op::jump : Op::finish).position = target;
    end_runs_at(decoder.body, target);
    decoder.is_at_end = true;
}

void end(Decoder& decoder) { end_with_jump(decoder, decoder.body.end); }

void jump(Decoder& decoder)
{
    end_with_jump(decoder, position_after(decoder, int16_t(vparser_get_word(decoder.data))));
}

// What follows a loop is not decoded along with each of its rounds.
void jump_if(Decoder& decoder)
{
    const uint32_t target = position_after(decoder, int16_t(vparser_get_word(decoder.data)));
    decoder.writer.write_jump_if().position = target;
    end_runs_at(decoder.body, target);
    if (target < decoder.position) end_with_jump(decoder, decoder.position);
}

void return_action(Decoder& decoder)
{
    decoder.writer.write_return();
    decoder.is_at_end = true;
}

// Blocks are looked at between runs.
void change_blocks(Decoder& decoder)
{
    on_value_stack(decoder);
    end_with_jump(decoder, decoder.position);
}

// No run goes from within a block to what follows it.
void open_with(Decoder& decoder)
{
    vparser data = decoder.data;
    end_runs_at(decoder.body, decoder.position + vparser_get_word(data));
    change_blocks(decoder);
}

void open_try(Decoder& decoder)
{
    vparser data = decoder.data;
    vparser_get_byte(data);  // flags
    uint32_t end = decoder.position + vparser_get_word(data);
    for (int block = 0; block < 2; ++block) {  // that of catch, and that of finally
        end += vparser_get_word(data);
        end_runs_at(decoder.body, end);
    }
    change_blocks(decoder);
}

// ---- Constants and registers

void constant_pool(Decoder& decoder)
{
    ConstantPool read;
    CodeBlock& block = *decoder.body.block;
    auto& pools = block.constant_pools;
    const auto record = uint32_t(decoder.data.position - block.bytes.data());
    if (!pools.contains(record)) {
        const uint16_t count = vparser_get_word(decoder.data);
        for (uint16_t i = 0; i < count && bytes_left(decoder.data) > 0; ++i) {
            read.strings.push_back(ScriptName(read_text(block, decoder.data)).string());
        }
    }
    decoder.pool = &pools.try_emplace(record, std::move(read)).first->second;
    decoder.writer.write(Op::use_pool).pool = decoder.pool;
}

ScriptValue pool_constant(const ConstantPool* pool, size_t index)
{
    if (!pool) return "constant_pool bad!!!";
    return index < pool->strings.size() ? pool->strings[index] : ScriptValue();
}

// Short texts are mostly names. As such they need no memory when a variable has that name.
ScriptString text_constant(std::string_view text)
{
    constexpr size_t kLongestName = 32;
    return text.size() > kLongestName ? ScriptString(text) : ScriptName(text).string();
}

enum class PushType : uint8_t {
    text = 0,
    single = 1,
    null = 2,
    register_number = 4,
    boolean = 5,
    double_number = 6,
    integer = 7,
    constant = 8,
    far_constant = 9,
};

ScriptValue read_constant(Decoder& decoder, PushType type)
{
    vparser& data = decoder.data;
    switch (type) {
        case PushType::text:
            return text_constant(read_text(*decoder.body.block, data));
        case PushType::single:
            return double(std::bit_cast<float>(vparser_get_dword(data)));
        case PushType::null:
            return nullptr;
        case PushType::boolean:
            return vparser_get_byte(data) != 0;
        case PushType::double_number:
            return read_double(data);
        case PushType::integer:
            return int32_t(vparser_get_dword(data));
        case PushType::constant:
            return pool_constant(decoder.pool, vparser_get_byte(data));
        case PushType::far_constant:
            return pool_constant(decoder.pool, vparser_get_word(data));
        default:
            return {};
    }
}

void push_register(Decoder& decoder, uint8_t number)
{
    const uint8_t count = decoder.body.register_count;
    if (count == 0) return decoder.writer.push_shared_register(number);
    if (number >= count) return decoder.writer.push_constant({});
    decoder.writer.push_register(number);
}

void push(Decoder& decoder)
{
    while (bytes_left(decoder.data) > 0) {
        const auto type = PushType(vparser_get_byte(decoder.data));
        if (type == PushType::register_number) {
            push_register(decoder, vparser_get_byte(decoder.data));
        } else {
            decoder.writer.push_constant(read_constant(decoder, type));
        }
    }
}

void store_register(Decoder& decoder)
{
    const uint8_t count = decoder.body.register_count;
    if (count == 0 || decoder.writer.pending_count() == 0) return on_value_stack(decoder);
    const uint8_t number = vparser_get_byte(decoder.data);
    if (number < count) decoder.writer.store_register(number);
}

void pop(Decoder& decoder) { decoder.writer.drop(); }
void push_duplicate(Decoder& decoder) { decoder.writer.duplicate(); }
void stack_swap(Decoder& decoder) { decoder.writer.swap(); }

// ---- Functions

// The body follows the record.
CodeBody read_function(Decoder& decoder, bool has_registers)
{
    constexpr uint8_t kUsualRegisterCount = 4;
    vparser& data = decoder.data;
    CodeBody function;
    function.block = decoder.body.block;
    function.name = read_text(*function.block, data);
    function.captures_with_objects = !has_registers;

    const uint16_t parameter_count = vparser_get_word(data);
    if (has_registers) {
        function.register_count = vparser_get_byte(data);
        function.flags = vparser_get_word(data);
    }
    if (function.register_count == 0) function.register_count = kUsualRegisterCount;

    function.wants_only_registers = function.flags & FunctionFlag::suppress_arguments;
    for (uint16_t i = 0; i < parameter_count && bytes_left(data) > 0; ++i) {
        const uint8_t number = has_registers ? vparser_get_byte(data) : 0;
        function.parameters.push_back({read_text(*function.block, data), number});
        if (number == 0 || number >= function.register_count) function.wants_only_registers = false;
    }
    function.begin = decoder.position;
    function.end = position_after(decoder, vparser_get_word(data));
    return function;
}

void define(Decoder& decoder, bool has_registers)
{
    CodeBlock& block = *decoder.body.block;
    const std::pair key(uint32_t(decoder.data.position - block.bytes.data()), decoder.body.end);
    CodeBody& function =
        block.functions.try_emplace(key, read_function(decoder, has_registers)).first->second;
    decoder.position = function.end;

    const bool is_anonymous = function.name == ScriptName();
    decoder.writer.write(Op::define_function, 0, is_anonymous).body = &function;
}

void define_function(Decoder& decoder) { define(decoder, false); }
void define_function_2(Decoder& decoder) { define(decoder, true); }

// ---- Operators

template <Op op, size_t operand_count>
void compute(Decoder& decoder)
{
    decoder.writer.write(op, operand_count, true);
}

// ---- Variables and members

// Makes the pending value the name of the next instruction, if it is a constant text.
bool take_as_name(RunWriter& writer, size_t places_below, bool may_be_path)
{
    const ScriptValue* const text = writer.constant_below(places_below);
    if (!text || !text->is_string()) return false;
    if (!may_be_path && ScriptName(text->string()).has_path_characters()) return false;
    writer.change_constant_below(places_below, Operand::name);
    return true;
}

void get_variable(Decoder& decoder)
{
    const bool is_named = take_as_name(decoder.writer, 0, false);
    decoder.writer.write(is_named ? Op::get_variable : Op::long_way, 1, true);
}

template <Op op>
void store_variable(Decoder& decoder)
{
    decoder.writer.write(take_as_name(decoder.writer, 1, false) ? op : Op::long_way, 2);
}

void get_member(Decoder& decoder)
{
    const bool is_named = take_as_name(decoder.writer, 0, true);
    decoder.writer.write(is_named ? Op::get_member : Op::get_element, 2, true);
}

void set_member(Decoder& decoder)
{
    const bool is_named = take_as_name(decoder.writer, 1, true);
    decoder.writer.write(is_named ? Op::set_member : Op::set_element, 3);
}

// ---- Calls: the arguments, their number, and above it what is called

// The number of operands, if all are pending and few enough; else 0.
size_t take_arguments(RunWriter& writer, size_t above_count)
{
    const ScriptValue* const count = writer.constant_below(above_count);
    if (!count || !count->is_number()) return 0;
    if (count->number() < 0 || count->number() > kMostArguments) return 0;
    const size_t operand_count = size_t(count->number()) + 1 + above_count;
    if (operand_count > writer.pending_count()) return 0;
    writer.change_constant_below(above_count, Operand::argument_count);
    return operand_count;
}

void call_function(Decoder& decoder)
{
    RunWriter& writer = decoder.writer;
    const size_t operand_count = take_arguments(writer, 1);
    if (operand_count == 0) return on_value_stack(decoder);
    const ScriptValue* const name = writer.constant_below(0);
    const bool is_named = name && name->is_string() && !is_built_in_call(name->string()) &&
                          take_as_name(writer, 0, false);
    writer.write(is_named ? Op::call_function : Op::long_way, operand_count, true);
}

void call_method(Decoder& decoder)
{
    RunWriter& writer = decoder.writer;
    const size_t operand_count = take_arguments(writer, 2);
    if (operand_count == 0) return on_value_stack(decoder);
    const ScriptValue* const name = writer.constant_below(0);
    Op op = Op::long_way;
    if (name && name->is_undefined()) {
        writer.change_constant_below(0, Operand::undefined);
        op = Op::call_value;
    } else if (take_as_name(writer, 0, true)) {
        op = Op::call_method;
    }
    writer.write(op, operand_count, true);
}

void new_object(Decoder& decoder)
{
    RunWriter& writer = decoder.writer;
    const size_t operand_count = take_arguments(writer, 1);
    if (operand_count == 0) return on_value_stack(decoder);
    writer.write(take_as_name(writer, 0, false) ? Op::new_object : Op::long_way, operand_count,
                 true);
}

template <size_t above_count>
void with_arguments(Decoder& decoder)
{
    const size_t operand_count = take_arguments(decoder.writer, above_count);
    if (operand_count == 0) return on_value_stack(decoder);
    decoder.writer.write(Op::long_way, operand_count, true);
}

// ---- All actions that do not simply work on the value stack

using Decode = void (*)(Decoder& decoder);

constexpr struct {
    Opcode opcode;
    Decode decode;
} kForms[] = {
    {Opcode::End, end},
    {Opcode::Add, compute<Op::add, 2>},
    {Opcode::Subtract, compute<Op::subtract, 2>},
    {Opcode::Multiply, compute<Op::multiply, 2>},
    {Opcode::Divide, compute<Op::divide, 2>},
    {Opcode::Equals, compute<Op::strictly_equal, 2>},
    {Opcode::Less, compute<Op::less, 2>},
    {Opcode::Not, compute<Op::logical_not, 1>},
    {Opcode::Pop, pop},
    {Opcode::ToInteger, compute<Op::long_way, 1>},
    {Opcode::GetVariable, get_variable},
    {Opcode::SetVariable, store_variable<Op::set_variable>},
    {Opcode::StringAdd, compute<Op::join, 2>},
    {Opcode::Throw, change_blocks},
    {Opcode::DefineLocal, store_variable<Op::define_local>},
    {Opcode::CallFunction, call_function},
    {Opcode::Return, return_action},
    {Opcode::Modulo, compute<Op::modulo, 2>},
    {Opcode::NewObject, new_object},
    {Opcode::InitArray, with_arguments<0>},
    {Opcode::TypeOf, compute<Op::long_way, 1>},
    {Opcode::Add2, compute<Op::add_or_join, 2>},
    {Opcode::Less2, compute<Op::less, 2>},
    {Opcode::Equals2, compute<Op::equal, 2>},
    {Opcode::ToNumber, compute<Op::long_way, 1>},
    {Opcode::ToString, compute<Op::long_way, 1>},
    {Opcode::PushDuplicate, push_duplicate},
    {Opcode::StackSwap, stack_swap},
    {Opcode::GetMember, get_member},
    {Opcode::SetMember, set_member},
    {Opcode::Increment, compute<Op::increment, 1>},
    {Opcode::Decrement, compute<Op::decrement, 1>},
    {Opcode::CallMethod, call_method},
    {Opcode::NewMethod, with_arguments<2>},
    {Opcode::BitAnd, compute<Op::bit_and, 2>},
    {Opcode::BitOr, compute<Op::bit_or, 2>},
    {Opcode::BitXor, compute<Op::bit_xor, 2>},
    {Opcode::BitLShift, compute<Op::shift_left, 2>},
    {Opcode::BitRShift, compute<Op::shift_right, 2>},
    {Opcode::StrictEquals, compute<Op::strictly_equal, 2>},
    {Opcode::Greater, compute<Op::greater, 2>},
    {Opcode::StoreRegister, store_register},
    {Opcode::ConstantPool, constant_pool},
    {Opcode::DefineFunction2, define_function_2},
    {Opcode::Try, open_try},
    {Opcode::With, open_with},
    {Opcode::Push, push},
    {Opcode::Jump, jump},
    {Opcode::DefineFunction, define_function},
    {Opcode::If, jump_if},
};

constexpr auto kDecodeByOpcode = [] {
    std::array<Decode, 256> table;
    table.fill(on_value_stack);
    for (const auto& form : kForms) table[uint8_t(form.opcode)] = form.decode;
    return table;
}();

void decode_action(Decoder& decoder)
{
    CodeBlock& block = *decoder.body.block;
    const uint8_t* const code = block.bytes.data();
    vparser record = {code + decoder.position, code + decoder.body.end};
    const uint8_t opcode = vparser_get_byte(record);
    const uint16_t length = opcode & kHasData ? vparser_get_word(record) : 0;
    const std::span<const uint8_t> data = vparser_get_block(record, length);

    const auto record_end = uint32_t(record.position - code);
    block.decoded_bytes += record_end - decoder.position;
    decoder.position = record_end;
    decoder.data = {data.data(), record.position};
    decoder.writer.begin_action(opcode, record_end);
    kDecodeByOpcode[opcode](decoder);
}

Vector<Instruction> decode_run(CodeBody& body, uint32_t position, const ConstantPool* pool)
{
    Decoder decoder{body, position, pool};
    while (!decoder.is_at_end) {
        const uint32_t actions = decoder.writer.action_count();
        const bool meets_other_run =
            actions > 0 && std::ranges::binary_search(body.run_ends, decoder.position);
        if (decoder.position >= body.end || meets_other_run || actions == kLongestRun) {
            end_with_jump(decoder, decoder.position);
        } else {
            decode_action(decoder);
        }
    }
    Vector<Instruction> run = decoder.writer.finish();
    run.shrink_to_fit();
    return run;
}

// An action is decoded once more for each loop around it.
bool is_decoded_too_often(const CodeBlock& block)
{
    constexpr size_t kMostTimes = 32, kFreeBytes = 1 << 16;
    return block.decoded_bytes > block.bytes.size() * kMostTimes + kFreeBytes;
}

}  // namespace

Instruction* straight_run_at(CodeBody& body, uint32_t position, const ConstantPool* pool)
{
    const std::pair key(position, reinterpret_cast<uintptr_t>(pool));
    if (const auto known = body.runs.find(key); known != body.runs.end()) {
        return known->second.data();
    }
    if (is_decoded_too_often(*body.block)) {
        log_line(LogLevel::debug, kLogTag, "a script jumps to too many places and ends");
        return nullptr;
    }
    return body.runs.emplace(key, decode_run(body, position, pool)).first->second.data();
}
