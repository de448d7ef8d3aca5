#!/usr/bin/python3
"""Writes font/cff/cff_tables.inc: the strings, charsets and encodings that the Compact Font Format predefines.

Run it without arguments. It needs Debian's python3-fonttools.
"""

import tables
from fontTools import cffLib
from fontTools.encodings.StandardEncoding import StandardEncoding

SID = {name: sid for sid, name in enumerate(cffLib.cffStandardStrings)}

# The Expert encoding has the glyphs of the Expert charset in their order, at these codes.
EXPERT_CODES = [
    (32, 34), (36, 63), (65, 69), (73, 73), (76, 79), (82, 84), (86, 91), (93, 126), (161, 163), (166, 170),
    (172, 172), (175, 175), (178, 179), (182, 184), (188, 197), (200, 255),
]


def expert_encoding():
    codes = [code for first, last in EXPERT_CODES for code in range(first, last + 1)]
    names = dict(zip(codes, cffLib.cffIExpertStrings[1:], strict=True))
    return [names.get(code, ".notdef") for code in range(256)]


def sids(declaration, names):
    return tables.array(declaration, [SID[name] for name in names])


def main():
    tables.write(
        "font/cff/cff_tables.inc",
        "make_cff_tables.py",
        "",
        tables.array("constexpr const char* kStandardStrings[391]", [f'"{name}"' for name in SID]),
        sids("constexpr uint16_t kExpertCharset[166]", cffLib.cffIExpertStrings),
        sids("constexpr uint16_t kExpertSubsetCharset[87]", cffLib.cffExpertSubsetStrings),
        sids("constexpr uint16_t kStandardEncoding[256]", StandardEncoding),
        sids("constexpr uint16_t kExpertEncoding[256]", expert_encoding()),
    )


if __name__ == "__main__":
    main()
