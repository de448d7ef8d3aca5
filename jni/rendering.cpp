/*
 * Opens a PDF file and renders its pages into Android bitmaps. OpenPDFFile only counts the pages;
 * PrepareForRender brings a page into the document when it is first wanted and computes its size
 * in pixels, and RenderPage then draws it. They share the instance: IsImported tells which pages
 * are there, and one Rasterizer is kept and given a new buffer for each bitmap. Abort may come
 * from another thread and sets a flag that stays until the next PrepareForRender, so RenderPage
 * has to follow that call.
 */
#include "core/base/saturate.h"
#include "jni/wrapper.h"

#include <array>

using namespace Corvane::Java;
using DOCDRV::Saturate;

namespace {

constexpr int32_t kImportFlags = PDF_IMPORT_AS_PAGE | 0x019F0000, kImportFlags2 = 4;

// The pixels of a bitmap, which stay in their place meanwhile.
class CLockedPixels
{
public:
    CLockedPixels(JNIEnv* env, jobject bitmap)
        : m_env(env), m_bitmap(bitmap), m_result(AndroidBitmap_lockPixels(env, bitmap, &m_pixels))
    {}
    ~CLockedPixels()
    {
        // Only a lock that succeeded may be undone.
        if (m_result >= 0) AndroidBitmap_unlockPixels(m_env, m_bitmap);
    }
    CLockedPixels(const CLockedPixels&) = delete;
    CLockedPixels& operator=(const CLockedPixels&) = delete;

    int Result() const { return m_result; }
    void* Pixels() const { return m_pixels; }

private:
    JNIEnv* const m_env;
    const jobject m_bitmap;
    // Must be declared before m_result. Members are initialised in this order, and locking writes
    // the address here; the other way round, the null would overwrite it.
    void* m_pixels = nullptr;
    const int m_result;
};

// Null for a page that isn't in the document, or isn't any more.
IPage* ImportedPage(const TWrapperInstance& instance, int32_t page)
{
    // Pages count from 1 and the flags from 0. The index isn't checked, so callers compare the
    // page with PageCount first.
    return instance.IsImported[static_cast<size_t>(page - 1)] ? pdfGetPageObject(instance.Document, page) : nullptr;
}

bool Import(TWrapperInstance& instance, int32_t page)
{
    // Not a copy but the proxy object of std::vector<bool>, so the assignment below writes into
    // the vector itself.
    auto isImported = instance.IsImported[static_cast<size_t>(page - 1)];
    if (isImported) return true;
    LOG_INFO("Import page %d", page);
    IPDF* const pdf = instance.Document;
    const int32_t pageCount = pdfGetPageCount(pdf);
    if (!pdfEditPage(pdf, page)) return false;
    isImported = pdfImportPageEx(pdf, page, 1, 1) >= 0;
    pdfEndPage(pdf);
    if (isImported) return true;
    LOG_ERROR("Failed to import page %d", page);
    // Removes what the failed import has added, from the last page down so that the remaining
    // numbers stay valid. If there were 3 pages and now there are 5, page 5 goes and then page 4.
    for (int32_t added = pdfGetPageCount(pdf); added > pageCount; --added) pdfDeletePage(pdf, added);
    return false;
}

bool Attach(TWrapperInstance& instance, void* pixels, const AndroidBitmapInfo& info)
{
    const auto width = static_cast<int32_t>(info.width), height = static_cast<int32_t>(info.height);
    const auto stride = static_cast<int32_t>(info.stride);
    // The rasterizer outlives the bitmap, whose pixels are only held for one call, so it gets the
    // current address and size each time. Only the first render of an instance creates one.
    if (instance.Rasterizer) return rasAttachImageBuffer(instance.Rasterizer, nullptr, pixels, width, height, stride);
    instance.Rasterizer =
        rasCreateRasterizer(instance.Document, nullptr, pixels, width, height, stride, PDF_PIXEL_RGBA);
    return instance.Rasterizer != nullptr;
}

bool Render(TWrapperInstance& instance, int32_t page, int32_t mode, const TMatrix& matrix)
{
    TRasterParams params{.StructSize = sizeof(TRasterParams),
                         .Flags = PDF_RENDER_TRANSPARENT | PDF_RENDER_FLATTEN_ALPHA,
                         .FitMode = mode,
                         .FillBackground = 1,
                         .Matrix = matrix,
                         .MarginColor = 0xFFFFFF};
    // An abort since PrepareForRender skips the rendering altogether. A page that was never
    // imported reaches the library as null.
    const bool isRendered = !instance.Aborted && pdfRenderPage(instance.Document, ImportedPage(instance, page),
                                                               instance.Rasterizer, &params);
    // The rasterizer forgets an abort that comes just before it begins.
    const bool isAborted = instance.Aborted;
    if (isAborted)
        LOG_INFO("Rendering aborted...");
    else if (isRendered)
        LOG_INFO("Page rendered!");
    else
        LOG_ERROR("Failed to render page %d", page);
    return isRendered && !isAborted;
}

} // namespace

NATIVE_METHOD(jint, OpenPDFFile)(JNIEnv* env, jclass, jlong handle, jstring path, jint passwordKind, jstring password)
{
    return Guarded<jint>(handle, -1, [&](TWrapperInstance& instance) {
        IPDF* const pdf = instance.Document;
        const CJavaString file(env, path);
        LOG_INFO("Open PDF file: %s", file.OrEmpty());
        // The instance is reused from file to file, so a document that is still open is discarded
        // before the new one begins.
        if (pdfHaveOpenDoc(pdf)) pdfFreePDF(pdf);
        BeginDocument(instance, nullptr);
        pdfSetImportFlags(pdf, kImportFlags);
        pdfSetImportFlags2(pdf, kImportFlags2);
        const int32_t result = pdfOpenImportFileA(pdf, file, passwordKind, CJavaString(env, password));
        const int32_t count = result < 0 ? result : pdfGetInPageCount(pdf);
        // Covers an error from opening, an error from counting and a file without pages.
        // BeginDocument has cleared the flags, so PageCount stays 0 and later requests for a page
        // are refused.
        if (count <= 0) return count;
        LOG_INFO("Page count %d", count);
        // All flags start as false: 12 pages get the indexes 0 to 11, and each page is imported
        // only when PrepareForRender asks for it.
        instance.IsImported.resize(static_cast<size_t>(count));
        return count;
    });
}

NATIVE_METHOD(jboolean, PrepareForRender)
(JNIEnv* env, jclass, jlong handle, jint page, jint mode, jfloat scale, jint frameWidth, jint frameHeight, jint flags,
 jintArray size)
{
    LOG_INFO("Calc page size: FrameWidth %d FrameHeight %d", frameWidth, frameHeight);
    return Guarded(handle, [&](TWrapperInstance& instance) {
        // The only place where an abort is taken back. RenderPage leaves the flag alone, or an
        // abort between the two calls would be lost.
        instance.Aborted = false;
        if (page < 1 || page > instance.PageCount()) {
            LOG_ERROR("Invalid page number! Requested: %d, Available: %d", page, instance.PageCount());
            return false;
        }
        // Comes before the check of the array, so the page stays imported even when the call fails
        // after this.
        if (!Import(instance, page)) return false;
        if (!size || env->GetArrayLength(size) < 2) {
            LOG_ERROR("Cannot access Size parameter!");
            return false;
        }
        // A negative frame width or height stands for that of the page, as the library reports it.
        if (frameWidth < 0) frameWidth = Saturate<int32_t>(pdfGetPageWidth(instance.Document));
        if (frameHeight < 0) frameHeight = Saturate<int32_t>(pdfGetPageHeight(instance.Document));
        std::array<jint, 2> pixels{};
        if (rasCalcPagePixelSize(ImportedPage(instance, page), mode, scale, frameWidth, frameHeight, flags, &pixels[0],
                                 &pixels[1]) <= 0)
            return false;
        LOG_INFO("Image size: %d x %d", pixels[0], pixels[1]);
        env->SetIntArrayRegion(size, 0, 2, pixels.data());
        // The size has been written by now, but an abort during the import or the calculation
        // still gives false, so that Java needn't go on to render.
        return !instance.Aborted;
    });
}

NATIVE_METHOD(jboolean, RenderPage)
(JNIEnv* env, jclass, jlong handle, jint page, jint x, jint y, jfloat scale, jint mode, jobject bitmap)
{
    LOG_INFO("Render page %d", page);
    return Guarded(handle, [&](TWrapperInstance& instance) {
        // With no file open PageCount is 0 and every page number ends here. The check also keeps
        // ImportedPage within its vector.
        if (page < 1 || page > instance.PageCount()) {
            LOG_ERROR("No open PDF file!");
            return false;
        }
        AndroidBitmapInfo info;
        if (const int result = AndroidBitmap_getInfo(env, bitmap, &info); result < 0) {
            LOG_ERROR("AndroidBitmap_getInfo() failed! ErrCode %d", result);
            return false;
        }
        // Attach hands the pixels over as PDF_PIXEL_RGBA, so a bitmap of another format must be
        // refused before it is locked.
        if (info.format != ANDROID_BITMAP_FORMAT_RGBA_8888) {
            LOG_ERROR("Pixel Format must be ANDROID_BITMAP_FORMAT_RGBA_8888!");
            return false;
        }
        // Lives until the lambda returns, so the pixels stay locked during Attach and Render and
        // are released on each way out.
        const CLockedPixels locked(env, bitmap);
        if (locked.Result() < 0) {
            LOG_ERROR("Cannot lock bitmap! ErrCode %d", locked.Result());
            return false;
        }
        if (!Attach(instance, locked.Pixels(), info)) {
            LOG_ERROR("Out of memory!");
            return false;
        }
        // The matrix scales both axes alike and moves the page by x and y.
        return Render(instance, page, mode, {scale, 0, 0, scale, static_cast<double>(x), static_cast<double>(y)});
    });
}

NATIVE_METHOD(void, Abort)(JNIEnv*, jclass, jlong handle)
{
    TWrapperInstance* const instance = InstanceOf(handle);
    if (!instance) return;
    // The flag is set before the rasterizer is told. If the rasterizer hasn't begun and forgets
    // the call, Render still finds the flag.
    instance->Aborted = true;
    rasAbort(instance->Rasterizer);
}

NATIVE_METHOD(jint, GetPageWidth)(JNIEnv*, jclass, jlong handle)
{
    return Saturate<jint>(pdfGetPageWidth(DocumentOf(handle)));
}

NATIVE_METHOD(jint, GetPageHeight)(JNIEnv*, jclass, jlong handle)
{
    return Saturate<jint>(pdfGetPageHeight(DocumentOf(handle)));
}
