#include "host/host_callback.h"

#include <cstdarg>

#include "host/device.h"
#include "kernel/log.h"

namespace {

constexpr jint kLocalReferences = 32;

}  // namespace

Vector<int32_t> ints_of(JNIEnv* java, jintArray array)
{
    if (!array) return {};
    Vector<int32_t> values(size_t(java->GetArrayLength(array)));
    java->GetIntArrayRegion(array, 0, jsize(values.size()), values.data());
    return values;
}

HostCallback::HostCallback(DeviceInfo& device) : java_(device.environment), host_(device.host)
{
    if (!java_) return;
    if (!host_ || java_->PushLocalFrame(kLocalReferences) < 0) {
        drop_exception("a callback");
        java_ = nullptr;
        return;
    }
    class_ = java_->GetObjectClass(host_);
}

HostCallback::~HostCallback()
{
    if (!java_) return;
    drop_exception("a callback");
    java_->PopLocalFrame(nullptr);
}

bool HostCallback::call(const char* method, const char* signature, ...)
{
    const jmethodID id = find_method(method, signature);
    if (!id) return false;
    va_list arguments;
    va_start(arguments, signature);
    java_->CallVoidMethodV(host_, id, arguments);
    va_end(arguments);
    return !drop_exception(method);
}

jint HostCallback::call_int(const char* method, const char* signature, ...)
{
    const jmethodID id = find_method(method, signature);
    if (!id) return 0;
    va_list arguments;
    va_start(arguments, signature);
    const jint result = java_->CallIntMethodV(host_, id, arguments);
    va_end(arguments);
    return drop_exception(method) ? 0 : result;
}

jobject HostCallback::call_object(const char* method, const char* signature, ...)
{
    const jmethodID id = find_method(method, signature);
    if (!id) return nullptr;
    va_list arguments;
    va_start(arguments, signature);
    jobject const result = java_->CallObjectMethodV(host_, id, arguments);
    va_end(arguments);
    return drop_exception(method) ? nullptr : result;
}

int32_t HostCallback::int_field(const char* name)
{
    const jfieldID id = java_->GetFieldID(class_, name, "I");
    return drop_exception(name) ? 0 : java_->GetIntField(host_, id);
}

Vector<int32_t> HostCallback::ints_field(const char* name)
{
    const jfieldID id = java_->GetFieldID(class_, name, "[I");
    if (drop_exception(name)) return {};
    return ints_of(java_, static_cast<jintArray>(java_->GetObjectField(host_, id)));
}

bool HostCallback::drop_exception(const char* where)
{
    if (!java_->ExceptionCheck()) return false;
    log_line(LogLevel::error, kLogTag, "The host has thrown an exception in %s", where);
    java_->ExceptionDescribe();
    java_->ExceptionClear();
    return true;
}

jmethodID HostCallback::find_method(const char* name, const char* signature)
{
    if (drop_exception(name)) return nullptr;  // while the arguments were made
    const jmethodID id = java_->GetMethodID(class_, name, signature);
    return drop_exception(name) ? nullptr : id;
}
