/*
 * Reads and writes the properties of a document: its info entries, language, metadata and use of
 * transparency. Setters turn the caller's text into a CString and store it through CPDFDocInfo.
 * Readers share ReadInfo and ReadInfoAt, which work on a list of entries, so the same code answers
 * for the document being made and for the imported file, whose list InfoOf reads once and keeps.
 * Texts are returned as pointers, so what they point to is stored in the entry, the catalog or
 * CPDFReturnedTexts to outlive the call.
 */
#include "core/objects/object_metadata.h"
#include "pdf/document/catalog.h"
#include "pdf/document/doc_info.h"
#include "pdf/fonts/font_record.h"
#include "pdf/fonts/fonts.h"
#include "pdf/ground/returned_texts.h"
#include "pdf/images/images.h"
#include "pdf/import/import.h"
#include "pdf/import/properties.h"
#include "pdf/interface/arguments.h"
#include "pdf/interface/guard.h"
#include "pdf/pages/pages.h"
#include "pdf/pages/templates.h"

#include <algorithm>
#include <iterator>
#include <span>
#include <variant>

using namespace Corvane;
using DOCDRV::CString;
using DOCDRV::TNameValue;

namespace {

constexpr size_t kLongestKey = 127;
constexpr int32_t kReserved = 7; // a kind that nothing uses

// Programs that work with UTF-8 get their texts back as UTF-16.
CString InfoText(IPDF* pdf, const char* text)
{
    // Without a conversion from UTF-8 the text is taken the usual way, by Text.
    const auto converted = FromUTF8(pdf, View(text));
    return converted ? CString(*converted) : Text(pdf, text);
}
CString InfoText(IPDF* pdf, const char16_t* text)
{
    return Text(pdf, text);
}

template <class Char>
int32_t SetDocInfo(IPDF* pdf, int32_t kind, const Char* value)
{
    return Succeeded(pdf, "SetDocInfo", [&](CPDFDocInfo& info) {
        // There is no key in this call, so only the kinds that imply one are allowed.
        if (kind < PDF_INFO_AUTHOR || kind > PDF_INFO_COMPANY) throw CDrvException(Error::EnumConstantNotDefined);
        info.Set(kind, InfoText(pdf, value));
    });
}

// Many files have keys in WinAnsi. An entry that came with such a key keeps it.
TNameValue InfoKey(const CPDFDocInfo& info, CString text)
{
    text.Truncate(kLongestKey);
    const TNameValue asGiven(text.Ansi());
    // Looks for the narrow form of the key among the existing entries first. Without this, setting
    // a value under a key that came in WinAnsi would add a second entry beside the old one.
    if (std::ranges::find(info.Entries(), asGiven, &CPDFDocInfo::TEntry::Key) != info.Entries().end()) return asGiven;
    while (TNameValue::FromHost(text).Text().size() > 1 + kLongestKey) text.Truncate(text.Length() - 1);
    // The loop above is needed because encoding can lengthen a key: a letter that takes two bytes
    // in UTF-8 counts once in the text but twice in the name. It drops one character at a time
    // until the encoded name fits, so no character is cut in half.
    return TNameValue::FromHost(text);
}

template <class Char>
int32_t SetDocInfoEx(IPDF* pdf, int32_t kind, const char* key, const Char* value)
{
    return Succeeded(pdf, "SetDocInfoEx", [&](CPDFDocInfo& info) {
        // No upper limit is tested here; a kind above the known ones goes on to CPDFDocInfo::Set.
        if (kind < PDF_INFO_AUTHOR || kind == kReserved) throw CDrvException(Error::EnumConstantNotDefined);
        // Only a custom entry uses the key. For other kinds it is ignored.
        if (kind == PDF_INFO_CUSTOM)
            info.SetCustom(InfoKey(info, Text(pdf, key)), InfoText(pdf, value));
        else
            info.Set(kind, InfoText(pdf, value));
    });
}

using TInfoEntries = std::list<CPDFDocInfo::TEntry>;

// The first call reads the entries from the imported file and stores them with the import's
// answers, and later calls return the same list. That matters beyond speed: ReadInfoAt hands out
// pointers into these entries, which a fresh list would leave dangling.
const TInfoEntries& InfoOf(const CPDFImport& import)
{
    auto& entries = import.Answers().Info;
    if (!entries) entries = ReadInfoEntries(import.File());
    return *entries;
}

// Finds an entry by kind and always gives its text as UTF-16. A kind that isn't there returns 0
// with a null text.
int32_t ReadInfo(const CPDFCore& core, const TInfoEntries& entries, int32_t kind, const char16_t** value)
{
    if (!value) throw CDrvException(Error::PointerIsNull);
    *value = nullptr;
    const auto entry = std::ranges::find(entries, kind, &CPDFDocInfo::TEntry::Kind);
    // Custom entries share one kind and differ by key, so the kind can't pick one. They have to be
    // read by index.
    if (kind == PDF_INFO_CUSTOM || entry == entries.end()) return 0;
    const char* ansi;
    const auto length = static_cast<int32_t>(entry->Value.GetText(ansi, *value));
    // GetText sets one of the two pointers. Narrow text needs a widened copy, which would die with
    // this call if CPDFReturnedTexts didn't keep it.
    if (ansi) *value = core.In<CPDFReturnedTexts>().Keep(entry->Value.UTF16());
    return length;
}

// Here isUnicode goes both ways: on entry 0 asks for narrow text, on return it says which kind
// value points to. UTF-16 text asked for with 0 comes back narrowed and leaves 0; asked for with 1
// it comes back as it is. Narrow text is never widened, so asking with 1 can still return 0.
int32_t ReadInfoAt(const TInfoEntries& entries, int32_t index, int32_t* kind, const char** key, const void** value,
                   int32_t* isUnicode)
{
    if (index < 0 || index >= std::ssize(entries)) throw CDrvException(Error::InvalidHandle);
    if (!kind || !value || !isUnicode) throw CDrvException(Error::PointerIsNull);
    const auto& entry = *std::next(entries.begin(), index);
    *kind = entry.Kind;
    if (key) {
        // The converted key is stored in the entry because the caller gets a pointer into it.
        // Reading the same entry again replaces it, so older pointers to it may then be invalid.
        entry.HostKey = entry.Key.ForHost();
        *key = entry.HostKey.empty() ? nullptr : entry.HostKey.c_str();
    }

    const char* ansi;
    const char16_t* utf16;
    size_t length = entry.Value.GetText(ansi, utf16);
    if (utf16 && *isUnicode == 0) {
        entry.Narrowed = entry.Value.Ansi();
        ansi = entry.Narrowed.c_str();
        // The length must follow the text actually returned, as narrowing may change it.
        length = entry.Narrowed.size();
    }
    *value = ansi ? static_cast<const void*>(ansi) : utf16;
    *isUnicode = ansi == nullptr;
    return static_cast<int32_t>(length);
}

// The handle is ignored for the document itself and counts from 1 for pages. A font without a font
// file, or with one that has no metadata, gives an empty span rather than an error.
std::span<const uint8_t> Metadata(CPDFCore& core, int32_t objectType, int32_t handle)
{
    switch (objectType) {
    case PDF_METADATA_DOCUMENT: return core.In<CPDFDocInfo>().ReadMetadata();
    case PDF_METADATA_FONT: {
        const CPDFFontFile* const file = FontFileOf(core.In<CPDFFonts>().Font(handle));
        return file && file->Metadata ? file->Metadata->Stream.Decode() : std::span<const uint8_t>();
    }
    case PDF_METADATA_IMAGE: return MetadataOf(core.In<CPDFImages>().Image(handle));
    case PDF_METADATA_PAGE: {
        const auto& pages = core.In<CPDFPages>();
        // Page numbers from the caller are checked here, as Page is reached only with 1 up to
        // Count.
        if (handle < 1 || handle > pages.Count()) throw CDrvException(Error::InvalidHandle);
        return MetadataOf(pages.Page(handle));
    }
    case PDF_METADATA_TEMPLATE: return MetadataOf(core.In<CPDFTemplates>().Template(handle));
    default: throw CDrvException(Error::EnumConstantNotDefined);
    }
}

} // namespace

int32_t pdfSetDocInfoA(IPDF* pdf, int32_t kind, const char* value)
{
    return SetDocInfo(pdf, kind, value);
}

int32_t pdfSetDocInfoW(IPDF* pdf, int32_t kind, const char16_t* value)
{
    return SetDocInfo(pdf, kind, value);
}

int32_t pdfSetDocInfoExA(IPDF* pdf, int32_t kind, const char* key, const char* value)
{
    return SetDocInfoEx(pdf, kind, key, value);
}

int32_t pdfSetDocInfoExW(IPDF* pdf, int32_t kind, const char* key, const char16_t* value)
{
    return SetDocInfoEx(pdf, kind, key, value);
}

int32_t pdfGetDocInfoCount(IPDF* pdf)
{
    return Value(pdf, "GetDocInfoCount",
                 [](const CPDFDocInfo& info) { return static_cast<int32_t>(info.Entries().size()); });
}

int32_t pdfGetDocInfo(IPDF* pdf, int32_t kind, const char16_t** value)
{
    // Takes the whole core rather than CPDFDocInfo because ReadInfo also needs the store for
    // returned texts.
    return Value(pdf, "GetDocInfo",
                 [&](const CPDFCore& core) { return ReadInfo(core, core.In<CPDFDocInfo>().Entries(), kind, value); });
}

int32_t pdfGetDocInfoEx(IPDF* pdf, int32_t index, int32_t* kind, const char** key, const void** value,
                        int32_t* isUnicode)
{
    return Value(pdf, "GetDocInfoEx", [&](const CPDFDocInfo& info) {
        return ReadInfoAt(info.Entries(), index, kind, key, value, isUnicode);
    });
}

int32_t pdfGetInDocInfoCount(IPDF* pdf)
{
    return Value(pdf, "GetInDocInfoCount",
                 [](const CPDFImport& import) { return static_cast<int32_t>(InfoOf(import).size()); });
}

int32_t pdfGetInDocInfo(IPDF* pdf, int32_t kind, const char16_t** value)
{
    return Value(pdf, "GetInDocInfo",
                 [&](const CPDFCore& core) { return ReadInfo(core, InfoOf(core.In<CPDFImport>()), kind, value); });
}

int32_t pdfGetInDocInfoEx(IPDF* pdf, int32_t index, int32_t* kind, const char** key, const void** value,
                          int32_t* isUnicode)
{
    return Value(pdf, "GetInDocInfoEx", [&](const CPDFImport& import) {
        return ReadInfoAt(InfoOf(import), index, kind, key, value, isUnicode);
    });
}

int32_t pdfGetDocUsesTransparency(IPDF* pdf)
{
    return Value(pdf, "GetDocUsesTransparency", [](const CPDFCore& core) {
        // Stops at the first area that uses transparency; a document without areas gives 0.
        return std::ranges::any_of(core.Areas(), [](const auto& area) { return area->UsesTransparency(); });
    });
}

int32_t pdfSetLanguage(IPDF* pdf, const char* language)
{
    // Null clears the language, which pdfGetLanguage then reports as null.
    return Succeeded(pdf, "SetLanguage", [&](CPDFCatalog& catalog) { catalog.Language = language ? language : ""; });
}

const char* pdfGetLanguage(IPDF* pdf)
{
    // The pointer leads into the catalog's own string, so it holds only until the language is set
    // again.
    return Value(pdf, "GetLanguage", [](const CPDFCatalog& catalog) {
        return catalog.Language.empty() ? nullptr : catalog.Language.c_str();
    });
}

int32_t pdfGetMetadata(IPDF* pdf, int32_t objectType, int32_t handle, const uint8_t** buffer, uint32_t* bufferSize)
{
    // Making or unpacking a packet changes nothing that the file will say, so callbacks may ask too.
    return Succeeded(pdf, "GetMetadata", [&](const CPDFCore&) {
        // Both results are cleared before the lookup, so a bad handle leaves a null buffer of size
        // 0 and not the values of an earlier call.
        if (!buffer || !bufferSize) throw CDrvException(Error::PointerIsNull);
        *buffer = nullptr;
        *bufferSize = 0;
        const auto metadata = Metadata(static_cast<CPDFCore&>(*pdf), objectType, handle);
        *buffer = metadata.data();
        *bufferSize = static_cast<uint32_t>(metadata.size());
    });
}
