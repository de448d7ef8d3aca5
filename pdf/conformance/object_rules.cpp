#include "pdf/conformance/object_rules.h"

#include "core/objects/written_value.h"
#include "pdf/annotations/annotation.h"
#include "pdf/bookmarks/bookmark.h"
#include "pdf/color/icc_profile_stream.h"
#include "pdf/conformance/colorants.h"
#include "pdf/conformance/file_objects.h"
#include "pdf/conformance/findings.h"
#include "pdf/conformance/pdfa_limits.h"
#include "pdf/document/catalog.h"
#include "pdf/document/doc_info.h"
#include "pdf/fonts/font_descriptor.h"
#include "pdf/images/image.h"
#include "pdf/layers/layers.h"
#include "pdf/pages/page.h"
#include "pdf/paint/pattern.h"
#include "pdf/paint/state_names.h"
#include "pdf/trees/name_trees.h"

#include <algorithm>
#include <array>
#include <unordered_set>

namespace Corvane {

using namespace DOCDRV;

namespace {

bool RemoveAll(CBaseObject& object, std::initializer_list<std::string_view> keys)
{
    return std::ranges::count_if(keys, [&](std::string_view key) { return object.RemoveEntry(key); }) != 0;
}

void CheckIntent(CFindings& findings, const CWrittenValue& intent)
{
    if (intent && !IntentNamed(intent.Name())) findings.Add(Error::InvalidRenderingIntentFound);
}

void MendState(CFindings& findings, CPDFExtGState& state)
{
    CheckIntent(findings, CWrittenValue(state)["/RI"]);
    if (findings.Part == 1 && state.Settings.UsesTransparency()) findings.Add(Error::FileContainsTransparentObjects);
    const bool isHarmless = CWrittenValue(state)["/TR2"].Name() == "/Default";
    if (RemoveAll(state, {"/TR", "/HT", "/HTP", "/HTO", isHarmless ? "" : "/TR2"}))
        findings.Mended(Error::TransferFunctionsRemoved);
    state.DropAsRead(); // with blend modes that nobody knows
}

// PDF 1.4 knows no samples of 16 bits.
void HalveSamples(CPDFImage& image)
{
    const Bytes samples = image.Stream.Decoded();
    Bytes halved;
    for (size_t i = 0; i < samples.size(); i += 2) halved.push_back(samples[i]);
    image.Stream = CComprStream(std::move(halved));
    image.BitsPerComponent = 8;
    for (uint16_t& sample : image.ColorKeyRanges) sample >>= 8;
}

void MendImage(CFindings& findings, CPDFImage& image)
{
    CheckIntent(findings, CWrittenValue(image)["/Intent"]);
    if (findings.Part == 1) {
        if (image.SoftMask || image.SMaskInData.value_or(0) != 0) findings.Add(Error::FileContainsTransparentObjects);
        if (HasFilter(image.Stream.Filters(), TFilterKind::JPX)) findings.Add(Error::JPEG2000CompressedImageFound);
        if (image.BitsPerComponent == 16) HalveSamples(image);
    }
    const bool interpolates = std::exchange(image.Interpolate, false);
    if (RemoveAll(image, {"/Alternates", "/OPI"}) || interpolates) findings.Mended(Error::ProhibitedOPICommentsDeleted);
    image.DropAsRead();
}

void CheckData(CFindings& findings, const CComprStream& data)
{
    const CFilterChain& filters = data.Filters();
    if (HasFilter(filters, TFilterKind::Other)) findings.Add(Error::UnsupportedFilter);
    if (!HasFilter(filters, TFilterKind::LZW)) return;
    // The writer compresses it anew, if it can get at it.
    CEncodedData decoded = data.Encoded();
    decoded.DecodeLeading();
    if (HasFilter(decoded.Filters(), TFilterKind::LZW)) findings.Add(Error::UnsupportedFilter);
}

void CheckBox(CFindings& findings, const TFloatRect& box)
{
    const auto isTooLarge = [&](double side) { return IsTooLarge(side, findings.Part); };
    if (std::ranges::any_of(std::array{box.Left, box.Bottom, box.Right, box.Top}, isTooLarge))
        findings.Add(Error::NumberExceedsPdfLimits);
}

void CheckText(CFindings& findings, const CString& text)
{
    if (text.PdfBytes().size() > LongestString(findings.Part))
        findings.Add(Error::NameLengthExceedsPDFLimits, "string");
}

void CheckAnnot(CFindings& findings, const CPDFBaseAnnot& annot)
{
    CheckBox(findings, annot.Rect);
    CheckText(findings, *annot.Contents);
}

void MendPage(CFindings& findings, CPDFPage& page)
{
    constexpr float kShortestSide = 3, kLongestSide = 14400;
    page.RemoveEntry("/PresSteps");
    const auto [shorter, longer] = std::minmax({page.BBox.Right - page.BBox.Left, page.BBox.Top - page.BBox.Bottom});
    if (longer > kLongestSide) findings.Add(Error::MediaBoxTooLarge);
    if (findings.Part > 1 && shorter < kShortestSide) findings.Add(Error::NumberExceedsPdfLimits, "size of a page");
    if (static_cast<size_t>(std::ranges::count_if(page.Annots, &CBaseObject::IsUsed)) > MostItems(findings.Part))
        findings.Add(Error::NumberExceedsPdfLimits, "annotations of a page");
}

void MendDrawing(CFindings& findings, CPDFTemplate& drawing)
{
    drawing.DropAsRead(); // its dictionary may spell out resources that are mended
    CheckBox(findings, drawing.BBox);
    if (drawing.RemoveEntry("/OPI")) findings.Mended(Error::ProhibitedOPICommentsDeleted);
    const CWrittenValue kept(drawing);
    if (kept["/Ref"] || kept["/PS"] || kept["/Subtype2"].Name() == "/PS")
        findings.Add(Error::PostScriptXObjectNotAllowed);
    if (kept["/F"].IsDictionary() || !kept["/F"].String().empty()) findings.Add(Error::UnsupportedFilter);
    if (auto* const page = dynamic_cast<CPDFPage*>(&drawing)) MendPage(findings, *page);
}

void MendProfile(CFindings& findings, CICCProfStream& profile)
{
    if (std::exchange(profile.Metadata, nullptr)) findings.Mended(Error::MetadataStreamsDeleted);
    if (const int32_t fault = FaultOfProfile(profile, findings.Part)) findings.Add(fault);
}

void MendByClass(CFindings& findings, CBaseObject& object)
{
    // Only part 1 asks for the CIDs of a program. Validators count those in the gaps of /CIDToGIDMap too.
    if (auto* const descriptor = dynamic_cast<CPDFFontDescriptor*>(&object); descriptor && findings.Part > 1)
        descriptor->CIDSet = nullptr;
    if (auto* const state = dynamic_cast<CPDFExtGState*>(&object)) return MendState(findings, *state);
    if (auto* const image = dynamic_cast<CPDFImage*>(&object)) return MendImage(findings, *image);
    if (auto* const drawing = dynamic_cast<CPDFTemplate*>(&object)) return MendDrawing(findings, *drawing);
    if (auto* const profile = dynamic_cast<CICCProfStream*>(&object)) return MendProfile(findings, *profile);
    if (auto* const annot = dynamic_cast<CPDFBaseAnnot*>(&object)) return CheckAnnot(findings, *annot);
    if (auto* const bookmark = dynamic_cast<CPDFBookmark*>(&object)) return CheckText(findings, bookmark->Title);
    const auto* const resource = dynamic_cast<const CBaseResource*>(&object);
    if (!resource || resource->Kind() != TResourceKind::Unknown) return;
    const bool isPostScript = CWrittenValue(object)["/Subtype"].Name() == "/PS";
    findings.Add(isPostScript ? Error::PostScriptXObjectNotAllowed : Error::ErrorReadingObject);
}

// Nobody has checked what the metadata of objects say, or whether they follow the standard's schemas.
void DeleteMetadata(CFindings& findings, std::vector<TKeptEntry>& entries)
{
    const auto isMetadata = [](const TKeptEntry& entry) {
        return entry.Key == "/Metadata" && CWrittenValue(entry.Value).IsStream();
    };
    if (std::erase_if(entries, isMetadata) != 0) findings.Mended(Error::MetadataStreamsDeleted);
}

void CheckEntries(CFindings& findings, const std::vector<TKeptEntry>& entries)
{
    if (entries.size() > MostEntries(findings.Part))
        findings.Add(Error::NumberExceedsPdfLimits, "entries of a dictionary");
    for (const auto& [key, value] : entries) {
        if (IsTooLong(key) || IsTooLong(CWrittenValue(value).Name())) findings.Add(Error::NameLengthExceedsPDFLimits);
    }
}

void CheckSize(CFindings& findings, const TKeptValue& value)
{
    const auto* const number = std::get_if<double>(&value);
    const auto* const string = std::get_if<TKeptString>(&value);
    const auto* const array = std::get_if<TKeptArray>(&value);
    if (number && IsTooLarge(*number, findings.Part)) findings.Add(Error::NumberExceedsPdfLimits);
    if (string && string->Data.size() > LongestString(findings.Part))
        findings.Add(Error::NameLengthExceedsPDFLimits, "string");
    if (array && array->Items.size() > MostItems(findings.Part))
        findings.Add(Error::NumberExceedsPdfLimits, "items of an array");
}

// Many programs make a transparency group of each page. It changes nothing where nothing is transparent.
void DropGroups(CPDFCore& core)
{
    for (CPDFTemplate* const drawing : ObjectsOfFile<CPDFTemplate>(core)) drawing->Group = nullptr;
}

// The tree that viewers display must have all layers.
void CompleteTree(const CPDFLayers& layers, CPDFOCConfig& config)
{
    std::unordered_set<const CPDFOCGroup*> displayed;
    for (std::vector<const ILayerNode*> open{&config.Order()}; !open.empty();) {
        const ILayerNode& list = *open.back();
        open.pop_back();
        for (const auto& item : list.Items) {
            if (const auto* const group = std::get_if<CPDFOCGroup*>(&item))
                displayed.insert(*group);
            else
                open.push_back(std::get<ILayerNode*>(item));
        }
    }
    for (const auto& group : layers.Groups()) {
        if (group->IsUsed() && !displayed.contains(group.get())) config.Order().Items.emplace_back(group.get());
    }
}

void MendDocument(CFindings& findings)
{
    CPDFCore& core = findings.Core;
    RemoveAll(core.In<CPDFCatalog>(), {"/Requirements", "/NeedsRendering"});
    core.In<CPDFNameTrees>().Delete("/AlternatePresentations");
    for (const CPDFDocInfo::TEntry& entry : core.In<CPDFDocInfo>().Entries()) CheckText(findings, entry.Value);

    auto& layers = core.In<CPDFLayers>();
    if (!layers.HasUsedGroups()) return;
    if (findings.Part == 1) findings.Add(Error::FileContainsLayers);
    layers.RemoveEntry("/Configs");
    CPDFOCConfig& config = layers.DefaultConfig();
    config.RemoveEntry("/AS"); // layers may not switch by themselves
    if (config.HasOrder()) CompleteTree(layers, config);
}

} // namespace

void MendObjects(CFindings& findings)
{
    MendDocument(findings);
    for (CBaseObject* const object : ObjectsOfFile(findings.Core)) {
        MendByClass(findings, *object);
        ForEachDictionary(*object, [&](auto& entries) { DeleteMetadata(findings, entries); });
    }
    if (findings.Part == 1 && !findings.Has(Error::FileContainsTransparentObjects)) DropGroups(findings.Core);
    if (findings.Part > 1) DescribeSpotColors(findings);
    for (CBaseObject* const object : ObjectsOfFile(findings.Core)) {
        ForEachDictionary(*object, [&](auto& entries) { CheckEntries(findings, entries); });
        ForEachValue(*object, [&](const TKeptValue& value) { CheckSize(findings, value); });
        const CComprStream* const data = CWrittenValue::StreamOf(*object);
        if (data) CheckData(findings, *data);
        if (data && CWrittenValue(*object)["/F"]) findings.Add(Error::UnsupportedFilter); // it lies in another file
    }
}

} // namespace Corvane
