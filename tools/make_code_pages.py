#!/usr/bin/python3
"""Writes font/encodings/font_code_pages.inc: the Unicode values of the single-byte code pages of fonts.

The two encodings of a PDF file's text (2 and 66) stand in core/text/encodings.cpp.

Run it without arguments. It takes the published tables from Python's codecs, the encodings of PostScript fonts
from Debian's python3-fonttools and python3-reportlab, and the names of ZapfDingbats from enscript.
"""

import tables
from fontTools import agl
from fontTools.encodings.StandardEncoding import StandardEncoding
from reportlab.pdfbase._fontdata_enc_macexpert import MacExpertEncoding

import core_metrics

C1 = range(0x80, 0xA0)

# Code page by code page: the codec and what differs from it. None stands for "no character".
CODECS = {
    0: ("cp1250", {0x7F: None, 0xA0: 0x20}),
    1: ("cp1251", {0x7F: None}),
    3: ("cp1253", {0x7F: None, 0xAA: 0xAA}),
    4: ("cp1254", {0x7F: None}),
    5: ("cp1255", {0x7F: None, 0xAC: 0xAD}),
    6: ("cp1256", {}),
    7: ("cp1257", {0x7F: None}),
    8: ("cp1258", {0x7F: None}),
    9: ("iso8859_2", {}),
    10: ("iso8859_3", {}),
    11: ("iso8859_4", {}),
    12: ("iso8859_5", {}),
    13: ("iso8859_6", {0x30 + digit: 0x660 + digit for digit in range(10)}),
    14: ("iso8859_7", dict.fromkeys((0xA4, 0xA5, 0xAA))),
    15: ("iso8859_8", dict.fromkeys((0xFD, 0xFE))),
    16: ("iso8859_9", {}),
    17: ("iso8859_10", {}),
    18: ("iso8859_13", {}),
    19: ("iso8859_14", {}),
    20: ("iso8859_15", {0xB5: 0x3BC}),
    21: ("iso8859_16", {}),
    23: ("cp437", {}),
    24: ("cp737", {}),
    25: ("cp775", {}),
    26: ("cp850", {}),
    27: ("cp852", {}),
    28: ("cp855", {}),
    29: ("cp857", {}),
    30: ("cp860", {}),
    31: ("cp861", {}),
    32: ("cp862", {}),
    33: ("cp863", {}),
    34: ("cp864", {0x25: 0x25}),
    35: ("cp865", {}),
    36: ("cp866", {}),
    37: ("cp869", {}),
    38: ("cp874", {0xA0: 0x20}),
    # /MacRomanEncoding lacks the mathematical signs and the apple of the system's own code page.
    62: (
        "mac_roman",
        dict.fromkeys((0x7F, 0xAD, 0xB0, 0xB2, 0xB3, *range(0xB6, 0xBB), 0xBD, 0xC3, 0xC5, 0xC6, 0xD7, 0xF0))
        | {0xDB: 0xA4},
    ),
    70: ("hp_roman8", {0xA0: None, 0xB0: 0x203E, 0xB3: 0x2DA, 0xF3: 0x3BC, 0xF6: 0xAD}),
}
WITHOUT_C1 = (*range(9, 22), 70)


def from_codec(page):
    codec, differences = CODECS[page]
    if page in WITHOUT_C1:
        differences = dict.fromkeys((0x7F, *C1)) | differences
    decoded = [ord(bytes([code]).decode(codec, "ignore") or "\0") for code in range(256)]
    return [differences.get(code, decoded[code]) or 0 for code in range(256)]


def from_names(names):
    return [agl.LEGACY_AGL2UV.get(name, [0])[0] for name in names]


def dingbats():
    names = core_metrics.dingbat_names()
    table = [0] * 32 + [ord(agl.toUnicode(name, isZapfDingbats=True) or "\0") for name in names]
    table[32] = 0x20
    return table


def main():
    pages = {page: from_codec(page) for page in CODECS} | {
        63: from_names(StandardEncoding),
        68: dingbats(),
        69: from_names(MacExpertEncoding),
    }
    pages = dict(sorted(pages.items()))
    position = [list(pages).index(page) if page in pages else -1 for page in range(71)]
    tables.write(
        "font/encodings/font_code_pages.inc",
        "make_code_pages.py",
        "",
        "// The table of each code page, -1 for those without one.",
        tables.array("constexpr int8_t kTableOfCodePage[71]", position),
        f"constexpr TCodeTable kCodeTables[{len(pages)}] = {{",
        *(f"  // Code page {page}\n  {{\n{tables.wrap(tables.unicode(table))}\n  }}," for page, table in pages.items()),
        "};\n",
    )


if __name__ == "__main__":
    main()
