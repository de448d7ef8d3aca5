#include "pdf/fonts/imported/embedded_program.h"

#include "core/base/bytes.h"
#include "font/truetype/opentype.h"
#include "font/type1/type1.h"

#include <utility>

namespace Corvane {

using namespace DOCDRV;
using namespace DRV_FONT;

namespace {

enum class TFormat : uint8_t { Type1, TrueType, OpenType, CFF };

constexpr struct {
    const char* Source;
    const char* Text;
} kFailures[] = {
    {"pdf_type1", "Error loading embedded Type1 font!"},
    {"pdf_truetype", "Error loading embedded TrueType font!"},
    {"pdf_opentype", "Error loading embedded OpenType font!"},
    {"pdf_type1c", "Error loading embedded CFF font!"},
};

TFormat DeclaredFormat(const CPDFFontFile& file)
{
    if (file.Kind == CPDFFontFile::TKind::Type1) return TFormat::Type1;
    if (file.Kind == CPDFFontFile::TKind::TrueType) return TFormat::TrueType;
    return file.Subtype == CPDFFontFile::TSubtype::OpenType ? TFormat::OpenType : TFormat::CFF;
}

// Programs stand under the key of another format often enough, so their first bytes count before that.
TFormat FormatOf(std::string_view program, TFormat declared)
{
    using namespace std::string_view_literals;
    constexpr std::pair<std::string_view, TFormat> kBeginnings[] = {
        {"%!", TFormat::Type1},      {"\x80\x01", TFormat::Type1}, {"\0\1\0\0"sv, TFormat::TrueType},
        {"true", TFormat::TrueType}, {"ttcf", TFormat::TrueType},  {"OTTO", TFormat::OpenType},
        {"\1\0\4"sv, TFormat::CFF},
    };
    for (const auto& [beginning, format] : kBeginnings) {
        if (program.starts_with(beginning)) return format;
    }
    return declared;
}

std::unique_ptr<IRasterFont> Load(TFormat format, std::span<const uint8_t> program, CErrorLog& log)
{
    if (format == TFormat::Type1) return std::make_unique<CType1>(program, log, TType1Origin::Embedded);
    if (format == TFormat::CFF) {
        auto font = std::make_unique<CCFF>(program, log);
        if (!font->CanDrawMostGlyphs()) throw CDrvException(Error::ErrorReadingFont);
        return font;
    }
    return LoadEmbeddedFont(program, log);
}

} // namespace

const IRasterFont* CEmbeddedProgram::Engine(CErrorLog& log, bool isComposite)
{
    if (std::exchange(m_isLoaded, true)) return m_engine.get();
    TFormat format = DeclaredFormat(File);
    try {
        m_data = File.Stream.Decoded();
        format = FormatOf(TextOf(m_data), format);
        m_engine = Load(format, m_data, log);
    } catch (const CDrvException&) {
        const auto& failure = kFailures[static_cast<size_t>(format)];
        const bool hasOtherText = isComposite && format == TFormat::TrueType;
        log.Add(failure.Source, hasOtherText ? "Error loading embedded font!" : failure.Text);
    }
    if (!m_engine || format == TFormat::Type1) m_data = Bytes();
    return m_engine.get();
}

} // namespace Corvane
