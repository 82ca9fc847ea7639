// The class TextMaterial3D: a material whose picture is a text in the fonts of the device. One that
// was made without a rectangle has no text: its setters do nothing, and its getters give 0, false
// or undefined.

#include <string>

#include "j3/files/texture_loader.h"
#include "j3script/classes/class_rows.h"
#include "j3script/classes/material3d.h"
#include "j3script/stage/picture_capture.h"
#include "script/clip_methods/clip_drawing_methods.h"

namespace {

// Scripts write the same colour as 0xFFFF0000 or, with bit operations, as a negative number.
uint32_t colour_bits(double number)
{
    return number < 0 ? uint32_t(to_integer<int32_t>(number)) : to_integer<uint32_t>(number);
}

Shared<J3Material> create_with_text(CallArguments& arguments)
{
    Shared<J3Material> material = J3i_Material3D_Create(arguments);
    if (arguments.size() < 3) return material;

    J3TextSettings& settings = material->text.emplace().settings;
    settings.right = arguments.integer();
    settings.bottom = arguments.integer();
    settings.left = arguments.integer();
    settings.top = arguments.integer();
    settings.text = arguments.text().value_or("");
    settings.font_face = arguments.text().value_or("Times New Roman");
    settings.font_height = arguments.integer(12);
    settings.font_colour = colour_bits(arguments.number(0xFF000000));
    return material;
}

// ---- Settings

template <auto field>
void change_setting(J3Material& material, const auto& value)
{
    if (!material.text || material.text->settings.*field == value) return;
    material.text->settings.*field = value;
    mark_changed(material);
}

template <auto field>
ScriptValue get_setting(J3Material& material, CallArguments&)
{
    return material.text ? material.text->settings.*field : J3TextSettings{}.*field;
}

template <auto field, int32_t otherwise>
void set_number(J3Material& material, CallArguments& arguments)
{
    change_setting<field>(material, arguments.integer(otherwise));
}

template <auto field>
void set_required_number(J3Material& material, CallArguments& arguments)
{
    const int32_t value = arguments.integer();
    if (!arguments.has_ended()) change_setting<field>(material, value);
}

template <auto field>
void set_flag(J3Material& material, CallArguments& arguments)
{
    change_setting<field>(material, arguments.is_not_false());
}

// A number loses its fraction.
void set_text(J3Material& material, CallArguments& arguments)
{
    const ScriptValue& value = arguments.any();
    if (value.is_string()) change_setting<&J3TextSettings::text>(material, value.string().view());
    if (!value.is_number()) return;
    const std::string digits = std::to_string(to_integer<int32_t>(value.number()));
    change_setting<&J3TextSettings::text>(material, std::string_view(digits));
}

ScriptValue get_text(J3Material& material, CallArguments&)
{
    if (!material.text) return {};
    return std::string_view(material.text->settings.text);
}

void set_position(J3Material& material, CallArguments& arguments)
{
    set_number<&J3TextSettings::left, 0>(material, arguments);
    set_number<&J3TextSettings::top, 0>(material, arguments);
}

void set_font_face(J3Material& material, CallArguments& arguments)
{
    const auto face = arguments.text();
    if (face) change_setting<&J3TextSettings::font_face>(material, *face);
}

ScriptValue get_font_face(J3Material& material, CallArguments&)
{
    if (!material.text || !material.text->settings.font_face) return {};
    return std::string_view(*material.text->settings.font_face);
}

void set_font_colour(J3Material& material, CallArguments& arguments)
{
    change_setting<&J3TextSettings::font_colour>(material, colour_bits(arguments.number()));
}

int32_t get_font_colour(J3Material& material, CallArguments&)
{
    return material.text ? int32_t(material.text->settings.font_colour) : 0;
}

// As of the last time that the text was drawn.
template <int32_t J3ScrollLimits::*limit>
int32_t get_scroll_limit(J3Material& material, CallArguments&)
{
    return material.text ? material.text->scroll_limits.*limit : 0;
}

// ---- The background. A picture that cannot be had leaves none.

bool set_background(J3Material& material, std::optional<J3Texture> picture)
{
    if (!material.text) return false;
    if (picture || material.text->background_image) mark_changed(material);
    material.text->background_image = std::move(picture);
    return material.text->background_image.has_value();
}

bool attach_background(J3Material& material, CallArguments& arguments)
{
    return bitmap_of(arguments.at(0)) &&
           set_background(material, texture_of_bitmap(arguments, "TEXT_BGIMAGE"));
}

ScriptValue load_background(J3Material& material, CallArguments& arguments)
{
    const auto path = arguments.text();
    if (!path) return {};
    return set_background(material, J3_CreateTextureFromPath(material.context, *path));
}

void clear_background(J3Material& material, CallArguments&) { set_background(material, {}); }

void set_background_colour(J3Material& material, CallArguments& arguments)
{
    const uint32_t colour = colour_bits(arguments.number());
    if (material.text && !arguments.has_ended()) material.text->background_colour = int32_t(colour);
}

int32_t get_background_colour(J3Material& material, CallArguments&)
{
    return material.text ? material.text->background_colour : 0;
}

void get_bitmap_data(J3Material& material, CallArguments& arguments)
{
    BitmapDataRecord* const bitmap = bitmap_of(arguments.any());
    if (bitmap) capture_material(*bitmap, material, J3Side::front, arguments.is_true());
}

constexpr ClassMethod kOwnMethods[] = {
    method_3d<set_text>("setText"),
    method_3d<get_text>("getText"),
    method_3d<set_position>("setPosition"),
    method_3d<get_setting<&J3TextSettings::left>>("getXPosition"),
    method_3d<get_setting<&J3TextSettings::top>>("getYPosition"),

    method_3d<set_font_face>("setFontFace"),
    method_3d<get_font_face>("getFontFace"),
    method_3d<set_required_number<&J3TextSettings::font_height>>("setFontHeight"),
    method_3d<get_setting<&J3TextSettings::font_height>>("getFontHeight"),
    method_3d<set_font_colour>("setFontColor"),
    method_3d<get_font_colour>("getFontColor"),
    method_3d<set_flag<&J3TextSettings::bold>>("setBold"),
    method_3d<get_setting<&J3TextSettings::bold>>("isBold"),
    method_3d<set_flag<&J3TextSettings::italic>>("setItalic"),
    method_3d<get_setting<&J3TextSettings::italic>>("isItalic"),

    method_3d<set_number<&J3TextSettings::align, 0>>("setAlign"),
    method_3d<get_setting<&J3TextSettings::align>>("getAlign"),
    method_3d<set_number<&J3TextSettings::leading, 0>>("setLeading"),
    method_3d<get_setting<&J3TextSettings::leading>>("getLeading"),
    method_3d<set_flag<&J3TextSettings::multiline>>("setMultiline"),
    method_3d<get_setting<&J3TextSettings::multiline>>("isMultiline"),
    method_3d<set_flag<&J3TextSettings::word_wrap>>("setWordwrap"),
    method_3d<get_setting<&J3TextSettings::word_wrap>>("isWordwrap"),
    method_3d<set_number<&J3TextSettings::scroll, 1>>("setScroll"),
    method_3d<get_setting<&J3TextSettings::scroll>>("getScroll"),
    method_3d<get_scroll_limit<&J3ScrollLimits::max_scroll>>("getMaxScroll"),
    method_3d<set_required_number<&J3TextSettings::horizontal_scroll>>("setHScroll"),
    method_3d<get_setting<&J3TextSettings::horizontal_scroll>>("getHScroll"),
    method_3d<get_scroll_limit<&J3ScrollLimits::max_horizontal_scroll>>("getMaxHScroll"),

    method_3d<attach_background>("attachBgImage"),
    method_3d<load_background>("loadBgImage"),
    method_3d<clear_background>("clearBgImage"),
    method_3d<set_background_colour>("setBgColor"),
    method_3d<get_background_colour>("getBgColor"),
    method_3d<get_bitmap_data>("getBitmapData"),
};

const auto kMethods = joined(surface_methods, kOwnMethods);

}  // namespace

constinit const ClassRow text_material_3d_row =
    row_3d<create_with_text>(ObjectType::text_material_3d, kMethods);
