/*
 * Turns the tint of a single ink into device colours by way of a table with 256 entries.
 * MakeConverter first tries ProcessConverter, which handles the names known to ProcessInks while
 * colour management is on; otherwise it sends each tint through the tint transform and then the
 * converter of the alternate. SetAlternate sets the alternate and the tint transform together, and
 * the constructor calls it, so the other methods use both pointers without a check.
 */
#include "pdf/color/separation_color_space.h"

#include "core/errors/error.h"
#include "pdf/color/color_context.h"
#include "pdf/color/device_converter.h"
#include "pdf/writer/writer.h"

#include <array>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

namespace Corvane {

using namespace DOCDRV;

namespace {

using TInks = std::array<bool, 4>;

// Which inks of CMYK a colorant consists of, by its name. A device with all of them needs no substitute.
std::optional<TInks> ProcessInks(const TNameValue& colorant)
{
    constexpr std::pair<std::string_view, TInks> kColorants[] = {
        {"All", {1, 1, 1, 1}},     {"None", {0, 0, 0, 0}},   {"Cyan", {1, 0, 0, 0}},
        {"Magenta", {0, 1, 0, 0}}, {"Yellow", {0, 0, 1, 0}}, {"Black", {0, 0, 0, 1}},
    };
    for (const auto& [name, inks] : kColorants)
        if (colorant.Is(name)) return inks;
    // Any other name is a spot ink. "None" is in the table, so it gives a value with four times
    // false, which callers must tell from no value.
    return std::nullopt;
}

} // namespace

CSeparationColorSpace::CSeparationColorSpace(CColorContext& context, TNameValue colorant, IPDFColorSpace& alternate,
                                             IPDFFunction& tintTransform)
    : IPDFColorSpace(context, TColorSpaceType::Separation), Colorant(std::move(colorant))
{
    // The check of the alternate runs here too. m_alternate is still null at this point, so the
    // context isn't told of a change.
    SetAlternate(alternate, tintTransform);
}

void CSeparationColorSpace::SetAlternate(IPDFColorSpace& alternate, IPDFFunction& tintTransform)
{
    // This relies on the order of the enumerators: whatever follows ICCBased is refused. It throws
    // before anything is altered, so the space keeps its old alternate and tints.
    if (alternate.Type() > TColorSpaceType::ICCBased) throw CDrvException(Error::InvalidBaseColorSpace);
    if (m_alternate) m_context.Changed(); // what has no alternate yet was never converted
    DropAsRead();
    m_alternate = &alternate;
    m_alternate->SetUsed();
    m_tintTransform = &tintTransform;
}

TConverterPtr CSeparationColorSpace::MakeConverter(ColorModel target, TRenderingIntent intent)
{
    if (auto converter = ProcessConverter(target, intent)) return converter;

    const TConverterPtr converter = m_alternate->Converter(target, intent);
    // Prepare has to come before Evaluate, with the same counts: one tint in, one number for each
    // component of the alternate out.
    m_tintTransform->Prepare(1, m_alternate->Components());
    std::vector<float> color(m_alternate->Components());
    Bytes table;
    for (int tint = 0; tint < 256; ++tint) {
        const float part = static_cast<float>(tint) / 255;
        m_tintTransform->Evaluate({&part, 1}, color);
        const auto result = converter->Convert(color);
        // Only the first Outputs() bytes belong to the target. The entry of a tint therefore
        // starts at tint * Outputs(), for example at byte 384 for tint 128 and three outputs.
        table.insert(table.end(), result.begin(), result.begin() + static_cast<std::ptrdiff_t>(converter->Outputs()));
    }
    return std::make_shared<const CTableConverter>(std::move(table), target);
}

// What the profile of the device says of its own inks is better than a substitute.
TConverterPtr CSeparationColorSpace::ProcessConverter(ColorModel target, TRenderingIntent intent) const
{
    const auto inks = ProcessInks(Colorant);
    if (!inks || !m_context.Management.IsOn()) return nullptr;
    // Without any ink all entries are the same CMYK 0 0 0 0, which goes through the plain device
    // conversion and not through the profile.
    const TConverterPtr converter = *inks == TInks()
                                        ? DeviceConverter(ColorModel::CMYK, target)
                                        : m_context.Device(ColorModel::CMYK).ManagedConverter(target, intent);
    // Null isn't an error here: MakeConverter then goes on with the alternate.
    if (!converter) return nullptr;

    // Four bytes for each tint, in the order C, M, Y, K. Tint 128 of "Magenta" gives 0 128 0 0,
    // and of "All" 128 128 128 128.
    Bytes tints;
    for (int tint = 0; tint < 256; ++tint)
        for (const bool ink : *inks) tints.push_back(static_cast<uint8_t>(ink ? tint : 0));
    Bytes table(256 * converter->Outputs());
    converter->ConvertPixels(tints, table);
    return std::make_shared<const CTableConverter>(std::move(table), target);
}

void CSeparationColorSpace::ForEachChild(const Visitor& visit) const
{
    // A device alternate is left out of the walk, while Write still names it through
    // WriteReference.
    if (!m_alternate->IsDevice()) visit(*m_alternate);
    visit(*m_tintTransform);
    VisitKeptObjects(visit);
}

void CSeparationColorSpace::Write(CPDFWriter& writer)
{
    writer.BeginValue(*this);
    CStream& out = writer.Out();
    out.Printf("[/Separation%n", Colorant.Text());
    m_alternate->WriteReference(out);
    out.Printf(" %R]", m_tintTransform->Reference());
    writer.EndValue();
}

} // namespace Corvane
