#pragma once

#include "core/errors/error.h"
#include "pdf/color/color_space.h"
#include "pdf/writer/writer.h"

namespace Corvane {

// The colour space of patterns. A pattern that is only a shape gets its colour in the underlying colour space.
class CPatternColorSpace : public IPDFColorSpace
{
public:
    // The underlying colour space is null for patterns that bring their colours along.
    CPatternColorSpace(CColorContext& context, IPDFColorSpace* underlying)
        : IPDFColorSpace(context, DOCDRV::TColorSpaceType::Pattern), m_underlying(underlying)
    {
        if (!underlying) return;
        if (underlying->Type() == DOCDRV::TColorSpaceType::Pattern)
            throw DOCDRV::CDrvException(DOCDRV::Error::InvalidBaseColorSpace);
        underlying->SetUsed();
    }

    size_t Components() const override { return m_underlying ? m_underlying->Components() : 0; }
    IPDFColorSpace* Base() const override { return m_underlying; }

    void Write(CPDFWriter& writer) override
    {
        writer.BeginValue(*this);
        writer.Out().Write("[/Pattern");
        if (m_underlying) m_underlying->WriteReference(writer.Out());
        writer.Out().Put(']');
        writer.EndValue();
    }

protected:
    TConverterPtr MakeConverter(DOCDRV::ColorModel target, DOCDRV::TRenderingIntent intent) override
    {
        if (!m_underlying) throw DOCDRV::CDrvException(DOCDRV::Error::InvalidBaseColorSpace);
        return m_underlying->Converter(target, intent);
    }

private:
    IPDFColorSpace* const m_underlying;
};

} // namespace Corvane
