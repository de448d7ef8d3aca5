/*
 * Joins the symbols of the dictionaries a segment refers to, in reference order; the bitmaps are
 * shared, not copied.
 */
#include "image/jbig2/segment.h"

namespace DOCDRV {

TJB2Symbols TJB2Segment::ReferredSymbols() const
{
    TJB2Symbols symbols;
    for (const auto* dictionary : ReferredTo<TJB2SymbolDictionary>()) {
        // Can't wrap: the list never grows past kMostSymbols.
        if (dictionary->Symbols.size() > kMostSymbols - symbols.size()) FailJBIG2();
        symbols.insert(symbols.end(), dictionary->Symbols.begin(), dictionary->Symbols.end());
    }
    Work.SpendStep(symbols.size() * sizeof(TJB2Symbols::value_type));
    return symbols;
}

} // namespace DOCDRV
