#pragma once

#include "core/objects/base_object.h"
#include "pdf/annotations/annotation.h"

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace Corvane {

// The alignment of a field or form that leaves it to what stands above.
inline constexpr int32_t kInheritedAlign = 4;

// The dictionary of the document's form: what all fields share.
class CPDFAcroForm : public DOCDRV::CBaseObject
{
public:
    enum TSigFlags : int32_t { SignaturesExist = 1, AppendOnly = 2 };

    std::vector<DOCDRV::CBaseObject*> TopFields; // listed when the form is complete
    std::vector<CPDFBaseAnnot*> CalculationOrder;
    std::optional<TDefaultAppearance> DefaultAppearance; // of an imported form, like the alignment
    int32_t TextAlign = kInheritedAlign;
    int32_t SigFlags = 0;
    bool NeedsAppearances = false;
    bool IsLeftToViewers = false;         // as imported forms ask, and no other has come
    bool HasDrawnFields = false;          // from a file that doesn't leave them to viewers
    bool HasDefaults = false;             // those of the first imported form
    int32_t Generation = 0;               // another one whenever it has been emptied
    std::vector<DOCDRV::Bytes> SourceIDs; // of the files that fields came from, by which form data names its form

    // The default resources: fonts by the names that the default appearances have for them, and whatever else an
    // imported form had there.
    std::map<std::string, DOCDRV::CBaseObject*> Fonts;
    std::vector<DOCDRV::TKeptEntry> OtherResources;

    bool HasXFA() const { return FindEntry("/XFA") != nullptr; }
    // Lists a font under its name. It gets another one when that is taken.
    void AddFont(IFont& font);
    // Leaves each field in it once, if it still calculates.
    void CompleteCalculationOrder();
    void Clear();

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;
};

} // namespace Corvane
