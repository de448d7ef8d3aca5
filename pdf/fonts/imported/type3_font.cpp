/*
 * Holds an imported font whose glyphs are content streams and lets single procedures be replaced.
 * Procedures has them by code for drawing, /CharProcs has them by name for the file, so
 * SetProcedure changes both. Edit drops the kept /Resources, and Write puts out the Resources held
 * here instead.
 */
#include "pdf/fonts/imported/type3_font.h"

#include "core/errors/error.h"
#include "core/objects/written_value.h"
#include "font/encodings/glyph_names.h"
#include "pdf/writer/writer.h"

#include <cmath>

namespace Corvane {

using namespace DOCDRV;

// The length of the matrix's first row, times 1000, scales the widths: 0.01 gives a factor of 10,
// so 50 units become 500. A negative a makes the factor negative.
CPDFType3::CPDFType3(CPDFCore& core, TFontDictInfo dict, TSimpleFontCodes codes, const CMatrix& fontMatrix)
    : CPDFAnsiFontBase(core, std::move(dict), std::move(codes),
                       (fontMatrix.a < 0 ? -1000 : 1000) * std::hypot(fontMatrix.a, fontMatrix.b)),
      m_fontMatrix(fontMatrix)
{
    m_info.IsEmbedded = true;
}

std::string_view CPDFType3::ProcedureName(uint8_t code) const
{
    const std::string_view name = DifferenceOf(code);
    const bool hasBase = m_simple.BaseEncoding != CPDFEncoding::TBase::None;
    // A code that stands for a control character has no name but that of its difference.
    if (!name.empty() || m_codes[code] < ' ') return name;
    return hasBase ? DRV_FONT::UnicodeToGlyphName(m_codes[code]) : DRV_FONT::StdEncodingGlyphName(code);
}

const CComprStream* CPDFType3::Procedure(uint32_t code) const
{
    const auto found = Procedures.find(static_cast<uint8_t>(code));
    return found != Procedures.end() ? &found->second : nullptr;
}

void CPDFType3::Edit()
{
    BeginChange();
    RemoveEntry("/Resources");
}

void CPDFType3::SetProcedure(uint8_t code, Bytes content)
{
    Edit();
    const std::string key = "/" + std::string(ProcedureName(code));
    const auto old = CWrittenValue(*this)["/CharProcs"].Entries();
    TKeptDictionary procedures{{old.begin(), old.end()}};
    CStreamObj& stream = AddStream(content);
    for (TKeptEntry& entry : procedures.Entries) {
        if (entry.Key == key) entry.Value = &stream;
    }
    SetEntry("/CharProcs", std::move(procedures));
    // Moved only now, since AddStream above still reads it.
    Procedures[code] = CComprStream(std::move(content));
}

void CPDFType3::ForEachChild(const Visitor& visit) const
{
    Resources.ForEachChild(visit);
    VisitKeptObjects(visit);
}

void CPDFType3::Write(CPDFWriter& writer)
{
    writer.BeginDictionary(*this);
    if (!Resources.IsEmpty()) Resources.Write(writer, *this);
    writer.EndDictionary(*this);
}

} // namespace Corvane
