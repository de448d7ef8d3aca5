/*
 * Creates annotations and links from the plain arguments of the host. Each A and W pair meets in
 * one template, which runs the guard, converts the texts and calls the matching Add function with
 * the document core. Texts travel as raw pointers in a TTexts and are converted inside the guard,
 * so that errors in them are raised there. Links differ in their target: each passes AddLink a
 * lambda that creates the action or destination, so the target is made when AddLink asks for it.
 */
#include "pdf/annotations/new_annotations.h"

#include "font/encodings/text_code_pages.h"
#include "font/font.h"
#include "pdf/actions/actions.h"
#include "pdf/actions/go_to_actions.h"
#include "pdf/annotations/kinds/link.h"
#include "pdf/content/drawing.h"
#include "pdf/files/files.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/navigation/destinations.h"

#include <algorithm>
#include <concepts>
#include <utility>

using namespace Corvane;

namespace {

// The texts of a remark as the host gives them.
template <class Char>
struct TTexts {
    // All three are the host's own pointers and must stay valid until Read has run.
    const Char* Author;
    // Null for the kinds whose exported function has no subject parameter: notes, free texts and
    // file attachments.
    const Char* Subject;
    const Char* Contents;

    // Every text goes through Text, which takes 8-bit and 16-bit strings alike and needs the
    // document for it.
    TRemark Read(IPDF* pdf) const { return {Text(pdf, Author), Text(pdf, Subject), Text(pdf, Contents)}; }
};
// Char is deduced from the author and the contents, while the subject may have any type. Without
// this guide TTexts{author, nullptr, text} wouldn't compile, because no Char can be deduced from
// nullptr.
template <class Char, class Subject>
TTexts(const Char*, Subject, const Char*) -> TTexts<Char>;

template <class Char>
int32_t TextAnnot(IPDF* pdf, const TAnnotPlace& place, TTexts<Char> texts, int32_t icon, int32_t open)
{
    // Read is called within the lambda and not by the exported function, so that a text that can't
    // be converted fails inside the guard.
    return Value(pdf, "TextAnnot",
                 [&](CPDFCore& core) { return AddNote(core, place, texts.Read(pdf), icon, open != 0); });
}

template <class Char>
int32_t StampAnnot(IPDF* pdf, const TAnnotPlace& place, TTexts<Char> texts, int32_t stamp)
{
    return Value(pdf, "StampAnnot", [&](CPDFCore& core) { return AddStamp(core, place, texts.Read(pdf), stamp); });
}

// The text of a box is set in the active font, so an 8-bit one is in the font's code page.
DOCDRV::CString TextInFont(IPDF* pdf, const char* text)
{
    // Expects a pdf that isn't null, which holds because FreeTextAnnot calls this from inside the
    // guard.
    const auto& core = static_cast<const CPDFCore&>(*pdf);
    const IFont* const font = core.In<CPDFDrawing>().State().Font.Font;
    // No active font, code page 1252 and the symbol page all leave the text to the ordinary
    // conversion.
    const bool hasOtherPage = font && font->CodePage != PDF_CP_1252 && font->CodePage != PDF_CP_SYMBOL;
    // The UTF-8 setting outranks the font: the host has then said how its 8-bit strings are
    // encoded.
    if (!text || !hasOtherPage || core.Settings.IsUTF8()) return Text(pdf, text);
    // The bytes are read by the font's own table: with code page 1251, for example, byte C0
    // becomes U+0410, a Cyrillic letter, where 1252 would give an accented A.
    auto converted = DOCDRV::CodePageToUTF16(font->CodePage, text);
    // Where the code page gives no result, the text is treated as if the font had not been asked.
    if (!converted) return Text(pdf, text);
    // Zeros in the result are made visible as question marks, so that none remains inside the
    // text.
    std::ranges::replace(*converted, u'\0', u'?');
    const DOCDRV::CString contents(*converted);
    // A text whose characters all fit the 8-bit form is stored that way, and any other stays
    // UTF-16.
    return contents.IsAnsiCompatible() ? DOCDRV::CString(contents.Ansi()) : contents;
}

template <class Char>
int32_t FreeTextAnnot(IPDF* pdf, const TAnnotPlace& place, TTexts<Char> texts, int32_t align)
{
    return Value(pdf, "FreeTextAnnot", [&](CPDFCore& core) {
        TRemark remark = texts.Read(pdf);
        // The 16-bit variant needs no code page, and TextInFont wouldn't accept its pointer, so
        // the branch is dropped at compile time. For 8-bit texts this replaces the contents that
        // Read has just converted; author and subject keep the ordinary conversion, as they aren't
        // set in the font.
        if constexpr (std::same_as<Char, char>) remark.Contents = TextInFont(pdf, texts.Contents);
        return AddFreeText(core, place, std::move(remark), align);
    });
}

// Circles and squares differ in the type alone, so they share this template and one method name
// for the guard.
template <class Char>
int32_t CircleOrSquareAnnot(IPDF* pdf, int32_t type, const TAnnotPlace& place, TTexts<Char> texts,
                            const TShapeStyle& style)
{
    return Value(pdf, "CircleOrSquareAnnot",
                 [&](CPDFCore& core) { return AddCircleOrSquare(core, type, place, texts.Read(pdf), style); });
}

template <class Char>
int32_t HighlightAnnot(IPDF* pdf, int32_t type, const TAnnotPlace& place, TTexts<Char> texts, uint32_t color)
{
    // The host's type is passed on unchecked, so AddTextMarkup has to judge which kinds of markup
    // it accepts.
    return Value(pdf, "HighlightAnnot",
                 [&](CPDFCore& core) { return AddTextMarkup(core, type, place, texts.Read(pdf), color); });
}

// The four coordinates are x and y of the start followed by x and y of the end, the same flat
// layout that PolyAnnot builds for its points.
template <class Char>
int32_t LineAnnot(IPDF* pdf, const std::array<double, 4>& coords, TTexts<Char> texts, const TShapeStyle& style)
{
    return Value(pdf, "LineAnnot",
                 [&](CPDFCore& core) { return AddLines(core, PDF_ANNOT_LINE, coords, texts.Read(pdf), style); });
}

template <class Char>
int32_t PolyAnnot(IPDF* pdf, int32_t type, const TFloatPoint* vertices, int32_t count, TTexts<Char> texts,
                  const TShapeStyle& style)
{
    return Value(pdf, "PolygonOrPolyLineAnnot", [&](CPDFCore& core) {
        // Points are flattened to one list: (1, 2) and (3, 4) become 1, 2, 3, 4, as AddLines takes
        // numbers and not points.
        std::vector<double> coords;
        // Null vertices or a count of 0 or less leave the list empty, and AddLines then has to
        // deal with having no points.
        for (int32_t i = 0; vertices && i < count; ++i) coords.insert(coords.end(), {vertices[i].x, vertices[i].y});
        return AddLines(core, type, coords, texts.Read(pdf), style);
    });
}

template <class Char>
int32_t FileAttachAnnot(IPDF* pdf, double x, double y, TTexts<Char> texts, int32_t icon, const Char* path,
                        int32_t compress)
{
    return Value(pdf, "FileAttachAnnot", [&](CPDFCore& core) {
        // Author and contents are texts, but the path goes through Path, since it names a file to
        // be attached.
        return AddFileAttachment(core, x, y, texts.Read(pdf), icon, Path(path), compress != 0);
    });
}

template <class Char>
int32_t WebLink(IPDF* pdf, const TAnnotPlace& place, const Char* url)
{
    return Value(pdf, "WebLink", [&](CPDFCore& core) {
        // The lambda returns auto&, because plain auto would try to copy the new action instead of
        // referring to the one the document holds. The address goes through Path and not through
        // Text.
        return AddLink(
            core, PDF_ANNOT_WEB_LINK,
            place, [&]() -> auto& { return core.In<CPDFActions>().Create<CPDFURIAction>(Path(url)); });
    });
}

template <class Char>
int32_t FileLink(IPDF* pdf, const TAnnotPlace& place, const Char* path)
{
    return Value(pdf, "FileLink", [&](CPDFCore& core) {
        return AddLink(
            core, PDF_ANNOT_FILE_LINK, place, [&]() -> auto& {
                // The file specification is made first, because the launch action needs its
                // address. Both are created inside the lambda, so neither exists before AddLink
                // asks for a target.
                CPDFFileSpec& file = core.In<CPDFFiles>().CreateSpec(TextOfPath(Path(path)));
                return core.In<CPDFActions>().Create<CPDFLaunchAction>(&file, true);
            });
    });
}

int32_t PageLink(IPDF* pdf, const char* method, const TAnnotPlace& place, int32_t page, int32_t type,
                 const std::array<double, 4>& coords)
{
    return Value(pdf, method, [&](CPDFCore& core) {
        // Called ahead of the page test, so an error about the open page comes before one about
        // the destination.
        core.In<CPDFDrawing>().OpenPage();
        // Pages are numbered from 1, so 0 and negative numbers are refused here. The upper bound
        // isn't judged here but left to Create.
        if (page < 1) throw CDrvException(Error::PageDoesNotExist);
        // The coordinates are handed on as four plain numbers; how many of them count depends on
        // the destination type.
        return AddLink(
            core, PDF_ANNOT_PAGE_LINK,
            place, [&]() -> auto& { return core.In<CPDFDestinations>().Create(page, type, coords); });
    });
}

template <class Char>
int32_t PageLink3(IPDF* pdf, const TAnnotPlace& place, const Char* name)
{
    // The name goes through RequiredText, where the optional texts of other annotations go through
    // Text, because a link by name has no target without one.
    return Value(pdf, "PageLink3", [&](CPDFCore& core) {
        return AddLink(
            core, PDF_ANNOT_PAGE_LINK,
            place, [&]() -> auto& { return core.In<CPDFDestinations>().CreateReference(RequiredText(pdf, name)); });
    });
}

} // namespace

// The text becomes the contents of the remark, and the subject stays null.
int32_t pdfTextAnnotA(IPDF* pdf, double x, double y, double width, double height, const char* author, const char* text,
                      int32_t icon, int32_t open)
{
    return TextAnnot(pdf, {x, y, width, height}, TTexts{author, nullptr, text}, icon, open);
}

int32_t pdfTextAnnotW(IPDF* pdf, double x, double y, double width, double height, const char16_t* author,
                      const char16_t* text, int32_t icon, int32_t open)
{
    return TextAnnot(pdf, {x, y, width, height}, TTexts{author, nullptr, text}, icon, open);
}

// The stamp comes before the rectangle here but last in the template, so take care when changing
// either list; both neighbours are numbers and a mix-up would compile.
int32_t pdfStampAnnotA(IPDF* pdf, int32_t stamp, double x, double y, double width, double height, const char* author,
                       const char* subject, const char* comment)
{
    return StampAnnot(pdf, {x, y, width, height}, TTexts{author, subject, comment}, stamp);
}

int32_t pdfStampAnnotW(IPDF* pdf, int32_t stamp, double x, double y, double width, double height,
                       const char16_t* author, const char16_t* subject, const char16_t* comment)
{
    return StampAnnot(pdf, {x, y, width, height}, TTexts{author, subject, comment}, stamp);
}

int32_t pdfFreeTextAnnotA(IPDF* pdf, double x, double y, double width, double height, const char* author,
                          const char* text, int32_t align)
{
    return FreeTextAnnot(pdf, {x, y, width, height}, TTexts{author, nullptr, text}, align);
}

// The text is already UTF-16, so the active font has no say in how it is read, unlike in the A
// variant.
int32_t pdfFreeTextAnnotW(IPDF* pdf, double x, double y, double width, double height, const char16_t* author,
                          const char16_t* text, int32_t align)
{
    return FreeTextAnnot(pdf, {x, y, width, height}, TTexts{author, nullptr, text}, align);
}

// The style is given four of its members; the line ends, which a circle doesn't have, keep their
// defaults.
int32_t pdfCircleAnnotA(IPDF* pdf, double x, double y, double width, double height, double lineWidth,
                        uint32_t fillColor, uint32_t strokeColor, int32_t colorSpace, const char* author,
                        const char* subject, const char* comment)
{
    return CircleOrSquareAnnot(pdf, PDF_ANNOT_CIRCLE, {x, y, width, height}, TTexts{author, subject, comment},
                               {lineWidth, fillColor, strokeColor, colorSpace});
}

int32_t pdfCircleAnnotW(IPDF* pdf, double x, double y, double width, double height, double lineWidth,
                        uint32_t fillColor, uint32_t strokeColor, int32_t colorSpace, const char16_t* author,
                        const char16_t* subject, const char16_t* comment)
{
    return CircleOrSquareAnnot(pdf, PDF_ANNOT_CIRCLE, {x, y, width, height}, TTexts{author, subject, comment},
                               {lineWidth, fillColor, strokeColor, colorSpace});
}

// The same route as for a circle, with another type.
int32_t pdfSquareAnnotA(IPDF* pdf, double x, double y, double width, double height, double lineWidth,
                        uint32_t fillColor, uint32_t strokeColor, int32_t colorSpace, const char* author,
                        const char* subject, const char* comment)
{
    return CircleOrSquareAnnot(pdf, PDF_ANNOT_SQUARE, {x, y, width, height}, TTexts{author, subject, comment},
                               {lineWidth, fillColor, strokeColor, colorSpace});
}

int32_t pdfSquareAnnotW(IPDF* pdf, double x, double y, double width, double height, double lineWidth,
                        uint32_t fillColor, uint32_t strokeColor, int32_t colorSpace, const char16_t* author,
                        const char16_t* subject, const char16_t* comment)
{
    return CircleOrSquareAnnot(pdf, PDF_ANNOT_SQUARE, {x, y, width, height}, TTexts{author, subject, comment},
                               {lineWidth, fillColor, strokeColor, colorSpace});
}

// Takes a single color in place of a full style, since text markup has neither a fill nor a line
// width here.
int32_t pdfHighlightAnnotA(IPDF* pdf, int32_t type, double x, double y, double width, double height, uint32_t color,
                           const char* author, const char* subject, const char* comment)
{
    return HighlightAnnot(pdf, type, {x, y, width, height}, TTexts{author, subject, comment}, color);
}

int32_t pdfHighlightAnnotW(IPDF* pdf, int32_t type, double x, double y, double width, double height, uint32_t color,
                           const char16_t* author, const char16_t* subject, const char16_t* comment)
{
    return HighlightAnnot(pdf, type, {x, y, width, height}, TTexts{author, subject, comment}, color);
}

// The line ends stand before the colors in this list but after the color space in the style, so
// the order in the braces must follow TShapeStyle and not the parameters.
int32_t pdfLineAnnotA(IPDF* pdf, double x1, double y1, double x2, double y2, double lineWidth, int32_t start,
                      int32_t end, uint32_t fillColor, uint32_t strokeColor, int32_t colorSpace, const char* author,
                      const char* subject, const char* comment)
{
    return LineAnnot(pdf, {x1, y1, x2, y2}, TTexts{author, subject, comment},
                     {lineWidth, fillColor, strokeColor, colorSpace, start, end});
}

int32_t pdfLineAnnotW(IPDF* pdf, double x1, double y1, double x2, double y2, double lineWidth, int32_t start,
                      int32_t end, uint32_t fillColor, uint32_t strokeColor, int32_t colorSpace, const char16_t* author,
                      const char16_t* subject, const char16_t* comment)
{
    return LineAnnot(pdf, {x1, y1, x2, y2}, TTexts{author, subject, comment},
                     {lineWidth, fillColor, strokeColor, colorSpace, start, end});
}

// A polygon is closed, so no line ends are asked for and the style keeps its defaults for them.
int32_t pdfPolygonAnnotA(IPDF* pdf, const TFloatPoint* vertices, int32_t vertexCount, double lineWidth,
                         uint32_t fillColor, uint32_t strokeColor, int32_t colorSpace, const char* author,
                         const char* subject, const char* comment)
{
    return PolyAnnot(pdf, PDF_ANNOT_POLYGON, vertices, vertexCount, TTexts{author, subject, comment},
                     {lineWidth, fillColor, strokeColor, colorSpace});
}

int32_t pdfPolygonAnnotW(IPDF* pdf, const TFloatPoint* vertices, int32_t vertexCount, double lineWidth,
                         uint32_t fillColor, uint32_t strokeColor, int32_t colorSpace, const char16_t* author,
                         const char16_t* subject, const char16_t* comment)
{
    return PolyAnnot(pdf, PDF_ANNOT_POLYGON, vertices, vertexCount, TTexts{author, subject, comment},
                     {lineWidth, fillColor, strokeColor, colorSpace});
}

// A polyline is open and therefore has line ends, placed last in the style as for a single line.
int32_t pdfPolyLineAnnotA(IPDF* pdf, const TFloatPoint* vertices, int32_t vertexCount, double lineWidth, int32_t start,
                          int32_t end, uint32_t fillColor, uint32_t strokeColor, int32_t colorSpace, const char* author,
                          const char* subject, const char* comment)
{
    return PolyAnnot(pdf, PDF_ANNOT_POLYLINE, vertices, vertexCount, TTexts{author, subject, comment},
                     {lineWidth, fillColor, strokeColor, colorSpace, start, end});
}

int32_t pdfPolyLineAnnotW(IPDF* pdf, const TFloatPoint* vertices, int32_t vertexCount, double lineWidth, int32_t start,
                          int32_t end, uint32_t fillColor, uint32_t strokeColor, int32_t colorSpace,
                          const char16_t* author, const char16_t* subject, const char16_t* comment)
{
    return PolyAnnot(pdf, PDF_ANNOT_POLYLINE, vertices, vertexCount, TTexts{author, subject, comment},
                     {lineWidth, fillColor, strokeColor, colorSpace, start, end});
}

// Takes a position without a width or height. The description serves as the contents of the
// remark.
int32_t pdfFileAttachAnnotA(IPDF* pdf, double x, double y, int32_t icon, const char* author, const char* description,
                            const char* path, int32_t compress)
{
    return FileAttachAnnot(pdf, x, y, TTexts{author, nullptr, description}, icon, path, compress);
}

int32_t pdfFileAttachAnnotW(IPDF* pdf, double x, double y, int32_t icon, const char16_t* author,
                            const char16_t* description, const char16_t* path, int32_t compress)
{
    return FileAttachAnnot(pdf, x, y, TTexts{author, nullptr, description}, icon, path, compress);
}

int32_t pdfWebLinkA(IPDF* pdf, double x, double y, double width, double height, const char* url)
{
    return WebLink(pdf, {x, y, width, height}, url);
}

int32_t pdfWebLinkW(IPDF* pdf, double x, double y, double width, double height, const char16_t* url)
{
    return WebLink(pdf, {x, y, width, height}, url);
}

int32_t pdfFileLinkA(IPDF* pdf, double x, double y, double width, double height, const char* path)
{
    return FileLink(pdf, {x, y, width, height}, path);
}

int32_t pdfFileLinkW(IPDF* pdf, double x, double y, double width, double height, const char16_t* path)
{
    return FileLink(pdf, {x, y, width, height}, path);
}

// Without a destination type from the host, the link uses PDF_DEST_XYZ with four zeros, as empty
// braces fill the array with 0.
int32_t pdfPageLink(IPDF* pdf, double x, double y, double width, double height, int32_t destPage)
{
    return PageLink(pdf, "PageLink", {x, y, width, height}, destPage, PDF_DEST_XYZ, {});
}

// The type comes before the page here and after it in PageLink. Both are int32_t, so the compiler
// wouldn't notice if they were swapped.
int32_t pdfPageLinkEx(IPDF* pdf, double x, double y, double width, double height, int32_t destType, int32_t destPage,
                      double a, double b, double c, double d)
{
    return PageLink(pdf, "PageLinkEx", {x, y, width, height}, destPage, destType, {a, b, c, d});
}

int32_t pdfPageLink2(IPDF* pdf, double x, double y, double width, double height, int32_t namedDest)
{
    return Value(pdf, "PageLink2", [&](CPDFCore& core) {
        // The destination exists already, so the lambda looks up its entry by number and returns
        // the object behind it instead of creating one.
        return AddLink(
            core, PDF_ANNOT_PAGE_LINK,
            {x, y, width, height}, [&]() -> auto& { return *core.In<CPDFDestinations>().TreeEntry(namedDest).Object; });
    });
}

// Names the destination by text, where pdfPageLink2 takes its number.
int32_t pdfPageLink3A(IPDF* pdf, double x, double y, double width, double height, const char* namedDest)
{
    return PageLink3(pdf, {x, y, width, height}, namedDest);
}

int32_t pdfPageLink3W(IPDF* pdf, double x, double y, double width, double height, const char16_t* namedDest)
{
    return PageLink3(pdf, {x, y, width, height}, namedDest);
}
