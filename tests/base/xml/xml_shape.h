// A tree in one line: a[x=1]{'text' b} is an element a with an attribute, a text and an element b.

#pragma once

#include <string>

#include "base/xml/xml_tree.h"

inline std::string shape_of(const XmlNode& top)
{
    String shape;
    const auto enter = [&](const XmlNode& node) {
        if (!shape.empty() && shape.back() != '{') shape += ' ';
        if (const auto text = q5a_xmlGetText(node)) shape += "'" + String(*text) + "'";
        shape += q5a_xmlGetNodeName(node).value_or("");
        for (const XmlAttribute& attribute : attributes_of(node)) {
            shape += '[' + attribute.name;
            if (attribute.value) shape += '=' + *attribute.value;
            shape += ']';
        }
        if (node.first_child) shape += '{';
    };
    const auto leave = [&](const XmlNode& node) {
        if (node.first_child) shape += '}';
    };
    walk_xml_tree(top, enter, leave);
    return std::string(shape);
}
