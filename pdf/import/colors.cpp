#include "pdf/import/colors.h"

#include "pdf/color/cie_color_spaces.h"
#include "pdf/color/colors.h"
#include "pdf/color/device_n_color_space.h"
#include "pdf/color/icc_color_space.h"
#include "pdf/color/indexed_color_space.h"
#include "pdf/color/pattern_color_space.h"
#include "pdf/color/separation_color_space.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

namespace {

using TSpacePtr = std::unique_ptr<IPDFColorSpace>;

constexpr std::pair<std::string_view, ColorModel> kDeviceSpaces[] = {
    {"/DeviceRGB", ColorModel::RGB},   {"/RGB", ColorModel::RGB},   {"/DeviceGray", ColorModel::Gray},
    {"/G", ColorModel::Gray},          {"/CMYK", ColorModel::CMYK}, {"/CalCMYK", ColorModel::CMYK},
    {"/DeviceCMYK", ColorModel::CMYK},
};

// Colour spaces that are no objects of the file but stand in other values.
struct TSpeltOut {
    // Thousands of images may each spell out that of one profile, whose transforms take long to make.
    std::unordered_map<const CICCProfStream*, IPDFColorSpace*> ByProfile;
    struct TSpot {
        CFileValue Value;
        IPDFColorSpace* Space = nullptr;
    };
    std::unordered_map<const TKeptValue*, TSpot> Spots;
};

template <class Class>
Class& Required(Class* object)
{
    if (!object) throw CDrvException(Error::ErrorReadingColorSpace);
    return *object;
}

template <size_t Count>
std::optional<std::array<float, Count>> ReadArray(const CFileValue& value)
{
    const auto items = value.OneOrMany();
    if (items.size() < Count) return std::nullopt;
    std::array<float, Count> numbers;
    for (size_t i = 0; i < Count; ++i) numbers[i] = items[i].Float().value_or(0);
    return numbers;
}

std::vector<TNameValue> ReadNames(const CFileValue& array)
{
    std::vector<TNameValue> names;
    for (const CFileValue& item : array.Items()) names.emplace_back(item.Name());
    return names;
}

// Makes the colour space of an array, whose first item names its family.
class CSpaceReader
{
public:
    CSpaceReader(CImporter& importer, const CFileValue& array)
        : m_importer(importer), m_context(importer.In<CPDFColors>().Context()), m_array(array)
    {}

    TSpacePtr Read(std::string_view family) const
    {
        if (family == "/ICCBased")
            return std::make_unique<CICCBasedColorSpace>(m_context, Required(ImportProfile(m_importer, m_array[1])));
        if (family == "/Indexed" || family == "/I") return Indexed();
        if (family == "/Separation")
            return std::make_unique<CSeparationColorSpace>(m_context, TNameValue(m_array[1].Name()), Space(2), Tints());
        if (family == "/DeviceN")
            return std::make_unique<CDeviceNColorSpace>(m_context, ReadNames(m_array[1]), Space(2), Tints(), Options());
        if (family == "/Pattern")
            return std::make_unique<CPatternColorSpace>(m_context, m_array[1] ? &Space(1) : nullptr);
        if (family == "/CalGray") return CalGray();
        if (family == "/CalRGB") return CalRGB();
        if (family == "/Lab") return Lab();
        throw CDrvException(Error::ErrorReadingColorSpace);
    }

private:
    IPDFColorSpace& Space(size_t index) const { return Required(ImportColorSpace(m_importer, m_array[index])); }
    IPDFFunction& Tints() const { return Required(ImportFunction(m_importer, m_array[3])); }

    TSpacePtr Indexed() const
    {
        const CFileValue table = m_array[3];
        return std::make_unique<CIndexedColorSpace>(m_context, Space(1), m_array[2].Int().value_or(0),
                                                    table.IsStream() ? m_importer.Stream(table)
                                                                     : CComprStream(table.String()));
    }

    template <class Class>
    std::unique_ptr<Class> CIE() const
    {
        auto space = std::make_unique<Class>(m_context);
        const auto white = ReadArray<3>(m_array[1]["/WhitePoint"]);
        if (white && std::ranges::min(*white) > 0) space->WhitePoint = *white;
        space->BlackPoint = ReadArray<3>(m_array[1]["/BlackPoint"]);
        return space;
    }

    TSpacePtr CalGray() const
    {
        auto space = CIE<CCalGrayColorSpace>();
        space->Gamma = ReadArray<1>(m_array[1]["/Gamma"]);
        return space;
    }

    TSpacePtr CalRGB() const
    {
        auto space = CIE<CCalRGBColorSpace>();
        space->Gamma = ReadArray<3>(m_array[1]["/Gamma"]);
        space->Matrix = ReadArray<9>(m_array[1]["/Matrix"]);
        return space;
    }

    TSpacePtr Lab() const
    {
        auto space = CIE<CLabColorSpace>();
        space->Range = ReadArray<4>(m_array[1]["/Range"]);
        return space;
    }

    std::unique_ptr<CDeviceNOptions> Options() const
    {
        const CFileValue value = m_array[4];
        if (!value.IsDictionary()) return nullptr;
        auto options = std::make_unique<CDeviceNOptions>();
        options->IsNChannel = value["/Subtype"].Is("/NChannel");
        for (const auto& [name, space] : value["/Colorants"].Entries())
            options->Colorants.push_back({TNameValue(name), ImportColorSpace(m_importer, space)});
        if (IPDFColorSpace* const process = ImportColorSpace(m_importer, value["/Process"]["/ColorSpace"]))
            options->Process = {process, ReadNames(value["/Process"]["/Components"])};

        const CFileValue hints = value["/MixingHints"];
        for (const auto& [name, solidity] : hints["/Solidities"].Entries())
            options->Solidities.push_back({TNameValue(name), solidity.Float().value_or(0)});
        options->PrintingOrder = ReadNames(hints["/PrintingOrder"]);
        for (const auto& [name, gain] : hints["/DotGain"].Entries()) {
            if (IPDFFunction* const function = ImportFunction(m_importer, gain))
                options->DotGain.push_back({TNameValue(name), function});
        }
        m_importer.KeepEntries(*options, value, {"/Subtype", "/Colorants", "/Process", "/MixingHints"});
        return options;
    }

    CImporter& m_importer;
    CColorContext& m_context;
    const CFileValue& m_array;
};

} // namespace

IPDFColorSpace* ImportColorSpace(CImporter& importer, const CFileValue& value)
{
    if (auto* const known = importer.Find<IPDFColorSpace>(value)) return known;
    auto& colors = importer.In<CPDFColors>();
    const std::string family = value.IsArray() ? value[0].Name() : value.Name();
    for (const auto& [name, model] : kDeviceSpaces) {
        if (family == name) return &colors.Device(model);
    }

    const auto make = [&] {
        TSpacePtr space = CSpaceReader(importer, value).Read(family);
        importer.KeepAsRead(*space, value);
        return &colors.Add(std::move(space));
    };
    const auto once = [&] { return importer.Once<IPDFColorSpace>(value, make); };
    if (IsSpeltOutSpotColor(value)) {
        value.Pin();
        const auto [entry, isNew] =
            importer.State<TSpeltOut>().Spots.try_emplace(&value.Raw(), TSpeltOut::TSpot{value});
        auto& spot = entry->second;
        if (isNew) spot.Space = once();
        return spot.Space;
    }
    if (value.ObjectNumber() != 0 || family != "/ICCBased") return once();
    IPDFColorSpace*& shared = importer.State<TSpeltOut>().ByProfile[ImportProfile(importer, value[1])];
    if (!shared) shared = once();
    return shared;
}

bool IsSpeltOutSpotColor(const CFileValue& value)
{
    constexpr size_t kLeastItems = 4;
    if (value.ObjectNumber() != 0 || value.Size() < kLeastItems) return false;
    const CFileValue family = value[0];
    return family.ObjectNumber() == 0 && (family.Is("/Separation") || family.Is("/DeviceN"));
}

CICCProfStream* ImportProfile(CImporter& importer, const CFileValue& value)
{
    return importer.Once<CICCProfStream>(value, [&] {
        const int32_t components = value["/N"].Int().value_or(0);
        if (!value.IsStream() || (components != 1 && components != 3 && components != 4))
            throw CDrvException(Error::ErrorReadingColorSpace);
        auto profile = std::make_unique<CICCProfStream>();
        profile->Stream = importer.Stream(value);
        profile->Components = static_cast<size_t>(components);
        profile->Alternate = ImportColorSpace(importer, value["/Alternate"]);
        if (!profile->Alternate)
            profile->Alternate = &importer.In<CPDFColors>().Context().DeviceWith(profile->Components);
        profile->Range = value["/Range"].Floats();
        if (value["/Metadata"].StreamKind() == TStreamKind::Metadata)
            profile->Metadata = dynamic_cast<CStreamObj*>(importer.Carry(value["/Metadata"]));
        importer.KeepAsRead(*profile, value, {"/N", "/Alternate", "/Range", "/Metadata"});
        return &importer.In<CPDFColors>().Add(std::move(profile));
    });
}

} // namespace Corvane
