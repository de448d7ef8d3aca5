/*
 * Builds and changes a PDF document for Java: each native method turns its handle into the
 * document of a TWrapperInstance and passes the arguments on to the library. Methods that convert
 * a Java string run inside Guarded, since the conversion allocates memory and may throw. Those
 * that only pass numbers mostly call the library directly, where the handle 0 becomes a null
 * document and the answer is 0. CreateNewPdf and ImportPDFFile also change IsImported, from which
 * the rendering methods learn how many pages there are and which are already in the document.
 * GetAnnotations works the other way round and calls back into Java to fill a list.
 */
#include "jni/wrapper.h"

using namespace Corvane::Java;

namespace {

// Java's number of references that a native method may hold is small, so each is given back at once.
template <class Type>
class CLocalRef
{
public:
    CLocalRef(JNIEnv* env, Type object) : m_env(env), m_object(object) {}
    // Runs on early returns too, when a Java exception may be pending; DeleteLocalRef is one of
    // the few JNI functions that may be called then.
    ~CLocalRef() { m_env->DeleteLocalRef(m_object); }
    CLocalRef(const CLocalRef&) = delete;
    CLocalRef& operator=(const CLocalRef&) = delete;

    Type Get() const { return m_object; }

private:
    JNIEnv* const m_env;
    const Type m_object;
};

// The strings go to selectForString in Java, so both sides must agree on their spelling. Any type
// but these two ends up as "Unknown".
const char* AnnotationName(int32_t type)
{
    return type == PDF_ANNOT_FREE_TEXT ? "FreeText" : type == PDF_ANNOT_TEXT ? "Text" : "Unknown";
}

// Ends when Java throws, and leaves the exception to the caller.
void ListAnnotations(JNIEnv* env, IPDF* pdf, jobject list)
{
    const CLocalRef listClass(env, env->GetObjectClass(list));
    // Looked up in the class of the list itself, so any object with a method add(Object) that
    // returns a boolean will do. When there is none, GetMethodID returns null and leaves an
    // exception pending, so no further lookup may follow.
    const jmethodID add = env->GetMethodID(listClass.Get(), "add", "(Ljava/lang/Object;)Z");
    if (!add) return;
    const CLocalRef typeClass(env, env->FindClass("io/veltrix/quinwrap/AnnotationType"));
    if (!typeClass.Get()) return;
    const jmethodID select = env->GetStaticMethodID(typeClass.Get(), "selectForString",
                                                    "(Ljava/lang/String;)Lio/veltrix/quinwrap/AnnotationType;");
    if (!select) return;

    for (int32_t i = 0, count = pdfGetAnnotCount(pdf); i < count; ++i) {
        TAnnotRecordEx record{};
        // An annotation that can't be read is left out, so the list may gain fewer entries than
        // the document has annotations.
        if (!pdfGetAnnotEx(pdf, i, &record)) continue;
        // Both references of a pass are released at its end. However many annotations there are,
        // the function holds at most four at once: two classes, a name and a type.
        const CLocalRef name(env, env->NewStringUTF(AnnotationName(record.Type)));
        if (!name.Get()) return;
        const CLocalRef type(env, env->CallStaticObjectMethod(typeClass.Get(), select, name.Get()));
        // Calling another Java method with an exception pending isn't allowed, so each call is
        // checked before the next.
        if (env->ExceptionCheck()) return;
        env->CallBooleanMethod(list, add, type.Get());
        if (env->ExceptionCheck()) return;
    }
}

} // namespace

NATIVE_METHOD(jboolean, CreateNewPdf)(JNIEnv* env, jclass, jlong handle, jstring path)
{
    // Goes through BeginDocument rather than straight to the library, so that the page flags of a
    // file opened before are dropped as well.
    return Guarded(handle, [&](TWrapperInstance& instance) { return BeginDocument(instance, CJavaString(env, path)); });
}

NATIVE_METHOD(jboolean, OpenOutputFile)(JNIEnv* env, jclass, jlong handle, jstring path)
{
    return Guarded(handle,
                   [&](auto& instance) { return pdfOpenOutputFileA(instance.Document, CJavaString(env, path)); });
}

NATIVE_METHOD(jboolean, SetDocInfo)(JNIEnv* env, jclass, jlong handle, jint key, jstring value)
{
    return Guarded(handle,
                   [&](auto& instance) { return pdfSetDocInfoA(instance.Document, key, CJavaString(env, value)); });
}

NATIVE_METHOD(jboolean, Append)(JNIEnv*, jclass, jlong handle)
{
    return pdfAppend(DocumentOf(handle)) != 0;
}

NATIVE_METHOD(jboolean, EditPage)(JNIEnv*, jclass, jlong handle, jint page)
{
    return pdfEditPage(DocumentOf(handle), page) != 0;
}

NATIVE_METHOD(jboolean, EndPage)(JNIEnv*, jclass, jlong handle)
{
    return pdfEndPage(DocumentOf(handle)) != 0;
}

NATIVE_METHOD(jboolean, CloseFile)(JNIEnv*, jclass, jlong handle)
{
    return pdfCloseFile(DocumentOf(handle)) != 0;
}

NATIVE_METHOD(jboolean, SetBBox)
(JNIEnv*, jclass, jlong handle, jint box, jdouble x1, jdouble y1, jdouble x2, jdouble y2)
{
    return pdfSetBBox(DocumentOf(handle), box, x1, y1, x2, y2) != 0;
}

NATIVE_METHOD(jboolean, SetMatrix)
(JNIEnv*, jclass, jlong handle, jdouble a, jdouble b, jdouble c, jdouble d, jdouble e, jdouble f)
{
    const TMatrix matrix{a, b, c, d, e, f};
    return pdfSetMatrix(DocumentOf(handle), &matrix) != 0;
}

NATIVE_METHOD(jboolean, SaveGraphicsState)(JNIEnv*, jclass, jlong handle)
{
    return pdfSaveGraphicState(DocumentOf(handle)) != 0;
}

NATIVE_METHOD(jboolean, RestoreGraphicsState)(JNIEnv*, jclass, jlong handle)
{
    return pdfRestoreGraphicState(DocumentOf(handle)) != 0;
}

NATIVE_METHOD(jboolean, InsertImageEx)
(JNIEnv* env, jclass, jlong handle, jdouble x, jdouble y, jdouble width, jdouble height, jstring path)
{
    return Guarded(handle, [&](TWrapperInstance& instance) {
        // The library answers with a number here, of which 0 is already a success; hence the
        // comparison with 0 instead of a test for nonzero.
        return pdfInsertImageExA(instance.Document, x, y, width, height, CJavaString(env, path), 1) >= 0;
    });
}

NATIVE_METHOD(jint, TextAnnot)
(JNIEnv* env, jclass, jlong handle, jdouble x, jdouble y, jdouble width, jdouble height, jstring author, jstring text,
 jint icon, jboolean open)
{
    // The handle 0 gives 0, as the library answers for a null document, while an exception gives
    // -1. Otherwise the library's own result goes back unchanged.
    return Guarded<jint>(handle, handle ? -1 : 0, [&](TWrapperInstance& instance) {
        return pdfTextAnnotA(instance.Document, x, y, width, height, CJavaString(env, author), CJavaString(env, text),
                             icon, open);
    });
}

NATIVE_METHOD(jobject, GetAnnotations)(JNIEnv* env, jclass, jlong handle, jobject list)
{
    // The same list goes back in each case: untouched without a handle, and partly filled when
    // Java throws midway. The exception is then still pending and is raised once this method
    // returns.
    if (handle && list) ListAnnotations(env, DocumentOf(handle), list);
    return list;
}

NATIVE_METHOD(jboolean, ImportPDFFile)(JNIEnv*, jclass, jlong handle, jint firstPage, jdouble scaleX, jdouble scaleY)
{
    return Guarded(handle, [&](TWrapperInstance& instance) {
        if (pdfImportPDFFile(instance.Document, firstPage, scaleX, scaleY) <= 0) return false;
        // The whole file is in the document now, so each page is marked and Import won't fetch it
        // a second time. The size stays as it is, because PageCount is taken from it.
        instance.IsImported.assign(instance.IsImported.size(), true);
        return true;
    });
}

NATIVE_METHOD(jint, CloseImportFile)(JNIEnv*, jclass, jlong handle)
{
    return pdfCloseImportFile(DocumentOf(handle));
}
