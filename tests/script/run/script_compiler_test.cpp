// What the compiler writes is tested by all tests that run it.

#include "authoring/compiler/script_compiler.h"

#include <gtest/gtest.h>

#include <stdexcept>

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
