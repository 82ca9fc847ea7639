#include "base/xml/xml_writer.h"

#include <gtest/gtest.h>

#include <random>

#include "base/xml/xml_parser.h"
#include "xml_shape.h"

namespace {

TEST(XmlWriter, Writes)
{
    const struct {
        const char* text;
        const char* written;
        const char* in_lines;
    } cases[] = {
        {"<a x='1'  y = '&quot;&#39;'><b ></b>c<!-- --><d/></a>",
         "<a x=\"1\" y=\"&quot;'\"><b/>c<d/></a>",
         "<a x=\"1\" y=\"&quot;'\">\n<b/>\nc\n<d/>\n</a>\n"},
        {"<?xml version='1'?><!DOCTYPE a><?b c='1'?><a d/>", "<a d=\"\"/>", "<a d=\"\"/>\n"},
        {"<a><![CDATA[<&>]]>&amp;lt;</a>", "<a>&lt;&amp;&gt;&amp;lt;</a>",
         "<a>\n&lt;&amp;&gt;\n&amp;lt;\n</a>\n"},
    };
    for (const auto& c : cases) {
        const XmlNodeHold document = q5a_xmlInit();
        q5a_xmlParseStr(*document, c.text, 0);
        EXPECT_EQ(q5a_xmlToString(*document, true), c.written);
        EXPECT_EQ(q5a_xmlToString(*document, false), c.in_lines);
    }
}

TEST(XmlWriter, WritesPartsOfTrees)
{
    const XmlNodeHold document = q5a_xmlInit();
    q5a_xmlParseStr(*document, "<a><b>1</b>2<c/></a>", 0);
    EXPECT_EQ(q5a_xmlToString(*document->first_child->first_child, true), "<b>1</b>");

    // A document inside another tree shows its content only.
    const XmlNodeHold element = q5a_xmlCreateElement("e");
    q5a_xmlAppendChild(*element, *document);
    EXPECT_EQ(q5a_xmlToString(*element, true), "<e><a><b>1</b>2<c/></a></e>");
}

TEST(XmlWriter, EscapesText)
{
    const struct {
        std::string_view text;
        const char* written;
    } cases[] = {
        {"<'\">&", "&lt;'&quot;&gt;&amp;"},
        {"1\r\n2\r3\n\t4", "1\n23\n\t4"},
        {"\x01\x1F\x7F\x80\xFF", "  \x7F\x80\xFF"},
        {std::string_view("a\0b", 3), "a"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(q5a_xmlToString(*q5a_xmlCreateTextNode(c.text), true), c.written);
    }
}

TEST(XmlWriter, ParsesBackToTheSameTree)
{
    std::mt19937 random(7);
    const auto text = [&] {
        constexpr std::string_view kPieces[] = {
            "a", "\"", "'", "<", ">", "&", "&lt;", "]]>", " ", "\n", "\xEA\xB0\x80", "\xFF", "="};
        std::string result;
        do {
            result += kPieces[random() % std::size(kPieces)];
        } while (random() % 4 > 0);
        return result;
    };
    const auto name = [&] {
        return std::string(random() % 2 ? "p:" : "") + char('a' + random() % 26);
    };

    for (int round = 0; round < 300; ++round) {
        const XmlNodeHold document = q5a_xmlInit();
        XmlNode* node = q5a_xmlCreateChild(*document, "root", XmlNodeType::element);
        for (uint32_t step = random() % 60; step > 0; --step) {
            const bool after_text = node->last_child && node->last_child->type == XmlNodeType::text;
            switch (random() % 4) {
                case 0:
                    node = q5a_xmlCreateChild(*node, name(), XmlNodeType::element);
                    break;
                case 1:
                    if (!after_text) q5a_xmlCreateChild(*node, text(), XmlNodeType::text);
                    break;
                case 2:
                    q5a_xmlMakeAttr(*node, name(), text());
                    break;
                default:
                    if (node->parent != &*document) node = node->parent;
            }
        }
        const String written = q5a_xmlToString(*document, true);
        const XmlNodeHold read = q5a_xmlInit();
        q5a_xmlParseStr(*read, written, 0);
        EXPECT_EQ(q5a_xmlGetStatus(*read), 0) << written;
        EXPECT_EQ(shape_of(*read), shape_of(*document));
    }
}

}  // namespace
