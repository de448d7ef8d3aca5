#pragma once

#include "core/errors/error.h"
#include "core/errors/error_log.h"
#include "font/raster_font.h"
#include "tests/error_of.h"

#include <gtest/gtest.h>
#include <map>
#include <sstream>
#include <string>

// What the tests of the engines for charstrings share.
struct EngineTest : testing::Test {
    using TOperators = std::map<std::string, DOCDRV::Bytes>;

    // Numbers and the names of operators become a charstring. Large numbers follow a prefix, in that many bytes.
    static DOCDRV::Bytes Assemble(const std::string& text, const TOperators& operators, uint8_t prefix, int size)
    {
        DOCDRV::Bytes bytes;
        std::istringstream words(text);
        for (std::string word; words >> word;) {
            if (const auto found = operators.find(word); found != operators.end()) {
                bytes.insert(bytes.end(), found->second.begin(), found->second.end());
                continue;
            }
            bytes.push_back(prefix);
            for (int i = size; i-- > 0;) bytes.push_back(static_cast<uint8_t>(std::stoi(word) >> 8 * i));
        }
        return bytes;
    }

    static std::string Repeated(const std::string& text, int count)
    {
        std::string all;
        while (count-- > 0) all += text + " ";
        return all;
    }

    // "M10,20 L30,20 C…" in 1/1000 em.
    static std::string Path(const DRV_FONT::IRasterFont& font, uint16_t glyph, DRV_FONT::TGlyphMatrix matrix = {})
    {
        DRV_FONT::TGlyphOutline outline;
        font.GetGlyphOutline(glyph, matrix, outline);
        std::ostringstream path;
        for (const auto& point : outline) {
            path << (&point == outline.data() ? "" : " ") << "MLQC"[static_cast<int>(point.kind)] << point.x / 64.0
                 << "," << point.y / 64.0;
        }
        return path.str();
    }

    // The last line of the log, which is emptied.
    std::string Logged()
    {
        const std::string text = log.Count() != 0 ? log.Find(log.Count() - 1)->Text : "";
        log.Clear();
        return text;
    }

    DOCDRV::TLockRecord lock;
    DOCDRV::CErrorLog log{lock};
};
