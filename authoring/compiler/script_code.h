// Writes the actions of a script one after the other.
//
// Jumps count from the end of their record, so a finished piece of code may be taken out and put
// back elsewhere. Texts go into one constant pool, which the whole script shares.

#pragma once

#include <bit>
#include <cmath>
#include <cstddef>
#include <cstdint>
#include <stdexcept>
#include <string>
#include <vector>

// Opcodes of actions.
enum Action : uint8_t {
    kPlay = 0x06,
    kAdd = 0x0A,
    kSubtract = 0x0B,
    kMultiply = 0x0C,
    kDivide = 0x0D,
    kEquals = 0x0E,
    kLess = 0x0F,
    kAnd = 0x10,
    kOr = 0x11,
    kNot = 0x12,
    kStringEquals = 0x13,
    kStringLength = 0x14,
    kStringExtract = 0x15,
    kPop = 0x17,
    kGetVariable = 0x1C,
    kSetVariable = 0x1D,
    kSetTarget2 = 0x20,
    kStringAdd = 0x21,
    kStringLess = 0x29,
    kThrow = 0x2A,
    kFSCommand2 = 0x2D,
    kMBStringLength = 0x31,
    kMBStringExtract = 0x35,
    kMBCharToAscii = 0x36,
    kMBAsciiToChar = 0x37,
    kDelete = 0x3A,
    kDelete2 = 0x3B,
    kDefineLocal = 0x3C,
    kCallFunction = 0x3D,
    kReturn = 0x3E,
    kModulo = 0x3F,
    kNewObject = 0x40,
    kDefineLocal2 = 0x41,
    kInitArray = 0x42,
    kInitObject = 0x43,
    kTypeOf = 0x44,
    kEnumerate = 0x46,
    kAdd2 = 0x47,
    kLess2 = 0x48,
    kEquals2 = 0x49,
    kPushDuplicate = 0x4C,
    kStackSwap = 0x4D,
    kGetMember = 0x4E,
    kSetMember = 0x4F,
    kIncrement = 0x50,
    kDecrement = 0x51,
    kCallMethod = 0x52,
    kNewMethod = 0x53,
    kInstanceOf = 0x54,
    kEnumerate2 = 0x55,
    kBitAnd = 0x60,
    kBitOr = 0x61,
    kBitXor = 0x62,
    kBitLShift = 0x63,
    kBitRShift = 0x64,
    kBitURShift = 0x65,
    kStrictEquals = 0x66,
    kGreater = 0x67,
    kStringGreater = 0x68,
    kGotoFrame = 0x81,
    kGetURL = 0x83,
    kStoreRegister = 0x87,
    kConstantPool = 0x88,
    kSetTarget = 0x8B,
    kGotoLabel = 0x8C,
    kDefineFunction2 = 0x8E,
    kTry = 0x8F,
    kWith = 0x94,
    kJump = 0x99,
    kGetURL2 = 0x9A,
    kDefineFunction = 0x9B,
    kIf = 0x9D,
    kGotoFrame2 = 0x9F,
};

using ActionBytes = std::vector<uint8_t>;

struct ConstantTexts {
    std::vector<std::string> texts;

    size_t index_of(const std::string& text)
    {
        for (size_t i = 0; i < texts.size(); ++i) {
            if (texts[i] == text) return i;
        }
        texts.push_back(text);
        return texts.size() - 1;
    }
};

inline void append_word(ActionBytes& bytes, size_t word)
{
    bytes.push_back(uint8_t(word));
    bytes.push_back(uint8_t(word >> 8));
}

inline void append_text(ActionBytes& bytes, const std::string& text)
{
    bytes.insert(bytes.end(), text.begin(), text.end());
    bytes.push_back(0);
}

// The size of a record or a block, which the code tells in 16 bits.
inline size_t checked_size(size_t size, size_t most = UINT16_MAX)
{
    if (size > most) throw std::runtime_error("a function, a block or all texts are too long");
    return size;
}

class ScriptCode {
public:
    explicit ScriptCode(ConstantTexts& constants) : constants_(constants) {}

    ActionBytes bytes;

    void action(uint8_t opcode)
    {
        bytes.push_back(opcode);
        push_record_ = kNone;
    }

    void action(uint8_t opcode, const ActionBytes& data)
    {
        action(opcode);
        append_word(bytes, checked_size(data.size()));
        add(data);
    }

    void push_text(const std::string& text)
    {
        const size_t index = constants_.index_of(text);
        if (index < 256) return push({8, uint8_t(index)});
        push({9, uint8_t(index), uint8_t(index >> 8)});
    }

    // Without the pool, which belongs to whole scripts.
    void push_plain_text(const std::string& text)
    {
        ActionBytes value = {0};
        append_text(value, text);
        push(value);
    }

    void push_number(double number)
    {
        const bool has_range = number >= INT32_MIN && number <= INT32_MAX;
        if (has_range && number == int32_t(number) && !(number == 0 && std::signbit(number))) {
            const uint32_t whole = uint32_t(int32_t(number));
            return push({7, uint8_t(whole), uint8_t(whole >> 8), uint8_t(whole >> 16),
                         uint8_t(whole >> 24)});
        }
        // The high word comes first.
        ActionBytes value = {6};
        const uint64_t bits = std::bit_cast<uint64_t>(number);
        for (const int shift : {32, 48, 0, 16}) append_word(value, size_t(bits >> shift));
        push(value);
    }

    void push_null() { push({2}); }
    void push_undefined() { push({3}); }
    void push_boolean(bool value) { push({5, uint8_t(value)}); }
    void push_register(int number) { push({4, uint8_t(number)}); }

    // A place that jumps may lead to.
    size_t label()
    {
        push_record_ = kNone;
        return bytes.size();
    }

    // A jump whose target comes later.
    size_t jump(uint8_t opcode)
    {
        action(opcode, {0, 0});
        return bytes.size();
    }

    void jump(uint8_t opcode, size_t target)
    {
        const size_t from = jump(opcode);
        set_word(from - 2, 0 - checked_size(from - target, INT16_MAX));
    }

    void land(size_t jump) { set_word(jump - 2, checked_size(label() - jump, INT16_MAX)); }

    void set_size(size_t at, size_t size) { set_word(at, checked_size(size)); }

    // Removes what was written since `start`.
    ActionBytes take(size_t start)
    {
        const ActionBytes taken(bytes.begin() + ptrdiff_t(start), bytes.end());
        bytes.resize(start);
        push_record_ = kNone;
        return taken;
    }

    // Puts a piece back.
    void append(const ActionBytes& code)
    {
        add(code);
        push_record_ = kNone;
    }

private:
    static constexpr size_t kNone = SIZE_MAX;

    void set_word(size_t at, size_t word)
    {
        bytes[at] = uint8_t(word);
        bytes[at + 1] = uint8_t(word >> 8);
    }

    void add(const ActionBytes& data) { bytes.insert(bytes.end(), data.begin(), data.end()); }

    // Joins the push before it, as long as nothing stands between.
    void push(const ActionBytes& value)
    {
        if (push_record_ == kNone) {
            action(0x96, value);
            push_record_ = bytes.size() - value.size();
            return;
        }
        add(value);
        set_size(push_record_ - 2, bytes.size() - push_record_);
    }

    ConstantTexts& constants_;
    size_t push_record_ = kNone;  // where the data of an open push record begins
};
