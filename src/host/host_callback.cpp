/*
 * Carries calls from the engine to the Java host through JNI and clears up after them. A call
 * takes its id from the tables of the host object, marks its method as the innermost callback
 * while Java runs, and then drops any exception. A frame of local references is opened when java()
 * is first used, and the destructor pops it. Everything goes through the environment in the device
 * block, which must be that of the calling thread.
 */
#include "host/host_callback.h"

#include <cstdarg>

#include "base/scoped_value.h"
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

JNIEnv* HostCallback::java()
{
    // A failed push leaves an exception pending, which is cleared before the throw. has_frame_ is
    // still false then, so the destructor pops nothing.
    if (!has_frame_ && device_.environment->PushLocalFrame(kLocalReferences) < 0) {
        drop_exception("a callback");
        throw std::bad_alloc();
    }
    has_frame_ = true;
    return device_.environment;
}

bool HostCallback::call(HostMethod method, ...)
{
    const jmethodID id = id_of(method);
    if (!id) return false;
    const ScopedValue innermost(device_.innermost_callback, std::optional(method));
    va_list arguments;
    va_start(arguments, method);
    device_.environment->CallVoidMethodV(device_.host.object, id, arguments);
    va_end(arguments);
    return !drop_exception(name_of(method));
}

jint HostCallback::call_int(HostMethod method, ...)
{
    const jmethodID id = id_of(method);
    if (!id) return 0;
    const ScopedValue innermost(device_.innermost_callback, std::optional(method));
    va_list arguments;
    va_start(arguments, method);
    const jint result = device_.environment->CallIntMethodV(device_.host.object, id, arguments);
    va_end(arguments);
    // After an exception the returned number means nothing, so 0 takes its place.
    return drop_exception(name_of(method)) ? 0 : result;
}

jobject HostCallback::call_object(HostMethod method, ...)
{
    const jmethodID id = id_of(method);
    if (!id) return nullptr;
    // The frame is opened before the call, so that the returned reference belongs to it. It ends
    // with this HostCallback and must not be kept longer.
    JNIEnv* const environment = java();
    const ScopedValue innermost(device_.innermost_callback, std::optional(method));
    va_list arguments;
    va_start(arguments, method);
    jobject const result = environment->CallObjectMethodV(device_.host.object, id, arguments);
    va_end(arguments);
    return drop_exception(name_of(method)) ? nullptr : result;
}

int32_t HostCallback::int_field(HostField field)
{
    const jfieldID id = id_of(field);
    return id ? device_.environment->GetIntField(device_.host.object, id) : 0;
}

Vector<int32_t> HostCallback::ints_field(HostField field)
{
    const jfieldID id = id_of(field);
    if (!id) return {};
    return ints_of(java(), static_cast<jintArray>(java()->GetObjectField(device_.host.object, id)));
}

bool HostCallback::drop_exception(const char* where)
{
    JNIEnv* const java = device_.environment;
    if (!java->ExceptionCheck()) return false;
    log_line(LogLevel::error, kLogTag, "The host has thrown an exception in %s", where);
    java->ExceptionDescribe();
    java->ExceptionClear();
    return true;
}

jmethodID HostCallback::id_of(HostMethod method)
{
    // With an exception pending, JNI forbids most calls, the method call among them.
    if (has_frame_ && drop_exception(name_of(method))) return nullptr;  // in making the arguments
    const jmethodID id = device_.host.methods[size_t(method)];
    if (!id) log_line(LogLevel::error, kLogTag, "The host has no method %s", name_of(method));
    return id;
}

jfieldID HostCallback::id_of(HostField field)
{
    const jfieldID id = device_.host.fields[size_t(field)];
    if (!id) log_line(LogLevel::error, kLogTag, "The host has no field %s", name_of(field));
    return id;
}

void HostCallback::end_frame()
{
    drop_exception("a callback");
    device_.environment->PopLocalFrame(nullptr);
}
