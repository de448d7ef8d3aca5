#pragma once

#include "core/graphics/color_space_type.h"
#include "core/graphics/packed_color.h"
#include "core/graphics/rendering_intent.h"
#include "core/objects/base_resource.h"
#include "core/syntax/stream.h"
#include "icc/color_profile.h"
#include "pdf/color/color_converter.h"

#include <array>
#include <cstddef>
#include <cstdint>

// What the host holds is the colour space itself.
struct IColorSpace {};

namespace Corvane {

class CColorContext;

// A colour space of a document. It writes itself into the file and knows how to convert its colours for a device.
//
//     const TConverterPtr converter = space.Converter(ColorModel::RGB, intent);
//     const auto rgb = converter->Convert(components);
class IPDFColorSpace : public DOCDRV::CBaseResource, public IColorSpace
{
public:
    DOCDRV::TColorSpaceType Type() const { return m_type; }
    // Of one colour.
    virtual size_t Components() const = 0;
    // The colour space in which the colours of this one are expressed in the end, such as that of a palette's colours
    // or the one that takes the place of a spot colour. Null when there is none.
    virtual IPDFColorSpace* Base() const { return nullptr; }

    // One of the three that every document has; others refer to them by name.
    bool IsDevice() const { return m_type <= DOCDRV::TColorSpaceType::Gray; }
    // Has L, a and b as components, which don't run from 0 to 1.
    virtual bool IsLab() const { return false; }
    // More of a component makes a colour lighter, not darker.
    bool IsAdditive() const;
    // The device model that comes closest to the colours.
    DOCDRV::ColorModel DeviceModel() const;

    // What converts the colours for a device, or for pixels of that model. It stays good until the document changes a
    // colour space or its colour management, so don't keep it for longer than the work on a page. Throws when the
    // colour space is damaged.
    TConverterPtr Converter(DOCDRV::ColorModel target, DOCDRV::TRenderingIntent intent);
    // The profile that describes the colours, or null.
    virtual DOCDRV::CLR::TProfilePtr Profile() const { return nullptr; }

    // Whether the other one describes its colours in the same way. Inks are compared by their names alone.
    virtual bool IsEqual(const IPDFColorSpace& other) const { return m_type == other.m_type; }

    // Writes what stands for the colour space where another object uses it.
    void WriteReference(DOCDRV::CStream& out) const;
    void ForEachChild(const Visitor& visit) const override;

protected:
    IPDFColorSpace(CColorContext& context, DOCDRV::TColorSpaceType type)
        : CBaseResource(DOCDRV::TResourceKind::ColorSpace), m_context(context), m_type(type)
    {}

    virtual TConverterPtr MakeConverter(DOCDRV::ColorModel target, DOCDRV::TRenderingIntent intent) = 0;

    CColorContext& m_context;

private:
    struct TMade {
        TConverterPtr Converter;
        int32_t Failure = 0;
    };

    const DOCDRV::TColorSpaceType m_type;
    uint64_t m_revision = 0; // of the converters below
    std::array<std::array<TMade, 4>, 3> m_converters;
};

} // namespace Corvane
