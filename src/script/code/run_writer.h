// Writes the instructions of one straight run, and keeps the top of the value stack meanwhile.
//
// What an action pushes is only noted here: a constant, a register, or the temporary of a result.
// The action that pops it gets it as an operand. What is still pending goes onto the real stack
// before a jump, and before an action that works there.

#pragma once

#include <cstdint>

#include "base/memory.h"
#include "script/code/instruction.h"

class RunWriter {
public:
    // The instructions that follow are those of this action.
    void begin_action(uint8_t opcode, uint32_t record_end);
    uint32_t action_count() const { return action_count_; }

    // ---- The stack

    void push_constant(ScriptValue value);
    void push_register(uint8_t number);
    void push_shared_register(uint8_t number);
    void duplicate();
    void swap();

    void drop();
    void store_register(uint8_t number);  // needs a pending value

    size_t pending_count() const { return pending_.size(); }

    // The pending value so many places below the top, if it is a constant.
    const ScriptValue* constant_below(size_t places) const;

    // That constant is to be an operand of another kind, such as the name of its instruction.
    void change_constant_below(size_t places, Operand kind);

    void flush();

    // ---- Instructions. Each stays where it is until the next one is written.

    // Its operands are the topmost values.
    Instruction& write(Op op, size_t operand_count = 0, bool has_result = false);

    // The condition is the topmost value.
    Instruction& write_jump_if();
    Instruction& write_return();

    Vector<Instruction> finish() { return std::move(instructions_); }

private:
    struct Pending {
        Operand operand;
        ScriptValue constant = {};
    };

    Pending take();
    Operand new_temporary();
    void free_temporary(Operand operand);
    Instruction& append(Op op, Operand result = Operand::none);
    Instruction& append_reading(Op op, Pending value, Operand result = Operand::none);
    Pending in_temporary(Pending value);
    Instruction* writer_of(Operand temporary);
    void make_room();

    Vector<Instruction> instructions_;
    Vector<Pending> pending_;        // the topmost last
    uint32_t used_temporaries_ = 0;  // a bit for each
    uint8_t opcode_ = 0;
    uint8_t action_count_ = 0;
    uint32_t record_end_ = 0;
};
