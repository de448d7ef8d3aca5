/*
 * Runs small lambdas and whole interface calls through the guard that stands between C++ code and
 * a C host. Value and Succeeded turn exceptions into return codes, and the error callback stores
 * the message in the fixture's reported. The later tests call the interface again from inside
 * callbacks and from a second thread while a document is being written.
 */
#include "pdf/ground/returned_texts.h"
#include "pdf/interface/guard.h"
#include "pdf/pdf.h"

#include <future>
#include <gtest/gtest.h>
#include <new>
#include <stdexcept>
#include <thread>

using namespace Corvane;

namespace {

struct Guard : testing::Test {
    Guard()
    {
        // The lambda captures nothing and gets the fixture back through OnErrorData.
        pdf.Settings.OnErrorData = this;
        pdf.Settings.OnError = [](void* self, int32_t, const char* message, int32_t) {
            return static_cast<Guard*>(self)->OnError(message);
        };
    }
    int32_t OnError(const char* message)
    {
        reported = message;
        // Frees the document while the call that reported the error is still running on it.
        if (freesDocument) pdfFreePDF(&pdf);
        return 0;
    }

    CPDF pdf;
    std::string reported;
    bool freesDocument = false;
};

} // namespace

TEST_F(Guard, TurnsWhateverIsThrownIntoACode)
{
    const struct {
        void (*fail)();
        int32_t code;
        const char* message;
    } failures[] = {
        {[] { throw CDrvException(Error::NoOpenPage); }, Error::NoOpenPage, "Draw: No open page!"},
        {[] { throw CDetailedException(Error::ActionsDeleted, {"3"}); }, Error::ActionsDeleted,
         "Draw: 3 Actions deleted!"},
        {[] { throw std::bad_alloc(); }, Error::OutOfMemory, "Draw: Out of memory!"},
        {[] { throw std::length_error(""); }, Error::OutOfMemory, "Draw: Out of memory!"},
        {[] { throw 1; }, Error::UnknownError, "Draw: Unknown error!"},
    };
    for (const auto& failure : failures) {
        pdf.ClearLastError();
        const auto draw = [&](CPDFCore&) {
            failure.fail();
            return 1;
        };
        // Value hands back the error code itself, Succeeded below reduces the same failure to 0.
        // The guard puts the name it is given before the message.
        EXPECT_EQ(Value(&pdf, "Draw", draw), failure.code);
        EXPECT_EQ(reported, failure.message);
        EXPECT_EQ(Succeeded(&pdf, "Draw", draw), 0);
    }
}

TEST_F(Guard, GoesOnAfterAWarningUnlessTheHostStopsTheWork)
{
    bool wentOn = false;
    const auto draw = [&](CPDFReturnedTexts& texts) {
        const char16_t* const text = texts.Keep(std::u16string(u"still there"));
        // Both calls below share the flag, so it must not keep its value from the first one.
        wentOn = false;
        try {
            pdf.Warn(Error::FontNotFound);
        } catch (const CDrvException&) {
            // Reached in the second call, when the callback has already freed the document. The
            // text must stay readable until the work has unwound.
            EXPECT_TRUE(std::u16string(text) == u"still there");
            throw;
        }
        wentOn = true;
    };
    EXPECT_EQ(Succeeded(&pdf, "Draw", draw), 1);
    EXPECT_TRUE(wentOn);

    pdf.ClearLastError();
    freesDocument = true;
    // A value other than the default, so that its return to the default shows that the document
    // was emptied. The instance itself lives on.
    pdf.Settings.Document.PageMode = PDF_PAGE_MODE_LAYERS;
    EXPECT_EQ(Succeeded(&pdf, "Draw", draw), 0);
    EXPECT_FALSE(wentOn);
    EXPECT_EQ(pdf.Settings.Document.PageMode, PDF_PAGE_MODE_DEFAULT);
    EXPECT_FALSE(pdf.IsGone());
}

TEST_F(Guard, LetsCallbacksOnlyAskWhileTheDocumentIsWritten)
{
    pdfCreateNewPDFA(&pdf, nullptr);
    pdfAppend(&pdf);
    ASSERT_EQ(pdfCreateSeparationCS(&pdf, "Red", PDF_COLOR_SPACE_RGB, -1, 255), 0);
    pdfEndPage(&pdf);
    // The callback casts the void* back to IPDF*, so it must have been made from an IPDF* and not
    // from a CPDF*.
    pdfSetProgressProc(&pdf, static_cast<IPDF*>(&pdf), nullptr, [](void* data, int32_t) {
        auto* const instance = static_cast<IPDF*>(data);
        EXPECT_EQ(pdfGetPageCount(instance), 1);
        const uint8_t* packet = nullptr;
        uint32_t size = 0;
        EXPECT_TRUE(pdfGetMetadata(instance, PDF_METADATA_DOCUMENT, 0, &packet, &size) && size > 0);
        EXPECT_EQ(pdfChangeSeparationColor(instance, 0, 0, PDF_COLOR_SPACE_CMYK, -1), 0);
        EXPECT_EQ(pdfDeleteOutputIntent(instance, -1), Error::NotSupported);
        return 0;
    });
    EXPECT_EQ(pdfCloseFile(&pdf), 1);
    // The callback keeps the latest message, so this also shows that the refused
    // pdfDeleteOutputIntent, called afterwards, told its caller by its code alone.
    EXPECT_EQ(reported, "ChangeSeparationColor: Feature or value not supported!");
}

TEST_F(Guard, LetsAnotherThreadReadTheLog)
{
    pdfEnableMutex(&pdf, 1);
    pdfSetErrorMode(&pdf, PDF_ERROR_MODE_STOP_VALUE);
    // Not even a callback that waits for a reader of the log holds the work up.
    pdfSetProgressProc(&pdf, static_cast<IPDF*>(&pdf), nullptr, [](void* data, int32_t) {
        // Waiting in get() would block for good if the reader needed a lock that is held during
        // the callback. The count is also the callback's result, 0 while the log is empty.
        return std::async(std::launch::async, pdfGetErrLogMessageCount, static_cast<IPDF*>(data)).get();
    });
    // Its destructor asks for the stop and joins, even when an ASSERT leaves the test early, so
    // the thread ends before the fixture's document does.
    const std::jthread reader([&](std::stop_token stop) {
        TErrLogRecord record{.StructSize = sizeof(TErrLogRecord)};
        while (!stop.stop_requested()) pdfGetErrLogMessage(&pdf, pdfGetErrLogMessageCount(&pdf), &record);
    });
    for (int i = 0; i < 100; ++i) {
        ASSERT_EQ(pdfCreateNewPDFA(&pdf, "/dev/null") && pdfAppend(&pdf) && pdfEndPage(&pdf) && pdfCloseFile(&pdf), 1);
    }
    EXPECT_EQ(reported, "");
}
