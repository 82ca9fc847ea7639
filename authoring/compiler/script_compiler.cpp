/*
 * Turns the tokens of a script into actions in one pass, without building a tree. A statement
 * writes its code as soon as it is read; jumps and block sizes whose ends come later are written
 * as zeros and filled in afterwards. Expressions come from the base class, which shares the token
 * position, the code, the constant texts and the registers. The functions of a block are written
 * before its other statements, which then skip them. Where code has to run in another order than
 * the source gives, it is written, taken out and put back.
 */
#include "authoring/compiler/script_compiler.h"

#include <map>
#include <optional>
#include <set>
#include <string>
#include <utility>

#include "authoring/compiler/script_expressions.h"

namespace {

// Jumps that still lack a target, kept as the positions that land() takes. One entry of loops_
// stands for one loop being written.
struct Loop {
    std::vector<size_t> breaks, continues;
};

// What a function may find in its first registers, in this order.
struct Preload {
    std::string name;
    int preload_flag, suppress_flag;
};

// The player fills registers in this order, so rows may not be swapped. The last three have no
// flag to suppress them.
const Preload kPreloads[] = {{"this", 0x1, 0x2},     {"arguments", 0x4, 0x8},
                             {"super", 0x10, 0x20},  {"_root", 0x40, 0x0},
                             {"_parent", 0x80, 0x0}, {"_global", 0x100, 0x0}};

// What a function names in its own code, and in the functions inside it.
struct BlockNames {
    // A name in `inner` has to stay a variable, because an inner function finds it by name and
    // cannot see the registers around it.
    std::set<std::string> own, inner;
};

class Compiler : public ScriptExpressions {
public:
    Compiler(std::string_view source, int swf_version)
        : ScriptExpressions(source), swf_version_(swf_version)
    {
    }

    ActionBytes script()
    {
        declare_functions();
        while (token().kind != ScriptToken::Kind::end) statement();
        // The pool stands before the code but is complete only after the last statement. Its count
        // cannot overflow unnoticed: a text takes at least its closing zero, so checked_size()
        // throws first.
        ActionBytes pool;
        append_word(pool, constants_.texts.size());
        for (const std::string& text : constants_.texts) append_text(pool, text);

        ScriptCode whole(constants_);
        if (!constants_.texts.empty()) whole.action(kConstantPool, pool);
        whole.append(code_.bytes);
        whole.action(0);
        return whole.bytes;
    }

private:
    void statement()
    {
        static const std::map<std::string, void (Compiler::*)()> statements = {
            {"{", &Compiler::block},
            {"var", &Compiler::variables},
            {"if", &Compiler::if_statement},
            {"while", &Compiler::while_statement},
            {"do", &Compiler::do_statement},
            {"for", &Compiler::for_statement},
            {"try", &Compiler::try_statement},
            {"with", &Compiler::with_statement},
            {"return", &Compiler::return_statement},
            {"tellTarget", &Compiler::tell_target_statement}};

        // A quoted "if" is a value and no keyword.
        if (token().kind != ScriptToken::Kind::text) {
            if (const auto found = statements.find(token().text); found != statements.end()) {
                ++next_;
                (this->*found->second)();
                accept(";");
                return;
            }
        }
        if (accept(";")) return;
        // declare_functions() has already written this function, so its tokens are skipped.
        if (begins_declaration()) {
            while (!is("{")) ++next_;
            next_ = end_of_block() + 1;
        } else if (accept("break")) {
            leave_loop(&Loop::breaks);
        } else if (accept("continue")) {
            leave_loop(&Loop::continues);
        } else if (accept("throw")) {
            expression();
            code_.action(kThrow);
        } else {
            expression(false);
        }
        // Taking the semicolon here lets if_statement() see an `else` right behind it.
        accept(";");
    }

    bool begins_declaration() const
    {
        return is("function") && token(1).kind == ScriptToken::Kind::word;
    }

    // Those of the block or script that begins here. They come before its other statements, which
    // may use them before they are written.
    void declare_functions()
    {
        // Declarations inside nested braces are left to the block() that reads those. function()
        // takes a body with both its braces, so the depth stays right. At the closing } of this
        // block the depth falls to -1 and ends the search, which then goes back to where it began.
        const size_t first = next_;
        for (int depth = 0; depth >= 0 && token().kind != ScriptToken::Kind::end;) {
            const bool is_declaration = depth == 0 && begins_declaration();
            depth += is("{") - is("}");
            ++next_;
            if (is_declaration) function(word());
        }
        next_ = first;
    }

    void block()
    {
        declare_functions();
        while (!accept("}")) {
            if (token().kind == ScriptToken::Kind::end) fail("expected }");
            statement();
        }
    }

    void variables()
    {
        do {
            // A variable needs its name on the stack below the value. A register needs no
            // declaring action, so `var a;` writes nothing if `a` is in one.
            const Place place = declare(word());
            if (place.kind == Place::in_register) {
                if (!accept("=")) continue;
                assignment();
                store(place, false);
            } else {
                code_.push_text(place.name);
                if (!accept("=")) {
                    code_.action(kDefineLocal2);
                    continue;
                }
                assignment();
                code_.action(kDefineLocal);
            }
        } while (accept(","));
    }

    // A name gets a register if the function keeps names there and neither an inner function nor
    // earlier code uses it as a variable. Declaring it twice gives the same register.
    Place declare(const std::string& name)
    {
        const bool is_variable = !registers_.keeps_names || registers_.variables.contains(name);
        if (!is_variable && !registers_.names.contains(name)) {
            registers_.names[name] = registers_.count++;
        }
        return place_of(name);
    }

    void if_statement()
    {
        condition();
        // kIf jumps on true, so the condition is inverted to jump over the first branch.
        code_.action(kNot);
        const size_t otherwise = code_.jump(kIf);
        statement();
        if (!accept("else")) return code_.land(otherwise);
        const size_t end = code_.jump(kJump);
        code_.land(otherwise);
        statement();
        code_.land(end);
    }

    void leave_loop(std::vector<size_t> Loop::*jumps)
    {
        if (loops_.empty()) fail("not inside a loop");
        (loops_.back().*jumps).push_back(code_.jump(kJump));
    }

    // The entry stays in loops_, because breaks land behind code that is not written yet;
    // end_loop() must follow. A `continue` lands right behind the body, before the step of a `for`
    // or the condition of a `do`.
    void loop_body()
    {
        loops_.emplace_back();
        statement();
        for (const size_t jump : loops_.back().continues) code_.land(jump);
    }

    void end_loop()
    {
        for (const size_t jump : loops_.back().breaks) code_.land(jump);
        loops_.pop_back();
    }

    void while_statement()
    {
        // label() also closes an open push record. Otherwise the first value of the condition
        // could join a push from before the loop, and the jump back would lead into the middle of
        // a record.
        const size_t start = code_.label();
        condition();
        code_.action(kNot);
        const size_t end = code_.jump(kIf);
        loop_body();
        code_.jump(kJump, start);
        code_.land(end);
        end_loop();
    }

    void do_statement()
    {
        const size_t start = code_.label();
        loop_body();
        expect("while");
        condition();
        code_.jump(kIf, start);
        end_loop();
    }

    void for_statement()
    {
        expect("(");
        const bool declares = accept("var");
        if (token().kind == ScriptToken::Kind::word && token(1).text == "in") {
            return for_in_statement(declares);
        }
        if (declares) {
            variables();
        } else if (!is(";")) {
            expression(false);
        }
        expect(";");

        const size_t start = code_.label();
        // Stays empty for `for (;;)`, which has no way out but those in its body.
        std::optional<size_t> end;
        if (!is(";")) {
            expression();
            code_.action(kNot);
            end = code_.jump(kIf);
        }
        expect(";");
        // The step is read before the body but runs after it, so its code is taken out and put
        // back where a `continue` lands.
        const size_t step_start = code_.label();
        if (!is(")")) expression(false);
        const ActionBytes step = code_.take(step_start);
        expect(")");

        loop_body();
        code_.append(step);
        code_.jump(kJump, start);
        if (end) code_.land(*end);
        end_loop();
    }

    // The names wait on the stack, above a null.
    void for_in_statement(bool declares)
    {
        const std::string name = word();
        const Place place = declares ? declare(name) : place_of(name);
        expect("in");
        expression();
        expect(")");
        code_.action(kEnumerate2);

        const size_t start = code_.label();
        // The comparison uses up the name, so a copy goes into the register first. It is read back
        // before the body can overwrite it. With two names the check runs three times; the third
        // takes the null and jumps to the end.
        code_.action(kStoreRegister, {kResultRegister});
        code_.push_null();
        code_.action(kEquals2);
        const size_t end = code_.jump(kIf);
        if (place.kind == Place::variable) code_.push_text(name);
        code_.push_register(kResultRegister);
        if (place.kind == Place::variable && declares) {
            code_.action(kDefineLocal);
        } else {
            store(place, false);
        }
        loop_body();
        code_.jump(kJump, start);

        // A `break` leaves unread names on the stack, which are dropped here together with the
        // null. The normal end jumps past this, as its null is gone. Clearing the breaks keeps
        // end_loop() from landing them again behind the dropping.
        for (const size_t jump : loops_.back().breaks) code_.land(jump);
        loops_.back().breaks.clear();
        const size_t drop_names = code_.label();
        code_.push_null();
        code_.action(kEquals2);
        code_.action(kNot);
        code_.jump(kIf, drop_names);
        code_.land(end);
        end_loop();
    }

    void try_statement()
    {
        // The record names the caught variable ahead of the block, so the tokens behind the block
        // are looked at first.
        const size_t after_block = end_of_block() + 1;
        const bool has_catch = tokens_[after_block].text == "catch";
        const Place caught = has_catch ? declare(tokens_[after_block + 2].text) : Place();
        const bool is_in_register = caught.kind == Place::in_register;

        ActionBytes data = {uint8_t(has_catch | is_in_register << 2), 0, 0, 0, 0, 0, 0};
        if (is_in_register) {
            data.push_back(uint8_t(caught.number));
        } else {
            append_text(data, caught.name);
        }
        code_.action(kTry, data);
        const size_t start = code_.label();
        // The sizes follow the byte of flags. With a register the data has 8 bytes, so they begin
        // at start - 7.
        const size_t sizes = start - data.size() + 1;
        statement();
        // Leads past the catch when nothing was thrown. It counts in the size of the block.
        const size_t over_catch = code_.jump(kJump);

        const size_t catch_start = code_.label();
        if (accept("catch")) {
            next_ += 3;
            statement();
        }
        code_.land(over_catch);
        const size_t finally_start = code_.label();
        if (accept("finally")) statement();

        code_.set_size(sizes, catch_start - start);
        code_.set_size(sizes + 2, finally_start - catch_start);
        code_.set_size(sizes + 4, code_.label() - finally_start);
    }

    // The token that closes the block which the next token opens.
    size_t end_of_block() const
    {
        // next_ has to stand on the {, since another sign would leave the depth at 0 and end the
        // search at once. Braces in texts are no signs and do not count.
        int depth = 0;
        for (size_t i = next_; i < tokens_.size(); ++i) {
            if (tokens_[i].kind != ScriptToken::Kind::sign) continue;
            depth += (tokens_[i].text == "{") - (tokens_[i].text == "}");
            if (depth == 0) return i;
        }
        fail("expected a block with its end");
    }

    void with_statement()
    {
        condition();
        // The data is the size of the block, which set_size() fills in once the statement is
        // written.
        code_.action(kWith, {0, 0});
        const size_t start = code_.label();
        statement();
        code_.set_size(start - 2, code_.label() - start);
    }

    void tell_target_statement()
    {
        condition();
        code_.action(kSetTarget2);
        statement();
        code_.action(kSetTarget, {0});
    }

    void return_statement()
    {
        // kReturn takes a value, so a bare `return` pushes one. Line ends are not looked at:
        // without ; or } the next tokens are read as the value.
        if (is(";") || is("}")) {
            code_.push_undefined();
        } else {
            expression();
        }
        code_.action(kReturn);
    }

    void function(const std::string& name) override
    {
        std::vector<std::string> parameters;
        expect("(");
        while (!accept(")")) {
            parameters.push_back(word());
            accept(",");
        }

        // Registers and loops belong to one function, so the outer ones are put aside. With loops_
        // empty, a `break` in the body cannot jump into the outer code.
        const FunctionRegisters outer = std::exchange(registers_, {});
        const std::vector<Loop> outer_loops = std::exchange(loops_, {});
        const int flags = swf_version_ >= 7 ? choose_registers(parameters) : 0;
        // The body is written before its record, which needs the body's size and the register
        // count; a `var` in the body may still raise that count.
        const size_t start = code_.label();
        expect("{");
        block();
        const ActionBytes body = code_.take(start);

        ActionBytes data;
        append_text(data, name);
        append_word(data, parameters.size());
        if (swf_version_ >= 7) {
            data.push_back(uint8_t(registers_.count));
            append_word(data, size_t(flags));
        }
        for (const std::string& parameter : parameters) {
            if (swf_version_ >= 7) data.push_back(uint8_t(place_of(parameter).number));
            append_text(data, parameter);
        }
        append_word(data, checked_size(body.size()));
        code_.action(swf_version_ >= 7 ? kDefineFunction2 : kDefineFunction, data);
        code_.append(body);
        registers_ = outer;
        loops_ = outer_loops;
    }

    // Those in the block that begins here, without the names of members.
    BlockNames names_in_block()
    {
        const size_t first = next_;
        BlockNames names;
        // Between a `function` and the } that returns to its depth, names count as inner. In `var
        // f = function(a) { b; }` f is own, a and b are inner. In `function f() {}` f is inner
        // too, and so stays a variable.
        int depth = 0, depth_around_inner = 0;
        for (const size_t end = end_of_block(); next_ < end; ++next_) {
            depth += is("{") - is("}");
            if (is("}") && depth == depth_around_inner) depth_around_inner = 0;
            if (is("function") && depth_around_inner == 0) depth_around_inner = depth;

            // Member names and keys are no variables: in `{x: y}` x is passed over and y counts.
            const bool is_before_key = (is("{") || is(",")) && token(2).text == ":";
            if (is(".") || is_before_key) {
                ++next_;
            } else if (token().kind == ScriptToken::Kind::word) {
                (depth_around_inner > 0 ? names.inner : names.own).insert(token().text);
            }
        }
        next_ = first;
        return names;
    }

    // Some code may look for any name, so its functions keep none in registers.
    int choose_registers(const std::vector<std::string>& parameters)
    {
        const BlockNames names = names_in_block();
        for (const char* const word : {"with", "eval", "set"}) {
            if (names.own.contains(word) || names.inner.contains(word)) return 0;
        }

        int flags = 0;
        int next_register = 1;
        // Used names get numbers without gaps, as the player fills them. Code with `this` and
        // `_root` gets registers 1 and 2 and the flags 0x1 | 0x8 | 0x20 | 0x40 = 0x69. A first
        // parameter that no inner function names gets 3.
        for (const Preload& preload : kPreloads) {
            const bool is_used = names.own.contains(preload.name);
            flags |= is_used ? preload.preload_flag : preload.suppress_flag;
            if (is_used) registers_.names[preload.name] = next_register++;
        }
        registers_.keeps_names = true;
        registers_.variables = names.inner;
        registers_.count = next_register;
        for (const std::string& parameter : parameters) declare(parameter);
        return flags;
    }

    int swf_version_;
    std::vector<Loop> loops_;
};

}  // namespace

std::vector<uint8_t> compile_script(std::string_view source, int swf_version)
{
    return Compiler(source, swf_version).script();
}
