// The two functions of the system's "libjnigraphics.so" that the engine uses, for the class Bitmap
// that stands in for the system's own.

#include <jni.h>

extern "C" {

JNIEXPORT int AndroidBitmap_lockPixels(JNIEnv* java, jobject bitmap, void** address)
{
    const jfieldID field =
        java->GetFieldID(java->GetObjectClass(bitmap), "pixels", "Ljava/nio/IntBuffer;");
    *address = java->GetDirectBufferAddress(java->GetObjectField(bitmap, field));
    return *address ? 0 : -1;
}

// Pixels of a direct buffer never move.
JNIEXPORT int AndroidBitmap_unlockPixels(JNIEnv*, jobject) { return 0; }
}
