/*
 * Turns the settings for the operator "gs" into a PDF dictionary and tells whether they need
 * transparency. Write goes through the settings one by one, and the helpers leave out an entry
 * whose setting has no value. The font and the soft mask, which the dictionary refers to, are also
 * handed to the visitor of ForEachChild.
 */
#include "pdf/paint/ext_gstate.h"

#include "font/font.h"
#include "pdf/paint/soft_mask.h"
#include "pdf/paint/state_names.h"
#include "pdf/writer/writer.h"

#include <algorithm>
#include <string_view>

namespace Corvane {

using namespace DOCDRV;

namespace {

// One mode is written as a bare name, several as an array. NameOf has to bring the slash, since
// nothing else separates key and name.
void WriteBlendModes(CStream& out, const std::vector<TBlendMode>& modes)
{
    if (modes.empty()) return;
    const bool isArray = modes.size() > 1;
    out.Write(isArray ? "/BM[" : "/BM");
    for (const TBlendMode mode : modes) out.Write(NameOf(mode));
    if (isArray) out.Put(']');
}

void WriteEntry(CStream& out, std::string_view key, std::optional<bool> value)
{
    if (value) out.Printf("%s %s", key, *value ? "true" : "false");
}

void WriteEntry(CStream& out, std::string_view key, std::optional<int32_t> value)
{
    if (value) out.Printf("%s %d", key, *value);
}

void WriteEntry(CStream& out, std::string_view key, std::optional<float> value)
{
    if (value) out.Printf("%s %f", key, *value);
}

} // namespace

bool TExtGState::UsesTransparency() const
{
    // An alpha without a value counts as 1, and one mode other than Normal is enough wherever it
    // stands in the list.
    const auto blends = [](TBlendMode mode) { return mode != TBlendMode::Normal; };
    return SoftMask || FillAlpha.value_or(1) < 1 || StrokeAlpha.value_or(1) < 1 ||
           std::ranges::any_of(BlendModes, blends);
}

void CPDFExtGState::ForEachChild(const Visitor& visit) const
{
    if (Settings.Font) visit(*Settings.Font);
    if (Settings.SoftMask) visit(*Settings.SoftMask);
    VisitKeptObjects(visit);
}

void CPDFExtGState::Write(CPDFWriter& writer)
{
    writer.BeginDictionary(*this);
    CStream& out = writer.Out();
    const TExtGState& s = Settings;
    out.Write("/Type/ExtGState");
    WriteEntry(out, "/AIS", s.AlphaIsShape);
    WriteBlendModes(out, s.BlendModes);
    WriteEntry(out, "/CA", s.StrokeAlpha);
    WriteEntry(out, "/ca", s.FillAlpha);
    // An empty list with phase 0 still writes /D[[]0], which makes lines solid again, while no
    // value writes nothing.
    if (s.Dash) {
        out.Write("/D[[");
        for (const float length : *s.Dash) out.Printf("%f ", length);
        out.Printf("]%d]", s.DashPhase);
    }
    // An optional without a value compares as less than any number, so this test leaves out the
    // unset case too.
    if (s.Flatness > 0.0f) WriteEntry(out, "/FL", s.Flatness); // 0 is what readers do anyway
    if (s.Font && s.Font->IsUsed()) out.Printf("/Font[%R %f]", s.Font->Reference(), s.FontSize);
    WriteEntry(out, "/LC", s.LineCap);
    WriteEntry(out, "/LJ", s.LineJoin);
    WriteEntry(out, "/LW", s.LineWidth);
    WriteEntry(out, "/ML", s.MiterLimit);
    WriteEntry(out, "/OPM", s.OverprintMode);
    WriteEntry(out, "/OP", s.StrokeOverprint);
    WriteEntry(out, "/op", s.FillOverprint);
    if (s.Intent) out.Printf("/RI%s", NameOf(*s.Intent));
    WriteEntry(out, "/SA", s.StrokeAdjust);
    if (s.Smoothness > 0.0f) WriteEntry(out, "/SM", s.Smoothness);
    writer.WriteReference("/SMask", s.SoftMask);
    // A null mask alone means no change, so ending the mask in force takes the flag.
    if (!s.SoftMask && s.EndsSoftMask) out.Write("/SMask/None");
    WriteEntry(out, "/TK", s.TextKnockout);
    writer.EndDictionary(*this);
}

} // namespace Corvane
