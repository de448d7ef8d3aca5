#pragma once

#include "font/font.h"
#include "pdf/fonts/font_descriptor.h"
#include "pdf/fonts/imported/embedded_program.h"

#include <memory>
#include <optional>
#include <set>
#include <string>
#include <vector>

namespace DRV_FONT {
class CCMap;
}

namespace Corvane {

class CPDFCore;
struct TNewProgram;

// What the dictionaries of all imported fonts tell. A composite font has the descriptor of its descendant.
struct TFontDictInfo {
    int32_t Type = 0; // PDF_FONT_KIND_...
    std::string BaseFont;
    std::string DescendantName; // without the name of the CMap, which that of a composite font may end with
    std::unique_ptr<CPDFFontDescriptor> Descriptor; // or null, like the next two
    std::shared_ptr<CEmbeddedProgram> Program;
    std::unique_ptr<DOCDRV::CComprStream> ToUnicode;
    bool HasIdentityToUnicode = false; // the name of an identity CMap stands in its place
};

// A glyph of a font's own program, or of one that stands in for it.
struct TProgramGlyph {
    const DRV_FONT::IRasterFont* Program = nullptr; // null where nothing is shown
    uint16_t Index = 0;

    bool IsMissing() const { return Index == 0; }
    uint16_t Width() const { return Program ? Program->GetGlyphWidth(Index) : 0; }
};

// A font of an imported file. It's written as it was read, unless it gets another program; the class is there for
// reading and drawing its text. None of its streams is looked at before that needs it, and their damage only ever goes
// to the error log.
class CPDFImportedFont : public IFont
{
public:
    ~CPDFImportedFont() override;

    const CPDFFontDescriptor* Descriptor() const override { return m_dict.Descriptor.get(); }

    // As its dictionary tells it, in 1/1000 em.
    virtual float WidthOf(uint32_t code) const = 0;
    // The glyph that a code of its text shows.
    virtual TProgramGlyph FindGlyph(uint32_t code) const = 0;
    void AppendOutline(uint32_t code, const DRV_FONT::TGlyphMatrix& matrix,
                       DRV_FONT::TGlyphOutline& outline) const override;

    // Null when it has none, or a damaged one.
    const DRV_FONT::IRasterFont* Program() const;
    // Whether its program has a glyph for a code that stands for this character, as far as that can be told.
    bool Shows(uint32_t code, char32_t character) const;

    double GetSpaceWidth() override;

    // Gives it a program of just the glyphs that these codes show, with the widths of its dictionary. They come from a
    // substitute, or else from its own program. Throws, and leaves the font as it was, when they can't.
    void PrepareEmbedding(const std::set<uint32_t>& usedCodes, const DRV_FONT::IRasterFont* substitute = nullptr);
    // From then on its dictionary is its kept entries.
    void Write(CPDFWriter& writer) override;

protected:
    CPDFImportedFont(CPDFCore& core, TFontDictInfo dict);

    bool HasFlag(CPDFFontDescriptor::TFlags flag) const { return (m_info.Flags & flag) != 0; }
    // Null when there is none of use.
    const DRV_FONT::CCMap* ToUnicode() const;
    // Appends what it has for a code; false when that is nothing of use.
    bool AppendToUnicode(uint32_t code, std::u16string& text) const;
    // The code of the space.
    virtual std::optional<uint32_t> FindSpace() const;
    // Null when the host lacks it or it's damaged.
    std::shared_ptr<const DRV_FONT::CCMap> FindPredefinedCMap(std::string_view name) const;

    // The steps of PrepareEmbedding. The last one returns the descriptor, which the caller refers to.
    virtual void Embed(const DRV_FONT::IRasterFont& source, const std::set<uint32_t>& usedCodes) = 0;
    void BeginChange();
    CPDFFontDescriptor& TakeProgram(TNewProgram made, const DRV_FONT::TFontInfo& source, bool isSymbolic);
    // An object for its entries to refer to.
    template <class Class>
    Class& AddPart()
    {
        return static_cast<Class&>(*m_parts.emplace_back(std::make_unique<Class>()));
    }
    DOCDRV::CStreamObj& AddStream(DOCDRV::Bytes data);

    CPDFCore& m_core;
    TFontDictInfo m_dict;

private:
    void CopyDescriptorMetrics();

    std::vector<std::unique_ptr<DOCDRV::CBaseObject>> m_parts;
    mutable std::optional<std::shared_ptr<const DRV_FONT::CCMap>> m_toUnicode;
};

} // namespace Corvane
