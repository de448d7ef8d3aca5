#pragma once

#include "pdf/fonts/own/simple_font.h"

// The simple fonts by the format of their programs.
namespace Corvane {

// What TrueType and OpenType share: a cmap leads to the glyphs, and a licence may forbid embedding.
class CPDFSimpleSfntFont : public CPDFSimpleFont
{
protected:
    CPDFSimpleSfntFont(TFontSource source, const TFontUse& use);

    // Without the program only names tell a viewer the characters of other code pages.
    bool NeedsDifferences() const override { return !m_info.IsEmbedded && !HasNamedEncoding() && !m_info.IsSymbolic; }
};

// Viewers reach its glyphs through the cmap of the subset.
class CPDFTrueType : public CPDFSimpleSfntFont
{
public:
    CPDFTrueType(TFontSource source, const TFontUse& use);

private:
    void Embed(TGlyphs glyphs) override;
};

// Its CFF table is embedded, whose glyphs have names.
class CPDFOpenType : public CPDFSimpleSfntFont
{
public:
    CPDFOpenType(TFontSource source, const TFontUse& use);

private:
    void Embed(TGlyphs glyphs) override;
    bool NeedsDifferences() const override { return m_info.IsEmbedded || CPDFSimpleSfntFont::NeedsDifferences(); }
};

// Its program is embedded whole.
class CPDFType1 : public CPDFSimpleFont
{
public:
    static bool HasCodePage(int32_t codePage);
    // Throws for any other code page.
    CPDFType1(TFontSource source, const TFontUse& use);

private:
    void Embed(TGlyphs glyphs) override;
    bool NeedsDifferences() const override;
};

} // namespace Corvane
