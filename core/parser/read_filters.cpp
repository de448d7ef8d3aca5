/*
 * Turns the filter names of a stream and their parameter dictionaries into a chain of filters in
 * the same order. ReadFilters pairs the two lists by position, and ReadParams reads a dictionary
 * in the way that the kind of its filter asks for. A number or flag that can't be read leaves the
 * default of its structure in place, so damaged parameters don't stop the reading.
 */
#include "core/objects/stream_obj.h"
#include "core/parser/file_value.h"

namespace DOCDRV {

namespace {

void Read(int32_t& member, const CFileValue& value)
{
    member = value.Int().value_or(member);
}

void Read(bool& member, const CFileValue& value)
{
    member = value.Bool().value_or(member);
}

TFlateParams FlateParams(const CFileValue& dictionary)
{
    TFlateParams params;
    Read(params.Predictor, dictionary["/Predictor"]);
    Read(params.BitsPerComponent, dictionary["/BitsPerComponent"]);
    Read(params.Colors, dictionary["/Colors"]);
    Read(params.Columns, dictionary["/Columns"]);
    // Only an explicit 0 turns it off. A missing key gives an empty optional, which differs from
    // 0, and so the result is true.
    params.EarlyChange = dictionary["/EarlyChange"].Int() != 0;
    return params;
}

TCCITTParams CCITTParams(const CFileValue& dictionary)
{
    TCCITTParams params;
    Read(params.K, dictionary["/K"]);
    Read(params.Columns, dictionary["/Columns"]);
    Read(params.Rows, dictionary["/Rows"]);
    Read(params.DamagedRowsBeforeError, dictionary["/DamagedRowsBeforeError"]);
    Read(params.BlackIs1, dictionary["/BlackIs1"]);
    Read(params.EncodedByteAlign, dictionary["/EncodedByteAlign"]);
    Read(params.EndOfBlock, dictionary["/EndOfBlock"]);
    Read(params.EndOfLine, dictionary["/EndOfLine"]);
    return params;
}

void ReadParams(TFilterNode& filter, const CFileValue& dictionary, const CFileValue::TFilterObject& objectFor)
{
    // Without a callback there is no object, and JBIG2 and unknown filters keep their parameters
    // unset. The dynamic_cast below treats this null like an object that is no stream.
    const auto object = [&](const CFileValue& value) { return objectFor ? objectFor(value, filter.Kind) : nullptr; };
    switch (filter.Kind) {
    case TFilterKind::Flate:
    case TFilterKind::LZW: filter.Params = FlateParams(dictionary); break;
    case TFilterKind::CCITTFax: filter.Params = CCITTParams(dictionary); break;
    case TFilterKind::DCT: // the default depends on the image
        if (const auto transform = dictionary["/ColorTransform"].Int()) filter.Params = TDCTParams{*transform};
        break;
    case TFilterKind::JBIG2:
        if (const auto globals = dynamic_cast<CStreamObj*>(object(dictionary["/JBIG2Globals"])))
            filter.Params = TJBIG2Params{globals};
        break;
    case TFilterKind::Crypt:
        if (dictionary["/Name"].IsName()) filter.Params = TCryptParams{dictionary["/Name"].Name()};
        break;
    case TFilterKind::Other:
        if (CBaseObject* const kept = object(dictionary)) filter.Params = TOtherParams{kept};
        break;
    default: break;
    }
}

} // namespace

CFilterChain ReadFilters(const CFileValue& names, const CFileValue& parameters,
                         const CFileValue::TFilterObject& objectFor)
{
    const auto filters = names.OneOrMany();
    const auto dictionaries = parameters.OneOrMany();
    CFilterChain chain;
    for (size_t i = 0; i < filters.size(); ++i) {
        // The index moves on past an entry that is no name, so the others keep their own
        // parameters: the filter at index 1 gets the dictionary at index 1, even when the one at 0
        // was skipped. A filter beyond the end of the dictionaries gets none.
        if (!filters[i].IsName()) continue;
        chain.push_back(FilterByName(filters[i].Name()));
        if (i < dictionaries.size() && dictionaries[i].IsDictionary())
            ReadParams(chain.back(), dictionaries[i], objectFor);
    }
    return chain;
}

} // namespace DOCDRV
