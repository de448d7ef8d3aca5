"""Reads the published metrics of the 14 standard fonts from Debian's enscript."""

import re
from typing import NamedTuple

FOLDER = "/usr/share/enscript/afm/"

# ZapfDingbats has 14 glyphs that its metrics file lists without a code. They stand from code 128 on.
UNCODED_DINGBATS = "a89 a90 a93 a94 a91 a92 a205 a85 a206 a86 a87 a88 a95 a96".split()


class Metrics(NamedTuple):
    code: int
    width: int
    box: tuple  # left, bottom, right, top


def read(name):
    """The metrics of every glyph by name, from a file such as "hv"."""
    glyph = re.compile(r"C (-?\d+) ; WX (\d+) ; N (\S+) ; B (-?\d+) (-?\d+) (-?\d+) (-?\d+) ;")
    with open(f"{FOLDER}{name}.afm", encoding="latin-1") as file:
        rows = [glyph.match(line) for line in file if line.startswith("C ")]
    return {row[3]: Metrics(int(row[1]), int(row[2]), tuple(map(int, row.group(4, 5, 6, 7)))) for row in rows}


def dingbat_names():
    """The names of ZapfDingbats for the codes 32 to 255, empty where the font has no glyph."""
    names = [""] * 256
    for name, metrics in read("zd").items():
        names[128 + UNCODED_DINGBATS.index(name) if metrics.code < 0 else metrics.code] = name
    return names[32:]
