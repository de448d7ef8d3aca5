#pragma once

#include "font/font.h"
#include "pdf/fonts/own/font_base.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string_view>
#include <vector>

namespace DRV_FONT {
struct THostFontEntry;
}

namespace Corvane {

class CPDFCore;
class CPDFEncoding;
struct TCMapPair;

// Fonts of a document. The place of a font is its handle.
using TFontList = std::vector<std::unique_ptr<IFont>>;

// What a host program or a form field asks for.
struct TFontRequest {
    DOCDRV::TFontKey Name;
    DRV_FONT::TFontSelMode Mode;
    DOCDRV::TFontStyle Style; // counts with family names alone
    TFontUse Use;
    const TCMapPair* CMap = nullptr; // with the code page of CMaps
};

// The font of a list that was made of a face of a file and has a code page, or null.
IFont* FindFontByFile(const TFontList& fonts, std::string_view path, uint32_t face, int32_t codePage);

// Finds the font for a request in a list, or adds one from the sources of fonts in their order.
class CFontSelector
{
public:
    // The encoding is that of the standard fonts in form fields, and only needed for them.
    CFontSelector(CPDFCore& core, TFontList& fonts, std::span<const int32_t> order,
                  CPDFEncoding* formEncoding = nullptr)
        : m_core(core), m_fonts(fonts), m_order(order), m_formEncoding(formEncoding)
    {}

    // Null when there's none.
    IFont* SelectFont(const TFontRequest& request);
    // Why the last font that had the name couldn't be loaded, 0 when none had it.
    int32_t LoadError() const { return m_loadError; }

private:
    IFont* Find(const TFontRequest& request);
    IFont* SelectStdFont(const TFontRequest& request);
    IFont* InStyle(IFont& known, const TFontRequest& request);
    IFont* CreateHostFont(const DRV_FONT::THostFontEntry& entry, const TFontRequest& request);

    CPDFCore& m_core;
    TFontList& m_fonts;
    std::span<const int32_t> m_order;
    CPDFEncoding* m_formEncoding;
    int32_t m_loadError = 0;
};

} // namespace Corvane
