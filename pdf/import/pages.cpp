/*
 * Brings pages of a file into the document, as templates or onto its pages. ImportPageOnto either
 * lets an empty page take the content as its own or makes a template and places it, and sets
 * boxes, rotation and group in both cases. Annotations, structure and catalog entries come along
 * only the first time an index is placed. TPages remembers templates, placed pages and shared
 * parts for an importer, so that later calls can use them again. ImportHiddenPage takes similar
 * steps for a page outside the page tree.
 */
#include "pdf/import/pages.h"

#include "core/parser/pdf_file.h"
#include "pdf/content/drawing.h"
#include "pdf/import/catalog.h"
#include "pdf/import/colors.h"
#include "pdf/import/destinations.h"
#include "pdf/import/parts.h"
#include "pdf/import/resources.h"
#include "pdf/pages/box_keys.h"
#include "pdf/pages/float_rect.h"
#include "pdf/pages/pages.h"
#include "pdf/pages/separations.h"
#include "pdf/pages/templates.h"

#include <map>

namespace Corvane {

using namespace DOCDRV;

namespace {

// Used when the media box is missing or has no area. It's US Letter, 8.5 by 11 inches at 72 units
// each: 612 by 792.
constexpr TFloatRect kLetter{0, 0, 612, 792};

// Parts are held weakly, so that a part goes with the last page that uses it.
struct TPages {
    std::unordered_map<size_t, CPDFTemplate*> Templates;
    std::unordered_map<size_t, TKeptLink> Placed;
    std::unordered_map<int32_t, std::weak_ptr<CStreamObj>> Parts;        // of the content of pages, by object number
    std::unordered_map<const TKeptValue*, CResourceList> InheritedLists; // the page list keeps these values
    std::map<std::string, TKeptLink> Separations;                        // by colorant
};

bool HasArea(const std::optional<TFloatRect>& box)
{
    return box && box->Right > box->Left && box->Top > box->Bottom;
}

TFilePage ReadPage(CImporter& importer, size_t index)
{
    TFilePage page = importer.File().Pages().Page(index);
    // Both faults are reported, but the page is still returned and the import goes on with what
    // there is.
    if (!page.Dictionary.IsDictionary()) {
        importer.File().Log().AddLoss(Error::ErrorReadingPageObject, page.Dictionary.ObjectNumber());
        importer.Core().Warn(Error::ErrorReadingPageObject);
    } else if (!HasArea(ReadRect(page.MediaBox))) {
        importer.Log(Error::MediaBoxNotFound, page.Dictionary);
    }
    return page;
}

CFileValue BoxOf(const TFilePage& page, int32_t kind)
{
    // Checked first, since kind serves as an index into kBoxKeys. Media and crop box come from
    // TFilePage, as a page may inherit them from its parents in the tree.
    if (kind < PDF_BOX_ART || kind > PDF_BOX_MEDIA) throw CDrvException(Error::EnumConstantNotDefined);
    if (kind == PDF_BOX_MEDIA) return page.MediaBox;
    return kind == PDF_BOX_CROP ? page.CropBox : page.Dictionary[kBoxKeys[kind]];
}

// Those with numbers that a float doesn't hold.
void KeepExactBoxes(const TFilePage& source, CPDFPage& page)
{
    for (int32_t kind = PDF_BOX_ART; kind <= PDF_BOX_MEDIA; ++kind) {
        TKeptArray exact;
        bool isRounded = false;
        for (const CFileValue& item : BoxOf(source, kind).Items()) {
            exact.Items.emplace_back(item.Number().value_or(0));
            // Compares the double with the float: 0.1 differs, so the exact array is kept, while
            // 595.5 is the same in both. An entry that isn't a number is empty in both and doesn't
            // count as rounded.
            isRounded |= item.Number() != item.Float();
        }
        if (isRounded) page.SetEntry(kBoxKeys[kind], std::move(exact));
    }
}

void TakeBoxes(const TFilePage& source, CPDFTemplate& target, TPageScale scale = {})
{
    const CMatrix matrix{scale.X, 0, 0, scale.Y, 0, 0};
    target.BBox = TransformRectBBox(*ReadPageBox(source, PDF_BOX_MEDIA), matrix);
    // Ends before the media box, which is in BBox. A box that is missing or has no area is set to
    // the default rectangle, so that none stays from an earlier import.
    for (int32_t kind = PDF_BOX_ART; kind < PDF_BOX_MEDIA; ++kind)
        target.SetBox(kind, TransformRectBBox(ReadPageBox(source, kind).value_or(TFloatRect{}), matrix));
    target.Rotation = ReadPageRotation(source);
    // A missing unit compares as less than 0, so it leaves UserUnit alone, as zero and negative
    // ones do.
    if (const auto unit = source.Dictionary["/UserUnit"].Float(); unit > 0.0f) target.UserUnit = *unit;
}

// Pages that share a part share its object. Tags may name it, and lose it when the last of these pages gets other
// content.
CContentStreams::TPart ImportPartOfPage(CImporter& importer, const CFileValue& value)
{
    auto& known = importer.State<TPages>().Parts[value.ObjectNumber()];
    if (auto part = known.lock()) return part;
    auto part = std::make_shared<CStreamObj>();
    part->SetUsed();
    part->Stream = importer.Stream(value);
    importer.KeepEntries(*part, value, {});
    if (!importer.Find(value)) importer.Record(value, *part);
    known = part;
    return part;
}

// A template is written as one stream, so its parts are no objects that others could name.
CContentStreams::TPart ImportPartOfTemplate(CImporter& importer, const CFileValue& value)
{
    auto part = std::make_shared<CStreamObj>();
    part->SetUsed();
    part->Stream = importer.Stream(value);
    return part;
}

CResourceList ResourcesOf(CImporter& importer, const TFilePage& source)
{
    // An inherited dictionary without an object number can be recognised only by the address of
    // its value. With 100 pages below one such parent, ImportResources runs once and they get the
    // same list.
    if (!source.InheritsResources || source.Resources.ObjectNumber() != 0)
        return ImportResources(importer, source.Resources);
    const auto [list, isNew] = importer.State<TPages>().InheritedLists.try_emplace(&source.Resources.Raw());
    if (isNew) list->second = ImportResources(importer, source.Resources);
    return list->second;
}

void TakeContent(CImporter& importer, const TFilePage& source, CPDFTemplate& target)
{
    const CFileValue contents = source.Dictionary["/Contents"];
    const auto import = dynamic_cast<const CPDFPage*>(&target) ? ImportPartOfPage : ImportPartOfTemplate;
    for (const CFileValue& value : contents.IsArray() ? contents.Items() : std::vector{contents}) {
        // What isn't a stream is reported as lost only when it has an object number to name.
        if (value.IsStream())
            target.Content.Append(import(importer, value));
        else if (value.ObjectNumber() != 0)
            importer.File().Log().AddLoss(Error::ErrorReadingObject, value.ObjectNumber());
    }
    target.Resources = ResourcesOf(importer, source);
}

// In the page's default coordinates, whatever the host has set for drawing.
void Place(CPDFCore& core, CPDFTemplate& content, CPDFPage& page, TPageScale scale)
{
    const auto place = [&](CPDFStack& stack) {
        // Cancels the matrix in force: if the host has scaled by 2, back scales by 0.5, and only
        // the wanted scale remains. A matrix without an inverse, such as a scale of 0, throws.
        CMatrix back = stack.Matrix();
        if (!back.Invert()) throw CDrvException(Error::InvalidValue);
        stack.PlaceXObject(CMatrix::Product({scale.X, 0, 0, scale.Y, 0, 0}, back), content);
    };
    auto& drawing = core.In<CPDFDrawing>();
    if (drawing.IsOpen())
        place(drawing.Stack());
    else
        drawing.DrawPlain(page, place);
}

// The pages of one ink share its dictionary, which lists them.
CPDFSeparationInfo* ImportSeparation(CImporter& importer, const CFileValue& value)
{
    const CFileValue colorant = value["/DeviceColorant"];
    if (!colorant) return nullptr;
    const TNameValue name = colorant.IsName() ? TNameValue(colorant.Name()) : TNameValue::FromText(colorant.Text());
    const TKeptLink& link = importer.State<TPages>().Separations[name.Text()];
    // Null at first and when the object is gone; then a new one takes the place. Otherwise a later
    // page of the ink gets the known object, and its own dictionary isn't read.
    if (link.Object()) return static_cast<CPDFSeparationInfo*>(link.Object());

    CPDFSeparationInfo& separation = importer.In<CPDFSeparations>().Add();
    separation.TakePlace(link);
    separation.Colorant = name;
    separation.ColorSpace = ImportColorSpace(importer, value["/ColorSpace"]);
    importer.KeepEntries(separation, value, {"/DeviceColorant", "/Pages"});
    return &separation;
}

void TakeBelongings(CImporter& importer, const TImportedPage& imported)
{
    const auto& [source, page, scaleX, scaleY, ownsContent] = imported;
    const TKeptLink link = importer.Link(source);
    if (!link.Object()) { // it has one when the tree lists it twice
        // Comes before the annotations, which may refer to their page.
        importer.Record(source, page);
        link.Place->ScaleX = static_cast<float>(scaleX);
        link.Place->ScaleY = static_cast<float>(scaleY);
        ArriveAtDestinations(importer, imported);
    }

    if (!page.Separation) page.Separation = ImportSeparation(importer, source["/SeparationInfo"]);
    importer.KeepMissingEntries(page, source,
                                {"/Type", "/Parent", "/Kids", "/Contents", "/Resources", "/MediaBox", "/CropBox",
                                 "/ArtBox", "/BleedBox", "/TrimBox", "/Rotate", "/UserUnit", "/Group", "/Annots", "/B",
                                 "/SeparationInfo", "/StructParents"});
    ImportAnnotations(importer, imported);
    ImportPageStructure(importer, imported);
}

void TakeLook(CImporter& importer, const TFilePage& source, CPDFPage& page, TPageScale scale)
{
    TakeBoxes(source, page, scale);
    KeepExactBoxes(source, page);
    // When several pages go onto one, the last sets the boxes, but the first group stays.
    if (!page.Group) page.Group = ImportGroup(importer, source.Dictionary["/Group"]);
}

} // namespace

std::optional<TFloatRect> ReadPageBox(const TFilePage& page, int32_t kind)
{
    const auto given = ReadRect(page.MediaBox);
    const TFloatRect media = HasArea(given) ? *given : kLetter;
    if (kind == PDF_BOX_MEDIA) return media;
    // With a media box of 0 0 612 792, a crop box of -10 -10 600 800 becomes 0 0 600 792. One that
    // lies wholly outside has no area left and counts as missing.
    auto box = ReadRect(BoxOf(page, kind));
    if (box) box = IntersectFloatRect(*box, media);
    return HasArea(box) ? box : std::nullopt;
}

int32_t ReadPageRotation(const TFilePage& page)
{
    // The remainder keeps its sign in C++: -90 stays -90 here and becomes 270 below. 450 becomes
    // 90, and 45, which is no quarter turn, becomes 0.
    const int32_t degrees = page.Rotate.Int().value_or(0) % 360;
    return degrees % 90 == 0 ? (degrees + 360) % 360 : 0;
}

CPDFTemplate& ImportPageAsTemplate(CImporter& importer, size_t index)
{
    CPDFTemplate*& known = importer.State<TPages>().Templates[index];
    if (known) return *known;
    const TFilePage source = ReadPage(importer, index);
    CPDFTemplate& made = importer.In<CPDFTemplates>().Create({});
    made.HoldsImportedPage = true;
    TakeBoxes(source, made);
    TakeContent(importer, source, made);
    made.Group = ImportGroup(importer, source.Dictionary["/Group"]);
    // Set last, so after an exception known is still null and the next call starts again.
    return *(known = &made);
}

CPDFTemplate* ImportPageOnto(CImporter& importer, size_t index, CPDFPage& page, TPageScale scale, bool mayOwnContent)
{
    // Content of the page's own keeps its streams and resource names as they are, so it can't be
    // scaled here or join what the page already has.
    const bool ownsContent =
        mayOwnContent && scale.X == 1 && scale.Y == 1 && page.Content.IsEmpty() && page.Resources.IsEmpty();
    CPDFTemplate* const content = ownsContent ? nullptr : &ImportPageAsTemplate(importer, index);
    // ImportPageAsTemplate has reported the faults of this page already, so the template case
    // reads it without reporting them again.
    const TFilePage source = ownsContent ? ReadPage(importer, index) : importer.File().Pages().Page(index);
    TakeLook(importer, source, page, scale);
    if (content)
        Place(importer.Core(), *content, page, scale);
    else
        TakeContent(importer, source, page);

    // The entry outlives the page, so placing the index again after its first page is gone doesn't
    // bring the annotations a second time.
    const auto [placed, isFirst] = importer.State<TPages>().Placed.try_emplace(index);
    if (isFirst) {
        page.TakePlace(placed->second);
        const TImportedPage imported{source.Dictionary, page, scale.X, scale.Y, ownsContent};
        TakeBelongings(importer, imported);
        ArriveInCatalog(importer, index, page);
    }
    return content;
}

bool WasImportedOntoPage(CImporter& importer, size_t index)
{
    return importer.State<TPages>().Placed.contains(index);
}

CPDFPage* ImportedPage(CImporter& importer, size_t index)
{
    const auto& placed = importer.State<TPages>().Placed;
    const auto page = placed.find(index);
    return page == placed.end() ? nullptr : static_cast<CPDFPage*>(page->second.Object());
}

CPDFPage* ImportHiddenPage(CImporter& importer, const CFileValue& value)
{
    if (auto* const known = importer.Find<CPDFPage>(value)) return known;
    // A page that the tree lists isn't hidden, and is imported by its index instead.
    if (!value.IsDictionary() || importer.File().Pages().IndexOf(value)) return nullptr;
    const TFilePage source{{value["/Resources"], value["/MediaBox"], value["/CropBox"], value["/Rotate"]}, value};
    CPDFPage& page = importer.In<CPDFTemplates>().AddHiddenPage();
    // Recorded before the content is read, so that whatever leads back to this page finds it
    // instead of adding another.
    importer.Record(value, page);
    TakeLook(importer, source, page, {});
    TakeContent(importer, source, page);
    TakeBelongings(importer, {value, page});
    return &page;
}

} // namespace Corvane
