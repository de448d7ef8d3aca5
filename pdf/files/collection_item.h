#pragma once

#include "core/objects/base_object.h"
#include "core/syntax/name_value.h"
#include "core/text/text_string.h"

#include <variant>
#include <vector>

namespace Corvane {

struct TColItemEntry {
    DOCDRV::TNameValue Key;
    std::variant<double, DOCDRV::CString> Value; // a date is a text
    DOCDRV::CString Prefix;
};

// What the columns of a portfolio show for one file.
class CPDFColItem : public DOCDRV::CBaseObject
{
public:
    std::vector<TColItemEntry> Entries;

    CPDFColItem() { SetUsed(); }

    const TColItemEntry* Find(const DOCDRV::TNameValue& key) const;
    // Without a prefix the one before stays.
    void Set(TColItemEntry entry);

    void Write(CPDFWriter& writer) override;
};

} // namespace Corvane
