// Compiles expressions. Each is read once and written as it is read; only what a call or a list
// needs on the stack before its callee is moved there afterwards.

#pragma once

#include <map>
#include <optional>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "authoring/compiler/script_code.h"
#include "authoring/compiler/script_tokens.h"

// Where the value of an expression is found, or stored.
struct Place {
    enum Kind {
        nothing,   // there is no value
        value,     // on the stack
        variable,  // `name`
        member,    // object and name are on the stack
        in_register,
    };

    Place(Kind where = value, std::string called = "", int of_register = 0)
        : kind(where), name(std::move(called)), number(of_register)
    {
    }
    Place(size_t first_token, size_t behind) : kind(member), begin(first_token), end(behind) {}
    bool is_assignable() const { return kind >= variable; }

    Kind kind;
    std::string name;
    int number = 0;
    size_t begin = 0, end = 0;  // the tokens of a member
};

// Which names the function being compiled keeps in registers.
struct FunctionRegisters {
    bool keeps_names = false;
    std::map<std::string, int> names;
    std::set<std::string> variables;  // those that its code looks for by name
    int count = 4;
};

// The register for a result on its way.
constexpr int kResultRegister = 0;

class ScriptExpressions {
public:
    explicit ScriptExpressions(std::string_view source) : tokens_(read_script_tokens(source)) {}
    virtual ~ScriptExpressions() = default;

protected:
    // A function literal or declaration, from its parameters on.
    virtual void function(const std::string& name) = 0;

    const ScriptToken& token(size_t ahead = 0) const;
    bool is(std::string_view text) const;
    bool accept(std::string_view text);
    void expect(std::string_view text);
    std::string word();
    [[noreturn]] void fail(const std::string& message) const;

    // Each leaves one value, unless it is not `used`.
    void expression(bool used = true);
    void assignment(bool used = true);
    void condition();  // in parentheses

    Place place_of(const std::string& name);
    void load(const Place& place);
    // Takes the value from the stack, and the name and object below it.
    void store(const Place& place, bool used);

    std::vector<ScriptToken> tokens_;
    size_t next_ = 0;
    ConstantTexts constants_;
    ScriptCode code_{constants_};
    FunctionRegisters registers_;

private:
    void load_for_change(const Place& place);
    void repeat(const Place& member);
    void binary(int lowest);
    void right_side(int precedence);
    void conditional();

    Place unary(bool used = true);
    bool ends_expression() const;
    Place step_before(uint8_t action, bool used);
    Place step_after(const Place& place, uint8_t action, bool used);
    Place delete_place(const Place& place);

    Place postfix(bool used);
    bool accept_member_of(const Place& object);
    bool begins_call() const;
    Place primary();
    std::optional<Place> action_function(const std::string& name);
    void list(std::string_view end);
    Place new_object();
    void call(size_t start, const Place& callee, uint8_t by_name, uint8_t by_member);

    size_t end_of_repeat_ = SIZE_MAX;  // the token behind a member that is written once more
};
