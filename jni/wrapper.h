#pragma once

#include "jni/android.h"

#include <atomic>
#include <corvane.h>
#include <cstdint>
#include <jni.h>
#include <optional>
#include <string>
#include <vector>

// What the native methods of the Java class share. They use the library through corvane.h, as any other host does.
#define NATIVE_METHOD(Result, Name) extern "C" JNIEXPORT Result JNICALL Java_io_veltrix_quinwrap_Corvane_##Name

#define LOG_INFO(...) __android_log_print(ANDROID_LOG_INFO, "corvane", __VA_ARGS__)
#define LOG_ERROR(...) __android_log_print(ANDROID_LOG_ERROR, "corvane", __VA_ARGS__)

namespace Corvane::Java {

// Java holds its address.
struct TWrapperInstance {
    IPDF* Document = nullptr;
    // For each page of the open file. The document has the objects, and may be emptied at any time.
    std::vector<bool> IsImported;

    // Another thread may abort.
    std::atomic<IRasterizer*> Rasterizer = nullptr;
    std::atomic<bool> Aborted = false;

    int32_t PageCount() const { return static_cast<int32_t>(IsImported.size()); }
};

inline TWrapperInstance* InstanceOf(jlong handle)
{
    return reinterpret_cast<TWrapperInstance*>(static_cast<uintptr_t>(handle));
}

// Null for the handle 0, to which every function of the library answers 0.
inline IPDF* DocumentOf(jlong handle)
{
    return handle ? InstanceOf(handle)->Document : nullptr;
}

// Begins an empty document, in memory when the path is null. Unlike other new ones it keeps images as fine as they are.
bool BeginDocument(TWrapperInstance& instance, const char* path);

// A string of Java in true UTF-8, which the JVM's own conversion doesn't give beyond 16 bits. Null stays null.
class CJavaString
{
public:
    CJavaString(JNIEnv* env, jstring string);
    operator const char*() const { return m_text ? m_text->c_str() : nullptr; }
    const char* OrEmpty() const { return m_text ? m_text->c_str() : ""; }

private:
    std::optional<std::string> m_text;
};

// Logs why the work of a native method ended early: the exception that is being handled.
void LogException() noexcept;

// No exception may reach the JVM.
template <class Result, class Work>
Result Guarded(jlong handle, Result failed, const Work& work) noexcept
{
    if (!handle) return failed;
    try {
        return static_cast<Result>(work(*InstanceOf(handle)));
    } catch (...) {
        LogException();
        return failed;
    }
}

template <class Work>
jboolean Guarded(jlong handle, const Work& work) noexcept
{
    return Guarded<jboolean>(handle, JNI_FALSE, work);
}

} // namespace Corvane::Java
