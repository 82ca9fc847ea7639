// A call from the engine to its Java host.
//
// What Java hands out meanwhile is let go at the end. An exception that the host throws never
// reaches the engine: it is logged and dropped, and the call has no result.

#pragma once

#include <jni.h>

#include "base/memory.h"
#include "host/device.h"

// A copy of the array; empty for null.
Vector<int32_t> ints_of(JNIEnv* java, jintArray array);

class HostCallback {
public:
    explicit HostCallback(DeviceInfo& device) : device_(device) { ++device.callbacks_at_work; }
    ~HostCallback()
    {
        if (has_frame_) end_frame();
        --device_.callbacks_at_work;
    }
    HostCallback(const HostCallback&) = delete;
    HostCallback& operator=(const HostCallback&) = delete;

    // False when no host has launched anything, as in tests of single modules. Nothing else may be
    // asked then.
    explicit operator bool() const { return device_.host.object != nullptr; }

    // For making and reading Java objects.
    JNIEnv* java();

    // A method that the host lacks is logged and gives false, 0 or null, like one that throws.
    bool call(HostMethod method, ...);
    jint call_int(HostMethod method, ...);
    jobject call_object(HostMethod method, ...);

    // What the host has left in its fields; 0 or nothing for a field that it lacks.
    int32_t int_field(HostField field);
    Vector<int32_t> ints_field(HostField field);

    // From this level of the system on the host gives addresses of pixels in place of arrays.
    bool has_native_pixels() { return int_field(HostField::version_sdk) > 7; }

    // Logs and drops what Java has thrown; true when there was something.
    bool drop_exception(const char* where);

private:
    jmethodID id_of(HostMethod method);
    jfieldID id_of(HostField field);
    void end_frame();

    DeviceInfo& device_;
    bool has_frame_ = false;  // of local references; most calls need none
};
