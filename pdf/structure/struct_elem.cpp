/*
 * Writes structure elements as dictionaries and gives the names of their types. Write puts out the
 * entries of an element and leaves its kids to WriteKid, which picks the form that suits the kind
 * of kid. Child elements are written as references, and ForEachChild is what leads to them.
 */
#include "pdf/structure/struct_elem.h"

#include "pdf/pages/template.h"
#include "pdf/writer/writer.h"

#include <iterator>

namespace Corvane {

using namespace DOCDRV;

std::string_view TagName(int32_t tag)
{
    // The tag is used as the index, so the order has to be that of the PDF_TAG constants, from 0
    // to PDF_TAG_TOCI. The assertion below tests the count, not the order.
    static constexpr std::string_view kNames[] = {
        "/Art",      "/Artifact", "/Annot", "/BibEntry", "/BlockQuote", "/Caption", "/Code", "/Div",
        "/Document", "/Figure",   "/Form",  "/Formula",  "/H",          "/H1",      "/H2",   "/H3",
        "/H4",       "/H5",       "/H6",    "/Index",    "/Link",       "/L",       "/LI",   "/LBody",
        "/Note",     "/P",        "/Part",  "/Quote",    "/Reference",  "/Sect",    "/Span", "/Table",
        "/TD",       "/TH",       "/TR",    "/TOC",      "/TOCI"};
    static_assert(std::size(kNames) == PDF_TAG_TOCI + 1);
    return kNames[tag];
}

// Pages, templates and annotations come into the file with the pages.
void CPDFStructElem::ForEachChild(const Visitor& visit) const
{
    for (const TStructKid& kid : Kids) {
        if (const auto* const element = std::get_if<CPDFStructElem*>(&kid)) visit(**element);
    }
    VisitKeptObjects(visit);
}

void CPDFStructElem::Write(CPDFWriter& writer)
{
    CStream& out = writer.Out();
    writer.BeginDictionary(*this);
    out.Printf("/Type/StructElem/S%s", TagName(Tag));
    writer.WriteReference("/P", Parent);
    writer.WriteReference("/Pg", Content.Page);
    writer.WriteText("/Alt", AltText, *this);
    writer.WriteText("/E", Expansion, *this);
    writer.WriteText("/Lang", Language, *this);
    // One kid stands without brackets. The test for the closing one must stay the same.
    if (!Kids.empty()) out.Write(Kids.size() > 1 ? "/K[" : "/K");
    for (const TStructKid& kid : Kids) WriteKid(writer, kid);
    if (Kids.size() > 1) out.Put(']');
    writer.EndDictionary(*this);
}

void CPDFStructElem::WriteKid(CPDFWriter& writer, const TStructKid& kid) const
{
    CStream& out = writer.Out();
    if (const auto* const element = std::get_if<CPDFStructElem*>(&kid)) {
        writer.WriteReference({}, *element);
    } else if (const auto* const annot = std::get_if<TTaggedAnnot>(&kid)) {
        out.Write("<</Type/OBJR");
        writer.WriteReference("/Obj", annot->Annot);
        out.Write(">>");
    } else if (Content.Object == Content.Page) {
        // A bare number means a sequence on the page of the element. The space parts it from what
        // precedes: kids 3 and 4 give "/K[ 3 4]".
        out.Printf(" %d", std::get<TMarkedSequence>(kid).MCID);
    } else {
        // In a template the numbers belong to its own stream, so both stream and page are named. A
        // TPlacedTemplate must have been replaced by now, as std::get would throw for it.
        out.Printf("<</Type/MCR/MCID %d", std::get<TMarkedSequence>(kid).MCID);
        writer.WriteReference("/Stm", Content.Object);
        writer.WriteReference("/Pg", Content.Page);
        out.Write(">>");
    }
}

} // namespace Corvane
