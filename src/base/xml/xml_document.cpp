#include "base/xml/xml_document.h"

#include <algorithm>

#include "base/xml/xml_tree.h"

namespace {

XmlDocument* document_of(const XmlNode& node)
{
    const XmlElement* const root = q5a_xmlFindRoot(node);
    return root ? root->document.get() : nullptr;
}

// A field of the node's document, or what stands for it where there is none.
template <class Field, class Result>
Result read(const XmlNode& node, Field XmlDocument::*field, Result without_document)
{
    const XmlDocument* const document = document_of(node);
    return document ? Result(document->*field) : without_document;
}

void set_part(std::optional<String>& part, std::optional<std::string_view> value)
{
    if (!value || value->data() != kXmlKeepPart) part = std::optional<String>(value);
}

}  // namespace

void q5a_xmlSetDecl(XmlNode& node, std::optional<std::string_view> version,
                    std::optional<std::string_view> encoding,
                    std::optional<std::string_view> standalone)
{
    XmlDocument* const document = document_of(node);
    if (!document) return;
    set_part(document->version, version);
    set_part(document->encoding, encoding);
    set_part(document->standalone, standalone);
}

using Text = std::optional<std::string_view>;

Text q5a_xmlGetDeclVersion(const XmlNode& node)
{
    return read(node, &XmlDocument::version, Text());
}

Text q5a_xmlGetDeclEncoding(const XmlNode& node)
{
    return read(node, &XmlDocument::encoding, Text());
}

Text q5a_xmlGetDeclStandalone(const XmlNode& node)
{
    return read(node, &XmlDocument::standalone, Text());
}

void q5a_xmlSetIgnoreWhite(XmlNode& node, XmlIgnoreWhite value)
{
    if (XmlDocument* const document = document_of(node)) document->ignore_white = value;
}

XmlIgnoreWhite q5a_xmlGetIgnoreWhite(const XmlNode& node)
{
    return read(node, &XmlDocument::ignore_white, XmlIgnoreWhite::not_set);
}

int8_t q5a_xmlGetStatus(const XmlNode& node)
{
    return read(node, &XmlDocument::status, int8_t(-1));
}

Text gxml_error(const XmlNode& node) { return read(node, &XmlDocument::error, Text()); }

namespace {

constexpr uint32_t kNoLength = 0xFFFFFFFF;

}  // namespace

bool q5a_xmlLoadedFlag(const XmlNode& node)
{
    return read(node, &XmlDocument::state, XmlParseState::not_started) == XmlParseState::complete;
}

uint32_t q5a_xmlLoadedLen(const XmlNode& node)
{
    return read(node, &XmlDocument::parse_position, kNoLength);
}

uint32_t gxml_docsize(const XmlNode& node)
{
    return read(node, &XmlDocument::text_length, kNoLength);
}

const XmlProcessingInstruction* gxml_pi(const XmlNode& node, std::string_view target)
{
    const XmlDocument* const document = document_of(node);
    if (!document) return nullptr;
    const auto found =
        std::ranges::find(document->instructions, target, &XmlProcessingInstruction::target);
    return found != document->instructions.end() ? &*found : nullptr;
}
