// Native functions of other classes of the application: small services that its Java side would
// have no other way to get.

#include <GLES2/gl2.h>
#include <fcntl.h>
#include <jni.h>
#include <unistd.h>

#include <cstdlib>
#include <ctime>
#include <string_view>

#include "kernel/log.h"

namespace {

// The sum of the first two amounts behind "MemTotal:", in bytes; -1 when there is none. The text
// ends with a NUL.
int64_t total_memory_in(std::string_view meminfo)
{
    constexpr std::string_view key = "MemTotal:";
    int64_t total = -1;
    size_t position = 0;
    for (int found = 0; found < 2; ++found) {
        position = meminfo.find(key, position);
        if (position == std::string_view::npos) break;
        position += key.size();
        const int64_t kilobytes = std::strtoll(meminfo.data() + position, nullptr, 10);
        total = (found == 0 ? 0 : total) + kilobytes * 1024;
    }
    return total;
}

int64_t total_memory()
{
    const int file = open("/proc/meminfo", O_RDONLY | O_CLOEXEC);
    if (file < 0) {
        log_line(LogLevel::warning, kSystemTag, "Unable to open /proc/meminfo");
        return -1;
    }
    char text[256] = "";
    const ssize_t size = read(file, text, sizeof text - 1);
    close(file);
    if (size < 0) {
        log_line(LogLevel::warning, kSystemTag, "Unable to read /proc/meminfo");
        return -1;
    }
    return total_memory_in({text, size_t(size)});
}

// An object that a field holds; null when there is no such field.
jobject getObjectField(JNIEnv* java, jobject object, const char* name, const char* signature)
{
    if (!object) return nullptr;
    const jfieldID id = java->GetFieldID(java->GetObjectClass(object), name, signature);
    if (id) return java->GetObjectField(object, id);
    log_line(LogLevel::warning, kSystemTag, "There is no field %s", name);
    java->ExceptionClear();
    return nullptr;
}

}  // namespace

extern "C" {

JNIEXPORT jstring JNICALL Java_com_varkelo_tovira_LauncherModel_DateFormatyyyyMMddHHmm(
    JNIEnv* java, jobject, jlong milliseconds)
{
    const time_t seconds = time_t(milliseconds / 1000);
    tm local{};
    localtime_r(&seconds, &local);
    char text[32] = "";
    std::strftime(text, sizeof text, "%Y%m%d%H%M", &local);
    return java->NewStringUTF(text);
}

JNIEXPORT jlong JNICALL Java_com_varkelo_tovira_Utilities_getTotalMemory(JNIEnv*, jobject)
{
    return total_memory();
}

JNIEXPORT jstring JNICALL Java_com_varkelo_tovira_TvrSettingHelper_getRendererName(JNIEnv* java,
                                                                                   jobject)
{
    const GLubyte* const name = glGetString(GL_RENDERER);  // null without a context
    return java->NewStringUTF(name ? reinterpret_cast<const char*>(name) : "OpenGL ES 2.0");
}

JNIEXPORT jobject JNICALL Java_android_view_TvrAdvancedScroller_nativegetsession(JNIEnv* java,
                                                                                 jobject view)
{
    jobject const attach_info =
        getObjectField(java, view, "mAttachInfo", "Landroid/view/View$AttachInfo;");
    return getObjectField(java, attach_info, "mSession", "Landroid/view/IWindowSession;");
}
}
