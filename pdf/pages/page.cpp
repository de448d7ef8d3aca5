#include "pdf/pages/page.h"

#include "pdf/pages/box_keys.h"
#include "pdf/pages/group.h"
#include "pdf/pages/separations.h"
#include "pdf/writer/write_references.h"

#include <algorithm>
#include <array>
#include <string_view>

namespace Corvane {

using namespace DOCDRV;

namespace {

// An imported box is a kept entry too, as long as it isn't changed: floats would move the page by a trace, which is
// enough to give its text other pixels.
bool IsSameBox(const TKeptValue* kept, const TFloatRect& box)
{
    const auto array = std::get_if<TKeptArray>(kept);
    const auto isSame = [](const TKeptValue& item, float side) {
        const auto number = std::get_if<double>(&item);
        return number && static_cast<float>(*number) == side;
    };
    return array && std::ranges::equal(array->Items, std::array{box.Left, box.Bottom, box.Right, box.Top}, isSame);
}

} // namespace

void CPDFPage::Finish(CBaseObject& parent, int32_t compressionLevel)
{
    Content.Merge(compressionLevel);
    m_parent = &parent;
}

void CPDFPage::Clear()
{
    m_writtenParts = Content.Parts();
    std::erase_if(m_writtenParts, [](const auto& part) { return !part->Stream.IsInFile(); });
    CPDFTemplate::Clear();
    Annots = {};
    Articles = {};
}

void CPDFPage::ForEachChild(const Visitor& visit) const
{
    for (CBaseObject* const annot : Annots) visit(*annot);
    for (CBaseObject* const article : Articles) visit(*article);
    if (Separation) visit(*Separation);
    CPDFTemplate::ForEachChild(visit);
    for (const auto& part : Content.Parts()) visit(*part);
}

void CPDFPage::Write(CPDFWriter& writer)
{
    CStream& out = writer.Out();
    writer.BeginDictionary(*this);
    out.Write(m_parent ? "/Type/Page" : "/Type/Template");
    writer.WriteReference("/Parent", m_parent);
    if (Content.Parts().size() == 1)
        writer.WriteReference("/Contents", Content.Parts().front().get());
    else
        WriteReferences(out, "/Contents", Content.Parts());
    for (int32_t kind = PDF_BOX_ART; kind <= PDF_BOX_MEDIA; ++kind) {
        const TFloatRect* const box = Box(kind);
        const std::string_view key = kBoxKeys[kind];
        if (box && IsSameBox(FindEntry(key), *box)) continue;
        RemoveEntry(key);
        if (box) out.Printf("%s[%f %f %f %f]", key, box->Left, box->Bottom, box->Right, box->Top);
    }
    WriteReferences(out, "/Annots", Annots);
    WriteReferences(out, "/B", Articles);
    writer.WriteReference("/Group", Group);
    if (Rotation != 0) out.Printf("/Rotate %d", Rotation);
    if (UserUnit != 1) out.Printf("/UserUnit %f", UserUnit);
    writer.WriteReference("/SeparationInfo", Separation);
    Resources.Write(writer, *this);
    writer.EndDictionary(*this);
}

} // namespace Corvane
