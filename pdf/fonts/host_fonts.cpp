/*
 * Searches the host's fonts by name and style, loads the programs of those found, and reports the
 * known fonts and CMaps to the caller. A search walks the caller's order of sources, settles on
 * one list entry, and only then has m_programs load its file. The family and PostScript lookups
 * all end in the same private search, so they share its rules for style and for files that fail to
 * load.
 */
#include "pdf/fonts/host_fonts.h"

#include "font/font_match.h"
#include "font/host/host_files.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

// Has to hold before a number is cast to THostFontKind, since an order may also hold numbers of
// other sources.
bool IsHostSource(int32_t source)
{
    return source >= 0 && static_cast<size_t>(source) < kHostFontKinds;
}

} // namespace

int32_t CPDFHostFonts::AddFontSearchPath(std::string_view path, bool isRecursive)
{
    m_fonts.AddSearchPath(path, isRecursive);
    // Counts the whole list, not just what this path added.
    return static_cast<int32_t>(m_fonts.Count());
}

int32_t CPDFHostFonts::SetCMapDir(std::string_view path, int32_t flags)
{
    if (flags & PDF_CMAP_DIR_LATER)
        m_cmaps.AddDirectoryLater(path, flags & PDF_CMAP_DIR_RECURSIVE);
    else
        m_cmaps.AddDirectory(path, flags & PDF_CMAP_DIR_RECURSIVE);
    return CMapCount();
}

int32_t CPDFHostFonts::EnumHostFonts(const TVisitor& visit) const
{
    // A copy, since the host's callback may add fonts or clear them.
    std::vector<THostFontFamily> families;
    const auto& order = m_core.Settings.FontSearchOrder;
    for (auto source = order.begin(); source != order.end(); ++source) {
        // A source listed twice is visited once: with 1, 0, 1 the find for the last 1 stops at the
        // first position, so the last is skipped.
        if (!IsHostSource(*source) || std::find(order.begin(), source, *source) != source) continue;
        std::ranges::copy(m_fonts.Families(static_cast<THostFontKind>(*source)), std::back_inserter(families));
    }
    int32_t count = 0;
    for (const THostFontFamily& family : families) {
        for (const THostFontEntry& font : family) {
            // Counted before the visit, so a visitor that stops at the third font gets 3 back.
            ++count;
            if (!visit(font, family.front())) return count;
        }
    }
    return count;
}

const THostFontEntry* CPDFHostFonts::FindEntry(int32_t source, TFontSelMode mode, const TFontKey& name,
                                               TFontStyle style) const
{
    return IsHostSource(source) ? m_fonts.FindEntry(static_cast<THostFontKind>(source), mode, name, style) : nullptr;
}

TFontProgram CPDFHostFonts::FindProgram(TOrder order, TFontSelMode mode, std::string_view name, TFontStyle style,
                                        TProgramUse use)
{
    const TFontKey key(name, TextMatch::NoSpacesNoCase);
    const THostFontEntry* best = nullptr;
    for (const int32_t source : order) {
        const THostFontEntry* const entry = FindEntry(source, mode, key, style);
        if (!entry) continue;
        // A family may have the wanted face only in a later source, so just an exact face ends
        // that search. In the other modes the first hit does.
        const bool isExact = mode != TFontSelMode::FamilyName || entry->Info.Style.IsSameFace(style);
        // If bold is wanted and the first source has only regular, regular is kept until a later
        // source offers bold or something nearer.
        if (isExact || !best || ReplacesCandidate(entry->Info.Style, best->Info.Style, style)) best = entry;
        if (isExact) break;
    }
    try {
        return best ? m_programs.Load(best->Path, best->Face, use) : nullptr;
    } catch (const CDrvException&) {
        // Null lets the public FindProgram go on to its next name. The second-best entry isn't
        // tried.
        return nullptr;
    }
}

TFontProgram CPDFHostFonts::FindFamilyProgram(TOrder order, std::string_view family, TFontStyle style, TProgramUse use)
{
    return FindProgram(order, TFontSelMode::FamilyName, family, style, use);
}

// Makes up to three attempts: the family with its style, the PostScript name, then that same name
// taken as a family. Without IsFamily the first is left out and family.Name stands in for
// postScriptName, which is then ignored.
TFontProgram CPDFHostFonts::FindProgram(TOrder order, std::string_view postScriptName, const TFontFamily& family)
{
    TFontProgram program = family.IsFamily ? FindFamilyProgram(order, family.Name, family.Style) : nullptr;
    const std::string_view name = family.IsFamily ? postScriptName : family.Name;
    if (!program) program = FindProgram(order, TFontSelMode::PostScriptName, name, family.Style, TProgramUse::Any);
    return program ? program : FindFamilyProgram(order, name, family.Style);
}

void CPDFHostFonts::GetCMap(int32_t index, TCMapRecord* record) const
{
    if (!record) throw CDrvException(Error::PointerIsNull);
    // The caller sets the size beforehand. A record of another size has another layout, and
    // filling it could write past its end.
    if (record->StructSize != sizeof(TCMapRecord)) throw CDrvException(Error::StructSizeNotSet);
    if (index < 0 || index >= CMapCount()) throw CDrvException(Error::InvalidHandle);
    // A reference, not a copy: FilePathA points into this entry, so it holds only as long as the
    // list keeps the entry unchanged.
    const TCMapFileEntry& entry = m_cmaps.Entries()[static_cast<size_t>(index)];
    const TCMapInfo& info = entry.Info;
    *record = {
        .StructSize = sizeof(TCMapRecord),
        .BaseCMap = TextOrNull(info.UseCMapName),
        .CIDCount = info.CIDCount,
        .Name = TextOrNull(info.Name),
        .Type = info.Type,
        .Version = info.Version,
        .NeededResource = TextOrNull(info.NeededResource),
        .DSCVersion = info.DSCVersion,
        .ResourceName = TextOrNull(info.ResourceName),
        .Title = TextOrNull(info.Title),
        .FileNameA = FileNameOf(entry.Path).data(),
        .FilePathA = entry.Path.c_str(),
        .Ordering = TextOrNull(info.Collection.Ordering),
        .Registry = TextOrNull(info.Collection.Registry),
        .Supplement = info.Collection.Supplement,
        .WritingMode = info.WMode,
    };
}

} // namespace Corvane
