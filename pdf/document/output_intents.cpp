/*
 * Manages the output intents of a document and writes them as objects that the catalog lists. Use
 * ties an intent to an ICC profile whose stream belongs to the colour spaces, so an intent only
 * points to it. The intents themselves belong to the list, and a reference to one ends when it is
 * deleted or the list is cleared.
 */
#include "pdf/document/output_intents.h"

#include "core/crypto/encrypt.h"
#include "core/syntax/format.h"
#include "pdf/color/colors.h"
#include "pdf/color/icc_color_space.h"
#include "pdf/ground/handles.h"
#include "pdf/writer/writer.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

void CPDFOutputIntent::ForEachChild(const Visitor& visit) const
{
    if (Profile) visit(*Profile);
    VisitKeptObjects(visit);
}

void CPDFOutputIntent::Write(CPDFWriter& writer)
{
    writer.BeginDictionary(*this);
    writer.Out().Write("/Type/OutputIntent");
    writer.WriteReference("/DestOutputProfile", Profile);
    // Without an Info of its own, the intent repeats its output condition there.
    writer.WriteText("/Info", Info.IsEmpty() ? OutputCondition : Info, *this);
    writer.WriteText("/OutputCondition", OutputCondition, *this);
    writer.Security().WriteStringValue(writer.Out(), "/OutputConditionIdentifier", OutputConditionID, Reference());
    writer.WriteText("/RegistryName", RegistryName, *this);
    if (!SubType.IsEmpty())
        writer.Out().Printf("/S%n", SubType.Text());
    else
        writer.Out().Write(writer.Format().IsPDFA() ? "/S/GTS_PDFA1" : "/S/GTS_PDFX");
    writer.EndDictionary(*this);
}

void CPDFOutputIntents::Use(std::span<const uint8_t> profile)
{
    auto& colors = m_core.In<CPDFColors>();
    const int32_t handle = colors.CreateICCBased(profile);
    CICCProfStream& stream = static_cast<CICCBasedColorSpace&>(colors.Space(handle)).Stream();
    // There is one place for a number of components: a second profile with 4 components takes over
    // the intent of the first, while one with 3 gets an intent of its own.
    const auto place = std::ranges::find_if(m_intents, [&](const auto& intent) {
        return intent->Profile && intent->Profile->Components == stream.Components;
    });
    CPDFOutputIntent& intent = place == m_intents.end() ? Add() : **place;
    // With the same profile nothing changes, so texts that were read or set for it survive.
    if (intent.Profile == &stream) return;
    // What a file has said of it was about the other profile.
    intent.DropAsRead();
    intent.KeptEntries().clear();
    intent.Info = intent.RegistryName = {};
    intent.Profile = &stream;
    intent.OutputCondition = stream.Info().Description;
    // Counted after Add, so the first intent in an empty list becomes "ICC 001".
    intent.OutputConditionID = CString(Format("ICC 00%d", Count()));
}

CPDFOutputIntent& CPDFOutputIntents::Intent(int32_t index) const
{
    return *ItemAt(m_intents, index, Error::ValueIndexDoesNotExist);
}

void CPDFOutputIntents::Delete(int32_t index)
{
    if (index < 0) return m_intents.clear();
    // Called for its check of the index alone; erasing past the end would be undefined.
    Intent(index);
    m_intents.erase(m_intents.begin() + index);
}

void CPDFOutputIntents::WriteCatalogEntries(CPDFWriter& writer) const
{
    if (m_intents.empty()) return;
    writer.Out().Write("/OutputIntents[");
    for (const auto& intent : m_intents) writer.WriteReference({}, intent.get());
    writer.Out().Put(']');
}

void CPDFOutputIntents::ForEachRoot(TFileSection section, const CBaseObject::Visitor& visit)
{
    if (section != TFileSection::OutputIntents) return;
    for (const auto& intent : m_intents) visit(*intent);
}

} // namespace Corvane
