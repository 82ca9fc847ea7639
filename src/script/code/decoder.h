// Byte code becomes instructions, one straight run at a time, when it first runs.
//
// An action is an opcode, and from 0x80 on also a length and as many bytes of data. A straight run
// is entered at its beginning only. Conditional jumps may leave it on the way, and it ends with a
// jump, a return or the end of the code. A jump may lead anywhere, also into the data of a record:
// another run begins there.

#pragma once

#include <cstdint>

#include "script/code/code_block.h"

// The first instruction of the run that begins at the position, with that constant pool in force.
//
// Null for code that has been decoded so often, from so many places, that it makes no sense. It
// would only fill the memory.
Instruction* straight_run_at(CodeBody& body, uint32_t position, const ConstantPool* pool);
