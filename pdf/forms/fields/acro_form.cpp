#include "pdf/forms/fields/acro_form.h"

#include "font/font.h"
#include "pdf/writer/entry_writer.h"
#include "pdf/writer/write_references.h"

#include <unordered_set>

namespace Corvane {

using namespace DOCDRV;

void CPDFAcroForm::AddFont(IFont& font)
{
    font.SetUsed();
    const std::string wanted = font.Name();
    for (int i = 1; Fonts.try_emplace(font.Name(), &font).first->second != &font; ++i)
        font.SetName(Format("%s_%d", wanted, i));
}

void CPDFAcroForm::CompleteCalculationOrder()
{
    std::unordered_set<const CPDFBaseAnnot*> seen;
    std::erase_if(CalculationOrder, [&](const CPDFBaseAnnot* field) {
        return !field->Actions.FindTriggerAction(PDF_EVENT_CALCULATE) || !seen.insert(field).second;
    });
}

void CPDFAcroForm::Clear()
{
    Reset();
    TopFields.clear();
    CalculationOrder.clear();
    DefaultAppearance.reset();
    TextAlign = kInheritedAlign;
    SigFlags = 0;
    IsLeftToViewers = HasDrawnFields = HasDefaults = false;
    ++Generation;
    SourceIDs.clear();
    Fonts.clear();
    OtherResources.clear();
}

void CPDFAcroForm::ForEachChild(const Visitor& visit) const
{
    for (CBaseObject* const field : TopFields) visit(*field);
    for (const auto& [name, font] : Fonts) visit(*font);
    for (const TKeptEntry& entry : OtherResources) VisitObjects(entry.Value, visit);
    VisitKeptObjects(visit);
}

void CPDFAcroForm::Write(CPDFWriter& writer)
{
    CEntryWriter entries(writer, *this);
    const auto writeFonts = [&] {
        for (const auto& [name, font] : Fonts) entries.Reference(name, font);
    };
    writer.BeginDictionary(*this);
    entries.References("/Fields", TopFields);
    WriteReferences(writer.Out(), "/CO", CalculationOrder);
    if (!Fonts.empty() || !OtherResources.empty())
        entries.Dictionary(
            "/DR", [&] { entries.Dictionary("/Font", writeFonts); }, OtherResources);
    if (NeedsAppearances) entries.Boolean("/NeedAppearances", true);
    if (SigFlags != 0) entries.Integer("/SigFlags", SigFlags);
    writer.EndDictionary(*this);
}

} // namespace Corvane
