#include "pdf/images/image.h"

#include "core/crypto/encrypt.h"
#include "pdf/color/indexed_color_space.h"
#include "pdf/images/image_pixels.h"
#include "pdf/writer/write_array.h"
#include "pdf/writer/writer.h"

#include <array>
#include <string_view>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr std::array<std::string_view, CPDFImage::kNoIntent> kIntents{"/AbsoluteColorimetric", "/Perceptual",
                                                                      "/RelativeColorimetric", "/Saturation"};

} // namespace

CPDFImage::CPDFImage() : CStreamRes(TResourceKind::Image)
{}

CPDFImage::~CPDFImage() = default;

size_t CPDFImage::GetComponentCount() const
{
    return ColorSpace ? ColorSpace->Components() : 1;
}

void CPDFImage::SetPalette(std::unique_ptr<CIndexedColorSpace> palette)
{
    m_palette = std::move(palette);
    ColorSpace = m_palette.get();
}

bool CPDFImage::HasSharedColorSpace() const
{
    return ColorSpace && !ColorSpace->IsDevice() && ColorSpace != m_palette.get();
}

void CPDFImage::ForEachChild(const Visitor& visit) const
{
    if (HasSharedColorSpace()) visit(*ColorSpace);
    if (OptionalContent) visit(*OptionalContent);
    if (MaskImage) visit(*MaskImage);
    if (SoftMask) visit(*SoftMask);
    CStreamRes::ForEachChild(visit);
}

void CPDFImage::Write(CPDFWriter& writer)
{
    CStream& out = writer.Out();
    writer.BeginDictionary(*this);
    out.Printf("/Type/XObject/Subtype/Image/Width %u/Height %u", Width, Height);
    if (BitsPerComponent != 0) out.Printf("/BitsPerComponent %u", BitsPerComponent);
    WriteColorSpace(writer);
    if (IsImageMask) out.Write("/ImageMask true");
    WriteArray(out, "/Decode", Decode);
    if (Intent >= 0 && Intent < kNoIntent) out.Printf("/Intent%s", kIntents[static_cast<size_t>(Intent)]);
    if (Interpolate) out.Write("/Interpolate true");
    if (MaskImage)
        writer.WriteReference("/Mask", MaskImage);
    else
        WriteArray(out, "/Mask", std::vector<int32_t>(ColorKeyRanges.begin(), ColorKeyRanges.end()));
    WriteArray(out, "/Matte", Matte);
    if (SMaskInData) out.Printf("/SMaskInData %d", *SMaskInData);
    writer.WriteReference("/OC", OptionalContent);
    writer.WriteReference("/SMask", SoftMask);
    writer.EndStream(*this, Stream, TStreamKind::Image);

    Stream = CComprStream(Bytes(), Stream.Filters()); // the objects that they refer to are written next
    MemoryShare = {};
}

void CPDFImage::WriteColorSpace(CPDFWriter& writer) const
{
    if (!ColorSpace) return;
    CStream& out = writer.Out();
    out.Write("/ColorSpace");
    if (ColorSpace != m_palette.get()) return ColorSpace->WriteReference(out);

    out.Write("[/Indexed");
    m_palette->Base()->WriteReference(out);
    out.Printf(" %d", m_palette->MaxIndex());
    writer.Security().WriteString(out, m_palette->Colors(), Reference());
    out.Put(']');
}

} // namespace Corvane
