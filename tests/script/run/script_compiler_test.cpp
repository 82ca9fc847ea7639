// Most of what the compiler writes is tested by all tests that run it.

#include "authoring/compiler/script_compiler.h"

#include <stdexcept>

#include "support/script_results.h"

TEST(ScriptCompiler, TellsTheLineOfAMistake)
{
    const struct {
        const char* source;
        const char* message;
    } cases[] = {
        {"a = 1;\nb = ;", "line 2: expected a value at \";\""},
        {"if (a) {\n\n", "line 3: expected } at \"\""},
        {"a = 'open", "line 1: text without end"},
        {"// note\n/* two\nlines */ break;", "line 3: not inside a loop at \";\""},

        // What the language has, and this compiler has not
        {"a = 1;\nclass Clock {}", "line 2: unknown statement at \"class\""},
        {"interface Clock {}", "line 1: unknown statement at \"interface\""},
        {"import flash.geom.Point;", "line 1: unknown statement at \"import\""},
        {"function f() {\nswitch (a) {} }", "line 2: unknown statement at \"switch\""},
        {"var a:Number;", "line 1: expected a value at \":\""},
        {"function f(a:Number) {}", "line 1: expected a name at \":\""},
        {"function f():Number {}", "line 1: expected { at \":\""},
    };
    for (const auto& c : cases) {
        try {
            compile_script(c.source, 8);
            ADD_FAILURE() << c.source;
        } catch (const std::runtime_error& error) {
            EXPECT_STREQ(error.what(), c.message);
        }
    }
}

TEST(ScriptCompiler, ABlockBeginsWithTheFunctionsThatItDeclares)
{
    expect_results({6, 8},
                   {
                       {"r = f() + g(); function g() { return 1; } function g() { return 2; }"
                        "function f() { return h(); function h() { return 'h'; } }",
                        "h2"},
                       {"r = ''; for (i = 0; i < 9; i++) { if (i == 2) break; r += f(i);"
                        "    function f(i) { return i + 1; } }",
                        "12"},
                       {"if (true) { r = f(); function f() { return 'yes'; } }"
                        "else { function f() { return 'no'; } }",
                        "yes"},
                   });
}

TEST(ScriptCompiler, AVariableMayBeReadBeforeTheLineThatDeclaresIt)
{
    expect_results({6, 8}, {
                               {"r = ''; function f() { for (var i = 0; i < 3; i++) {"
                                "    if (i > 0) r += last; var last = i; } } f();",
                                "01"},
                           });
}

TEST(ScriptCompiler, DeletingAParameterTakesNothingElseFromTheStack)
{
    expect_results({6, 8},
                   {{"function f(x) { return 'a' + (delete x ? 'b' : 'b'); } r = f(1);", "ab"}});
}

TEST(ScriptCompiler, FindsMembersByNumbersAndValues)
{
    expect_results({6, 8},
                   {
                       {"a = {1: 'one'}; r = a[1];", "one"},
                       {"a = {b: function () { this.c = 'new'; }}; r = new a['b']().c;", "new"},
                   });
}

TEST(ScriptCompiler, KeepsInRegistersWhatNobodyLooksForByName)
{
    const struct {
        const char* body;
        bool is_in_register;
    } cases[] = {
        {"return kept;", true},
        {"return function () { return 1; }; return kept;", true},
        {"return function () { return {kept: callee.kept}; };", true},
        {"return function () { return a ? kept : 0; };", false},
        {"return function () { b = {}; return function () { return kept; }; };", false},
        {"return kept(); function kept() {}", false},
        {"with (a) { b = 1; }", false},
        {"return function () { return eval('ke' + 'pt'); };", false},
        {"set('ke' + 'pt', 1);", false},
    };
    for (const auto& c : cases) {
        const std::vector<uint8_t> code =
            compile_script("f = function (kept) { " + std::string(c.body) + " };", 7);
        // Each parameter has its register before its name, or none.
        const std::string text(code.begin(), code.end());
        EXPECT_EQ(text.find("\1kept") != std::string::npos, c.is_in_register) << c.body;
    }
}

// Their sizes would not fit into the code, and what follows would run in the wrong place.
TEST(ScriptCompiler, RefusesWhatIsTooLong)
{
    std::string calls;
    while (calls.size() < 30000) calls += "f();";
    EXPECT_NO_THROW(compile_script(calls, 8));
    for (const std::string& source :
         {"if (a) {" + calls + "}", "while (a) {" + calls + "}",
          "function g() {" + calls + calls + "}", "with (a) {" + calls + calls + "}",
          "try {" + calls + calls + "} catch (e) {}", "a = '" + std::string(70000, 'a') + "';"}) {
        EXPECT_THROW(compile_script(source, 8), std::runtime_error) << source.substr(0, 20);
    }
}
