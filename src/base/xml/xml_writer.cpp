#include "base/xml/xml_writer.h"

#include "base/xml/xml_text.h"

namespace {

void write_start_tag(String& text, const XmlNode& node)
{
    text += '<';
    text += *node.name;
    for (const XmlAttribute& attribute : node.attributes) {
        text += ' ';
        text += attribute.name;
        text += "=\"";
        if (attribute.value) gxml_ampencode(text, *attribute.value);
        text += '"';
    }
    text += node.first_child ? ">" : "/>";
}

}  // namespace

String q5a_xmlToString(const XmlNode& node, bool compact)
{
    String text;
    const auto end_line = [&] {
        if (!compact) text += '\n';
    };
    const auto write = [&](const XmlNode& at) {
        if (at.type == XmlNodeType::text) {
            gxml_ampencode(text, at.text);
        } else if (at.name) {
            write_start_tag(text, at);
        } else {
            return;
        }
        end_line();
    };
    const auto write_end = [&](const XmlNode& at) {
        if (!at.name || !at.first_child) return;
        text += "</";
        text += *at.name;
        text += '>';
        end_line();
    };
    walk_xml_tree(node, write, write_end);
    return text;
}
