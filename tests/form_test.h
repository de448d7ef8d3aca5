#pragma once

#include "tests/matches.h"
#include "tests/pages_test.h"

#include <string>

// "name=value" for each widget in the order of the pages, with ":state" for one that has states.
inline std::string WidgetsOf(const PdfFile& file, const std::string& options = {})
{
    const std::string json = OutputOf("qpdf --json --json-key=acroform " + options + " " + file.Path());
    EXPECT_THAT(json, testing::Not(testing::HasSubstr("WARNING")));
    std::string widgets;
    const char* const pattern = R"x("(appearancestate|fullname|value)": "?(u:)?([^"\n]*))x";
    std::string state;
    for (const auto& match : FindMatches(json, pattern)) {
        if (match[1] == "appearancestate") state = match[3];
        if (match[1] == "fullname") widgets += match[3] + "=";
        if (match[1] == "value") widgets += match[3] + (state.empty() ? "" : ":" + state) + " ";
    }
    return widgets;
}

// A document with an open page for fields, and what other programs make of them.
struct FormTest : PagesTest {
    FormTest() { BeginPage(); }

    void BeginPage()
    {
        pdfAppend(pdf);
        pdfSetFontA(pdf, "Helvetica", 0x19000000, 12, 0, PDF_CP_1252);
    }
    void Finish()
    {
        pdfEndPage(pdf);
        Close();
    }
    // Below the one that was added last.
    int32_t AddText(const char* name, const char* value, int32_t parent = -1)
    {
        const int32_t field = pdfCreateTextField(pdf, name, parent, 0, 0, 50, y -= 30, 200, 20);
        if (value) pdfSetTextFieldValueA(pdf, field, value, "", 0);
        return field;
    }
    int32_t AddBox(const char* name, const char* value, bool isChecked, int32_t parent = -1)
    {
        return pdfCreateCheckBox(pdf, name, value, isChecked, parent, 50, y -= 30, 15, 15);
    }
    int32_t AddRadio(const char* name, const char* value, bool isChecked)
    {
        return pdfCreateRadioButton(pdf, name, value, isChecked, -1, 50, y -= 30, 15, 15);
    }
    TFieldExRecord Record(int32_t field) const
    {
        TFieldExRecord record{.StructSize = sizeof record};
        EXPECT_EQ(pdfGetFieldEx(pdf, field, &record), 1);
        return record;
    }

    double y = 800;
};
