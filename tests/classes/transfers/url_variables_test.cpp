#include "classes/transfers/url_variables.h"

#include <gtest/gtest.h>

#include "support/hostile/damaged_bytes.h"
#include "support/hostile/failing_memory.h"

namespace {

TEST(UrlVariables, Writes)
{
    const UrlVariable variables[] = {
        {"contentType", "text"}, {"a", "x y"}, {"__proto__", ""}, {"b c", "1&2"}, {"d", ""}};
    EXPECT_EQ(write_url_variables(variables), "a=x+y&b+c=1&2&d=");
    EXPECT_EQ(write_url_variables({variables, 1}), "");
}

TEST(UrlVariables, ReadsPairsInOrder)
{
    const auto read = [](std::string_view text) {
        String pairs;
        for (const UrlVariable& variable : read_url_variables(text)) {
            pairs += variable.name + ':' + variable.value + ';';
        }
        return pairs;
    };
    EXPECT_EQ(read("a=1&&b&c=%41+z"), "a:1;b:;c:A z;");
    EXPECT_EQ(read("a=1=2&a=%263&%41=&=x&"), "a:1=2;a:&3;%41:;:x;");
    EXPECT_EQ(read("a=1%002&b=3"), "a:1;b:3;");
    EXPECT_EQ(read(""), "");
}

TEST(UrlVariables, SurvivesAnyText)
{
    read_damaged(std::string_view("name=value&b=%41%&&c"),
                 [](std::string_view text) { write_url_variables(read_url_variables(text)); });
    with_each_allocation_failing([] {
        const Vector<UrlVariable> variables =
            read_url_variables("one=1&two=more than a few bytes can hold&three=3");
        write_url_variables(variables);
    });
}

}  // namespace
