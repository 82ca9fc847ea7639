/*
 * Ties the Java host object to the engine: two tables hold Java names and signatures, and set_host
 * turns them into JNI ids for one object. The rows are found by enum value, so they must stand in
 * the order of HostMethod and HostField. The ids are kept beside a global reference and replaced
 * together with it.
 */
#include "host/host_object.h"

namespace {

struct Member {
    const char* name;
    const char* signature;
};

// By HostMethod.
constexpr Member kMethods[] = {
    {"callback_knlSetTimer", "(I)V"},
    {"callback_GetTimezone", "()I"},
    {"callback_getMouseEventReturn", "(III)V"},
    {"callback_fscommand2", "(Ljava/lang/String;I[Ljava/lang/String;)V"},
    {"callback_PictureBitmap", "(ILjava/lang/String;)Landroid/graphics/Bitmap;"},
    {"callback_makeIconRawdraw", "(II)V"},
    {"callback_GetFont", "(II)V"},
    {"callback_FontMeasureText", "(Ljava/lang/String;I)V"},
    {"callback_FontDraw", "(Ljava/lang/String;II)V"},
    {"callback_downloadHttpContents", "(ILjava/lang/String;Ljava/lang/String;)I"},
    {"callback_swapbuffer", "()V"},
};
// Finds a row too few or too many, but not two rows that have changed places.
static_assert(std::size(kMethods) == size_t(HostMethod::count));

// By HostField.
constexpr Member kFields[] = {
    {"version_sdk", "I"},
    {"fontbitmap_address", "I"},
    {"fbwidth", "I"},
    {"premultiplied_enable", "I"},
    {"skbitmap_rgba_or_not", "I"},
    {"mIconbitmap_32bit", "I"},
    {"mFontBitmap_address", "I"},
    {"fontbuffer", "[I"},
    {"MeasureInfo", "[I"},
    {"linearicon", "[I"},
    {"labelbuffer", "[I"},
    {"viewrect", "[I"},
    {"iconrect", "[I"},
    {"labelrect", "[I"},
};
static_assert(std::size(kFields) == size_t(HostField::count));

}  // namespace

const char* name_of(HostMethod method) { return kMethods[size_t(method)].name; }
const char* name_of(HostField field) { return kFields[size_t(field)].name; }

void set_host(HostObject& host, JNIEnv* java, jobject object)
{
    if (host.object) java->DeleteGlobalRef(host.object);
    host = {};
    if (!object) return;

    // The reference passed in ends when the native call returns; the global one lasts until the
    // next set_host.
    host.object = java->NewGlobalRef(object);
    const jclass type = java->GetObjectClass(object);
    for (size_t i = 0; i < host.methods.size(); ++i) {
        host.methods[i] = java->GetMethodID(type, kMethods[i].name, kMethods[i].signature);
        // A failed lookup gives null and leaves an exception, which must go before the next
        // lookup.
        java->ExceptionClear();
    }
    for (size_t i = 0; i < host.fields.size(); ++i) {
        host.fields[i] = java->GetFieldID(type, kFields[i].name, kFields[i].signature);
        java->ExceptionClear();
    }
    java->DeleteLocalRef(type);
}
