#include "text/html_plain_text.h"

#include <gtest/gtest.h>

#include "support/hostile/damaged_bytes.h"
#include "support/hostile/failing_memory.h"

namespace {

TEST(HtmlPlainText, KeepsTextAndBreaks)
{
    const struct {
        const char* html;
        const char* text;
    } cases[] = {
        {"", ""},
        {"<p>one</p><P>two</P><p>three</p>", "one\ntwo\nthree"},
        {"<p align=\"left\">one</p><p class='x' align='left'>two</p><p ALIGN=left>three</p>",
         "onetwo\nthree"},
        {"a<br>b<BR>c<br/>d<sbr/>e<sbr />f<tab>g<b>h</b>", "a\nb\ncd\ne\nf\tgh"},
        {"&lt;b&gt; &amp;amp; &quot;x&quot;&nbsp;&apos; & &", "<b> &amp; \"x\" &apos; & &"},
        {"<textformat leading=\"2\">a</textformat><li>b</li><a href='x'>c</a>", "abc"},
        {"\xEA\xB0\x80<i>\xB0\xA1</i>", "\xEA\xB0\x80\xB0\xA1"},
        // A colour without six digits, and values that hold a ">" or a quote of the other kind.
        {"<font color=\"red\">one</font> <font color='#F' size=\"2\" face='a>b'>two</font>",
         "one two"},
        {"<a title = \"it's > 5\">three</a>", "three"},
        // Tags without an end.
        {"1 < 2", "1  2"},
        {"<b>a<i b", "ai b"},
        {"a<a x=\"1>b", "ab"},
        {"a<font face=\"b", "a"},
    };
    for (const auto& c : cases) EXPECT_EQ(q5_HTMLtoEditText(c.html, false), c.text) << c.html;
}

TEST(HtmlPlainText, CondensesWhiteSpace)
{
    EXPECT_EQ(q5_HTMLtoEditText(" <b> a \n\t b</b><br> c&lt; &nbsp;", true), "a b\n c<  ");
    EXPECT_EQ(q5_HTMLtoEditText(" a  b ", false), " a  b ");
}

TEST(HtmlPlainText, ReadsColors)
{
    const struct {
        const char* text;
        uint32_t color;
    } cases[] = {
        {"12aBcF", 0x12ABCF}, {"F", 0xF00000}, {"1g2", 0x102000}, {"1234567", 0x123456}, {"", 0}};
    for (const auto& c : cases) EXPECT_EQ(HEXAscii2Int(c.text), c.color) << c.text;
}

TEST(HtmlPlainText, SurvivesAnyText)
{
    const std::string_view sample =
        "<p align=\"left\">a<font face='b' color=\"#102030\"> &lt;c&amp; </font><br></p><sbr/>";
    read_damaged(sample, [](std::string_view html) {
        for (const bool condense_white : {false, true}) {
            EXPECT_LE(q5_HTMLtoEditText(html, condense_white).size(), html.size());
        }
    });
    with_each_allocation_failing(
        [&] { q5_HTMLtoEditText("more text than a few bytes can hold", false); });

    // What would take hours if each tag were searched to the end.
    String many;
    for (int i = 0; i < 300000; ++i) many += "<='<\">\"' ";
    q5_HTMLtoEditText(many, false);
    q5_HTMLtoEditText(String(3000000, '<'), false);
}

}  // namespace
