#include "base/xml/xml_writer.h"

#include "base/xml/xml_text.h"

namespace {

void write_start_tag(String& text, const XmlElement& node)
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
        const XmlElement* const element = as_element(at);
        if (!element) {
            gxml_ampencode(text, static_cast<const XmlText&>(at).text);
        } else if (element->name) {
            write_start_tag(text, *element);
        } else {
            return;
        }
        end_line();
    };
    const auto write_end = [&](const XmlNode& at) {
        if (!at.first_child || !as_element(at)->name) return;
        text += "</";
        text += *as_element(at)->name;
        text += '>';
        end_line();
    };
    walk_xml_tree(node, write, write_end);
    return text;
}
