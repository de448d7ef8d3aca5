#pragma once

#include "core/base/bytes.h"
#include "core/errors/error_log.h"
#include "font/raster_font.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <utility>

namespace DRV_FONT {

// An engine that keeps the bytes which it reads.
using TFontProgram = std::shared_ptr<const IRasterFont>;

// The engine for a font file of any format, which its first bytes tell. Throws for a damaged one.
TFontProgram LoadFontProgram(std::shared_ptr<const DOCDRV::Bytes> file, uint32_t face, DOCDRV::CErrorLog& log);

// The font files that are in use. Each is in memory once, for as long as somebody holds a program of it.
class CFontPrograms
{
public:
    explicit CFontPrograms(DOCDRV::CErrorLog& log) : m_log(log) {}

    TFontProgram Load(const std::string& path, uint32_t face);

private:
    DOCDRV::CErrorLog& m_log;
    std::map<std::string, std::weak_ptr<const DOCDRV::Bytes>> m_files;
    std::map<std::pair<std::string, uint32_t>, std::weak_ptr<const IRasterFont>> m_programs;
};

} // namespace DRV_FONT
