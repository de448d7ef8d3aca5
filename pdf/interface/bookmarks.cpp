#include "pdf/bookmarks/outlines.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/navigation/destinations.h"

#include <cstring>

using namespace Corvane;

namespace {

// Hosts can also ask the functions that add for an insertion, by marks in the parent.
TBookmarkPlace PlaceBelow(int32_t parent)
{
    constexpr int32_t kInsert = 0x20000000, kTakeChildren = 0x40000000, kHandle = 0x0FFFFFFF;
    constexpr int32_t kInsertFirst = -2, kInsertAboveAll = -3;
    if (parent < 0) return {-1, parent == kInsertFirst || parent == kInsertAboveAll, parent == kInsertAboveAll};
    if (!(parent & kInsert)) return {parent};
    return {parent & kHandle, true, (parent & kTakeChildren) != 0};
}

TBookmarkPlace PlaceBehind(int32_t previous, int32_t addChildren)
{
    return {previous < 0 ? -1 : previous, true, addChildren != 0};
}

template <class Char>
int32_t AddToPage(IPDF* pdf, const Char* title, TBookmarkPlace place, int32_t page, int32_t open)
{
    return Value(pdf, "AddBookmark", [&](CPDFOutlines& outlines) {
        return outlines.Add(Text(pdf, title), place, outlines.TopOfPage(page), open != 0);
    });
}

template <class Char>
int32_t AddToNamed(IPDF* pdf, const Char* title, TBookmarkPlace place, int32_t namedDest, int32_t open)
{
    return Value(pdf, "AddBookmarkEx", [&](CPDFCore& core) {
        auto& destinations = core.In<CPDFDestinations>();
        IDestination& destination = destinations.CreateReference(destinations.TreeEntry(namedDest).Name);
        return core.In<CPDFOutlines>().Add(Text(pdf, title), place, destination, open != 0);
    });
}

// A pointer to void needn't be aligned for UTF-16.
std::u16string UTF16At(const void* text)
{
    std::u16string units;
    for (auto* bytes = static_cast<const uint8_t*>(text); bytes; bytes += sizeof(char16_t)) {
        char16_t unit;
        std::memcpy(&unit, bytes, sizeof unit);
        if (unit == 0) break;
        units += unit;
    }
    return units;
}

template <class Char>
int32_t AddToName(IPDF* pdf, const Char* title, int32_t parent, const void* name, int32_t isUnicode, int32_t open)
{
    return Value(pdf, "AddBookmarkEx2", [&](CPDFCore& core) {
        IDestination& destination = core.In<CPDFDestinations>().CreateReference(
            isUnicode ? RequiredText(pdf, UTF16At(name).c_str()) : RequiredText(pdf, static_cast<const char*>(name)));
        return core.In<CPDFOutlines>().Add(Text(pdf, title), PlaceBelow(parent), destination, open != 0);
    });
}

template <class Char>
int32_t ChangeBookmark(IPDF* pdf, int32_t bookmark, const Char* title, int32_t parent, int32_t page, int32_t open)
{
    return Succeeded(pdf, "ChangeBookmark", [&](CPDFOutlines& outlines) {
        const bool keepsTitle = std::same_as<Char, char> && View(title).empty();
        outlines.Change(bookmark, keepsTitle ? std::nullopt : std::optional(Text(pdf, title)), parent, page, open != 0);
    });
}

template <class Char>
int32_t FindBookmark(IPDF* pdf, int32_t page, const Char* text)
{
    return Value(pdf, "FindBookmark", [&](CPDFOutlines& outlines) { return outlines.Find(page, Text(pdf, text)); });
}

} // namespace

int32_t pdfAddBookmarkA(IPDF* pdf, const char* title, int32_t parent, int32_t destPage, int32_t open)
{
    return AddToPage(pdf, title, PlaceBelow(parent), destPage, open);
}

int32_t pdfAddBookmarkW(IPDF* pdf, const char16_t* title, int32_t parent, int32_t destPage, int32_t open)
{
    return AddToPage(pdf, title, PlaceBelow(parent), destPage, open);
}

int32_t pdfAddBookmarkExA(IPDF* pdf, const char* title, int32_t parent, int32_t namedDest, int32_t open)
{
    return AddToNamed(pdf, title, PlaceBelow(parent), namedDest, open);
}

int32_t pdfAddBookmarkExW(IPDF* pdf, const char16_t* title, int32_t parent, int32_t namedDest, int32_t open)
{
    return AddToNamed(pdf, title, PlaceBelow(parent), namedDest, open);
}

int32_t pdfAddBookmarkEx2A(IPDF* pdf, const char* title, int32_t parent, const void* namedDest, int32_t isUnicode,
                           int32_t open)
{
    return AddToName(pdf, title, parent, namedDest, isUnicode, open);
}

int32_t pdfAddBookmarkEx2W(IPDF* pdf, const char16_t* title, int32_t parent, const void* namedDest, int32_t isUnicode,
                           int32_t open)
{
    return AddToName(pdf, title, parent, namedDest, isUnicode, open);
}

int32_t pdfInsertBookmarkA(IPDF* pdf, const char* title, int32_t previous, int32_t destPage, int32_t open,
                           int32_t addChildren)
{
    return AddToPage(pdf, title, PlaceBehind(previous, addChildren), destPage, open);
}

int32_t pdfInsertBookmarkW(IPDF* pdf, const char16_t* title, int32_t previous, int32_t destPage, int32_t open,
                           int32_t addChildren)
{
    return AddToPage(pdf, title, PlaceBehind(previous, addChildren), destPage, open);
}

int32_t pdfInsertBookmarkExA(IPDF* pdf, const char* title, int32_t previous, int32_t namedDest, int32_t open,
                             int32_t addChildren)
{
    return AddToNamed(pdf, title, PlaceBehind(previous, addChildren), namedDest, open);
}

int32_t pdfInsertBookmarkExW(IPDF* pdf, const char16_t* title, int32_t previous, int32_t namedDest, int32_t open,
                             int32_t addChildren)
{
    return AddToNamed(pdf, title, PlaceBehind(previous, addChildren), namedDest, open);
}

int32_t pdfChangeBookmarkA(IPDF* pdf, int32_t bookmark, const char* title, int32_t parent, int32_t destPage,
                           int32_t open)
{
    return ChangeBookmark(pdf, bookmark, title, parent, destPage, open);
}

int32_t pdfChangeBookmarkW(IPDF* pdf, int32_t bookmark, const char16_t* title, int32_t parent, int32_t destPage,
                           int32_t open)
{
    return ChangeBookmark(pdf, bookmark, title, parent, destPage, open);
}

int32_t pdfSetBookmarkDest(IPDF* pdf, int32_t bookmark, int32_t destType, double a, double b, double c, double d)
{
    return Succeeded(pdf, "SetBookmarkDest", [&](CPDFOutlines& outlines) {
        outlines.SetView(bookmark, destType, {a, b, c, d});
    });
}

int32_t pdfSetBookmarkStyle(IPDF* pdf, int32_t bookmark, int32_t style, uint32_t color)
{
    return Succeeded(pdf, "SetBookmarkStyle",
                     [&](CPDFOutlines& outlines) { outlines.SetStyle(bookmark, style, color); });
}

int32_t pdfExchangeBookmarks(IPDF* pdf, int32_t bookmark1, int32_t bookmark2)
{
    return Succeeded(pdf, "ExchangeBookmarks",
                     [&](CPDFOutlines& outlines) { outlines.Exchange(bookmark1, bookmark2); });
}

int32_t pdfDeleteBookmark(IPDF* pdf, int32_t bookmark)
{
    return Value(pdf, "DeleteBookmark", [&](CPDFOutlines& outlines) {
        outlines.Delete(bookmark);
        return outlines.Count();
    });
}

int32_t pdfFindBookmarkA(IPDF* pdf, int32_t destPage, const char* text)
{
    return FindBookmark(pdf, destPage, text);
}

int32_t pdfFindBookmarkW(IPDF* pdf, int32_t destPage, const char16_t* text)
{
    return FindBookmark(pdf, destPage, text);
}

int32_t pdfFindNextBookmark(IPDF* pdf)
{
    return Value(pdf, "FindNextBookmark", [](CPDFOutlines& outlines) { return outlines.FindNext(); });
}

int32_t pdfGetBookmarkCount(IPDF* pdf)
{
    return Value(pdf, "GetBookmarkCount", [](const CPDFOutlines& outlines) { return outlines.Count(); });
}

int32_t pdfGetBookmark(IPDF* pdf, int32_t bookmark, TBookmarkRecord* record)
{
    return Succeeded(pdf, "GetBookmark",
                     [&](const CPDFOutlines& outlines) { Required(record) = outlines.Record(bookmark); });
}
