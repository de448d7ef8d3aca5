/*
 * Turns the colours of a document into those of one device model, in place. ConvertColors takes
 * the pages one by one and the form fields last. For each content that the walk leads to, the
 * resources that operators name are converted, and replacements for the operators go to a
 * rewriter, which commits them once the content has been read. Try and Fail log what can't be
 * converted and let the work go on, so an error thrown at the end can come with a document whose
 * other colours have changed.
 */
#include "pdf/rewriting/convert_colors.h"

#include "core/bytes/hex.h"
#include "core/objects/written_value.h"
#include "pdf/annotations/kinds/free_text.h"
#include "pdf/color/colors.h"
#include "pdf/color/device_n_color_space.h"
#include "pdf/color/indexed_color_space.h"
#include "pdf/color/separation_color_space.h"
#include "pdf/forms/fields.h"
#include "pdf/images/image.h"
#include "pdf/images/image_conversion.h"
#include "pdf/interpreter/content_objects.h"
#include "pdf/interpreter/page_colors.h"
#include "pdf/pages/templates.h"
#include "pdf/paint/pattern.h"
#include "pdf/paint/state_names.h"
#include "pdf/rewriting/content_rewriter.h"
#include "pdf/rewriting/content_walk.h"
#include "pdf/rewriting/convert_shading.h"
#include "pdf/rewriting/document_content.h"
#include "pdf/rewriting/resource_names.h"
#include "pdf/writer/write_array.h"

#include <algorithm>
#include <optional>
#include <unordered_set>

namespace Corvane {

using namespace DOCDRV;

namespace {

std::string_view DeviceColorOperator(ColorModel model, bool isStroke)
{
    constexpr std::string_view kFill[] = {"rg", "k", "g"};
    constexpr std::string_view kStroke[] = {"RG", "K", "G"};
    return (isStroke ? kStroke : kFill)[static_cast<size_t>(model)];
}

// For an operator that sets a colour or a colour space, whether it's that of strokes.
std::optional<bool> SetsStrokeColor(TOperator code)
{
    if (code < TOperator::StrokeSpace || code > TOperator::FillCMYK) return std::nullopt;
    // Counts from StrokeSpace: offset 0 is a stroke, 1 a fill, 2 a stroke again. An enumerator put
    // in between without its partner would swap the two for those behind it.
    return (static_cast<int>(code) - static_cast<int>(TOperator::StrokeSpace)) % 2 == 0; // they take turns
}

// No device colour could take the place of the colorant "None".
bool PaintsNothing(const IPDFColorSpace& space)
{
    const auto isNone = [](const TNameValue& colorant) { return colorant.Is("None"); };
    if (const auto* const ink = dynamic_cast<const CSeparationColorSpace*>(&space)) return isNone(ink->Colorant);
    const auto* const inks = dynamic_cast<const CDeviceNColorSpace*>(&space);
    return inks && std::ranges::all_of(inks->Colorants, isNone);
}

std::vector<float> LeadingNumbers(std::span<const TOperand> operands)
{
    std::vector<float> numbers;
    for (const TOperand& operand : operands) {
        // Ends at the name of a pattern: 0.2 0.4 /P1 gives two numbers, and a sole name gives
        // none.
        if (!operand.Is(TOperand::TKind::Number)) break;
        numbers.push_back(static_cast<float>(operand.Number));
    }
    return numbers;
}

void WriteInlineImage(const CPDFImage& image, CStream& out)
{
    out.Printf("BI/W %u/H %u/BPC %u/CS", image.Width, image.Height, image.BitsPerComponent);
    if (const auto* const palette = dynamic_cast<const CIndexedColorSpace*>(image.ColorSpace)) {
        out.Write("[/Indexed");
        palette->Base()->WriteReference(out);
        out.Printf(" %d<%s>]", palette->MaxIndex(), BinToHex(palette->Colors()));
    } else {
        image.ColorSpace->WriteReference(out);
    }
    WriteArray(out, "/D", image.Decode);
    if (image.Interpolate) out.Write("/I true");
    if (image.Intent != CPDFImage::kNoIntent) out.Printf("/Intent%s", NameOf(ToRenderingIntent(image.Intent)));
    // The data goes out as the stream has it encoded, so the dictionary has to name the same
    // filters.
    WriteFilterDict(image.Stream.Filters(), out);
    out.Write(" ID ");
    out.Write(image.Stream.Encoded().Data());
    out.Write("\nEI");
}

// Device colours are to mean themselves.
void DropDefaultSpaces(CResourceList& resources)
{
    const auto isDefault = [](const CResourceList::TEntry& entry) {
        return std::ranges::count(kDefaultSpaceNames, entry.Name) != 0;
    };
    const auto spaces = resources.Entries(TResourceKind::ColorSpace);
    if (std::ranges::none_of(spaces, isDefault)) return;
    CResourceList others;
    for (const CResourceList::TEntry& entry : spaces) {
        if (!isDefault(entry)) others.Add(TResourceKind::ColorSpace, *entry.Resource, entry.Name);
    }
    resources.Share(TResourceKind::ColorSpace, others);
}

class CColorConversion
{
public:
    CColorConversion(CPDFCore& core, ColorModel target)
        : m_core(core), m_colors(core.In<CPDFColors>()), m_target(target), m_walk(core, {.WithSoftMasks = false})
    {}

    void ConvertPage(CPDFPage& page);
    void ConvertForm();
    // The code of the first thing that has kept its colours, or 0.
    int32_t Failure() const { return m_failure; }

private:
    void ConvertContent();
    void ConvertOperation(const TOperation& operation, CContentRewriter& rewriter);
    void WriteColor(const TOperation& operation, bool isStroke, CContentRewriter& rewriter, CStream& out);
    void WriteComponents(IPDFColorSpace& space, std::span<const float> color, TRenderingIntent intent,
                         CStream& out) const;
    void ConvertResource(CBaseResource& resource);
    void ConvertGroup(CPDFTemplate& object);

    void ConvertAnnot(CPDFBaseAnnot& annot);
    // Returns whether it has changed.
    bool Convert(TPackedColor& color) const;
    void ConvertTextColor(CBaseObject& owner, TDefaultAppearance* text) const;

    bool Stays(const IPDFColorSpace* space) const;
    template <class Work>
    void Try(const Work& work);
    void Fail(int32_t code);

    CPDFCore& m_core;
    CPDFColors& m_colors;
    const ColorModel m_target;
    CContentWalk m_walk;
    // Each is converted with the intent in force at the first place that names it; later places
    // with another intent get the same result.
    std::unordered_set<const CBaseResource*> m_converted;
    CPatternColorSpace* m_patternSpace = nullptr; // for uncoloured patterns in the target
    int32_t m_failure = 0;
};

template <class Work>
void CColorConversion::Try(const Work& work)
{
    // An exception skips just the rest of one piece of work. As replacing is the last step of
    // ConvertOperation, the old operator then stays whole. Lack of memory isn't held back and ends
    // the conversion.
    try {
        work();
    } catch (const CDrvException& error) {
        if (error.Code() == Error::OutOfMemory) throw;
        Fail(InClass(ErrorClass::File, error.Code()));
    }
}

void CColorConversion::Fail(int32_t code)
{
    m_core.ErrorLog.Add("pdf_convert_colors", LogText(code));
    if (m_failure == 0) m_failure = code;
}

bool CColorConversion::Stays(const IPDFColorSpace* space) const
{
    // An uncoloured pattern is judged by the space of its tint, and a pattern space without a base
    // ends as null and stays. Gray stays whatever the target: for CMYK, 0.5 g is kept while 1 0 0
    // rg isn't. Comparing addresses relies on Device giving one object for each model.
    if (space && space->Type() == TColorSpaceType::Pattern) space = space->Base();
    return !space || space == &m_colors.Device(m_target) || space == &m_colors.Device(ColorModel::Gray);
}

void CColorConversion::ConvertPage(CPDFPage& page)
{
    BeginPageColors(m_core, page);
    for (m_walk.BeginPage(page); m_walk.NextContent();) ConvertContent();
    // The walk has already come to the appearances of the annotations, so what is left are the
    // colours that they hold as values of their own.
    for (CPDFBaseAnnot* const annot : UsedAnnots(page)) ConvertAnnot(*annot);
}

void CColorConversion::ConvertContent()
{
    const CContentOwner& owner = m_walk.Owner();
    std::optional<CContentRewriter> rewriter;
    // Throws for damaged or already written content. The rewriter then stays empty, and the
    // visitor below converts just the resources.
    Try([&] { rewriter.emplace(owner, m_walk.Resources()); });
    // What damaged content draws is converted all the same.
    const Bytes readable = rewriter ? Bytes() : owner.Read().Data;
    m_walk.Read(rewriter ? rewriter->Content() : readable, [&](const TOperation& operation) {
        Try([&] {
            if (m_walk.NamedResource()) ConvertResource(*m_walk.NamedResource());
            if (rewriter) ConvertOperation(operation, *rewriter);
        });
    });

    owner.Edit(); // its dictionary may spell out what has changed
    if (owner.Template()) ConvertGroup(*owner.Template());
    // Without a rewriter the old operators remain, and the default spaces remain with them to give
    // their device colours the meaning they had.
    if (!rewriter) return;
    // Commit may give the owner the rewriter's copy of the resources, default spaces included.
    // They can be dropped only after it, or they would come back.
    rewriter->Commit(m_core.Settings.CompressionLevel);
    DropDefaultSpaces(owner.Resources());
}

void CColorConversion::ConvertOperation(const TOperation& operation, CContentRewriter& rewriter)
{
    if (const auto name = ResourceNameOf(operation, m_walk.Resources()); name && !m_walk.NamedResource()) {
        // Nobody knows which colours a damaged resource has. One that is missing paints nothing.
        const bool mayPaint = name->Kind != TResourceKind::Properties && name->Kind != TResourceKind::ExtGState;
        if (mayPaint && m_walk.Resources().FindAny(name->Kind, name->Name)) Fail(Error::ErrorReadingObject);
        return;
    }

    CStream out;
    // Tests whether there is a value, not which: a fill holds false and has to get in as well.
    if (const auto isStroke = SetsStrokeColor(operation.Operator); isStroke && operation.HasItsOperands) {
        WriteColor(operation, *isStroke, rewriter, out);
    } else if (operation.Image && !operation.Image->IsImageMask) {
        CPDFImage image;
        FillImage(image, *operation.Image, m_colors, m_walk.Resources());
        const bool hasPalette = image.ColorSpace->Type() == TColorSpaceType::Indexed;
        if (Stays(hasPalette ? image.ColorSpace->Base() : image.ColorSpace)) return;
        if (!ConvertColorSpace(m_core, image, m_target, m_walk.State().Intent)) return Fail(Error::ErrorReadingImage);
        WriteInlineImage(image, out);
    }
    if (out.Tell() != 0) rewriter.Replace(operation.Begin, operation.End, out.Data());
}

// Writes nothing for an operator that stays.
void CColorConversion::WriteColor(const TOperation& operation, bool isStroke, CContentRewriter& rewriter, CStream& out)
{
    // The walk has already executed the operator, so this is the space that it has just set: for
    // rg it's device RGB, whatever came before. Stays is asked first because it accepts null,
    // which PaintsNothing can't take.
    IPDFColorSpace* const space = isStroke ? m_walk.State().StrokeSpace : m_walk.State().FillSpace;
    if (Stays(space) || PaintsNothing(*space)) return;
    const bool choosesSpace =
        operation.Operator == TOperator::StrokeSpace || operation.Operator == TOperator::FillSpace;

    if (space->Type() != TColorSpaceType::Pattern) {
        // An operator that merely chooses a space brings no numbers and becomes one that sets the
        // colour which the space begins with, black for device spaces. A device operator sets
        // space and colour at once, so later ones don't depend on what this one has become.
        TPDFColor color(*space);
        if (space->IsDevice()) color.SetBlack();
        color.SetComponents(LeadingNumbers(operation.Operands));
        WriteComponents(*space, color.Components(), m_walk.State().Intent, out);
        out.Write(DeviceColorOperator(m_target, isStroke));
    } else if (choosesSpace) {
        if (!m_patternSpace)
            m_patternSpace =
                &m_colors.Add(std::make_unique<CPatternColorSpace>(m_colors.Context(), &m_colors.Device(m_target)));
        out.Printf("%n %s", rewriter.Use(*m_patternSpace), isStroke ? "CS" : "cs");
    } else if (operation.Operands.size() > 1 && m_walk.NamedResource()) {
        WriteComponents(*space, LeadingNumbers(operation.Operands), m_walk.State().Intent, out);
        out.Printf("%n %s", operation.Operands.back().Text, isStroke ? "SCN" : "scn");
    }
}

void CColorConversion::WriteComponents(IPDFColorSpace& space, std::span<const float> color, TRenderingIntent intent,
                                       CStream& out) const
{
    const auto converted = space.Converter(m_target, intent)->Convert(color);
    // Converted components run from 0 to 255: 51 is written as 0.2000, with a space behind it that
    // parts it from what follows.
    for (size_t i = 0; i < ComponentsOf(m_target); ++i) out.Printf("%.4f ", converted[i] / 255.0);
}

void CColorConversion::ConvertResource(CBaseResource& resource)
{
    // Entered before the work, so a resource that fails is neither tried nor reported here again.
    if (!m_converted.insert(&resource).second) return;
    const TRenderingIntent intent = m_walk.State().Intent;
    if (auto* const image = dynamic_cast<CPDFImage*>(&resource)) {
        if (!ConvertColorSpace(m_core, *image, m_target, intent)) Fail(Error::ErrorReadingImage);
    } else if (auto* const shading = dynamic_cast<CPDFShading*>(&resource)) {
        // Stays is true of null, but a shading without a known space can't be taken as finished
        // and goes to ConvertShading.
        const bool stays = shading->ColorSpace && (Stays(shading->ColorSpace) || PaintsNothing(*shading->ColorSpace));
        if (!stays && !ConvertShading(m_core, *shading, m_target, intent)) Fail(Error::ErrorReadingObject);
    } else if (auto* const pattern = dynamic_cast<CPDFPattern*>(&resource); pattern && pattern->Shading) {
        // The pattern is to be written anew because its shading changes. Tiling patterns need
        // nothing here, as the walk comes to their content.
        pattern->DropAsRead();
        ConvertResource(*pattern->Shading);
    }
}

// A soft mask may have the same group.
void CColorConversion::ConvertGroup(CPDFTemplate& object)
{
    const CPDFGroup* const group = object.Group;
    if (!group || Stays(group->ColorSpace)) return;
    // The object is pointed at another group and the present one isn't changed. What that group
    // leaves unsaid counts as false.
    object.Group = &m_core.In<CPDFTemplates>().GroupWith({.ColorSpaceType = static_cast<int32_t>(m_target),
                                                          .IsIsolated = group->Isolated.value_or(false),
                                                          .IsKnockout = group->Knockout.value_or(false)});
}

void CColorConversion::ConvertAnnot(CPDFBaseAnnot& annot)
{
    // The entry as it was read still spells out the old colour, so it goes once the field holds a
    // new one.
    if (Convert(annot.Color)) annot.RemoveEntry("/C");
    if (Convert(annot.InteriorColor)) annot.RemoveEntry("/IC");
    if (auto* const box = dynamic_cast<CPDFFreeTextAnnot*>(&annot)) ConvertTextColor(*box, &box->Text);
}

void CColorConversion::ConvertForm()
{
    const auto& fields = m_core.In<CPDFFields>();
    const auto convertText = [&](auto& owner) {
        ConvertTextColor(owner, owner.DefaultAppearance ? &*owner.DefaultAppearance : nullptr);
    };
    convertText(fields.Form());
    for (const auto& field : fields.All()) {
        convertText(*field);
        // Both colours need their own call although they share an entry: joined by ||, the border
        // would be skipped whenever the background has changed.
        if (Convert(field->MK.BackColor)) field->RemoveEntry("/MK");
        if (Convert(field->MK.BorderColor)) field->RemoveEntry("/MK");
    }
}

bool CColorConversion::Convert(TPackedColor& color) const
{
    if (color == kNoAnnotColor || Stays(&m_colors.Device(color.Model))) return false;
    TPDFColor source(m_colors.Device(color.Model));
    source.SetPacked(color.Value);
    color = {source.ConvertToDevice(m_target), m_target};
    return true;
}

// An imported owner has kept the operators for its text as a string.
void CColorConversion::ConvertTextColor(CBaseObject& owner, TDefaultAppearance* text) const
{
    if (text) Convert(text->TextColor);
    const auto operators = CWrittenValue(owner)["/DA"].String();
    if (operators.empty()) return;

    CStream out;
    const CResourceList noResources;
    COperatorReader reader(operators, noResources);
    while (const TOperation* const operation = reader.Next()) {
        const bool isDeviceColor =
            operation->Operator >= TOperator::StrokeGray && operation->Operator <= TOperator::FillCMYK;
        // With no resources at hand just the device operators are converted, and the number of
        // operands picks the space: three for 1 0 0 rg. For others the space is null, which Stays
        // accepts, so they're copied. With gray as the target, /F1 12 Tf 1 0 0 rg becomes /F1 12
        // Tf, one number and g.
        IPDFColorSpace* const space = isDeviceColor && operation->HasItsOperands
                                          ? &m_colors.Context().DeviceWith(operation->Operands.size())
                                          : nullptr;
        if (out.Tell() != 0) out.Put(' ');
        if (Stays(space)) {
            out.Write(operators.subspan(operation->Begin, operation->End - operation->Begin));
            continue;
        }
        WriteComponents(*space, LeadingNumbers(operation->Operands), TRenderingIntent::RelativeColorimetric, out);
        out.Write(DeviceColorOperator(m_target, *SetsStrokeColor(operation->Operator)));
    }
    owner.SetEntry("/DA", TKeptString{out.TakeData()});
}

} // namespace

void ConvertColors(CPDFCore& core, int32_t colorSpace)
{
    if (colorSpace < PDF_COLOR_SPACE_RGB || colorSpace > PDF_COLOR_SPACE_GRAY)
        throw CDrvException(Error::EnumConstantNotDefined);
    // Both checks come before the first change, so a document that is refused here keeps its
    // colours.
    RequireRewritable(core);
    RequireUnwrittenImages(core);

    CColorConversion conversion(core, static_cast<ColorModel>(colorSpace));
    for (CPDFPage* const page : AllPages(core)) conversion.ConvertPage(*page);
    conversion.ConvertForm();
    if (conversion.Failure() != 0) throw CDrvException(conversion.Failure());
}

} // namespace Corvane
