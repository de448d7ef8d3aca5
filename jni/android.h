#pragma once

// The four functions of Android that the wrapper calls. Elsewhere desktop/android.cpp stands in for them.

#if defined(__ANDROID__)

#include <android/bitmap.h>
#include <android/log.h>

#else

#include <cstdint>
#include <jni.h>

constexpr int ANDROID_LOG_INFO = 4, ANDROID_LOG_ERROR = 6;
constexpr int32_t ANDROID_BITMAP_FORMAT_RGBA_8888 = 1;

struct AndroidBitmapInfo {
    uint32_t width, height;
    uint32_t stride; // bytes of a row
    int32_t format;
    uint32_t flags;
};

[[gnu::format(printf, 3, 4)]] int __android_log_print(int priority, const char* tag, const char* format, ...);

// These answer 0, or a negative number when they fail.
int AndroidBitmap_getInfo(JNIEnv* env, jobject bitmap, AndroidBitmapInfo* info);
int AndroidBitmap_lockPixels(JNIEnv* env, jobject bitmap, void** pixels);
int AndroidBitmap_unlockPixels(JNIEnv* env, jobject bitmap);

#endif
