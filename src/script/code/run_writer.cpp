#include "script/code/run_writer.h"

#include <algorithm>
#include <bit>
#include <utility>

namespace {

bool is_comparison(Op op) { return op >= Op::less && op <= Op::strictly_equal; }

}  // namespace

void RunWriter::begin_action(uint8_t opcode, uint32_t record_end)
{
    opcode_ = opcode;
    record_end_ = record_end;
    ++action_count_;
    make_room();
}

// ---- The stack

void RunWriter::push_constant(ScriptValue value)
{
    pending_.push_back({Operand::constant, std::move(value)});
}

void RunWriter::push_register(uint8_t number) { pending_.push_back({register_operand(number)}); }

// Read at once, since any call may change it.
void RunWriter::push_shared_register(uint8_t number)
{
    make_room();
    write(Op::load_shared, 0, true).number = number;
}

void RunWriter::duplicate()
{
    Pending value = take();
    Pending twin = value;
    if (is_temporary(value.operand)) {
        twin.operand = new_temporary();
        append(Op::copy, twin.operand).operands[0] = value.operand;
    }
    pending_.push_back(std::move(value));
    pending_.push_back(std::move(twin));
}

void RunWriter::swap()
{
    Pending upper = take();
    Pending lower = take();
    pending_.push_back(std::move(upper));
    pending_.push_back(std::move(lower));
}

void RunWriter::drop()
{
    Pending value = take();
    if (is_temporary(value.operand)) append_reading(Op::release, std::move(value));
}

void RunWriter::store_register(uint8_t number)
{
    const Operand destination = register_operand(number);
    Pending value = take();

    // What was pushed from the register is its old value.
    if (std::ranges::count(pending_, destination, &Pending::operand) > 0) flush();

    if (Instruction* const writer = writer_of(value.operand)) {
        writer->result = destination;
    } else {
        Instruction& copy = append(Op::copy, destination);
        copy.operands[0] = value.operand;
        copy.constant = value.constant;
        if (is_temporary(value.operand)) append(Op::release).operands[0] = value.operand;
    }
    free_temporary(value.operand);
    pending_.push_back({destination});
}

const ScriptValue* RunWriter::constant_below(size_t places) const
{
    if (places >= pending_.size()) return nullptr;
    const Pending& value = pending_.rbegin()[ptrdiff_t(places)];
    return value.operand == Operand::constant ? &value.constant : nullptr;
}

void RunWriter::change_constant_below(size_t places, Operand kind)
{
    pending_.rbegin()[ptrdiff_t(places)].operand = kind;
}

void RunWriter::flush()
{
    for (Pending& value : pending_) append_reading(Op::push, std::move(value));
    pending_.clear();
}

// ---- Instructions

Instruction& RunWriter::write(Op op, size_t operand_count, bool has_result)
{
    Instruction made;
    bool has_constant = false;
    for (size_t i = operand_count; i-- > 0;) {
        Pending value = take();
        if (value.operand == Operand::constant && std::exchange(has_constant, true)) {
            value = in_temporary(std::move(value));
        }
        if (value.operand == Operand::name) made.name = value.constant.string();
        if (value.operand == Operand::constant) made.constant = std::move(value.constant);
        made.operands[i] = value.operand;
    }
    for (size_t i = 0; i < operand_count; ++i) free_temporary(made.operands[i]);

    Instruction& instruction = append(op, has_result ? new_temporary() : Operand::none);
    instruction.operand_count = uint8_t(operand_count);
    instruction.operands = made.operands;
    instruction.name = std::move(made.name);
    instruction.constant = std::move(made.constant);
    if (has_result) pending_.push_back({instruction.result});
    return instruction;
}

// Each Not before the jump only turns it round.
Instruction& RunWriter::write_jump_if()
{
    Pending condition = take();
    bool jumps_if_true = true;
    Instruction* writer = writer_of(condition.operand);
    while (writer && writer->op == Op::logical_not && writer->operands[0] == condition.operand) {
        jumps_if_true = !jumps_if_true;
        instructions_.pop_back();
        writer = writer_of(condition.operand);
    }
    if (writer && is_comparison(writer->op) && pending_.empty()) writer->decides_a_jump = true;
    flush();
    return append_reading(jumps_if_true ? Op::jump_if : Op::jump_unless, std::move(condition));
}

Instruction& RunWriter::write_return()
{
    Pending value = take();
    flush();
    return append_reading(Op::return_value, std::move(value));
}

// ---- Places

RunWriter::Pending RunWriter::take()
{
    if (pending_.empty()) return {append(Op::pop, new_temporary()).result};
    Pending value = std::move(pending_.back());
    pending_.pop_back();
    return value;
}

Operand RunWriter::new_temporary()
{
    const auto slot = uint32_t(std::countr_one(used_temporaries_));
    used_temporaries_ |= 1u << slot;
    return slot_operand(slot);
}

void RunWriter::free_temporary(Operand operand)
{
    if (is_temporary(operand)) used_temporaries_ &= ~(1u << size_t(operand) / sizeof(ScriptValue));
}

Instruction& RunWriter::append(Op op, Operand result)
{
    Instruction& instruction = instructions_.emplace_back();
    instruction.op = op;
    instruction.opcode = opcode_;
    instruction.actions = action_count_;
    instruction.position = record_end_;
    instruction.result = result;
    return instruction;
}

Instruction& RunWriter::append_reading(Op op, Pending value, Operand result)
{
    Instruction& instruction = append(op, result);
    instruction.operands[0] = value.operand;
    instruction.constant = std::move(value.constant);
    free_temporary(value.operand);
    return instruction;
}

RunWriter::Pending RunWriter::in_temporary(Pending value)
{
    return {append_reading(Op::copy, std::move(value), new_temporary()).result};
}

// The last instruction, if the temporary is its result.
Instruction* RunWriter::writer_of(Operand temporary)
{
    const bool is_last = !instructions_.empty() && instructions_.back().result == temporary;
    return is_last && is_temporary(temporary) ? &instructions_.back() : nullptr;
}

// No action takes more new temporaries than a call with all its arguments constant.
void RunWriter::make_room()
{
    const auto used = uint32_t(std::popcount(used_temporaries_));
    if (used + kMostArguments + 1 > kTemporaries) flush();
}
