/*
 * Reads expressions by recursive descent and writes stack code as it goes, without a tree.
 * assignment() reads a left side through unary(), postfix() and primary(), then binary() goes on
 * from the value on the stack. What was read is handed up as a Place, which may still be unloaded:
 * a variable, a register, or a member whose object and name lie on the stack. The tokens that
 * follow decide whether load(), store() or call() finishes it. The methods share the token
 * position, the code and the registers.
 */
#include "authoring/compiler/script_expressions.h"

#include <algorithm>
#include <utility>

namespace {

// Higher precedence binds tighter. is_negated adds a kNot for operators without an action of their
// own: `a <= b` is written as not `a > b`.
struct Operator {
    int precedence;
    uint8_t action;
    bool is_negated = false;
};

const std::map<std::string, Operator> kOperators = {{"|", {3, kBitOr}},
                                                    {"^", {4, kBitXor}},
                                                    {"&", {5, kBitAnd}},
                                                    {"==", {6, kEquals2}},
                                                    {"!=", {6, kEquals2, true}},
                                                    {"===", {6, kStrictEquals}},
                                                    {"!==", {6, kStrictEquals, true}},
                                                    {"<", {7, kLess2}},
                                                    {">", {7, kGreater}},
                                                    {"<=", {7, kGreater, true}},
                                                    {">=", {7, kLess2, true}},
                                                    {"instanceof", {7, kInstanceOf}},
                                                    {"<<", {8, kBitLShift}},
                                                    {">>", {8, kBitRShift}},
                                                    {">>>", {8, kBitURShift}},
                                                    {"+", {9, kAdd2}},
                                                    {"-", {9, kSubtract}},
                                                    {"*", {10, kMultiply}},
                                                    {"/", {10, kDivide}},
                                                    {"%", {10, kModulo}}};
// Both lie below the lowest precedence in the table, 3. They are not in it because their right
// side may be skipped, which takes a jump.
constexpr int kOrPrecedence = 1, kAndPrecedence = 2;

// Global functions that are single actions. Their arguments are pushed as they stand.
struct ActionFunction {
    // Exactly this many are read; one more or one fewer is a mistake.
    int arguments;
    uint8_t action;
    bool has_value;
};

const std::map<std::string, ActionFunction> kActionFunctions = {
    {"nextFrame", {0, 0x04, false}},
    {"prevFrame", {0, 0x05, false}},
    {"play", {0, 0x06, false}},
    {"stop", {0, 0x07, false}},
    {"toggleHighQuality", {0, 0x08, false}},
    {"int", {1, 0x18, true}},
    {"eval", {1, kGetVariable, true}},
    {"set", {2, kSetVariable, false}},
    {"getProperty", {2, 0x22, true}},
    {"setProperty", {3, 0x23, false}},
    {"duplicateMovieClip", {3, 0x24, false}},
    {"removeMovieClip", {1, 0x25, false}},
    {"trace", {1, 0x26, false}},
    {"random", {1, 0x30, true}},
    {"ord", {1, 0x32, true}},
    {"chr", {1, 0x33, true}},
    {"getTimer", {0, 0x34, true}},
    {"targetPath", {1, 0x45, true}},
    {"Number", {1, 0x4A, true}},
    {"String", {1, 0x4B, true}},
    {"call", {1, 0x9E, false}},
    // What declarations of classes consist of: the subclass and its superclass; the class and the
    // value to cast; the interfaces, their number, and the class.
    {"__extends", {2, 0x69, false}},
    {"__cast", {2, 0x2B, true}},
    {"__implements", {3, 0x2C, false}}};

// They begin statements that this compiler does not know, and are no variables.
const std::set<std::string> kReservedWords = {"class", "import", "interface", "switch"};

// For signs such as += the operator before the =.
const Operator* assigning_operator(const ScriptToken& token)
{
    // `>=` ends in = too, but is an operator itself and is ruled out first. `>>>=` finds `>>>`,
    // and a plain = finds nothing.
    if (token.kind != ScriptToken::Kind::sign || token.text.back() != '=') return nullptr;
    if (kOperators.contains(token.text)) return nullptr;
    const auto found = kOperators.find(token.text.substr(0, token.text.size() - 1));
    return found == kOperators.end() ? nullptr : &found->second;
}

}  // namespace

const ScriptToken& ScriptExpressions::token(size_t ahead) const
{
    // Looking past the end gives the last token again, so callers may look ahead without a check.
    return tokens_[std::min(next_ + ahead, tokens_.size() - 1)];
}

bool ScriptExpressions::is(std::string_view text) const
{
    // Quoted texts do not match, so "+" in quotes is no operator.
    return token().kind != ScriptToken::Kind::text && token().text == text;
}

bool ScriptExpressions::accept(std::string_view text)
{
    if (!is(text)) return false;
    ++next_;
    return true;
}

void ScriptExpressions::expect(std::string_view text)
{
    if (!accept(text)) fail("expected " + std::string(text));
}

std::string ScriptExpressions::word()
{
    if (token().kind != ScriptToken::Kind::word) fail("expected a name");
    return tokens_[next_++].text;
}

void ScriptExpressions::fail(const std::string& message) const
{
    script_error(token().line, message + " at \"" + token().text + "\"");
}

// Leaves the value of the last part on the stack if `used`, otherwise nothing.
void ScriptExpressions::expression(bool used)
{
    assignment(used);
    while (accept(",")) {
        if (used) code_.action(kPop);
        assignment(used);
    }
}

void ScriptExpressions::condition()
{
    expect("(");
    expression();
    expect(")");
}

void ScriptExpressions::assignment(bool used)
{
    // The left side is read before it is known whether something is assigned to it. By then a
    // member has its object and name on the stack, a variable still needs its name there, and a
    // register needs nothing. The right side comes through this method again, so `a = b = 1` sets
    // b first.
    const Place place = unary(used);
    if (place.is_assignable()) {
        if (accept("=")) {
            if (place.kind == Place::variable) code_.push_text(place.name);
            assignment();
            return store(place, used);
        }
        if (const Operator* change = assigning_operator(token())) {
            ++next_;
            load_for_change(place);
            assignment();
            code_.action(change->action);
            return store(place, used);
        }
    }
    // A statement such as `play();` has left nothing that could be popped.
    if (place.kind == Place::nothing && !used) return;

    load(place);
    binary(kOrPrecedence);
    conditional();
    if (!used) code_.action(kPop);
}

// Both branches leave one value, so the stack is equally high at the end either way. Since
// assignment() reads them, `a ? b : c ? d : e` nests to the right.
void ScriptExpressions::conditional()
{
    if (!accept("?")) return;
    code_.action(kNot);
    const size_t otherwise = code_.jump(kIf);
    assignment();
    const size_t end = code_.jump(kJump);
    code_.land(otherwise);
    expect(":");
    assignment();
    code_.land(end);
}

// Ends with one value for the place on the stack. A member's object and name are replaced by it,
// and something without a value gives undefined.
void ScriptExpressions::load(const Place& place)
{
    switch (place.kind) {
        case Place::nothing:
            return code_.push_undefined();
        case Place::value:
            return;
        case Place::variable:
            code_.push_text(place.name);
            return code_.action(kGetVariable);
        case Place::member:
            return code_.action(kGetMember);
        case Place::in_register:
            return code_.push_register(place.number);
    }
}

// Loads the value above what `store` needs.
void ScriptExpressions::load_for_change(const Place& place)
{
    // For `x += 2` with x at 5 the stack holds "x", 5 and then 2. The addition leaves "x" and 7,
    // which is what kSetVariable takes.
    if (place.kind == Place::variable) code_.push_text(place.name);
    if (place.kind == Place::member) repeat(place);
    load(place);
}

// Writes the object and the name of a member once more, as compilers of this language do.
void ScriptExpressions::repeat(const Place& member)
{
    // The member's tokens are read a second time. end_of_repeat_ stops postfix() behind them, as
    // it would otherwise go on into a `++` that was already taken. The outer end is restored
    // because a member inside the brackets of another may be repeated too. What the tokens do
    // happens again at run time: `f().x += 1` calls f twice.
    const size_t behind = std::exchange(next_, member.begin);
    const size_t outer_end = std::exchange(end_of_repeat_, member.end);
    postfix(true);
    end_of_repeat_ = outer_end;
    next_ = behind;
}

// Takes the value from the stack, and the name and object below it.
void ScriptExpressions::store(const Place& place, bool used)
{
    if (place.kind == Place::in_register) {
        // kStoreRegister leaves the value on the stack, so an unused one is popped.
        code_.action(kStoreRegister, {uint8_t(place.number)});
        if (!used) code_.action(kPop);
        return;
    }
    // The set actions take the value away, so a copy waits in a register until they are done.
    if (used) code_.action(kStoreRegister, {kResultRegister});
    code_.action(place.kind == Place::member ? kSetMember : kSetVariable);
    if (used) code_.push_register(kResultRegister);
}

// Goes on from a left side that is on the stack.
void ScriptExpressions::binary(int lowest)
{
    while (token().kind == ScriptToken::Kind::sign || is("instanceof")) {
        const bool is_and = is("&&");
        if (is_and || is("||")) {
            const int precedence = is_and ? kAndPrecedence : kOrPrecedence;
            if (precedence < lowest) return;
            ++next_;
            // The jump uses up the copy and leaves the left value as the result if it decides: a
            // false one for &&, a true one for ||. Otherwise that value is popped and the right
            // side takes its place.
            code_.action(kPushDuplicate);
            if (is_and) code_.action(kNot);
            const size_t end = code_.jump(kIf);
            code_.action(kPop);
            right_side(precedence);
            code_.land(end);
            continue;
        }
        const auto found = kOperators.find(token().text);
        if (found == kOperators.end() || found->second.precedence < lowest) return;
        ++next_;
        right_side(found->second.precedence);
        code_.action(found->second.action);
        if (found->second.is_negated) code_.action(kNot);
    }
}

// Asking for one more than its own precedence groups equal operators from the left: in `7 - 2 - 1`
// the first minus takes just the 2, which gives 4. In `2 + 3 * 4` the multiplication binds
// tighter, so it is done within the right side of the plus.
void ScriptExpressions::right_side(int precedence)
{
    load(unary());
    binary(precedence + 1);
}

Place ScriptExpressions::unary(bool used)
{
    static const std::map<std::string, std::vector<uint8_t>> after_value = {
        {"!", {kNot}}, {"+", {0x4A}}, {"typeof", {kTypeOf}}};

    if (accept("++")) return step_before(kIncrement, used);
    if (accept("--")) return step_before(kDecrement, used);
    if (accept("delete")) return delete_place(unary());
    if (accept("-")) {
        // A negative number becomes a single constant. Other operands are subtracted from 0.
        if (token().kind == ScriptToken::Kind::number) {
            code_.push_number(-tokens_[next_++].number);
            return {};
        }
        code_.push_number(0);
        load(unary());
        code_.action(kSubtract);
        return {};
    }
    if (accept("~")) {
        load(unary());
        // For example, ~5 is 5 ^ -1, which is -6.
        code_.push_number(-1);
        code_.action(kBitXor);
        return {};
    }
    if (token().kind != ScriptToken::Kind::text) {
        if (const auto found = after_value.find(token().text); found != after_value.end()) {
            ++next_;
            load(unary());
            for (const uint8_t action : found->second) code_.action(action);
            return {};
        }
    }
    return postfix(used);
}

// `used` speaks of the whole expression, but in `i++ * 2;` the step is an operand and its value is
// needed. So a step looks at what follows it. If a semicolon was left out, the value is kept as
// well and assignment() pops it.
bool ScriptExpressions::ends_expression() const { return is(";") || is(")") || is(",") || is("}"); }

Place ScriptExpressions::step_before(uint8_t action, bool used)
{
    const Place place = unary();
    if (!place.is_assignable()) fail("expected a variable before this");
    used = used || !ends_expression();
    load_for_change(place);
    code_.action(action);
    store(place, used);
    return {used ? Place::value : Place::nothing};
}

// Leaves the old value.
Place ScriptExpressions::step_after(const Place& place, uint8_t action, bool used)
{
    // The old value is loaded first and stays below the rest. For a member that uses up the object
    // and name, so they are written again for the change. With a.n at 4, the stack ends with 4
    // while 5 is stored.
    if (used || !ends_expression()) {
        used = true;
        load(place);
        if (place.kind == Place::member) repeat(place);
    }
    load_for_change(place);
    code_.action(action);
    store(place, false);
    return {used ? Place::value : Place::nothing};
}

Place ScriptExpressions::delete_place(const Place& place)
{
    // What is in a register stays there, since no variable has its name.
    const bool has_name = place.kind == Place::variable || place.kind == Place::in_register;
    if (has_name) code_.push_text(place.name);
    // kDelete takes the object and name that a member has left on the stack, kDelete2 a name
    // alone.
    code_.action(place.kind == Place::member ? kDelete : kDelete2);
    return {};
}

Place ScriptExpressions::place_of(const std::string& name)
{
    const auto found = registers_.names.find(name);
    if (found != registers_.names.end()) return {Place::in_register, name, found->second};
    // Remembering the name keeps its place the same throughout a function. If n is used before
    // `var n`, declare() finds it here and leaves it a variable instead of giving it a register.
    registers_.variables.insert(name);
    return {Place::variable, name};
}

Place ScriptExpressions::postfix(bool used)
{
    // call() takes out the code from `start` on, which must then begin with a whole record.
    // label() sees to that by closing an open push. Where no call can come, the push stays open
    // and the next constant joins it.
    const size_t start = begins_call() ? code_.label() : code_.bytes.size();
    const size_t first_token = next_;
    Place place = primary();
    while (next_ != end_of_repeat_) {
        if (accept_member_of(place)) {
            // The range of tokens lets repeat() write this member again.
            place = {first_token, next_};
        } else if (is("(")) {
            call(start, place, kCallFunction, kCallMethod);
            place = {};
        } else if (place.is_assignable() && accept("++")) {
            return step_after(place, kIncrement, used);
        } else if (place.is_assignable() && accept("--")) {
            return step_after(place, kDecrement, used);
        } else {
            break;
        }
    }
    return place;
}

bool ScriptExpressions::accept_member_of(const Place& object)
{
    if (!is(".") && !is("[")) return false;
    // The object has to be loaded before the name is pushed. The new member itself stays unloaded,
    // so that it can still be assigned to, called or deleted.
    load(object);
    if (accept(".")) {
        code_.push_text(word());
    } else {
        expect("[");
        expression();
        expect("]");
    }
    return true;
}

// True when the coming names may end in a call.
bool ScriptExpressions::begins_call() const
{
    // A wrong yes costs just a separate push record, but a missed call would let call() cut a
    // record in two. So a bracket counts as well, since a call may follow it.
    if (token().kind == ScriptToken::Kind::sign || is("function") || is("new")) return true;
    size_t ahead = 1;
    while (token(ahead).text == ".") ahead += 2;
    return token(ahead).text == "(" || token(ahead).text == "[";
}

Place ScriptExpressions::primary()
{
    const ScriptToken first = token();
    ++next_;
    if (first.kind == ScriptToken::Kind::number) return code_.push_number(first.number), Place();
    // Texts are sorted out before the signs and words, so "(" or "new" in quotes is plain text.
    if (first.kind == ScriptToken::Kind::text) return code_.push_text(first.text), Place();
    if (first.text == "(") {
        expression();
        expect(")");
        return {};
    }
    if (first.text == "[") return list("]"), code_.action(kInitArray), Place();
    if (first.text == "{") return list("}"), code_.action(kInitObject), Place();
    if (first.text == "function") return function(""), Place();
    if (first.text == "new") return new_object();
    if (first.text == "true") return code_.push_boolean(true), Place();
    if (first.text == "false") return code_.push_boolean(false), Place();
    if (first.text == "null") return code_.push_null(), Place();
    if (first.text == "undefined") return code_.push_undefined(), Place();
    const bool is_reserved = kReservedWords.contains(first.text);
    if (first.kind != ScriptToken::Kind::word || is_reserved) {
        // Steps back so that the message shows this token and not the next.
        --next_;
        fail(is_reserved ? "unknown statement" : "expected a value");
    }
    // Actions come before variables, so calling `trace` gives the action even if a variable has
    // that name.
    if (is("(")) {
        if (const std::optional<Place> result = action_function(first.text)) return *result;
    }
    return place_of(first.text);
}

std::optional<Place> ScriptExpressions::action_function(const std::string& name)
{
    if (name == "fscommand2") {
        ++next_;
        list(")");
        code_.action(kFSCommand2);
        return Place();
    }
    if (name == "gotoAndPlay" || name == "gotoAndStop") {
        condition();
        code_.action(kGotoFrame2, {name == "gotoAndPlay"});
        return Place(Place::nothing);
    }
    const auto found = kActionFunctions.find(name);
    if (found == kActionFunctions.end()) return {};
    expect("(");
    // Arguments are pushed first to last and without their number, unlike those of list().
    for (int i = 0; i < found->second.arguments; ++i) {
        if (i > 0) expect(",");
        assignment();
    }
    expect(")");
    // From 0x80 on a size follows the opcode, so `call` needs one even for empty data.
    const bool has_data = found->second.action >= 0x80;
    has_data ? code_.action(found->second.action, {}) : code_.action(found->second.action);
    return Place(found->second.has_value ? Place::value : Place::nothing);
}

// Values up to `end`, which is "}" for pairs of name and value. They are taken from the stack
// first to last, so the last is pushed first, and their number last.
void ScriptExpressions::list(std::string_view end)
{
    std::vector<ActionBytes> items;
    while (!accept(end)) {
        // An item is written in source order and taken out, then all are put back in reverse.
        // `f(1, 2)` pushes 2, 1 and the number 2, so the last argument is also worked out first. A
        // comma before `end` is allowed and adds no item.
        const size_t start = code_.label();
        if (end == "}") {
            // The text of the token serves as the name, whether it is a word or quoted.
            code_.push_text(tokens_[next_++].text);
            expect(":");
        }
        assignment();
        items.push_back(code_.take(start));
        if (!is(end)) expect(",");
    }
    for (size_t i = items.size(); i > 0; --i) code_.append(items[i - 1]);
    code_.push_number(double(items.size()));
}

Place ScriptExpressions::new_object()
{
    const size_t start = code_.label();
    // Parentheses are not taken here, so in `new a.B(1).c` they belong to `new`, and postfix()
    // reads the `.c` afterwards. These members need no range of tokens, as nothing repeats them.
    Place place = place_of(word());
    while (accept_member_of(place)) place = {Place::member};
    call(start, place, kNewObject, kNewMethod);
    return {};
}

// The code of the callee, from `start` on, comes behind its arguments.
void ScriptExpressions::call(size_t start, const Place& callee, uint8_t by_name, uint8_t by_member)
{
    // A variable is called by its name. Any other callee that is no member is a function value,
    // which kCallMethod calls itself when the method name is undefined.
    if (callee.kind == Place::variable) {
        code_.push_text(callee.name);
    } else if (callee.kind != Place::member) {
        load(callee);
        code_.push_undefined();
    }
    // The actions expect the arguments and their number below the callee, so its code is moved
    // behind them and also runs after them.
    const ActionBytes callee_code = code_.take(start);
    if (accept("(")) {
        list(")");
    } else {
        // `new` may stand without parentheses, but the action still takes a number of arguments.
        code_.push_number(0);
    }
    code_.append(callee_code);
    code_.action(callee.kind == Place::variable ? by_name : by_member);
}
