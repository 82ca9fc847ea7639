// A call from the engine to its Java host.
//
// What Java hands out meanwhile is let go at the end. An exception that the host throws never
// reaches the engine: it is logged and dropped, and the call has no result.

#pragma once

#include <jni.h>

#include "base/memory.h"

struct DeviceInfo;

// A copy of the array; empty for null.
Vector<int32_t> ints_of(JNIEnv* java, jintArray array);

class HostCallback {
public:
    explicit HostCallback(DeviceInfo& device);
    ~HostCallback();
    HostCallback(const HostCallback&) = delete;
    HostCallback& operator=(const HostCallback&) = delete;

    // False when no host has launched anything, as in tests of single modules. Nothing else may be
    // asked then.
    explicit operator bool() const { return java_ != nullptr; }

    JNIEnv* java() const { return java_; }

    // Calls a method of the host by its name and JNI signature. A method that the host lacks is
    // logged and gives false, 0 or null, like one that throws.
    bool call(const char* method, const char* signature, ...);
    jint call_int(const char* method, const char* signature, ...);
    jobject call_object(const char* method, const char* signature, ...);

    // What the host has left in its fields; 0 or nothing for a field that it lacks.
    int32_t int_field(const char* name);
    Vector<int32_t> ints_field(const char* name);

    // From this level of the system on the host gives addresses of pixels in place of arrays.
    bool has_native_pixels() { return int_field("version_sdk") > 7; }

    // Logs and drops what Java has thrown; true when there was something.
    bool drop_exception(const char* where);

private:
    jmethodID find_method(const char* name, const char* signature);

    JNIEnv* java_;
    jobject host_;
    jclass class_ = nullptr;
};
