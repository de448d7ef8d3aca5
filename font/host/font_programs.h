#pragma once

#include "core/base/bytes.h"
#include "core/errors/error_log.h"
#include "font/raster_font.h"

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <tuple>

namespace DRV_FONT {

// An engine that keeps the bytes which it reads.
using TFontProgram = std::shared_ptr<const IRasterFont>;

// A program that is only drawn with may read its outlines when they're needed.
enum class TProgramUse { Any, Drawing };

// The engine for a font file of any format, which its first bytes tell. Throws for a damaged one.
TFontProgram LoadFontProgram(std::shared_ptr<const DOCDRV::Bytes> file, uint32_t face, DOCDRV::CErrorLog& log);

// The font files that are in use. Each is in memory once, for as long as somebody holds a program of it.
class CFontPrograms
{
public:
    explicit CFontPrograms(DOCDRV::CErrorLog& log) : m_log(log) {}

    TFontProgram Load(const std::string& path, uint32_t face, TProgramUse use = TProgramUse::Any);

private:
    DOCDRV::CErrorLog& m_log;
    std::map<std::string, std::weak_ptr<const DOCDRV::Bytes>> m_files;
    std::map<std::tuple<std::string, uint32_t, TProgramUse>, std::weak_ptr<const IRasterFont>> m_programs;
};

} // namespace DRV_FONT
