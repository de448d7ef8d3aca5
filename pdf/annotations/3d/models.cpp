#include "pdf/annotations/3d/models.h"

#include "core/bytes/file_name.h"
#include "core/bytes/read_file.h"
#include "core/objects/kept_lists.h"
#include "core/objects/unknown_obj.h"
#include "core/text/text_compare.h"
#include "pdf/annotations/fitted_image.h"
#include "pdf/annotations/new_annotations.h"
#include "pdf/annotations/painting.h"
#include "pdf/content/drawing.h"

#include <algorithm>
#include <iterator>
#include <utility>

namespace Corvane {

using namespace DOCDRV;

namespace {

// By the numbers of T3DActivation.
constexpr std::string_view kStarts[] = {"", "/PO", "/PV", "/XA"};
constexpr std::string_view kStops[] = {"", "/PC", "/PI", "/XD"};
constexpr std::string_view kStartedStates[] = {"", "/I", "/L"};
constexpr std::string_view kStoppedStates[] = {"", "/U", "/I", "/L"};

class CPDF3DAnnot : public CPDFBaseAnnot
{
public:
    CPDF3DAnnot() : CPDFBaseAnnot(PDF_ANNOT_3D) {}

    void DrawPoster(CPDFCore& core, const std::string& imagePath)
    {
        BuildAppearance(core, [&](CPDFStack& stack, TSize size) {
            if (!imagePath.empty()) FitImage(core, imagePath, size, Border.Width);
            PaintBorderAndBackground(stack, *this, size);
        });
    }
};

} // namespace

CStreamObj& CPDF3DModels::AddStream(Bytes data)
{
    CStreamObj& stream = *m_streams.emplace_back(std::make_unique<CStreamObj>());
    stream.SetUsed();
    stream.Stream = CComprStream(std::move(data));
    stream.Stream.Compress(m_core.Settings.CompressionLevel);
    return stream;
}

int32_t CPDF3DModels::CreateAnnot(const TAnnotPlace& place, CString name, const std::string& modelPath,
                                  const std::string& imagePath)
{
    const TGraphicsState& state = m_core.In<CPDFDrawing>().State();
    auto annot = std::make_unique<CPDF3DAnnot>();
    InitAnnot(m_core, *annot, state.LineWidth);
    RequireDeviceColor(state.Fill.Color);
    annot->Color = {state.Stroke.Color.GetPacked(), state.Stroke.Color.DeviceModel()};
    annot->Rect = m_core.In<CPDFAnnotations>().MapAnnotRect(place);
    annot->Contents = CString("3D Model");
    annot->Name = std::move(name);
    Bytes data = ReadFile(modelPath);
    annot->DrawPoster(m_core, imagePath);

    CStreamObj& model = AddStream(std::move(data));
    const bool isPRC = CompareStr(GetFileExtension(modelPath), "PRC", TextMatch::NoCase) == 0;
    model.SetEntry("/Subtype", TKeptName{isPRC ? "/PRC" : "/U3D"});
    annot->SetEntry("/3DD", &model);
    int32_t& version = m_core.Settings.Document.PDFVersion;
    version = std::max<int32_t>(version, PDF_VERSION_1_5);
    return PlaceAnnot(m_core, std::move(annot));
}

CPDFBaseAnnot& CPDF3DModels::Annot(int32_t handle)
{
    auto& annots = m_core.In<CPDFAnnotations>();
    if (annots.Get(handle).Type() != PDF_ANNOT_3D) throw CDrvException(Error::InvalidHandle);
    return annots.Edit(handle);
}

CBaseObject& CPDF3DModels::ModelOf(const CPDFBaseAnnot& annot)
{
    const TKeptValue* value = annot.FindEntry("/3DD");
    // Annotations that share a model have a dictionary in between.
    const auto* const between = value ? dynamic_cast<const CUnknownObj*>(ObjectOf(*value)) : nullptr;
    if (const auto* const dictionary = std::get_if<TKeptDictionary>(between ? &between->Value : value))
        value = FindEntry(dictionary->Entries, "/3D");
    auto* const model = value ? dynamic_cast<CStreamObj*>(ObjectOf(*value)) : nullptr;
    if (!model || model->IsWritten()) throw CDrvException(Error::NotSupported);
    return *model;
}

void CPDF3DModels::SetActivation(int32_t handle, const T3DActivation& activation)
{
    TKeptDictionary settings;
    const auto choose = [&](const char* key, std::span<const std::string_view> names, int32_t choice) {
        if (choice > 0 && choice < std::ssize(names))
            settings.Entries.push_back({key, TKeptName{std::string(names[choice])}});
    };
    choose("/A", kStarts, activation.Start);
    choose("/AIS", kStartedStates, activation.WhenStarted);
    choose("/D", kStops, activation.Stop);
    choose("/DIS", kStoppedStates, activation.WhenStopped);
    if (activation.ShowsModelTree) settings.Entries.push_back({"/NP", true});
    if (!activation.ShowsToolbar) settings.Entries.push_back({"/TB", false});
    if (activation.IsTransparent) settings.Entries.push_back({"/Transparent", true});
    Annot(handle).SetEntry("/3DA", std::move(settings));
}

void CPDF3DModels::SetScript(int32_t handle, std::span<const uint8_t> script)
{
    CBaseObject& model = ModelOf(Annot(handle));
    model.SetEntry("/OnInstantiate", &AddStream(Bytes(script.begin(), script.end())));
}

CPDF3DView& CPDF3DModels::AddView(int32_t handle, CString name, bool isDefault)
{
    CPDFBaseAnnot& annot = Annot(handle);
    if (name.IsEmpty()) throw CDrvException(Error::StringIsNull);
    CBaseObject& model = ModelOf(annot);
    CPDF3DView& view = *m_views.emplace_back(std::make_unique<CPDF3DView>());
    view.Name = std::move(name);

    CBaseObject* listed = &view;
    if (isDefault) {
        const TKeptValue* const before = annot.FindEntry("/3DV");
        listed = before ? ObjectOf(*before) : nullptr;
        annot.SetEntry("/3DV", &view);
    }
    if (listed) AddToKeptList(model, "/VA", *listed);
    return view;
}

CPDF3DView& CPDF3DModels::View(const I3DView* view) const
{
    const auto found = std::ranges::find_if(m_views, [&](const auto& known) { return known.get() == view; });
    if (found == m_views.end()) throw CDrvException(Error::View3DHandleIsNull);
    return **found;
}

CPDF3DView& CPDF3DModels::EditView(const I3DView* view)
{
    CPDF3DView& found = View(view);
    if (found.IsWritten()) throw CDrvException(Error::NotSupported);
    return found;
}

void CPDF3DModels::Free() noexcept
{
    m_views.clear();
    m_streams.clear();
}

} // namespace Corvane
