#include "pdf/document/catalog.h"

#include "core/crypto/encrypt.h"
#include "pdf/document/doc_info.h"
#include "pdf/document/output_intents.h"
#include "pdf/navigation/destinations.h"
#include "pdf/navigation/page_labels.h"
#include "pdf/navigation/threads.h"
#include "pdf/pages/pages.h"
#include "pdf/trees/name_trees.h"
#include "pdf/writer/writer.h"

#include <iterator>
#include <span>
#include <string_view>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr std::string_view kPageLayouts[] = {"/SinglePage",     "/OneColumn",   "/TwoColumnLeft",
                                             "/TwoColumnRight", "/TwoPageLeft", "/TwoPageRight"};
constexpr std::string_view kPageModes[] = {"",       "/UseOutlines",   "/UseThumbs", "/FullScreen",
                                           "/UseOC", "/UseAttachments"};

void WriteChoice(CStream& out, std::string_view key, std::span<const std::string_view> names, int32_t choice)
{
    if (choice >= 0 && choice < std::ssize(names) && !names[choice].empty()) out.Printf("%s%s", key, names[choice]);
}

} // namespace

void CPDFCatalog::Write(CPDFWriter& writer)
{
    const auto& settings = m_core.Settings.Document;
    CStream& out = writer.Out();
    writer.BeginDictionary(*this);
    out.Write("/Type/Catalog");
    writer.WriteReference("/Pages", &m_core.In<CPDFPages>().Root());
    // AES with 256 bits came to PDF 1.7 as an extension.
    if (writer.Security().IsAES256() && !FindEntry("/Extensions"))
        out.Write("/Extensions<</ADBE<</BaseVersion/1.7/ExtensionLevel 3>>>>");
    writer.WriteText("/Lang", CString(Language), *this);
    writer.WriteReference("/Metadata", &m_core.In<CPDFDocInfo>().Metadata());
    writer.WriteReference("/Dests", &m_core.In<CPDFDestinations>().OldDests);
    m_core.In<CPDFNameTrees>().WriteNames(writer);
    m_core.In<CPDFOutputIntents>().WriteList(writer);
    writer.WriteReference("/PageLabels", m_core.In<CPDFPageLabels>().Tree());
    WriteChoice(out, "/PageLayout", kPageLayouts, settings.PageLayout);
    WriteChoice(out, "/PageMode", kPageModes, settings.PageMode);
    writer.WriteReference("/Threads", &m_core.In<CPDFThreads>());
    ViewerPreferences.Write(out);
    writer.EndDictionary(*this);
}

void CPDFCatalog::Free() noexcept
{
    Language.clear();
    ViewerPreferences = {};
    Reset();
    SetUsed();
}

} // namespace Corvane
