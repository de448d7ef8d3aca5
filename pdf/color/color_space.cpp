/*
 * Does what colour spaces have in common: it finds the nearest device model, keeps converters and
 * writes references. Converter holds a table of three device models by four intents, filled on
 * demand by the MakeConverter of the subclass and emptied when the revision of the context moves.
 */
#include "pdf/color/color_space.h"

#include "core/errors/error.h"
#include "pdf/color/color_context.h"

namespace Corvane {

using namespace DOCDRV;

bool IPDFColorSpace::IsAdditive() const
{
    switch (m_type) {
    // A palette must have a base, which isn't checked here.
    case TColorSpaceType::Indexed: return Base()->IsAdditive();
    case TColorSpaceType::Pattern:
    case TColorSpaceType::Separation:
    case TColorSpaceType::DeviceN:
    case TColorSpaceType::NChannel: return false;
    default: return Components() != 4;
    }
}

ColorModel IPDFColorSpace::DeviceModel() const
{
    if (IsDevice()) return static_cast<ColorModel>(m_type);
    // A pattern without a base goes on to the count of its components.
    if (m_type > TColorSpaceType::ICCBased && Base()) return Base()->DeviceModel();
    return Components() == 3 ? ColorModel::RGB : Components() == 4 ? ColorModel::CMYK : ColorModel::Gray;
}

TConverterPtr IPDFColorSpace::Converter(ColorModel target, TRenderingIntent intent)
{
    // Revisions of the context start at 1 and m_revision at 0, so the first call comes in here
    // too. Converters handed out before live on through their shared pointers.
    if (m_revision != m_context.Revision()) {
        m_converters = {};
        m_revision = m_context.Revision();
    }
    TMade& made = m_converters[static_cast<size_t>(target)][static_cast<size_t>(intent)];
    // Page content can ask for a damaged one a million times.
    if (made.Failure != 0) throw CDrvException(made.Failure);
    if (!made.Converter) {
        try {
            made.Converter = MakeConverter(target, intent);
        } catch (const CDrvException& error) {
            // Kept until the next revision. Exceptions of other kinds aren't remembered, so the
            // next call tries again.
            made.Failure = error.Code();
            throw;
        }
    }
    return made.Converter;
}

void IPDFColorSpace::WriteReference(CStream& out) const
{
    switch (m_type) {
    case TColorSpaceType::RGB: return out.Write("/DeviceRGB");
    case TColorSpaceType::CMYK: return out.Write("/DeviceCMYK");
    case TColorSpaceType::Gray: return out.Write("/DeviceGray");
    case TColorSpaceType::Pattern: return out.Write("/Pattern");
    default: return out.Printf(" %R", Reference());
    }
}

void IPDFColorSpace::ForEachChild(const Visitor& visit) const
{
    // Device colour spaces are written by name and need no object in the file.
    if (Base() && !Base()->IsDevice()) visit(*Base());
    VisitKeptObjects(visit);
}

} // namespace Corvane
