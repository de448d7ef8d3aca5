/*
 * Exercises the life of a library instance: how errors are reported, logged or made to stop the
 * work, what freeing a document resets, and which setting values are refused. The fixture
 * registers OnError with itself as user data, so the callback records reports and follows the
 * switches a test has set. Fail and FailOtherwise produce two different errors from one function,
 * since repeated equal errors are reported just once. The icon color serves as a probe, because it
 * returns to its default when the document is emptied.
 */
#include <corvane.h>
#include <gmock/gmock.h>
#include <gtest/gtest.h>
#include <memory>
#include <string>
#include <vector>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// The defaulted comparison lets ElementsAre match number, message and kind together.
struct TReport {
    int32_t Number;
    std::string Message;
    int32_t Kind;

    bool operator==(const TReport&) const = default;
};

class Instance : public testing::Test
{
protected:
    // The members are initialized before this body runs, so the instance already exists when the
    // callback is registered.
    Instance() { pdfSetOnErrorProc(pdf, this, &OnError); }
    ~Instance() override { pdfDeletePDF(pdf); }

    // Deleting the instance from inside its own callback must be refused with 0, whatever else the
    // callback does. Freeing only the document is allowed there. The returned answer tells the
    // library whether to go on, and anything but 0 asks it to stop.
    static int32_t OnError(void* userData, int32_t number, const char* message, int32_t kind)
    {
        auto& self = *static_cast<Instance*>(userData);
        self.reports.push_back({number, message, kind});
        if (self.freesDocument) pdfFreePDF(self.pdf);
        EXPECT_EQ(pdfDeletePDF(self.pdf), 0);
        return self.answer;
    }

    // Fails for want of a record.
    int32_t Fail() { return pdfGetErrLogMessage(pdf, 0, nullptr); }
    // Fails with another error: the log has no such entry.
    int32_t FailOtherwise()
    {
        // The record carries its own size, so that the index -1 is the only thing wrong with the
        // call.
        TErrLogRecord record{sizeof(record)};
        return pdfGetErrLogMessage(pdf, -1, &record);
    }

    const TReport nullPointer{132, "GetErrLogMessage: Pointer cannot be NULL!", PDF_ERROR_VALUE};
    const TReport invalidValue{15, "GetErrLogMessage: Invalid value!", PDF_ERROR_VALUE};

    IPDF* pdf = pdfNewPDF();
    std::vector<TReport> reports;
    int32_t answer = 0;
    bool freesDocument = false;
};

} // namespace

TEST_F(Instance, ReportsAnErrorOnceUntilAnotherOneHappens)
{
    EXPECT_EQ(pdfGetErrorMessage(pdf), nullptr);
    EXPECT_EQ(Fail(), 0);
    EXPECT_EQ(Fail(), 0);
    EXPECT_EQ(FailOtherwise(), 0);
    EXPECT_EQ(Fail(), 0);
    // Four failures give three reports: the second repeats the first and stays silent, while the
    // last is reported again because another error came between.
    EXPECT_THAT(reports, ElementsAre(nullPointer, invalidValue, nullPointer));
    EXPECT_STREQ(pdfGetErrorMessage(pdf), "Pointer cannot be NULL!");
}

TEST_F(Instance, StopsWorkWhenTheErrorModeOrTheCallbackWantsIt)
{
    for (const bool byMode : {true, false}) {
        reports.clear();
        pdfSetErrorMode(pdf, byMode ? PDF_ERROR_MODE_STOP_VALUE : 0);
        // Only one cause is active in a round: the first stops by mode with an answer of 0, the
        // second has mode 0 and a callback that answers 1.
        answer = !byMode;
        pdfSetIconColor(pdf, 1);
        FailOtherwise();
        EXPECT_EQ(pdfGetIconColor(pdf), 0x99FFFFu) << "the document was emptied";
        // Whatever fails from now on fails with the same error, in silence.
        pdfSetIconColor(pdf, 1);
        EXPECT_EQ(Fail(), 0);
        EXPECT_EQ(pdfGetIconColor(pdf), 1u);
        EXPECT_THAT(reports, ElementsAre(invalidValue));
        EXPECT_STREQ(pdfGetErrorMessage(pdf), "Invalid value!");
        // A stopped instance stays in its failed state, so the next round needs a new one. The
        // callback belongs to the old instance and has to be registered again.
        pdfDeletePDF(std::exchange(pdf, pdfNewPDF()));
        pdfSetOnErrorProc(pdf, this, &OnError);
    }
}

TEST_F(Instance, OutlivesACallbackThatFreesItsDocument)
{
    freesDocument = true;
    pdfSetIconColor(pdf, 1);
    Fail();
    // The default color shows that the document was freed, yet the instance was not stopped:
    // unlike in the test above, a different error is still reported.
    EXPECT_EQ(pdfGetIconColor(pdf), 0x99FFFFu);
    EXPECT_EQ(FailOtherwise(), 0);
    EXPECT_THAT(reports, ElementsAre(nullPointer, invalidValue));
}

TEST_F(Instance, LeavesOutTheFunctionNameOrWritesToTheLog)
{
    pdfSetErrorMode(pdf, PDF_ERROR_MODE_NO_FUNCTION_NAME);
    Fail();
    ASSERT_EQ(reports.size(), 1u);
    EXPECT_EQ(reports[0].Message, "Pointer cannot be NULL!");

    pdfSetErrorMode(pdf, static_cast<int32_t>(PDF_ERROR_MODE_USE_ERROR_LOG));
    FailOtherwise();
    // With the log in use the error no longer reaches the callback, so the count stays at the one
    // from before.
    EXPECT_EQ(reports.size(), 1u);
    ASSERT_EQ(pdfGetErrLogMessageCount(pdf), 1);
    TErrLogRecord record{sizeof(record)};
    ASSERT_EQ(pdfGetErrLogMessage(pdf, 0, &record), 1);
    EXPECT_STREQ(record.Message, "Invalid value!");
    EXPECT_EQ(record.ObjectNumber, -1);
    EXPECT_EQ(record.Position, -1);
    EXPECT_EQ(record.SourceFile, nullptr);
    EXPECT_EQ(record.SourceLine, 0);

    // Freeing the document leaves the log alone. Only pdfClearErrorLog empties it.
    pdfFreePDF(pdf);
    EXPECT_EQ(pdfGetErrLogMessageCount(pdf), 1);
    // A record that claims another size than the library knows is refused.
    record.StructSize = sizeof record - 4;
    EXPECT_EQ(pdfGetErrLogMessage(pdf, 0, &record), 0);
    pdfClearErrorLog(pdf);
    EXPECT_EQ(pdfGetErrLogMessageCount(pdf), 0);
}

TEST_F(Instance, KeepsSomeSettingsAndResetsOthersWhenItsDocumentIsFreed)
{
    pdfSetBorderStyle(pdf, PDF_BORDER_DASHED);
    pdfSetImportFlags(pdf, 7);
    pdfSetUseGlobalImpFiles(pdf, 5);
    pdfSetPDFVersion(pdf, PDF_VERSION_A1B);
    pdfSetIconColor(pdf, 1);
    pdfSetUseTransparency(pdf, 0);
    pdfFreePDF(pdf);
    EXPECT_EQ(pdfGetBorderStyle(pdf), PDF_BORDER_DASHED);
    EXPECT_EQ(pdfGetImportFlags(pdf), 7);
    // The setting acts as a switch: the 5 from above is read back as 1.
    EXPECT_EQ(pdfGetUseGlobalImpFiles(pdf), 1);
    EXPECT_EQ(pdfGetPDFVersion(pdf), PDF_VERSION_1_4);
    EXPECT_EQ(pdfGetIconColor(pdf), 0x99FFFFu);
    EXPECT_EQ(pdfGetUseTransparency(pdf), 1);
}

TEST_F(Instance, RefusesSettingsOutOfTheirRange)
{
    // The values are mostly the edges of the ranges with their neighbors outside. Some ranges have
    // gaps: a JPEG quality of 0 is refused between -1 and 1, and filter 7 is accepted although 4
    // and 6 are not.
    const struct {
        int32_t (*set)(IPDF*, int32_t);
        int32_t (*get)(IPDF*);
        std::vector<int32_t> accepted, refused;
    } settings[] = {
        {pdfSetJPEGQuality, pdfGetJPEGQuality, {-1000, -1, 1, 1000}, {-1001, 0, 1001}},
        {pdfSetResolution, pdfGetResolution, {72, 4800}, {71, 4801}},
        {pdfSetCompressionFilter, pdfGetCompressionFilter, {0, 3, 7}, {-1, 4, 6, 8}},
        {pdfSetCompressionLevel, pdfGetCompressionLevel, {0, 3}, {-1, 4}},
        {pdfSetPDFVersion, pdfGetPDFVersion, {0, 22}, {-1, 23}},
        {pdfSetTabLen, pdfGetTabLen, {1, 256}, {0, 257}},
        {pdfSetBidiMode, pdfGetBidiMode, {0, 2}, {-1, 3}},
        {pdfSetWMFPixelPerInch, pdfGetWMFPixelPerInch, {2000, 3000}, {1999, 3001}},
    };
    for (const auto& setting : settings) {
        for (const int32_t value : setting.accepted) {
            EXPECT_EQ(setting.set(pdf, value), 1) << value;
            EXPECT_EQ(setting.get(pdf), value);
        }
        for (const int32_t value : setting.refused) {
            EXPECT_EQ(setting.set(pdf, value), 0) << value;
            // A refused value must leave the setting alone, so it still holds the last accepted
            // one. That is why the accepted values have to be tried first.
            EXPECT_EQ(setting.get(pdf), setting.accepted.back());
        }
    }
}

TEST_F(Instance, TestsItself)
{
    testing::internal::CaptureStderr();
    testing::internal::CaptureStdout();
    EXPECT_EQ(pdfSelfTest(pdf), 1);
    const std::string report = testing::internal::GetCapturedStderr();
    EXPECT_THAT(report,
                testing::HasSubstr("SHA256: 0C47DF254E4DACAABAF61A8461B5DD07472CE16EF9373CD4C7D259C05AEC3F26 ok"));
    EXPECT_THAT(report, testing::Not(testing::HasSubstr("wrong!")));
    EXPECT_THAT(testing::internal::GetCapturedStdout(), testing::HasSubstr("Exceptions work well"));
}
