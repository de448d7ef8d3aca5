#include "pdf/color/indexed_color_space.h"

#include "core/errors/error.h"
#include "pdf/color/color_context.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

CIndexedColorSpace::CIndexedColorSpace(CColorContext& context, IPDFColorSpace& base, int32_t maxIndex,
                                       CComprStream colors)
    : IPDFColorSpace(context, TColorSpaceType::Indexed), m_maxIndex(std::clamp(maxIndex, 0, 255))
{
    SetBase(base);
    m_colors->Stream = std::move(colors);
    m_colors->SetUsed();
}

void CIndexedColorSpace::SetBase(IPDFColorSpace& base)
{
    if (base.Type() == TColorSpaceType::Indexed || base.Type() == TColorSpaceType::Pattern)
        throw CDrvException(Error::InvalidBaseColorSpace);
    m_base = &base;
    m_base->SetUsed();
}

void CIndexedColorSpace::Recolor(IPDFColorSpace& base, Bytes colors)
{
    SetBase(base);
    DropAsRead();
    m_colors->Stream = CComprStream(std::move(colors));
    m_context.Changed();
}

TConverterPtr CIndexedColorSpace::MakeConverter(ColorModel target, TRenderingIntent intent)
{
    const TConverterPtr converter = m_base->Converter(target, intent);
    const auto count = static_cast<size_t>(m_maxIndex) + 1;
    const auto given = Colors();
    Bytes colors(given.begin(), given.end());
    colors.resize(count * m_base->Components());

    Bytes table(256 * converter->Outputs());
    converter->ConvertPalette(colors, table);
    // Indexes beyond the palette mean its last colour.
    const size_t width = converter->Outputs();
    for (size_t i = count * width; i < table.size(); ++i) table[i] = table[i - width];
    return std::make_shared<const CTableConverter>(std::move(table), target, CTableConverter::TInput::Index);
}

bool CIndexedColorSpace::IsEqual(const IPDFColorSpace& other) const
{
    const auto* const same = dynamic_cast<const CIndexedColorSpace*>(&other);
    return same && m_maxIndex == same->m_maxIndex && m_base->IsEqual(*same->m_base) &&
           std::ranges::equal(Colors(), same->Colors());
}

void CIndexedColorSpace::ForEachChild(const Visitor& visit) const
{
    if (!m_base->IsDevice()) visit(*m_base);
    visit(*m_colors);
    VisitKeptObjects(visit);
}

void CIndexedColorSpace::Write(CPDFWriter& writer)
{
    writer.BeginValue(*this);
    CStream& out = writer.Out();
    out.Write("[/Indexed");
    m_base->WriteReference(out);
    out.Printf(" %d %R]", m_maxIndex, m_colors->Reference());
    writer.EndValue();
}

} // namespace Corvane
