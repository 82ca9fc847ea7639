// What the Java host does for the engine.

#include "host/device.h"
#include "host/host_callback.h"
#include "host/java_text.h"
#include "host/name_lookup.h"
#include "kernel/log.h"
#include "kernel/porting_layer.h"

void q5wa_knlSetTimer(DeviceInfo& device, uint32_t milliseconds)
{
    if (HostCallback host{device}) host.call(HostMethod::set_timer, jint(milliseconds));
}

// Without a host the answer is 0, the same as for a time zone of 0.
int32_t q5wa_knlGetTimezone(DeviceInfo& device)
{
    HostCallback host(device);
    return host ? host.call_int(HostMethod::time_zone) : 0;
}

void q5wa_knlFinalize(DeviceInfo& device)
{
    // initialize_and_play looks at this pointer after the first tick: null tells it that the
    // player has ended, and the start then counts as failed.
    device.player = nullptr;
    forget_name_lookups();
    log_line(LogLevel::debug, kLogTag, "q5wa_knlFinalize munmap ok");
}

// Only the text reaches the log; the number is dropped.
void q5wa_knlReportError(int32_t, const char* text)
{
    log_line(LogLevel::error, kLogTag, "q5wa_knlReportError = %s", text);
}

void q5wa_knlFscommand(const char* command, const char* arguments)
{
    log_line(LogLevel::info, kLogTag, "[Fscommand cmd : %s par : %s", command, arguments);
}

// Copies the arguments into a Java array of strings and passes it with its length. If the array or
// one of the strings cannot be made, the host is not called at all.
void q5wa_knlFscommand2(DeviceInfo& device, const char* command, std::span<const String> arguments)
{
    HostCallback host(device);
    if (!host) return;
    JNIEnv* const java = host.java();
    const jsize count = jsize(arguments.size());
    const jobjectArray texts =
        java->NewObjectArray(count, java->FindClass("java/lang/String"), nullptr);
    if (host.drop_exception("fscommand2")) return;
    for (jsize i = 0; i < count; ++i) {
        const jstring text = java_text(java, std::string_view(arguments[size_t(i)]));
        if (!text) return;
        java->SetObjectArrayElement(texts, i, text);
        // Local references otherwise last until the native call returns to Java, and a long list
        // could fill their table. The array keeps the string alive.
        java->DeleteLocalRef(text);
    }
    host.call(HostMethod::fscommand2, java_text(java, std::string_view(command)), count, texts);
}

void q5wa_knlMouseEventReturn(DeviceInfo& device, int32_t code, int16_t x, int16_t y)
{
    if (HostCallback host{device}) {
        host.call(HostMethod::mouse_event_return, jint(code), jint(x), jint(y));
    }
}
