// A value that scripts and the host hand each other. Both sides read it in memory, so its layout is
// fixed. Its text belongs to whoever has made it.

#pragma once

#include <cstddef>
#include <cstdint>

enum class ExternalType : uint32_t {
    none = 0,
    true_value = 1,
    false_value = 2,
    null = 3,
    undefined = 4,
    nan = 5,
    positive_infinity = 6,
    negative_infinity = 7,
    object = 8,  // as its text
    number = 9,
    string = 10,
};

struct ExternalInterfaceArg {
    ExternalType type = ExternalType::none;
    uint32_t reserved = 0;
    union {
        double number = 0;
        char* text;  // ends with a NUL
    };

    bool has_text() const { return type == ExternalType::object || type == ExternalType::string; }
};

static_assert(sizeof(ExternalInterfaceArg) == 16 && offsetof(ExternalInterfaceArg, number) == 8);
