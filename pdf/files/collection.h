#pragma once

#include "core/objects/base_object.h"
#include "core/syntax/name_value.h"
#include "core/text/text_string.h"

#include <corvane.h>
#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

namespace Corvane {

class CPDFFiles;

// By the numbers of PDF_COLUMN_...
inline constexpr std::string_view kColumnTypes[] = {
    "/CreationDate", "/Desc", "/F", "/ModDate", "/Size", "/D", "/N", "/S", "/CompressedSize"};

// A column in the list of files.
struct TColField {
    DOCDRV::TNameValue Key;
    DOCDRV::CString Title;
    int32_t Type = PDF_COLUMN_SIZE;
    std::optional<int32_t> Order;
    bool IsVisible = true;
    bool IsEditable = false;
    std::vector<DOCDRV::TKeptEntry> Kept;

    // It shows the values of collection items.
    bool IsCustom() const { return Type >= PDF_COLUMN_CUSTOM_DATE && Type <= PDF_COLUMN_CUSTOM_TEXT; }
};

// How a viewer presents the attached files of a portfolio. Folders, colours and a navigator come only with imported
// documents and are kept entries.
class CPDFCollection : public DOCDRV::CBaseObject
{
public:
    struct TSort {
        DOCDRV::TNameValue Key;
        bool IsAscending = true;
    };

    int32_t View = 0;
    DOCDRV::CString InitialFile; // the name of an attachment
    std::vector<TColField> Schema;
    std::optional<TSort> Sort;

    explicit CPDFCollection(const CPDFFiles& files) : m_files(files) { SetUsed(); }

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;

private:
    const CPDFFiles& m_files;
};

} // namespace Corvane
