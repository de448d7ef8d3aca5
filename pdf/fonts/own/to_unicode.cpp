/*
 * Writes a ToUnicode CMap as PostScript text: a fixed head, one codespace range, then blocks of
 * code and text pairs in the order of the map.
 */
#include "pdf/fonts/own/to_unicode.h"

#include "core/syntax/stream.h"

#include <algorithm>

namespace Corvane {

using namespace DOCDRV;

Bytes WriteToUnicodeCMap(const std::map<uint16_t, std::u16string>& textOfCode, size_t codeLength)
{
    // A bfchar block may hold at most 100 entries. For 250 codes the loop writes blocks of 100,
    // 100 and 50; an empty map gets none.
    constexpr size_t kMostInBlock = 100;
    CStream out;
    const auto writeCode = [&](uint16_t code) {
        // The precision is only a minimum number of digits, so with a length of 1 the codes must
        // not exceed 0xFF.
        codeLength == 1 ? out.Printf("<%.2X>", code) : out.Printf("<%.4X>", code);
    };
    out.Write("/CIDInit/ProcSet findresource begin\n12 dict begin\nbegincmap\n"
              "/CIDSystemInfo<</Registry(Adobe)/Ordering(UCS)/Supplement 0>>def\n"
              "/CMapName/Adobe-Identity-UCS def\n/CMapType 2 def\n1 begincodespacerange\n");
    // All codes: readers compare a range byte by byte, so one that ends at <0102> wouldn't hold <0003>.
    writeCode(0);
    writeCode(codeLength == 1 ? 0xFF : 0xFFFF);
    out.Write("\nendcodespacerange\n");

    auto entry = textOfCode.begin();
    for (size_t left = textOfCode.size(); left > 0;) {
        const size_t count = std::min(left, kMostInBlock);
        out.Printf("%u beginbfchar\n", count);
        for (size_t i = 0; i < count; ++i, ++entry) {
            writeCode(entry->first);
            out.Put('<');
            // The units go out as UTF-16, so a character beyond the BMP takes both surrogates in
            // one string: U+1F600 becomes D83DDE00.
            for (const char16_t unit : entry->second) out.Printf("%.4X", uint16_t{unit});
            out.Write(">\n");
        }
        out.Write("endbfchar\n");
        left -= count;
    }
    out.Write("endcmap\nCMapName currentdict/CMap defineresource pop end end");
    return out.TakeData();
}

} // namespace Corvane
