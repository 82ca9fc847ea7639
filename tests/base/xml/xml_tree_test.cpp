#include "base/xml/xml_tree.h"

#include <gtest/gtest.h>

#include <random>

#include "base/xml/xml_namespaces.h"
#include "base/xml/xml_parser.h"
#include "xml_shape.h"

namespace {

XmlNodeHold parsed(std::string_view text)
{
    const XmlNodeHold document = q5a_xmlInit();
    q5a_xmlParseStr(*document, text, 0);
    return document;
}

XmlNode& named(const XmlNodeHold& root, std::string_view name)
{
    return *q5a_xmlFindElement(*root, name, true);
}

TEST(XmlTree, MovesNodes)
{
    const XmlNodeHold document = parsed("<a><b>1</b><c/><d/></a>");
    XmlNode& a = named(document, "a");
    XmlNode& b = named(document, "b");
    XmlNode& d = named(document, "d");

    EXPECT_EQ(q5a_xmlAppendChild(d, b), &b);
    EXPECT_EQ(shape_of(a), "a{c d{b{'1'}}}");
    EXPECT_EQ(q5a_xmlInsertBefore(*a.first_child, b), &b);
    EXPECT_EQ(shape_of(a), "a{b{'1'} c d}");
    EXPECT_EQ(q5a_xmlInsertBefore(d, b), &b);
    EXPECT_EQ(q5a_xmlAppendChild(a, *a.first_child), a.last_child);
    EXPECT_EQ(shape_of(a), "a{b{'1'} d c}");

    // Nothing can stand below itself, beside a root, before itself or below a text.
    EXPECT_EQ(q5a_xmlAppendChild(b, a), nullptr);
    EXPECT_EQ(q5a_xmlAppendChild(b, b), nullptr);
    EXPECT_EQ(q5a_xmlAppendChild(*b.first_child, d), nullptr);
    EXPECT_EQ(q5a_xmlCreateChild(*b.first_child, "e", XmlNodeType::element), nullptr);
    EXPECT_EQ(q5a_xmlInsertBefore(*b.first_child, a), nullptr);
    EXPECT_EQ(q5a_xmlInsertBefore(b, b), nullptr);
    EXPECT_EQ(q5a_xmlInsertBefore(b, *document), nullptr);
    EXPECT_EQ(q5a_xmlInsertBefore(*document, d), nullptr);
    EXPECT_EQ(shape_of(*document), "{a{b{'1'} d c}}");
}

TEST(XmlTree, TakesInDocuments)
{
    const XmlNodeHold document = parsed("<a><b/></a>");
    const XmlNodeHold linked = parsed("<?xml version='2'?><c/><d/>");
    const XmlNodeHold inserted = parsed("<e/>2");
    XmlNode& a = named(document, "a");

    q5a_xmlSetIgnoreWhite(a, XmlIgnoreWhite::on);
    EXPECT_EQ(q5a_xmlAppendChild(a, *linked), &*linked);
    EXPECT_EQ(q5a_xmlGetNodeName(*q5a_xmlInsertBefore(*linked, *inserted)), "e");
    EXPECT_EQ(q5a_xmlInsertBefore(*linked, *inserted), nullptr);
    EXPECT_EQ(shape_of(a), "a{b e '2' {c d}}");
    EXPECT_EQ(linked->type, XmlNodeType::element);
    EXPECT_EQ(q5a_xmlGetIgnoreWhite(*linked), XmlIgnoreWhite::on);

    // Copied alone it is a document again.
    EXPECT_EQ(shape_of(*q5a_xmlCloneNode(a, true)), "a{b e '2' {c d}}");
    EXPECT_EQ(q5a_xmlGetDeclVersion(*q5a_xmlCloneNode(*linked, false)), "2");

    // What was taken out has no document.
    const XmlNodeHold divided = q5a_xmlDivideNode(*linked);
    EXPECT_EQ(q5a_xmlFindRoot(*divided->first_child), nullptr);
    EXPECT_EQ(q5a_xmlGetStatus(*divided), -1);
    EXPECT_EQ(q5a_xmlLoadedLen(*divided), 0xFFFFFFFF);
}

TEST(XmlTree, Walks)
{
    const XmlNodeHold document = parsed("<a><b>1<c/></b>2</a><d/>");
    String forward, backward;
    const auto append = [](String& to, const XmlNode& node) {
        to += q5a_xmlGetNodeName(node).value_or(q5a_xmlGetText(node).value_or(""));
        to += String() + char('0' + q5a_xmlNodeLevel(node)) + ' ';
    };
    XmlNode* last = nullptr;
    for (XmlNode* at = &*document; at; at = q5a_xmlTraversalNode(*at, true)) {
        append(forward, *at);
        last = at;
    }
    for (XmlNode* at = last; at; at = q5a_xmlTraversalNode(*at, false)) append(backward, *at);
    EXPECT_EQ(forward, "0 a1 b2 13 c3 22 d1 ");
    EXPECT_EQ(backward, "d1 a1 0 ");

    XmlNode& b = named(document, "b");
    uint8_t type = 0;
    EXPECT_EQ(q5a_xmlGetText(*q5a_xmlNextSibling(b, type)), "2");
    EXPECT_EQ(type, 1);
    EXPECT_EQ(q5a_xmlPreviousSibling(b, type), nullptr);
    EXPECT_EQ(type, 255);
    EXPECT_EQ(q5a_xmlCountChild(b), 2u);
    EXPECT_EQ(q5a_xmlGetNodeName(*q5a_xmlGetIdxNode(b, 1)), "c");
    EXPECT_EQ(q5a_xmlGetIdxNode(b, 2), nullptr);

    EXPECT_EQ(q5a_xmlGetText(*q5a_xmlGetChildNode(b, "c")), "1");
    EXPECT_EQ(q5a_xmlGetNodeName(*q5a_xmlGetChildNode(*document, "d")), "d");
    const XmlNodeHold many = parsed("<a/><b/><a x='1'/>");
    EXPECT_EQ(shape_of(*q5a_xmlGetChildIdxNode(*many, "a", 1)), "a[x=1]");
    EXPECT_EQ(q5a_xmlGetChildIdxNode(*many, "a", 2), nullptr);
}

TEST(XmlTree, LivesWhileAnyNodeIsHeld)
{
    const size_t blocks = live_block_count();
    std::optional<XmlNodeHold> document = parsed("<a><b>1<c/></b><d/></a>");
    std::optional<XmlNodeHold> c(named(*document, "c"));
    {
        const XmlNodeHold more_than_once = *c, inside_a_tree(named(*document, "d"));
    }
    document.reset();
    EXPECT_EQ(shape_of(*q5a_xmlFindRoot(**c)), "{a{b{'1' c} d}}");

    // What is cut off has a life of its own, and so has the rest.
    std::optional<XmlNodeHold> b = q5a_xmlDivideNode(*(*c)->parent);
    const size_t with_b = live_block_count();
    EXPECT_EQ(shape_of(**b), "b{'1' c}");
    b.reset();
    EXPECT_EQ(live_block_count(), with_b);

    // A tree that gives its only held node away ends.
    document = q5a_xmlCreateElement("e");
    q5a_xmlAppendChild(**document, **c);
    c.reset();
    EXPECT_EQ(shape_of(**document), "e{c}");
    q5a_xmlDivideNode(*(*document)->first_child);
    EXPECT_EQ(shape_of(**document), "e");
    document.reset();
    EXPECT_EQ(live_block_count(), blocks);
}

TEST(XmlTree, RemovesNodes)
{
    const size_t blocks = live_block_count();
    {
        const XmlNodeHold document = parsed("<a><b><c/>1</b><d><e/></d></a>");
        const XmlNodeHold c(named(document, "c"));
        const XmlNodeHold e(named(document, "e"));
        q5a_xmlRemoveNode(named(document, "b"), false);
        const XmlNodeHold d(named(document, "d"));
        q5a_xmlRemoveNode(*d, true);
        EXPECT_EQ(shape_of(*document), "{a}");
        EXPECT_EQ(c->parent, nullptr);
        EXPECT_EQ(shape_of(*d), "d{e}");
    }
    EXPECT_EQ(live_block_count(), blocks);
}

// Whatever is moved, copied and let go: no held node is lost, and no other stays.
TEST(XmlTree, KeepsWhatIsHeld)
{
    const size_t blocks = live_block_count();
    std::mt19937 random(3);
    {
        Vector<XmlNodeHold> holds;
        const auto any = [&]() -> XmlNodeHold& { return holds[random() % holds.size()]; };
        for (int step = 0; step < 20000; ++step) {
            if (holds.size() < 2) holds.push_back(parsed("<a><b/>1<c><d/><e/></c></a>"));
            XmlNode& node = *any();
            switch (random() % 8) {
                case 0:
                    if (node.first_child) holds.emplace_back(*node.first_child);
                    break;
                case 1:
                    if (node.next) holds.emplace_back(*node.next);
                    break;
                case 2:
                    q5a_xmlAppendChild(node, *any());
                    break;
                case 3:
                    q5a_xmlInsertBefore(node, *any());
                    break;
                case 4:
                    q5a_xmlRemoveNode(node, random() % 2 == 0);
                    break;
                case 5:
                    if (holds.size() < 20) holds.push_back(q5a_xmlCloneNode(node, false));
                    break;
                default:
                    any() = holds.back();
                    holds.pop_back();
            }
            if (step % 100 > 0) continue;
            for (const XmlNodeHold& hold : holds) {
                for (const XmlNode* child = hold->first_child; child; child = child->next) {
                    ASSERT_EQ(child->parent, &*hold);
                    ASSERT_EQ(child->next ? child->next->previous : hold->last_child, child);
                }
            }
        }
    }
    EXPECT_EQ(live_block_count(), blocks);
}

TEST(XmlTree, CopiesNodes)
{
    const XmlNodeHold document =
        parsed("<?p q='1'?><a xmlns:n='u'><n:b x='1' y='2' z='3'>1<c/></n:b><d/></a>");
    const XmlNode& b = named(document, "n:b");
    EXPECT_EQ(shape_of(*q5a_xmlCloneNode(b, false)), "n:b[z=3][y=2][x=1]");
    const XmlNodeHold copy = q5a_xmlCloneNode(b, true);
    EXPECT_EQ(shape_of(*copy), "n:b[z=3][y=2][x=1]{'1' c}");
    EXPECT_EQ(shape_of(*q5a_xmlCloneNode(*b.first_child, true)), "'1'");

    // Namespaces are looked for within the copy only.
    EXPECT_EQ(q5a_xmlGetNamespaceURI(b), "u");
    EXPECT_EQ(q5a_xmlGetNamespaceURI(*copy), std::nullopt);
    const XmlNodeHold whole = q5a_xmlCloneNode(*document, true);
    EXPECT_EQ(q5a_xmlGetNamespaceURI(named(whole, "n:b")), "u");
    EXPECT_EQ(shape_of(*whole), "{a[xmlns:n=u]{n:b[z=3][y=2][x=1]{'1' c} d}}");
    EXPECT_NE(gxml_pi(*whole, "p"), nullptr);
    EXPECT_FALSE(q5a_xmlLoadedFlag(*whole));
}

TEST(XmlTree, SetsAttributes)
{
    const XmlNodeHold node = q5a_xmlCreateElement("a");
    for (const char* name : {"x", "Y", "z"}) q5a_xmlMakeAttr(*node, name, name);
    q5a_xmlMakeAttr(*node, "x", "new");
    q5a_xmlMakeAttr(*node, "empty", std::nullopt);
    EXPECT_EQ(shape_of(*node), "a[empty][z=z][Y=Y][x=new]");
    EXPECT_EQ(q5a_xmlCountAttr(*node), 4u);
    EXPECT_EQ(q5a_xmlGetAttrName(*node, 1), "z");
    EXPECT_EQ(q5a_xmlGetAttrName(*node, 4), std::nullopt);
    EXPECT_EQ(q5a_xmlGetAttrValue(*node, "y", 6), "Y");
    EXPECT_EQ(q5a_xmlGetAttrValue(*node, "y", 7), std::nullopt);

    EXPECT_TRUE(q5a_xmlSetAttrName(*node, "z", "w") && q5a_xmlSetAttrValue(*node, "w", "1"));
    EXPECT_TRUE(q5a_xmlRemoveAttr(*node, "Y"));
    EXPECT_FALSE(q5a_xmlRemoveAttr(*node, "y"));
    EXPECT_EQ(shape_of(*node), "a[empty][w=1][x=new]");

    const XmlNodeHold text = q5a_xmlCreateTextNode("text");
    q5a_xmlMakeAttr(*text, "x", "1");
    EXPECT_EQ(shape_of(*text), "'text'");
}

TEST(XmlTree, SplitsNames)
{
    const struct {
        const char *name, *prefix, *local_name;
    } cases[] = {
        {"a", "", "a"}, {"a:b:c", "a", "b:c"}, {":a", "", "a"}, {"a:", "a", ""}, {"", "", ""}};
    for (const auto& c : cases) {
        const XmlNodeHold node = q5a_xmlCreateElement(c.name);
        EXPECT_EQ(q5a_xmlGetNodeName(*node), c.name);
        EXPECT_EQ(q5a_xmlGetPrefix(*node), c.prefix) << c.name;
        EXPECT_EQ(q5a_xmlGetLocalName(*node), c.local_name) << c.name;
    }
    EXPECT_EQ(q5a_xmlCreateElement(std::nullopt)->type, XmlNodeType::document);
}

TEST(XmlTree, FindsNamespaces)
{
    const XmlNodeHold document = parsed("<a xmlns='d' xmlns:p='u'><b><p:c/>1</b><e/></a>");
    const XmlNode& c = named(document, "p:c");
    EXPECT_EQ(q5a_xmlGetNamespaceURIForPrefix(c, "p"), "u");
    EXPECT_EQ(q5a_xmlGetNamespaceURIForPrefix(*c.next, "p"), "u");
    EXPECT_EQ(q5a_xmlGetNamespaceURIForPrefix(c, "P"), std::nullopt);
    EXPECT_EQ(q5a_xmlGetNamespaceURIForPrefix(*c.parent, ""), "d");
    EXPECT_EQ(q5a_xmlGetPrefixForNamespaceURI(c, "u"), "p");
    EXPECT_EQ(q5a_xmlGetPrefixForNamespaceURI(c, "d"), "");
    EXPECT_EQ(q5a_xmlGetPrefixForNamespaceURI(c, ""), std::nullopt);

    // A changed declaration reaches what is below when that is asked to look again.
    XmlNode& a = named(document, "a");
    q5a_xmlMakeAttr(a, "xmlns", "new");
    q5a_xmlMakeAttr(a, "xmlns:p", "other");
    q5a_xmlSetNamespaceURI(a);
    q5a_xmlSetNamespaceURIForChilds(*a.first_child);
    EXPECT_EQ(q5a_xmlGetNamespaceURI(c), "other");
    EXPECT_EQ(q5a_xmlGetNamespaceURI(named(document, "e")), "new");

    q5a_xmlSetElementName(a, "p:a");
    EXPECT_EQ(q5a_xmlGetNamespaceURI(a), "other");
}

TEST(XmlTree, SetsDeclaration)
{
    const XmlNodeHold document = q5a_xmlInit();
    q5a_xmlSetDecl(*document, "1", "2", std::nullopt);
    q5a_xmlSetDecl(*document, kXmlKeepPart, std::nullopt, "");
    EXPECT_EQ(q5a_xmlGetDeclVersion(*document), "1");
    EXPECT_EQ(q5a_xmlGetDeclEncoding(*document), std::nullopt);
    EXPECT_EQ(q5a_xmlGetDeclStandalone(*document), "");
}

}  // namespace
