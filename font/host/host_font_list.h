#pragma once

#include "font/host/host_font_entry.h"

#include <array>
#include <set>
#include <string>
#include <string_view>
#include <vector>

namespace DRV_FONT {

// Faces that share a family name with the first of them.
using THostFontFamily = std::vector<THostFontEntry>;

// The fonts in the search paths, by kind and family.
class CHostFontList
{
public:
    // A directory, which is only read the first time, or a single file. What can't be read is skipped.
    void AddSearchPath(std::string_view path, bool isRecursive);

    // Sorted by the PostScript names of their first faces.
    const std::vector<THostFontFamily>& Families(THostFontKind kind) const { return m_families[size_t(kind)]; }
    size_t Count() const;

    // The font of that name, or the face of that family which is nearest to the style. Null when there's none.
    const THostFontEntry* FindEntry(THostFontKind kind, TFontSelMode mode, const DOCDRV::TFontKey& name,
                                    DOCDRV::TFontStyle style) const;

private:
    void AddEntry(THostFontEntry entry);

    std::set<std::string> m_directories;
    std::array<std::vector<THostFontFamily>, kHostFontKinds> m_families;
};

} // namespace DRV_FONT
