/*
 * Turns filter names into nodes, and a chain of nodes back into the /Filter and /DecodeParms
 * entries of a stream dictionary. FilterByName and NameOf use the same table in opposite
 * directions, so a filter that came with its short name is written with its long one.
 * WriteFilterDict writes the names in the order of the chain, then the parameters at the same
 * positions, where std::visit picks the WriteParams overload for what a node holds. The other
 * functions look through a chain and leave it as it is.
 */
#include "core/objects/filter_chain.h"

#include "core/objects/stream_obj.h"
#include "core/syntax/stream.h"

#include <algorithm>

namespace DOCDRV {

namespace {

// An empty Short marks a filter that has no short name.
constexpr struct TFilterName {
    TFilterKind Kind;
    std::string_view Name;
    std::string_view Short; // in inline images
} kFilterNames[] = {
    {TFilterKind::ASCII85, "/ASCII85Decode", "/A85"},
    {TFilterKind::ASCIIHex, "/ASCIIHexDecode", "/AHx"},
    {TFilterKind::CCITTFax, "/CCITTFaxDecode", "/CCF"},
    {TFilterKind::DCT, "/DCTDecode", "/DCT"},
    {TFilterKind::Flate, "/FlateDecode", "/Fl"},
    {TFilterKind::JBIG2, "/JBIG2Decode", {}},
    {TFilterKind::JPX, "/JPXDecode", {}},
    {TFilterKind::LZW, "/LZWDecode", "/LZW"},
    {TFilterKind::RunLength, "/RunLengthDecode", "/RL"},
    {TFilterKind::Crypt, "/Crypt", {}},
};

std::string_view NameOf(const TFilterNode& filter)
{
    if (filter.Kind == TFilterKind::Other) return filter.Name;
    // The result of the search is dereferenced unchecked, so each kind except Other needs a row in
    // the table.
    return std::ranges::find(kFilterNames, filter.Kind, &TFilterName::Kind)->Name;
}

void WriteParams(std::monostate, CStream&)
{}

void WriteParams(const TFlateParams& params, CStream& out)
{
    // Without a predictor the layout of the samples has no effect, so it's left out. With one,
    // values that equal the defaults of the format are left out: 8 bits, 1 color and 1 column.
    if (params.Predictor >= 2) {
        out.Printf("/Predictor %d", params.Predictor);
        if (params.BitsPerComponent != 8) out.Printf("/BitsPerComponent %d", params.BitsPerComponent);
        if (params.Colors >= 2) out.Printf("/Colors %d", params.Colors);
        if (params.Columns >= 2) out.Printf("/Columns %d", params.Columns);
    }
    if (!params.EarlyChange) out.Write("/EarlyChange 0");
}

void WriteParams(const TCCITTParams& params, CStream& out)
{
    if (params.BlackIs1) out.Write("/BlackIs1 true");
    // Unlike the other entries, this one is written even when it's the default of 1728.
    if (params.Columns != 0) out.Printf("/Columns %d", params.Columns);
    if (params.DamagedRowsBeforeError != 0) out.Printf("/DamagedRowsBeforeError %d", params.DamagedRowsBeforeError);
    if (params.EncodedByteAlign) out.Write("/EncodedByteAlign true");
    if (!params.EndOfBlock) out.Write("/EndOfBlock false");
    if (params.EndOfLine) out.Write("/EndOfLine true");
    if (params.K != 0) out.Printf("/K %d", params.K);
    if (params.Rows != 0) out.Printf("/Rows %d", params.Rows);
}

void WriteParams(const TDCTParams& params, CStream& out)
{
    out.Printf("/ColorTransform %d", params.ColorTransform);
}

void WriteParams(const TJBIG2Params& params, CStream& out)
{
    // An image without the globals that its file promised stays as damaged as it was.
    if (params.Globals) out.Printf("/JBIG2Globals %R", params.Globals->Reference());
}

void WriteParams(const TCryptParams& params, CStream& out)
{
    out.Printf("/Name%n", params.Name);
}

void WriteParams(const TOtherParams& params, CStream& out)
{
    // The parameters are an object of their own, so a reference stands here in place of a
    // dictionary. The spaces keep it apart from a null on either side.
    out.Printf(" %R ", params.Dictionary->Reference());
}

bool HasParams(const TFilterNode& filter)
{
    return !std::holds_alternative<std::monostate>(filter.Params);
}

void WriteDecodeParms(const CFilterChain& filters, CStream& out)
{
    // Set after a null, since two in a row would run together as "nullnull". A dictionary delimits
    // itself: a filter without parameters before one with a predictor gives "null<</Predictor
    // 12>>".
    bool separate = false;
    for (const auto& filter : filters) {
        if (!HasParams(filter)) {
            out.Write(separate ? " null" : "null");
            separate = true;
            continue;
        }
        const bool isDirect = !std::holds_alternative<TOtherParams>(filter.Params);
        if (isDirect) out.Write("<<");
        std::visit([&](const auto& params) { WriteParams(params, out); }, filter.Params);
        if (isDirect) out.Write(">>");
        separate = false;
    }
}

} // namespace

TFilterNode FilterByName(std::string_view name)
{
    for (const auto& known : kFilterNames) {
        // An empty name would otherwise match the empty Short of JBIG2 and be taken for that
        // filter.
        if (name == known.Name || (name == known.Short && !name.empty())) return {known.Kind, {}, {}};
    }
    return {TFilterKind::Other, {}, std::string(name)};
}

bool HasFilter(const CFilterChain& filters, TFilterKind kind)
{
    return std::ranges::find(filters, kind, &TFilterNode::Kind) != filters.end();
}

bool IsCompressed(const CFilterChain& filters)
{
    // An empty chain counts as not compressed, because all_of holds for no elements.
    return !std::ranges::all_of(filters, IsTransport, &TFilterNode::Kind);
}

void VisitFilterObjects(const CFilterChain& filters, const std::function<void(CBaseObject&)>& visit)
{
    for (const auto& filter : filters) {
        const auto jbig2 = std::get_if<TJBIG2Params>(&filter.Params);
        // Globals may be null and are then passed over. The dictionary of TOtherParams is
        // dereferenced as it is, so a node that holds this type must have one.
        if (jbig2 && jbig2->Globals) visit(*jbig2->Globals);
        if (const auto other = std::get_if<TOtherParams>(&filter.Params)) visit(*other->Dictionary);
    }
}

void WriteFilterDict(const CFilterChain& filters, CStream& out)
{
    if (filters.empty()) return;
    // A lone filter needs no array, but some readers overlook the parameters of a Crypt filter without one.
    const bool isArray = filters.size() > 1 || filters[0].Kind == TFilterKind::Crypt;
    out.Write(isArray ? "/Filter[" : "/Filter");
    for (const auto& filter : filters) out.Printf("%n", NameOf(filter));
    if (isArray) out.Write("]");
    // When at least one filter has parameters, those without get a null, so that both arrays stay
    // in step.
    if (std::ranges::none_of(filters, HasParams)) return;

    out.Write(isArray ? "/DecodeParms[" : "/DecodeParms");
    WriteDecodeParms(filters, out);
    if (isArray) out.Write("]");
}

} // namespace DOCDRV
