/*
 * Stands in for Android's log and bitmap functions on a desktop JVM. The log goes to the standard
 * error stream, and bitmaps are read through JNI from the fields of a Java object.
 * AndroidBitmap_lockPixels builds on AndroidBitmap_getInfo and checks that the direct buffer is as
 * large as the fields claim before it answers 0.
 */
#include "jni/android.h"

#include <cstdarg>
#include <cstdio>

// The log is the standard error stream, and a bitmap any object with the fields of android/graphics/Bitmap.java.

namespace {

constexpr int kBadParameter = -1, kJavaException = -2;

// Null when the object has no such field.
jfieldID FindField(JNIEnv* env, jobject object, const char* name, const char* signature)
{
    const jclass type = env->GetObjectClass(object);
    const jfieldID field = env->GetFieldID(type, name, signature);
    // A failed lookup leaves an exception pending, which would forbid further JNI calls and later
    // surface in Java. Callers learn of the failure from the null.
    if (!field) env->ExceptionClear();
    env->DeleteLocalRef(type);
    return field;
}

template <class Number>
bool ReadField(JNIEnv* env, jobject object, const char* name, Number& number)
{
    const jfieldID field = FindField(env, object, name, "I");
    if (field) number = static_cast<Number>(env->GetIntField(object, field));
    return field != nullptr;
}

} // namespace

int __android_log_print(int priority, const char* tag, const char* format, ...)
{
    va_list arguments;
    va_start(arguments, format);
    // Holds the stream over all three writes, so that lines from several threads don't mix.
    flockfile(stderr);
    std::fprintf(stderr, "%c/%s: ", priority == ANDROID_LOG_ERROR ? 'E' : 'I', tag);
    const int length = std::vfprintf(stderr, format, arguments);
    std::fputc('\n', stderr);
    funlockfile(stderr);
    va_end(arguments);
    return length;
}

int AndroidBitmap_getInfo(JNIEnv* env, jobject bitmap, AndroidBitmapInfo* info)
{
    if (!bitmap) return kBadParameter;
    *info = {};
    // Stops at the first missing field; those after it keep the zeros set above, as flags does in
    // any case.
    const bool isRead =
        ReadField(env, bitmap, "width", info->width) && ReadField(env, bitmap, "height", info->height) &&
        ReadField(env, bitmap, "stride", info->stride) && ReadField(env, bitmap, "format", info->format);
    return isRead ? 0 : kJavaException;
}

int AndroidBitmap_lockPixels(JNIEnv* env, jobject bitmap, void** pixels)
{
    AndroidBitmapInfo info;
    if (const int result = AndroidBitmap_getInfo(env, bitmap, &info); result < 0) return result;
    const jfieldID field = FindField(env, bitmap, "pixels", "Ljava/nio/ByteBuffer;");
    if (!field) return kJavaException;
    const jobject buffer = env->GetObjectField(bitmap, field);
    if (!buffer) return kBadParameter;
    *pixels = env->GetDirectBufferAddress(buffer);
    const int64_t capacity = env->GetDirectBufferCapacity(buffer);
    env->DeleteLocalRef(buffer);

    // A negative int of Java arrives as a huge unsigned number: -1 is stored as 4294967295. Turned
    // back, it fails the tests below.
    const auto number = [](uint32_t value) -> int64_t { return static_cast<int32_t>(value); }; // as Java has it
    const int64_t width = number(info.width), height = number(info.height), stride = number(info.stride);
    // A pixel takes 4 bytes, so 100 by 50 pixels need a stride of at least 400 and then 20000
    // bytes. The products are of 64 bits and can't overflow. A buffer that isn't direct has no
    // address and is refused.
    return *pixels && width > 0 && height > 0 && stride >= 4 * width && capacity >= stride * height ? 0 : kBadParameter;
}

int AndroidBitmap_unlockPixels(JNIEnv*, jobject)
{
    return 0;
}
