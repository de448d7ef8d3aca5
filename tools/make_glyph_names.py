#!/usr/bin/python3
"""Writes font/encodings/glyph_names.inc: glyph names with their Unicode values and the orders that refer to them.

Run it without arguments. It needs Debian's python3-fonttools (Adobe Glyph List, StandardEncoding, Macintosh
order) and enscript (the metrics file of ZapfDingbats).
"""

import tables
from fontTools import agl
from fontTools.encodings.StandardEncoding import StandardEncoding
from fontTools.ttLib.standardGlyphOrder import standardGlyphOrder

import core_metrics

# The list's own notice, which its licence wants in every copy.
NOTICE = agl._aglText[: agl._aglText.index("# Format")].replace("# ", "").replace("#", "").replace("-" * 59 + "\n", "")

# Where a name stands for several characters, the first one counts.
VALUES = {".notdef": 0} | {name: unicodes[0] for name, unicodes in agl.LEGACY_AGL2UV.items()}
NAMES = sorted(VALUES)

# The first name of a character is the one to write, unless fonts use another.
FIRST_NAME = {VALUES[name]: name for name in reversed(NAMES)}
USUAL_NAME = {value: name for value, name in agl.UV2AGL.items() if FIRST_NAME[value] != name}

# The last glyph is a d with stroke, which goes by two names.
MAC_ORDER = standardGlyphOrder[:257] + ["dmacron"]


def main():
    index = {name: i for i, name in enumerate(NAMES)}
    starts = [0]
    for name in NAMES:
        starts.append(starts[-1] + len(name) + 1)
    dingbats = core_metrics.dingbat_names()
    tables.write(
        "font/encodings/glyph_names.inc",
        "make_glyph_names.py",
        NOTICE,
        "constexpr char kNames[] =\n" + "\n".join(f'    "{name}\\0"' for name in NAMES) + ";\n",
        tables.array(f"constexpr uint16_t kNameStart[{len(starts)}]", starts),
        tables.array(f"constexpr char16_t kNameValue[{len(NAMES)}]", tables.unicode(VALUES[name] for name in NAMES)),
        "// Names that fonts use although another name of the character stands before them.",
        tables.array("constexpr uint16_t kUsualNames[]", sorted(index[name] for name in USUAL_NAME.values())),
        "// By character code, as positions in the list of names.",
        tables.array("constexpr uint16_t kStandardEncoding[256]", [index[name] for name in StandardEncoding]),
        "// By Macintosh glyph index; .null and nonmarkingreturn aren't in the list.",
        tables.array("constexpr uint16_t kMacOrder[258]", [index.get(name, 0) for name in MAC_ORDER]),
        "// The names of ZapfDingbats for the codes from 32 on; the font leaves the empty ones undefined.",
        tables.array("constexpr char kDingbatNames[224][6]", [f'"{name}"' for name in dingbats]),
        "// The codes of ZapfDingbats in the order of their names.",
        tables.array(
            "constexpr uint8_t kDingbatCodes[]",
            [code for name, code in sorted((name, i + 32) for i, name in enumerate(dingbats) if name)],
        ),
    )


if __name__ == "__main__":
    main()
