// The Java object that takes the callbacks, and those of its methods and fields that the engine
// uses. They are looked up once, when the object comes.

#pragma once

#include <jni.h>

#include <array>
#include <cstddef>

enum class HostMethod {
    set_timer,
    time_zone,
    mouse_event_return,
    fscommand2,
    picture_bitmap,
    make_icon,
    choose_font,
    measure_text,
    draw_text,
    download,
    swap_buffer,
    count
};

enum class HostField {
    // Numbers
    version_sdk,
    text_bitmap,
    text_row_length,
    is_premultiplied,
    is_icon_rgba,
    icon_bitmap,
    label_bitmap,
    // Arrays of them
    text_pixels,
    text_extent,
    icon_pixels,
    label_pixels,
    view_size,
    icon_place,
    label_place,
    count
};

// As Java knows them.
const char* name_of(HostMethod method);
const char* name_of(HostField field);

struct HostObject {
    jobject object = nullptr;  // a global reference
    // Null for what the object lacks.
    std::array<jmethodID, size_t(HostMethod::count)> methods = {};
    std::array<jfieldID, size_t(HostField::count)> fields = {};
};

// Lets go of the earlier object. The new one may be null.
void set_host(HostObject& host, JNIEnv* java, jobject object);
