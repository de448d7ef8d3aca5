#pragma once

#include "font/font.h"
#include "font/host/font_programs.h"
#include "pdf/fonts/font_descriptor.h"

#include <cstdint>
#include <memory>
#include <span>
#include <string>

namespace Corvane {

// Where the program of a font came from.
struct TFontSource {
    DRV_FONT::TFontProgram Program;
    std::string Path; // empty for one from memory
    uint32_t Face = 0;
};

// How a font is to be used.
struct TFontUse {
    int32_t CodePage = 2;
    bool Embed = true;
    // For the values of form fields: it has all its codes, as nobody knows what will be typed.
    bool IsForForm = false;
};

// A font that the library makes of a font program. Later pages can add glyphs to it, so it's written last, with the
// subset of the program that the whole document needs.
class CPDFFontBase : public IFont
{
public:
    const TFontSource& Source() const { return m_source; }

    bool IsGrowing() const override { return true; }

    // The host hears once of what the font's licence rules out.
    bool IsLicenceWarningGiven = false;

protected:
    CPDFFontBase(TFontSource source, const TFontUse& use);

    // The class of the font tells that of its engine.
    template <class Engine = DRV_FONT::IRasterFont>
    const Engine& Program() const
    {
        return static_cast<const Engine&>(*m_source.Program);
    }
    bool IsForForm() const { return m_isForForm; }

    // The last step of a constructor, when it's known whether the font is embedded. The flag of the descriptor may
    // differ from what new text sees.
    void Describe(CPDFFontFile::TKind fileKind, bool hasSymbolicFlag);
    // The name in the file, with the tag of a subset.
    const DOCDRV::TNameValue& BaseFont() const { return m_descriptor->FontName; }
    void SetProgramFile(DOCDRV::Bytes program);

    const std::unique_ptr<CPDFFontDescriptor> m_descriptor = std::make_unique<CPDFFontDescriptor>();
    std::unique_ptr<CPDFFontFile> m_file; // when it's embedded

private:
    std::string NameInFile(CPDFFontFile::TKind fileKind) const;

    TFontSource m_source;
    bool m_isForForm;
};

} // namespace Corvane
