// What the interpreter runs: actions whose operands have a place, so that they need no stack.
//
// An action list has a row of slots: first the temporaries, then the registers of its function. A
// temporary is written once and read once, and whoever reads it lets go of what it holds.
//
// Most instructions have a short way for the usual operands. Where that does not apply they take
// the long way: the operands are pushed, the function of the action runs, and its value is popped
// into the result.

#pragma once

#include <array>
#include <cstdint>

#include "script/values/value.h"

struct ClassMethod;
struct CodeBody;
struct ConstantPool;

enum class Op : uint8_t {
    long_way,

    // Values change their place.
    push,         // onto the value stack
    pop,          // from there
    copy,         //
    release,      // a temporary that nobody reads
    load_shared,  // one of the registers that frame actions share

    use_pool,
    define_function,

    // They end a straight run, or may leave it.
    jump,
    jump_if,
    jump_unless,
    return_value,
    finish,

    add,
    add_or_join,
    join,
    subtract,
    multiply,
    divide,
    modulo,
    increment,
    decrement,
    bit_and,
    bit_or,
    bit_xor,
    shift_left,
    shift_right,
    logical_not,

    // When only the jump behind them reads their result, the short way decides that jump.
    less,
    greater,
    equal,
    strictly_equal,

    get_variable,
    set_variable,
    define_local,
    get_member,
    set_member,
    get_element,
    set_element,

    call_function,
    call_value,
    call_method,
    new_object,
};

// A slot, by its distance in bytes from the first one, or something in the instruction itself.
enum class Operand : int16_t {
    constant = -1,
    name = -2,            // as a text
    argument_count = -3,  // the number of operands before it
    undefined = -4,
    none = -5,
};

inline constexpr uint32_t kTemporaries = 16;

constexpr Operand slot_operand(uint32_t slot) { return Operand(slot * sizeof(ScriptValue)); }
constexpr Operand register_operand(uint8_t number) { return slot_operand(kTemporaries + number); }
constexpr bool is_slot(Operand operand) { return int16_t(operand) >= 0; }
constexpr bool is_temporary(Operand operand)
{
    return uint16_t(operand) < uint16_t(register_operand(0));
}

inline ScriptValue& slot_at(ScriptValue* slots, Operand operand)
{
    void* const slot = reinterpret_cast<char*>(slots) + int16_t(operand);
    return *static_cast<ScriptValue*>(slot);
}

// Calls with more of them go over the value stack.
inline constexpr uint32_t kMostArguments = 6;

struct Instruction {
    Op op = Op::long_way;
    uint8_t opcode = 0;         // of the action
    uint8_t operand_count = 0;  //
    uint8_t actions = 0;        // of the straight run, up to and with this one
    Operand result = Operand::none;
    std::array<Operand, kMostArguments + 3> operands = {};  // in the order of their pushing

    // In the byte code: where a jump leads; for the long way, the end of the record.
    uint32_t position = 0;

    // Each member tells the operations that use it.
    union {
        // All with a name but call_method: where the table last had that name; only a guess.
        uint32_t place = 0;
        uint32_t data_size;   // long_way without operands: of the record
        uint32_t method_key;  // call_method: the class and the rule of names `method` was found for
        uint32_t number;      // load_shared: of the register
        bool decides_a_jump;  // less, greater, equal, strictly_equal
    };
    union {
        Instruction* target = nullptr;  // jump, jump_if, jump_unless: where it leads, once taken
        const ClassMethod* method;      // call_method
        const ConstantPool* pool;       // use_pool
        CodeBody* body;                 // define_function
    };
    ScriptName name;
    ScriptValue constant;
};
