#pragma once

#include "pdf/fonts/glyph_procedures.h"
#include "pdf/fonts/imported/ansi_font_base.h"
#include "pdf/pages/resource_list.h"

#include <map>

namespace Corvane {

// An imported font whose glyphs are content streams. It has no outlines: who draws it runs their procedures. Its widths
// are in 1/1000 of the text's unit, like those of all fonts.
class CPDFType3 final : public CPDFAnsiFontBase, public IGlyphProcedures
{
public:
    CPDFType3(CPDFCore& core, TFontDictInfo dict, TSimpleFontCodes codes, const DOCDRV::CMatrix& fontMatrix);

    // Empty where the procedures use those of the page.
    CResourceList Resources;
    std::map<uint8_t, DOCDRV::CComprStream> Procedures;

    // The key of its procedure in /CharProcs; empty when it has none.
    std::string_view ProcedureName(uint8_t code) const;

    const DOCDRV::CComprStream* Procedure(uint32_t code) const override;
    const CResourceList& ProcedureResources() const override { return Resources; }
    const DOCDRV::CMatrix& ProcedureMatrix() const override { return m_fontMatrix; }

    TProgramGlyph FindGlyph(uint32_t) const override { return {}; }
    bool PrepareForNewText() override { return false; }

    // From then on it's written with the resources that it has here, so that they can change.
    void Edit();
    void SetProcedure(uint8_t code, DOCDRV::Bytes content);

    void ForEachChild(const Visitor& visit) const override;
    void Write(CPDFWriter& writer) override;

private:
    void Embed(const DRV_FONT::IRasterFont&, const std::set<uint32_t>&) override {} // its glyphs are in the file

    const DOCDRV::CMatrix m_fontMatrix;
};

} // namespace Corvane
