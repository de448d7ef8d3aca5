/*
 * Tests how output intents are added, read back, deleted and written, both through the C functions
 * and through the document's own list. The fixture loads one sRGB profile and keeps a reference to
 * the list inside the document, so the C functions see what a test adds there. Written files are
 * checked from outside with mutool, whose paths count array entries from 1, while the library's
 * indexes start at 0.
 */
#include "core/base/bytes.h"
#include "pdf/color/icc_profile_stream.h"
#include "pdf/document/output_intents.h"
#include "tests/document_test.h"

#include <fstream>
#include <gmock/gmock.h>
#include <iterator>

using namespace Corvane;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

struct OutputIntents : DocumentTest {
    OutputIntents()
    {
        std::ifstream in("/usr/share/color/icc/ghostscript/srgb.icc", std::ios::binary);
        data.assign(std::istreambuf_iterator<char>(in), {});
        profile.SetProfile(data);
    }

    CPDFOutputIntents& intents = static_cast<CPDFCore&>(*pdf).In<CPDFOutputIntents>();
    DOCDRV::Bytes data;
    CICCProfStream profile;
};

TEST_F(OutputIntents, AreWrittenAsTheStandardOfTheFileWantsThem)
{
    // With an empty SubType the name follows from the version; a given one is written as it is.
    // The closing >> makes sure that a longer name can't match.
    const struct {
        int32_t version;
        const char* subType;
        const char* written;
    } cases[] = {
        {PDF_VERSION_A2B, "", "/S/GTS_PDFA1>>"},
        {PDF_VERSION_X4, "", "/S/GTS_PDFX>>"},
        {PDF_VERSION_1_7, "/ISO_PDFE1", "/S/ISO_PDFE1>>"},
    };
    for (const auto& c : cases) {
        pdfSetPDFVersion(pdf, c.version);
        Create();
        for (int i = 0; i < 2; ++i) {
            CPDFOutputIntent& intent = intents.Add();
            intent.Profile = &profile;
            intent.OutputCondition = DOCDRV::CString("Screen");
            intent.OutputConditionID = DOCDRV::CString("sRGB");
            intent.SubType = DOCDRV::TNameValue(c.subType);
        }
        // The 1 is the number of intents left, not a mere sign of success: the same call gives 0
        // below when none remain.
        EXPECT_EQ(pdfDeleteOutputIntent(pdf, 1), 1);
        Close();
        const std::string root =
            OutputOf("mutool show -g " + std::string(file.Path()) + " trailer/Root/OutputIntents/1");
        // Info was never set, so the text of OutputCondition has to stand in for it.
        EXPECT_THAT(root, HasSubstr("/Info(Screen)/OutputCondition(Screen)/OutputConditionIdentifier(sRGB)"));
        EXPECT_THAT(root, HasSubstr(c.written));
        profile.Reset();
        profile.SetUsed();
    }
}

TEST_F(OutputIntents, AreReadBackWithTheirProfile)
{
    // The stale pointer shows that a text the intent lacks is set to null and not left as the
    // caller had it.
    TOutputIntentRecord record{.StructSize = sizeof(record), .InfoA = "old"};
    intents.Add();
    ASSERT_EQ(pdfGetOutputIntent(pdf, 0, &record), 1);
    EXPECT_EQ(record.InfoA, nullptr);
    intents.Intent(0).Profile = &profile;
    intents.Intent(0).Info = DOCDRV::CString(u"Bildschirm");
    ASSERT_EQ(pdfGetOutputIntent(pdf, 0, &record), 1);
    EXPECT_EQ(DOCDRV::Bytes(record.Profile, record.Profile + record.ProfileSize), data);
    EXPECT_EQ(record.NumComponents, 3);
    EXPECT_EQ(record.InfoW, std::u16string(u"Bildschirm"));

    // Reading reports failure with 0, deleting with a negative number, as 0 is a valid count
    // there.
    EXPECT_EQ(pdfGetOutputIntent(pdf, 1, &record), 0);
    record.StructSize = sizeof record - 4;
    EXPECT_EQ(pdfGetOutputIntent(pdf, 0, &record), 0);
    EXPECT_LT(pdfDeleteOutputIntent(pdf, 1), 0);
    EXPECT_EQ(pdfDeleteOutputIntent(pdf, -1), 0);
    EXPECT_EQ(pdfGetOutputIntentCount(pdf), 0);
    EXPECT_THAT(errors, ElementsAre("GetOutputIntent: Value index does not exist!",
                                    "GetOutputIntent: Structur size must be set to sizeof(StructureName)!",
                                    "DeleteOutputIntent: Value index does not exist!"));
}

TEST_F(OutputIntents, AreOneForEachNumberOfComponents)
{
    const std::string folder = "/usr/share/color/icc/ghostscript/";
    const auto add = [&](const char* name) { return pdfAddOutputIntentA(pdf, (folder + name).c_str()); };
    const auto description = [&](int32_t index) {
        TOutputIntentRecord record{.StructSize = sizeof(record)};
        EXPECT_EQ(pdfGetOutputIntent(pdf, index, &record), 1);
        return std::string(record.OutputConditionA) + ", " + record.OutputConditionIDA;
    };
    Create();
    // A second CMYK profile gets index 0 again, since an intent with four components is there
    // already. The sRGB profile has three and so gets an intent of its own.
    EXPECT_EQ(add("ps_cmyk.icc"), 0);
    EXPECT_EQ(add("default_cmyk.icc"), 0);
    EXPECT_EQ(add("default_cmyk.icc"), 0);
    EXPECT_EQ(pdfAddOutputIntentEx(pdf, data.data(), static_cast<uint32_t>(data.size())), 1);
    EXPECT_EQ(description(0), "Artifex CMYK SWOP Profile, ICC 001");
    EXPECT_EQ(description(1), "Artifex Software sRGB ICC Profile, ICC 002");
    // An ICC profile starts with a header of 128 bytes and a tag count of 4, so 131 bytes are one
    // too few.
    EXPECT_LT(pdfAddOutputIntentEx(pdf, data.data(), 131), 0);
    EXPECT_LT(add("nothing.icc"), 0);
    EXPECT_THAT(errors, ElementsAre("AddRenderingIntentEx: Invalid or damaged ICC profile!",
                                    "AddRenderingIntent: Cannot open file!"));
    Close();
    const std::string written =
        OutputOf("mutool show -b " + std::string(file.Path()) + " trailer/Root/OutputIntents/2/DestOutputProfile");
    // Compared as a bool, so that a failure doesn't print the whole binary profile.
    EXPECT_TRUE(written == std::string(data.begin(), data.end()));
}
