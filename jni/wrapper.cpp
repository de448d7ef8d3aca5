/*
 * Creates and deletes the instances that Java holds as handles, and implements the helpers that
 * the other native methods share. CreateInstance joins a TWrapperInstance to a new library
 * document and sends the library's errors to the log; DeleteInstance takes both down again. In
 * between, BeginDocument starts each new document, CJavaString converts the arguments, and
 * LogException reports what Guarded has caught.
 */
#include "jni/wrapper.h"

#include "core/text/utf.h"

#include <exception>
#include <new>

using namespace Corvane::Java;

namespace {

int32_t Corvane_Error(void*, int32_t, const char* message, int32_t)
{
    // The message goes through "%s" because a percent sign in it would otherwise be read as a
    // format.
    LOG_ERROR("%s", message);
    return 0;
}

} // namespace

CJavaString::CJavaString(JNIEnv* env, jstring string)
{
    // Leaves m_text without a value, which is not the same as an empty string: the first converts
    // to a null pointer, the second to "".
    if (!string) return;
    const jsize length = env->GetStringLength(string);
    std::vector<jchar> units(static_cast<size_t>(length));
    if (length > 0) env->GetStringRegion(string, 0, length, units.data());
    m_text = DOCDRV::ConvUTF16ToUTF8(std::u16string(units.begin(), units.end()));
}

void Corvane::Java::LogException() noexcept
{
    try {
        // Throws the current exception again to find out its type. This works only while one is
        // being handled; without one the program would terminate.
        throw;
    } catch (const std::bad_alloc&) {
        LOG_ERROR("Out of memory!");
    } catch (const std::exception& error) {
        LOG_ERROR("Unexpected error: %s", error.what());
    } catch (...) {
        LOG_ERROR("Unexpected error!");
    }
}

bool Corvane::Java::BeginDocument(TWrapperInstance& instance, const char* path)
{
    // Cleared before the attempt, so that even if it fails no flag of the former file remains and
    // PageCount is 0.
    instance.IsImported.clear();
    const bool isNew = pdfCreateNewPDFA(instance.Document, path) != 0;
    pdfSetSaveNewImageFormat(instance.Document, 0);
    return isNew;
}

NATIVE_METHOD(jlong, CreateInstance)(JNIEnv*, jclass)
{
    LOG_INFO("Create instance...");
    // Returns null instead of throwing, since this method runs outside of Guarded and no exception
    // may reach the JVM.
    auto* const instance = new (std::nothrow) TWrapperInstance;
    IPDF* const pdf = instance ? pdfNewPDF() : nullptr;
    if (!pdf) {
        delete instance;
        LOG_INFO("CreateInstance() failed: Out of memory!");
        return 0;
    }
    instance->Document = pdf;
    // Set first, so that errors in the settings below can already be logged.
    pdfSetOnErrorProc(pdf, nullptr, Corvane_Error);
    pdfSetCompressionFilter(pdf, PDF_FILTER_FLATE);
    pdfSetSaveNewImageFormat(pdf, 0);
    pdfSetGStateFlags(pdf, PDF_GSTATE_UTF8, 0);
    return static_cast<jlong>(reinterpret_cast<uintptr_t>(instance));
}

NATIVE_METHOD(void, DeleteInstance)(JNIEnv*, jclass, jlong handle)
{
    TWrapperInstance* const instance = InstanceOf(handle);
    if (!instance) return;
    LOG_INFO("Delete instance...");
    // The library wants the address of a plain pointer, which the atomic member can't give. The
    // rasterizer was created for the document and so goes before it.
    IRasterizer* rasterizer = instance->Rasterizer;
    rasDeleteRasterizer(&rasterizer);
    pdfDeletePDF(instance->Document);
    delete instance;
}
