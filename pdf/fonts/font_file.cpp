/*
 * Writes an embedded font program as a stream whose dictionary tells its subtype and the lengths
 * of its parts, as far as its kind has them.
 */
#include "pdf/fonts/font_file.h"

#include "pdf/writer/writer.h"

namespace Corvane {

void CPDFFontFile::ForEachChild(const Visitor& visit) const
{
    if (Metadata) visit(*Metadata);
    CStreamObj::ForEachChild(visit);
}

void CPDFFontFile::Write(CPDFWriter& writer)
{
    // In the order of TSubtype; None writes nothing.
    constexpr const char* kSubtypes[] = {"", "/Subtype/Type1C", "/Subtype/CIDFontType0C", "/Subtype/OpenType"};
    writer.BeginDictionary(*this);
    DOCDRV::CStream& out = writer.Out();
    out.Write(kSubtypes[static_cast<size_t>(Subtype)]);
    // The kind Other has no lengths.
    if (Kind == TKind::Type1)
        out.Printf("/Length1 %d/Length2 %d/Length3 %d", Length1, Length2, Length3);
    else if (Kind == TKind::TrueType)
        out.Printf("/Length1 %d", Length1);
    writer.WriteReference("/Metadata", Metadata);
    writer.EndStream(*this, Stream);
}

} // namespace Corvane
