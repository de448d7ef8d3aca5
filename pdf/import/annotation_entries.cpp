/*
 * Reads what annotations of different kinds have in common, and parses colours and default
 * appearance strings. ReadAnnotation first fills the typed fields from the dictionary and then
 * keeps raw entries beside them, so code that drops entries for one class has to run after it.
 * Colours from arrays and from the operators of /DA both end in ColorOf.
 */
#include "pdf/import/annotation_entries.h"

#include "core/base/saturate.h"
#include "core/syntax/scanner.h"
#include "pdf/annotations/annotation.h"
#include "pdf/import/actions.h"
#include "pdf/import/attachments.h"
#include "pdf/import/choice.h"
#include "pdf/import/resources.h"
#include "pdf/pages/float_rect.h"
#include "pdf/pages/template.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

namespace {

// The number of components alone picks the model, and any number but 1, 3 or 4 gives no colour.
// Values are scaled to bytes and saturated: 0.2 becomes 51, 1.2 becomes 255 and -0.1 becomes 0.
TPackedColor ColorOf(std::span<const double> components)
{
    const auto byte = [&](size_t i) { return SaturateRound<uint8_t>(components[i] * 255); };
    switch (components.size()) {
    case 1: return {byte(0), ColorModel::Gray};
    case 3: return {PackRGB(byte(0), byte(1), byte(2)), ColorModel::RGB};
    case 4: return {PackCMYK(byte(0), byte(1), byte(2), byte(3)), ColorModel::CMYK};
    default: return kNoAnnotColor;
    }
}

// A /BS dictionary displaces /Border altogether: if it lacks /W, the width is 1 even when /Border
// says 3. With neither, the width is 1 too, but IsUntold lets a class choose another. Negative
// widths become 0.
TAnnotBorder ReadBorder(const CFileValue& annot)
{
    const CFileValue style = annot["/BS"];
    const bool hasStyle = style.IsDictionary();
    const bool isTold = hasStyle || annot["/Border"];
    TAnnotBorder border{.IsUntold = !isTold, .IsFromFile = isTold};
    border.Width = std::max(0.0f, (hasStyle ? style["/W"] : annot["/Border"][2]).Float().value_or(1));
    if (style["/S"].IsName()) border.Style = ReadChoice(style["/S"], kBorderStyles).value_or(PDF_BORDER_USER);

    const std::vector<float> dash = (hasStyle ? style["/D"] : annot["/Border"][3]).Floats();
    // A dash needs some length: [0 3] will do, while [0 0] or one with a negative number is
    // dropped. In /Border the array alone makes the line dashed; in /BS the style must say so as
    // well.
    const bool canBeDrawn = !dash.empty() && std::ranges::min(dash) >= 0 && std::ranges::max(dash) > 0;
    if (canBeDrawn && (!hasStyle || border.Style == PDF_BORDER_DASHED)) border.SetDash(dash);
    return border;
}

void ReadAppearances(CImporter& importer, const CFileValue& dictionary, TAppearanceDict& appearances)
{
    for (const auto kind : {TAppearanceKind::Normal, TAppearanceKind::Down, TAppearanceKind::Rollover}) {
        const auto add = [&](const CFileValue& stream, std::string_view state) {
            if (CPDFTemplate* const templ = ImportForm(importer, stream))
                appearances[kind].push_back({templ, TNameValue(state)});
        };
        const CFileValue value = dictionary[TAppearanceDict::kKeys[static_cast<size_t>(kind)]];
        // A stream has dictionary entries too, which would be taken for states if this weren't
        // asked first. A single stream is listed with an empty state.
        if (value.IsStream())
            add(value, {});
        else
            for (const auto& [state, stream] : value.Entries()) add(stream, state);
    }
}

} // namespace

TPackedColor ReadAnnotColor(const CFileValue& array)
{
    const std::vector<float> components = array.Floats();
    return ColorOf(std::vector<double>(components.begin(), components.end()));
}

// Numbers are collected until another token comes, which uses and then clears them. In "/Helv 12
// Tf 0 g" the name is remembered, Tf takes it with size 12, and g takes 0 as a gray. Later
// operators override earlier ones.
TReadAppearance ReadDefaultAppearance(const CFileValue& string)
{
    constexpr size_t kLongest = 4096; // it names a font and a colour, and thousands of fields may share it
    TReadAppearance read;
    const Bytes bytes = string.String();
    Scanner in(std::span<const uint8_t>(bytes).first(std::min(bytes.size(), kLongest)));
    std::string name;
    std::vector<double> operands;
    for (in.SkipSpacesAndComments(); !in.AtEnd(); in.SkipSpacesAndComments()) {
        if (const auto number = in.ParseReal()) {
            operands.push_back(*number);
            continue;
        }
        const std::string_view token = in.ReadToken();
        if (token.starts_with('/')) name = UnescapeName(token);
        // A name normally ends here, already stored for the Tf to come. Operators without a number
        // before them change nothing.
        if (operands.empty()) continue;
        const auto last = static_cast<float>(operands.back());
        if (token == "Tf") {
            read.FontName = name;
            read.Text.FontSize = std::max(0.0f, last);
        }
        if (token == "Tc") read.Text.CharacterSpacing = last;
        if (token == "Tw") read.Text.WordSpacing = last;
        if (token == "Tz") read.Text.Scaling = last;
        // The count of operands decides on the model, not the operator, and a count that makes no
        // colour leaves the previous one.
        if ((token == "g" || token == "rg" || token == "k") && ColorOf(operands) != kNoAnnotColor)
            read.Text.TextColor = ColorOf(operands);
        operands.clear();
    }
    return read;
}

void ReadAnnotation(CImporter& importer, const CFileValue& value, CPDFBaseAnnot& annot, CImporter::TKeys classKeys)
{
    annot.RectAsRead = ReadExactRect(value["/Rect"]).value_or(TRect{});
    annot.Rect = ToFloats(annot.RectAsRead);
    annot.Flags = value["/F"].Int().value_or(0);
    annot.Border = ReadBorder(value);
    annot.Color = ReadAnnotColor(value["/C"]);
    annot.InteriorColor = ReadAnnotColor(value["/IC"]);
    annot.QuadPoints = value["/QuadPoints"].Floats();
    annot.Contents = value["/Contents"].Text();
    annot.Name = value["/NM"].Text();
    annot.ModDate = value["/M"].Text().Ansi();
    annot.State = TNameValue(value["/AS"].Name());
    annot.OptionalContent = importer.Object(value["/OC"]);
    ReadAppearances(importer, value["/AP"], annot.Appearances);
    const bool hasActions = annot.Type() != PDF_ANNOT_MOVIE; // its /A tells how it's played
    if (hasActions) ImportActions(importer, value, annot.Actions);

    // An unknown /Subtype stays among the kept entries, and so do /A and /AA of a movie, since no
    // actions were made of them. The removals below must follow this call, or they'd find nothing
    // to remove.
    importer.KeepEntries(annot, value,
                         {"/Type", "/P", "/Rect", "/F", "/Contents",
                          annot.Type() == PDF_ANNOT_UNKNOWN ? "" : "/Subtype", hasActions ? "/A" : "",
                          hasActions ? "/AA" : ""});
    if (!value["/Rect"]) annot.SetEntry("/Rect", {}); // it gets none until it's moved
    for (const std::string_view key : classKeys) annot.RemoveEntry(key);
    WatchAssociatedFiles(importer, annot);
}

} // namespace Corvane
