/*
 * Turns the graphics states, shadings and patterns of a file into objects of the document. A
 * pattern draws in a shading and a graphics state, or the content of its tile; a graphics state
 * draws in its soft mask and font, and a mask the form it's made from. The import functions go
 * through importer.Once with the file's value and answer null for a value of another kind. What
 * they read goes into fields, and the keys of these are named when the other entries are kept.
 */
#include "pdf/import/paints.h"

#include "core/base/saturate.h"
#include "pdf/import/colors.h"
#include "pdf/import/parts.h"
#include "pdf/import/resources.h"
#include "pdf/pages/group.h"
#include "pdf/paint/ext_gstates.h"
#include "pdf/paint/pattern.h"
#include "pdf/paint/shadings.h"
#include "pdf/paint/state_names.h"

#include <algorithm>
#include <string_view>

namespace Corvane {

using namespace DOCDRV;

namespace {

constexpr int32_t kTilingPattern = 1;
constexpr int32_t kShadingPattern = 2;
constexpr int32_t kUncoloredPaint = 2;

CPDFSoftMask* ImportSoftMask(CImporter& importer, const CFileValue& value)
{
    return importer.Once<CPDFSoftMask>(value, [&]() -> CPDFSoftMask* {
        if (!value.IsDictionary()) return nullptr;
        const bool isLuminosity = value["/S"].Is("/Luminosity");
        // A value that isn't a dictionary, such as /None, gives null, but an unknown kind of mask
        // or a missing form throws: passed over, it would let content show that the mask hides.
        if (!isLuminosity && !value["/S"].Is("/Alpha")) throw CDrvException(Error::UnknownSoftMaskType);
        CPDFTemplate* const form = ImportForm(importer, value["/G"]);
        if (!form) throw CDrvException(Error::MissingSoftMaskGroup);
        if (!form->Group) { // viewers make do without
            importer.Log(Error::MissingSoftMaskGroup, value);
            form->Group = &importer.Own(std::make_unique<CPDFGroup>());
        }

        auto& mask = importer.Own(std::make_unique<CPDFSoftMask>(*form, isLuminosity));
        mask.Backdrop = value["/BC"].Floats();
        mask.TransferFunction = ImportFunction(importer, value["/TR"]);
        importer.KeepAsRead(mask, value, {"/Type", "/S", "/G", "/BC", "/TR"});
        return &mask;
    });
}

void ReadTransparency(CImporter& importer, const CFileValue& value, TExtGState& state)
{
    for (const CFileValue& name : value["/BM"].OneOrMany()) {
        if (const auto mode = BlendModeNamed(name.Name())) state.BlendModes.push_back(*mode);
    }
    // /BM [/Foo /Multiply] gives Multiply, and /BM /Foo gives Normal. Without /BM the list stays
    // empty, which tells a state that sets no mode from one that sets Normal.
    if (value["/BM"] && state.BlendModes.empty()) state.BlendModes = {TBlendMode::Normal};
    state.FillAlpha = value["/ca"].Float();
    state.StrokeAlpha = value["/CA"].Float();
    state.AlphaIsShape = value["/AIS"].Bool();
    state.TextKnockout = value["/TK"].Bool();
    state.SoftMask = ImportSoftMask(importer, value["/SMask"]);
    // Needs SoftMask to be read first. /SMask /None is there but gives no mask, so it ends the one
    // in force, while a missing /SMask changes nothing.
    state.EndsSoftMask = value["/SMask"] && !state.SoftMask;
}

void ReadLines(const CFileValue& value, TExtGState& state)
{
    // What the file leaves out stays without a value, so a line width of 0 differs from none
    // given.
    state.StrokeAdjust = value["/SA"].Bool();
    state.Flatness = value["/FL"].Float();
    state.LineWidth = value["/LW"].Float();
    state.LineCap = value["/LC"].Int();
    state.LineJoin = value["/LJ"].Int();
    state.MiterLimit = value["/ML"].Float();
    // An empty array is taken too, as it stands for a solid line. Without an array Dash is left
    // alone.
    if (value["/D"][0].IsArray()) state.Dash = value["/D"][0].Floats();
    state.DashPhase = SaturateRound<int32_t>(value["/D"][1].Number().value_or(0));
}

TMeshFormat ReadMeshFormat(const CFileValue& value)
{
    // Read for all types of shading. One that isn't a mesh normally has none of these keys and
    // gets zeros.
    return {.BitsPerCoordinate = value["/BitsPerCoordinate"].Int().value_or(0),
            .BitsPerComponent = value["/BitsPerComponent"].Int().value_or(0),
            .BitsPerFlag = value["/BitsPerFlag"].Int().value_or(0),
            .VerticesPerRow = value["/VerticesPerRow"].Int().value_or(0),
            .Decode = ReadIntervals(value["/Decode"])};
}

void ReadTiling(CImporter& importer, const CFileValue& value, CPDFPattern& pattern)
{
    pattern.Type = value["/PaintType"].Int() == kUncoloredPaint ? TPatternType::Uncolored : TPatternType::Colored;
    // Turns 1 to 3 in the file into 0 to 2: a missing type gives 0, and 7 is clamped to 3 and
    // gives 2.
    pattern.TilingType = std::clamp(value["/TilingType"].Int().value_or(1), 1, 3) - 1;
    pattern.XStep = value["/XStep"].Float().value_or(0);
    pattern.YStep = value["/YStep"].Float().value_or(0);
    ImportDrawing(importer, value, pattern);
}

} // namespace

CPDFExtGState* ImportExtGState(CImporter& importer, const CFileValue& value)
{
    return importer.Once<CPDFExtGState>(value, [&]() -> CPDFExtGState* {
        if (!value.IsDictionary() || value.IsStream()) return nullptr;
        // A state needn't have a /Type, but most of what else is listed here has one of these keys.
        constexpr std::string_view kOfOthers[] = {"/Subtype", "/S", "/FunctionType", "/ShadingType", "/PatternType"};
        const auto isThere = [&](std::string_view key) { return static_cast<bool>(value[key]); };
        // A dictionary with just /ca passes, one with /ShadingType and no /Type doesn't. A /Type
        // of /ExtGState settles it, whatever other keys are there.
        if (!value["/Type"].Is("/ExtGState") && std::ranges::any_of(kOfOthers, isThere)) return nullptr;
        // Filled on its own and added only when complete, so an exception from the mask or the
        // font leaves no half-read state in the document's list.
        TExtGState settings;
        ReadTransparency(importer, value, settings);
        ReadLines(value, settings);
        settings.StrokeOverprint = value["/OP"].Bool();
        settings.FillOverprint = value["/op"].Bool();
        settings.OverprintMode = value["/OPM"].Int();
        settings.Intent = IntentNamed(value["/RI"].Name());
        settings.Smoothness = value["/SM"].Float();
        settings.Font = ImportFont(importer, value["/Font"][0]);
        settings.FontSize = value["/Font"][1].Float().value_or(0);

        CPDFExtGState& state = importer.In<CPDFExtGStates>().Add(std::move(settings));
        // These are the keys read above. One that is read in future belongs in the list as well.
        importer.KeepAsRead(state, value,
                            {"/Type", "/AIS", "/BM",  "/CA", "/ca", "/D",  "/FL", "/Font", "/LC",    "/LJ",
                             "/LW",   "/ML",  "/OPM", "/OP", "/op", "/RI", "/SA", "/SM",   "/SMask", "/TK"});
        return &state;
    });
}

CPDFShading* ImportShading(CImporter& importer, const CFileValue& value)
{
    return importer.Once<CPDFShading>(value, [&]() -> CPDFShading* {
        const auto type = static_cast<TShadingType>(value["/ShadingType"].Int().value_or(0));
        // A missing /ShadingType counts as 0, which is below the first type, so it gives null.
        if (type < TShadingType::Function || type > TShadingType::TensorPatches) return nullptr;
        auto shading = std::make_unique<CPDFShading>();
        shading->Type = type;
        shading->ColorSpace = ImportColorSpace(importer, value["/ColorSpace"]);
        shading->Functions = ImportFunctions(importer, value["/Function"]);
        shading->Background = value["/Background"].Floats();
        shading->BBox = ReadRect(value["/BBox"]);
        shading->AntiAlias = value["/AntiAlias"].Bool().value_or(false);
        shading->Domain = ReadIntervals(value["/Domain"]);
        shading->Matrix = value["/Matrix"].Matrix().value_or(CMatrix());
        shading->Coords = value["/Coords"].Floats();
        shading->ExtendsStart = value["/Extend"][0].Bool().value_or(false);
        shading->ExtendsEnd = value["/Extend"][1].Bool().value_or(false);
        shading->MeshFormat = ReadMeshFormat(value);
        shading->Stream = importer.Stream(value);
        importer.KeepAsRead(*shading, value,
                            {"/Type", "/ShadingType", "/ColorSpace", "/Function", "/Background", "/BBox", "/AntiAlias",
                             "/Domain", "/Matrix", "/Coords", "/Extend", "/BitsPerCoordinate", "/BitsPerComponent",
                             "/BitsPerFlag", "/VerticesPerRow", "/Decode"});
        // Some programs leave out the spot inks, which are none then.
        if (const size_t inks = shading->ColorSpace ? shading->ColorSpace->Components() : 0;
            !shading->Background.empty() && shading->Background.size() < inks) {
            // Fills up with zeros: with five inks and a background of four values the fifth
            // becomes 0. An empty background means none and stays empty, and without a color space
            // inks is 0 and nothing changes.
            shading->Background.resize(inks);
            // The background no longer matches what the file has, so this must follow KeepAsRead.
            shading->DropAsRead();
        }
        auto& shadings = importer.In<CPDFShadings>();
        // The pointer was moved into the list, so the shading is fetched by what Add returns.
        return &shadings.Shading(shadings.Add(std::move(shading)));
    });
}

// The host has no use for them, so they get no handle.
CPDFPattern* ImportPattern(CImporter& importer, const CFileValue& value)
{
    return importer.Once<CPDFPattern>(value, [&]() -> CPDFPattern* {
        const auto type = value["/PatternType"].Int();
        CPDFShading* const shading = type == kShadingPattern ? ImportShading(importer, value["/Shading"]) : nullptr;
        // A shading pattern needs a shading that could be read, a tiling pattern a stream to draw.
        // Other types give null.
        if (!shading && !(type == kTilingPattern && value.IsStream())) return nullptr;

        auto& pattern = importer.Own(std::make_unique<CPDFPattern>(-1));
        if (shading) {
            pattern.Type = TPatternType::Shading;
            pattern.Shading = shading;
            pattern.ExtGState = ImportExtGState(importer, value["/ExtGState"]);
            // Matrix stays null when the file gives none.
            if (const auto matrix = value["/Matrix"].Matrix()) pattern.Matrix = std::make_unique<CMatrix>(*matrix);
        } else {
            ReadTiling(importer, value, pattern);
        }
        importer.KeepAsRead(pattern, value,
                            {"/Type", "/PatternType", "/PaintType", "/TilingType", "/BBox", "/XStep", "/YStep",
                             "/Resources", "/Matrix", "/Shading", "/ExtGState"});
        return &pattern;
    });
}

} // namespace Corvane
