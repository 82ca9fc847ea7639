// The functions of the Java class KetuInterface that need no player: files, bitmaps and figures.

#include <algorithm>

#include "host/bitmap_pixels.h"
#include "host/java_entry.h"
#include "host/java_text.h"
#include "kernel/porting_layer.h"

namespace {

// As many bytes as were asked for and the array has.
size_t size_within(JNIEnv* java, jbyteArray bytes, jint size)
{
    // For an array of 40 bytes, a size of 100 gives 40 and a size of -1 gives 0. A null array
    // gives 0 without being asked for its length.
    return bytes ? size_t(std::clamp(size, 0, java->GetArrayLength(bytes))) : 0;
}

}  // namespace

extern "C" {

// JNI's naming rule builds this symbol from the package, the class and the method, so renaming any
// of them in Java means renaming it here.
JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_fileOpen(JNIEnv* java, jobject,
                                                                      jstring path, jint mode)
{
    // The mode is cast unchecked, so Java's numbers must match those of FileMode. The path text is
    // a temporary that lasts until q5wa_fileOpen returns.
    return run_entry([&] { return q5wa_fileOpen(file_path(java, path).c_str(), FileMode(mode)); });
}

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_fileRead(JNIEnv* java, jobject,
                                                                      jint file, jbyteArray target,
                                                                      jint size)
{
    return run_entry([&] {
        Vector<jbyte> bytes(size_within(java, target, size));
        const size_t read = q5wa_fileRead(file, bytes.data(), bytes.size());
        // Only the bytes really read are copied: after 10 of 40, the rest of the Java array keeps
        // its content. With a null target the buffer is empty, and this test keeps the null from
        // JNI.
        if (read > 0) java->SetByteArrayRegion(target, 0, jsize(read), bytes.data());
        return read;
    });
}

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_fileWrite(JNIEnv* java, jobject,
                                                                       jint file, jbyteArray source,
                                                                       jint size)
{
    return run_entry([&] {
        Vector<jbyte> bytes(size_within(java, source, size));
        // Null arrays and sizes of 0 or less end here, before JNI or the file is touched. The zero
        // is a size_t because all returns of a lambda without a declared type must agree.
        if (bytes.empty()) return size_t{0};
        java->GetByteArrayRegion(source, 0, jsize(bytes.size()), bytes.data());
        return q5wa_fileWrite(file, bytes.data(), bytes.size());
    });
}

// 1, or 0 when the last of what was written did not reach the file.
JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_fileClose(JNIEnv*, jobject, jint file)
{
    return run_entry([&] { return q5wa_fileClose(file); });
}

// Nothing here pairs this with nativeUnLockBitmap; keeping the two calls in step is left to Java.
JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_nativeLockBitmap(JNIEnv* java, jobject,
                                                                              jobject bitmap)
{
    return run_entry([&] { return lock_bitmap(java, bitmap); });
}

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_nativeUnLockBitmap(JNIEnv* java,
                                                                                jobject,
                                                                                jobject bitmap)
{
    return run_entry([&] { return unlock_bitmap(java, bitmap); });
}

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_nativeCheckPixelFromBitmap(
    JNIEnv* java, jobject, jobject bitmap)
{
    return run_entry([&] { return first_byte_of_bitmap(java, bitmap); });
}

// The engine keeps no such figures.

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_getDebugUsedMem(JNIEnv*, jobject)
{
    // Unlike 0, -1 can't be taken for a real amount. Nothing is called, so this entry and the
    // three after it do without run_entry.
    return -1;
}

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_getDebugUsedAdapterMem(JNIEnv*,
                                                                                    jobject)
{
    return -1;
}

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_getDebugUsedTexMem(JNIEnv*, jobject)
{
    return -1;
}

JNIEXPORT jint JNICALL Java_com_varkelo_tovira_KetuInterface_getDebugUsedJ3TexMem(JNIEnv*, jobject)
{
    return -1;
}
}
