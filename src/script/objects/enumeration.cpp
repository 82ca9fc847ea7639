#include "script/objects/enumeration.h"

#include <algorithm>
#include <span>
#include <string_view>

#include "script/engine_record.h"
#include "script/lookup/member_access.h"
#include "script/objects/accessor_properties.h"
#include "script/objects/script_object.h"
#include "script/values/known_names.h"

namespace {

constexpr std::string_view kButtonNames[] = {"useHandCursor", "enabled", "getDepth",
                                             "scale9Grid",    "filters", "cacheAsBitmap",
                                             "blendMode",     "tabIndex"};

constexpr std::string_view kTextFieldNames[] = {"gridFitType",
                                                "antiAliasType",
                                                "thickness",
                                                "sharpness",
                                                "filters",
                                                "scroll",
                                                "maxscroll",
                                                "borderColor",
                                                "backgroundColor",
                                                "textColor",
                                                "tabIndex",
                                                "autoSize",
                                                "text",
                                                "type",
                                                "htmlText",
                                                "variable",
                                                "hscroll",
                                                "maxhscroll",
                                                "maxChars",
                                                "embedFonts",
                                                "html",
                                                "border",
                                                "background",
                                                "wordWrap",
                                                "password",
                                                "multiline",
                                                "selectable",
                                                "length",
                                                "bottomScroll",
                                                "textWidth",
                                                "textHeight",
                                                "restrict",
                                                "condenseWhite",
                                                "mouseWheelEnabled",
                                                "styleSheet"};

constexpr std::string_view kTextFormatNames[] = {
    "getTextExtent", "font",      "size",   "color",      "url",         "target",       "bold",
    "italic",        "underline", "align",  "leftMargin", "rightMargin", "indent",       "leading",
    "blockIndent",   "tabStops",  "bullet", "display",    "kerning",     "letterSpacing"};

std::span<const std::string_view> fixed_names(ObjectType type)
{
    switch (type) {
        case ObjectType::button:
            return kButtonNames;
        case ObjectType::text_field:
            return kTextFieldNames;
        case ObjectType::text_format:
            return kTextFormatNames;
        default:
            return {};
    }
}

bool is_array(const MemberOwner& owner)
{
    return owner.tag == ScriptValueTag::object &&
           static_cast<const ScriptObject&>(owner).type == ObjectType::array;
}

void add_own_names(const MemberOwner& owner, Vector<ScriptValue>& result)
{
    const bool of_array = is_array(owner);
    const auto is_hidden = [&](const ScriptName& name) {
        return name == names::proto || name == names::prototype || name == names::constructor ||
               (of_array && (name == names::callee || name == names::caller));
    };
    if (!of_array) {
        for (const AccessorProperty& accessor : owner.accessors) {
            result.push_back(accessor.name.string());
        }
    }
    for (const ScriptVariable& variable : owner.members.variables) {
        if (variable.is_deleted() || is_hidden(variable.name)) continue;
        if (!of_array && is_script_object_addProperty(owner, variable.name)) continue;
        result.push_back(variable.name.string());
    }
}

// Whether the class of an object lists the names itself.
bool add_class_names(ScriptEngine& engine, MemberOwner& owner, Vector<ScriptValue>& result)
{
    if (owner.tag != ScriptValueTag::object) return false;
    auto& object = static_cast<ScriptObject&>(owner);
    if (const ClassRow* const row = class_table_of(engine).find(object.type);
        row && row->enumerate) {
        row->enumerate(engine, object, result);
        return true;
    }
    const auto names = fixed_names(object.type);
    for (const std::string_view name : names) result.push_back(name);
    return !names.empty();
}

// Built-in classes lend their own members.
bool is_built_in_class(const MemberOwner& owner)
{
    return get_member(owner, names::prototype).member_owner() == &owner;
}

bool has_member(const MemberOwner& owner, const ScriptName& name)
{
    return vhash_get(owner.members, name) || is_script_object_addProperty(owner, name);
}

}  // namespace

Vector<ScriptValue> q5_scriptEnumerate(ScriptEngine& engine, MemberOwner& owner)
{
    Vector<ScriptValue> result;
    Vector<const MemberOwner*> heirs;  // of the link: what they have has been listed
    const auto is_listed = [&](const ScriptValue& text) {
        if (heirs.empty()) return false;
        const ScriptName name = text.string();
        return std::ranges::any_of(heirs,
                                   [&](const auto* heir) { return has_member(*heir, name); });
    };
    for (MemberOwner* link = &owner; link && heirs.size() < PrototypeChain::kLongest;
         link = get_member(*link, names::proto).member_owner()) {
        // What a movie adds to a built-in class would turn up in all objects of all movies.
        if (link != &owner && is_built_in_class(*link)) break;
        const auto own_names = std::ssize(result);
        const bool is_last = add_class_names(engine, *link, result);
        if (!is_last) add_own_names(*link, result);
        result.erase(std::remove_if(result.begin() + own_names, result.end(), is_listed),
                     result.end());
        if (is_last) break;
        heirs.push_back(link);
    }
    return result;
}
