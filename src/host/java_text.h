// Texts between Java and the engine. Java has units of 16 bits; the engine has UTF-8 in which each
// unit is written for itself, because scripts know no characters beyond 16 bits.

#pragma once

#include <jni.h>

#include <string_view>

#include "base/memory.h"

// A new local reference, null when Java has no memory left. A text that is no UTF-8 comes from
// older content and is in the local code page.
jstring java_text(JNIEnv* java, std::string_view text);
jstring java_text(JNIEnv* java, std::u16string_view text);

// Empty for null.
String engine_text(JNIEnv* java, jstring text);

// The same as the system's file names have it: pairs of units are one character of four bytes.
String file_path(JNIEnv* java, jstring path);
