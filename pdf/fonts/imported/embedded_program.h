#pragma once

#include "core/errors/error_log.h"
#include "font/raster_font.h"
#include "pdf/fonts/font_file.h"

#include <memory>

namespace Corvane {

// The font file of an imported font, and the engine that reads it once a glyph is needed. Fonts may share it.
class CEmbeddedProgram
{
public:
    explicit CEmbeddedProgram(CPDFFontFile::TKind kind) : File(kind) {}

    CPDFFontFile File;

    // Null for a damaged program, which the log is told of once, in the words for the kind of font that needs it.
    const DRV_FONT::IRasterFont* Engine(DOCDRV::CErrorLog& log, bool isComposite = false);

private:
    DOCDRV::Bytes m_data;
    std::unique_ptr<DRV_FONT::IRasterFont> m_engine;
    bool m_isLoaded = false;
};

} // namespace Corvane
