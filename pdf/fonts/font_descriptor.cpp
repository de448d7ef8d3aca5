/*
 * Fills a font descriptor from the metrics of a font and writes it as a PDF dictionary. The small
 * helpers leave out entries whose value is missing, while Write puts out the flags, the bounding
 * box and the main measures even when they are 0.
 */
#include "pdf/fonts/font_descriptor.h"

#include "font/font_info.h"
#include "pdf/writer/writer.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

namespace {

void WriteName(CStream& out, std::string_view key, const TNameValue& name)
{
    if (!name.IsEmpty()) out.Printf("%s%n", key, name.Text());
}

void WriteNumber(CStream& out, std::string_view key, float value)
{
    if (value != 0) out.Printf("%s %f", key, value);
}

constexpr std::string_view FileKey(CPDFFontFile::TKind kind)
{
    // The key depends on the format of the program, so Write needs the font file itself and not
    // just a reference to it.
    switch (kind) {
    case CPDFFontFile::TKind::Type1: return "/FontFile";
    case CPDFFontFile::TKind::TrueType: return "/FontFile2";
    default: return "/FontFile3";
    }
}

} // namespace

void CPDFFontDescriptor::CopyMetrics(const DRV_FONT::TFontInfo& font)
{
    // Integer division rounds down to hundreds before the limits apply: 650 becomes 600, 50
    // becomes 0 and then 100, 1000 becomes 900.
    FontWeight = static_cast<float>(std::clamp(font.Weight / 100 * 100, 100, 900)); // the values that PDF has
    Flags = font.Flags;
    std::ranges::copy(font.BoundingBox, FontBBox.begin());
    Ascent = font.Ascent;
    CapHeight = font.CapHeight;
    Descent = font.Descent;
    ItalicAngle = font.ItalicAngle;
    MissingWidth = font.MissingWidth;
    StemV = font.StemV;
    XHeight = font.XHeight;
}

void CPDFFontDescriptor::ForEachChild(const Visitor& visit) const
{
    // These are the objects that Write refers to. A new reference there needs a visit here.
    if (CIDSet) visit(*CIDSet);
    if (FontFile) visit(*FontFile);
    VisitKeptObjects(visit);
}

void CPDFFontDescriptor::Write(CPDFWriter& writer)
{
    writer.BeginDictionary(*this);
    CStream& out = writer.Out();
    out.Write("/Type/FontDescriptor");
    WriteName(out, "/FontName", FontName);
    writer.WriteText("/FontFamily", FontFamily, *this);
    WriteName(out, "/FontStretch", FontStretch);
    WriteNumber(out, "/FontWeight", FontWeight);
    out.Printf("/Flags %u/FontBBox[%f %f %f %f]", Flags, FontBBox[0], FontBBox[1], FontBBox[2], FontBBox[3]);
    out.Printf("/Ascent %f/CapHeight %f/Descent %f/StemV %f/ItalicAngle %f", Ascent, CapHeight, Descent, StemV,
               ItalicAngle);
    WriteNumber(out, "/StemH", StemH);
    WriteNumber(out, "/AvgWidth", AvgWidth);
    WriteNumber(out, "/Leading", Leading);
    WriteNumber(out, "/MaxWidth", MaxWidth);
    WriteNumber(out, "/MissingWidth", MissingWidth);
    WriteNumber(out, "/XHeight", XHeight);
    writer.WriteReference("/CIDSet", CIDSet);
    WriteName(out, "/Lang", Lang);
    // The kind is read through the pointer, hence the test for null.
    if (FontFile) writer.WriteReference(FileKey(FontFile->Kind), FontFile);
    writer.WriteText("/CharSet", CharSet, *this);
    writer.EndDictionary(*this);
}

} // namespace Corvane
