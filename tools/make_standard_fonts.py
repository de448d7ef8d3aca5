#!/usr/bin/python3
"""Writes the tables of the 14 standard fonts, font/standard/tables/*.inc: glyph sets, widths and outlines.

Run it without arguments. It needs these Debian packages: python3-fonttools and python3-reportlab, enscript (the
published metrics), fonts-texgyre, fonts-texgyre-math and fonts-dejavu-core (the outlines). The licences of the fonts
stand in licenses/.
"""

import re
import unicodedata

import tables
from fontTools import agl
from fontTools.encodings.StandardEncoding import StandardEncoding
from fontTools.pens.basePen import BasePen
from fontTools.pens.boundsPen import BoundsPen
from fontTools.pens.recordingPen import DecomposingRecordingPen
from fontTools.pens.transformPen import TransformPen
from fontTools.ttLib import TTFont

import core_metrics
import make_code_pages
from make_glyph_names import FIRST_NAME, NAMES, USUAL_NAME

TEX_GYRE = "/usr/share/texmf/fonts/opentype/public/tex-gyre"
DEJAVU = "/usr/share/fonts/truetype/dejavu/DejaVuSans.ttf"

# By the published metrics of each font: the name of its tables and the font that gives the outlines.
LATIN_FONTS = {
    "com": ("Courier", "cursor-regular"),
    "cob": ("CourierBold", "cursor-bold"),
    "hv": ("Helvetica", "heros-regular"),
    "hvb": ("HelveticaBold", "heros-bold"),
    "tir": ("TimesRoman", "termes-regular"),
    "tib": ("TimesBold", "termes-bold"),
    "tii": ("TimesItalic", "termes-italic"),
    "tibi": ("TimesBoldItalic", "termes-bolditalic"),
}

# An outline that is further from its published place than this is moved there, in 1/1000 em.
FAR_OFF = 15

SOFT_HYPHEN = 0xAD  # has no outline, and the name ".notdef"

# The glyphs of the twelve Latin fonts: the characters of the four encodings of PDF.
LATIN = {
    character: ".notdef" if character == SOFT_HYPHEN else (FIRST_NAME | USUAL_NAME)[character]
    for character in sorted(
        {ord(bytes([code]).decode("cp1252", "ignore") or "\0") for code in range(32, 256)}
        | {*make_code_pages.from_codec(62)[32:], *make_code_pages.from_names(StandardEncoding), ord("\N{MINUS SIGN}")}
    )
    if character not in (0, 0x7F, 0xA0)
}

# Glyphs of Symbol that the glyph list assigns to another character than the font shows, or to a private one.
SYMBOL_CHARACTERS = {
    "phi": 0x3D5,
    "phi1": 0x3C6,
    "Upsilon": ord("Y"),
    "Upsilon1": 0x3A5,
    "Delta": 0x394,
    "Omega": 0x3A9,
    "mu": 0x3BC,
    "registerserif": 0xAE,
    "copyrightserif": 0xA9,
    "trademarkserif": 0x2122,
    "registersans": 0xAE,
    "copyrightsans": 0xA9,
    "trademarksans": 0x2122,
}

# Tall signs in pieces that are set above each other.
SYMBOL_PIECES = [
    {"parenlefttp": 0x239B, "parenleftex": 0x239C, "parenleftbt": 0x239D},
    {"parenrighttp": 0x239E, "parenrightex": 0x239F, "parenrightbt": 0x23A0},
    {"bracketlefttp": 0x23A1, "bracketleftex": 0x23A2, "bracketleftbt": 0x23A3},
    {"bracketrighttp": 0x23A4, "bracketrightex": 0x23A5, "bracketrightbt": 0x23A6},
    {"bracelefttp": 0x23A7, "braceleftmid": 0x23A8, "braceleftbt": 0x23A9, "braceex": 0x23AA},
    {"bracerighttp": 0x23AB, "bracerightmid": 0x23AC, "bracerightbt": 0x23AD, "braceex": 0x23AA},
    {"integraltp": 0x2320, "integralex": 0x23AE, "integralbt": 0x2321},
]

# Sparkle, heavy sparkle and balloon-spoked asterisk: DejaVu Sans has them in another order than Unicode.
DEJAVU_SPARKLES = {0x2747: 0x2748, 0x2748: 0x2749, 0x2749: 0x2747}

# Glyphs that are nothing but a filled box.
SYMBOL_BARS = ["radicalex", "arrowvertex", "arrowhorizex"]


class Font:
    """A font file whose outlines are asked for by character."""

    def __init__(self, path):
        font = TTFont(path)
        self.glyphs = font.getGlyphSet()
        self.names = font.getBestCmap()
        self.scale = 1000 / font["head"].unitsPerEm

    def width(self, character):
        return self.glyphs[self.names[character]].width * self.scale

    def outline(self, character):
        pen = DecomposingRecordingPen(self.glyphs)
        self.glyphs[self.names[character]].draw(TransformPen(pen, (self.scale, 0, 0, self.scale, 0, 0)))
        return pen


def box_of(outline):
    bounds = BoundsPen(None)
    outline.replay(bounds)
    return bounds.bounds


def transformed(outline, *matrix):
    pen = DecomposingRecordingPen(None)
    outline.replay(TransformPen(pen, matrix))
    return pen


def stretched(outline, target):
    """The outline with its box brought onto another."""
    source = box_of(outline)
    x = (target[2] - target[0]) / (source[2] - source[0])
    y = (target[3] - target[1]) / (source[3] - source[1])
    return transformed(outline, x, 0, 0, y, target[0] - x * source[0], target[1] - y * source[1])


def joined(outline, target, stroke, at_top):
    """The outline stretched onto a box so that its upright stroke, where the next piece joins, is as wide as told."""
    box = box_of(outline)
    edge = box[3] if at_top else box[1]
    joint = [x for _, points in outline.value for x, y in points if y == edge]
    # From the box's left side over the stroke to the right side, without sides that are the stroke's.
    steps = {box[0]: target[0], box[2]: target[2], min(joint): stroke[0], max(joint): stroke[2]}
    sources = sorted(steps)
    scale = (target[3] - target[1]) / (box[3] - box[1])

    def moved(point):
        right = next((i for i in range(1, len(sources)) if point[0] <= sources[i]), len(sources) - 1)
        low, high = sources[right - 1], sources[right]
        x = steps[low] + (point[0] - low) * (steps[high] - steps[low]) / (high - low)
        return x, target[1] + (point[1] - box[1]) * scale

    pen = DecomposingRecordingPen(None)
    pen.value = [(operation, tuple(map(moved, points))) for operation, points in outline.value]
    return pen


class PointPen(BasePen):
    """Turns an outline into the points of the tables, in whole units of 1/1000 em.

    A point is two numbers, each the coordinate times two plus one bit of the point's kind (TPointKind).
    """

    MOVE, LINE, CUBIC = 0, 1, 3

    def __init__(self):
        super().__init__(None)
        self.contours = []

    def add(self, kind, *points):
        self.contours[-1] += [(kind, round(x), round(y)) for x, y in points]

    def _moveTo(self, point):
        self.contours.append([])
        self.add(self.MOVE, point)

    def _lineTo(self, point):
        if (round(point[0]), round(point[1])) != self.contours[-1][-1][1:]:
            self.add(self.LINE, point)

    def _curveToOne(self, control1, control2, point):
        self.add(self.CUBIC, control1, control2, point)

    def numbers(self):
        numbers = []
        for contour in self.contours:
            # Contours close by themselves.
            if contour[-1][0] == self.LINE and contour[-1][1:] == contour[0][1:]:
                contour.pop()
            if len(contour) > 2:
                for kind, x, y in contour:
                    numbers += [x * 2 + kind % 2, y * 2 + kind // 2]
        return numbers


def latin_outlines(metrics_name, font_name):
    """The outlines of the Latin set, as they are in the font unless that is off the published metrics."""
    font = Font(f"{TEX_GYRE}/texgyre{font_name}.otf")
    metrics = core_metrics.read(metrics_name)

    def offset(character):
        published = metrics.get(LATIN[character])
        if not published:
            return 0, 0
        box = box_of(font.outline(character))
        x, y = ((published.box[i] + published.box[i + 2] - box[i] - box[i + 2]) / 2 for i in (0, 1))
        far = max(abs(x), abs(y)) > FAR_OFF or font.width(character) != published.width
        return (x, y) if far else (0, 0)

    def placed(character):
        if character == ord("•"):
            # Only its size tells it from a dot, and a larger one would touch its neighbours.
            return stretched(font.outline(character), metrics["bullet"].box)
        x, y = offset(character)
        if unicodedata.category(chr(character)) in ("Lu", "Ll", "Nd"):
            # Letters and digits keep to the baseline, and accented letters stand where the plain ones do.
            plain = ord(unicodedata.normalize("NFD", chr(character))[0])
            x, y = offset(plain)[0], 0
        return transformed(font.outline(character), 1, 0, 0, 1, round(x), round(y))

    return [placed(character) if character not in (ord(" "), SOFT_HYPHEN) else None for character in LATIN]


def symbol_names():
    """The names of Symbol for the codes 32 to 255, empty where the font has no glyph."""
    names = [""] * 256
    for name, metrics in core_metrics.read("sy").items():
        names[metrics.code if metrics.code >= 0 else 255] = name  # the apple has no code of its own
    names[160] = "Euro"  # younger than the published metrics
    return names[32:]


def symbol_outlines():
    """The outlines of Symbol, each stretched onto its published box."""
    latin = Font(f"{TEX_GYRE}/texgyretermes-regular.otf")
    sans = Font(f"{TEX_GYRE}/texgyreheros-regular.otf")
    math = Font(f"{TEX_GYRE}-math/texgyretermes-math.otf")
    dejavu = Font(DEJAVU)
    metrics = core_metrics.read("sy")
    outlines = {}
    for pieces in SYMBOL_PIECES:
        stroke = next(metrics[name].box for name in pieces if name.endswith("ex"))
        for name, character in pieces.items():
            outlines[name] = joined(math.outline(character), metrics[name].box, stroke, name.endswith("bt"))
    for name in SYMBOL_BARS:
        left, bottom, right, top = metrics[name].box
        outlines[name] = DecomposingRecordingPen(None)
        outlines[name].value = [
            ("moveTo", ((left, bottom),)),
            ("lineTo", ((right, bottom),)),
            ("lineTo", ((right, top),)),
            ("lineTo", ((left, top),)),
            ("closePath", ()),
        ]
    for name, published in metrics.items():
        if name in ("space", "apple") or name in outlines:
            continue
        character = SYMBOL_CHARACTERS.get(name, agl.LEGACY_AGL2UV[name][0])
        if name == "emptyset":
            font = dejavu
        elif name.endswith("sans"):
            font = sans
        else:
            font = latin if character == ord("Y") else math
        outline = font.outline(character)
        outlines[name] = stretched(outline, published.box)
    # The euro came later than the published metrics. It's that of Times, as wide as its place.
    euro = latin.outline(ord("€"))
    outlines["Euro"] = transformed(euro, 1.4, 0, 0, 1, 25, 0)
    return [outlines.get(name) for name in symbol_names()]


def dingbat_outlines():
    dejavu = Font(DEJAVU)
    metrics = core_metrics.read("zd")

    def outline(name):
        if name in ("", "space"):
            return None
        character = ord(agl.toUnicode(name, isZapfDingbats=True))
        return stretched(dejavu.outline(DEJAVU_SPARKLES.get(character, character)), metrics[name].box)

    return [outline(name) for name in core_metrics.dingbat_names()]


def write_outlines(name, outlines):
    file_name = re.sub("(?<!^)(?=[A-Z])", "_", name).lower()
    points, starts = [], [0]
    for outline in outlines:
        pen = PointPen()
        if outline:
            outline.replay(pen)
        points += pen.numbers()
        starts.append(len(points) // 2)
    tables.write(
        f"font/standard/tables/{file_name}.inc",
        "make_standard_fonts.py",
        "The outlines come from a font whose licence stands in licenses/.",
        "// The first point of each glyph, and the end.",
        tables.array(f"constexpr uint16_t k{name}Start[]", starts),
        tables.array(f"constexpr int16_t k{name}Points[]", points),
    )


def write_glyph_sets():
    symbol = symbol_names()
    sets = {}
    for metrics_name, (name, _) in LATIN_FONTS.items():
        if metrics_name == "cob":
            continue  # all of Courier is equally wide
        metrics = core_metrics.read(metrics_name)
        published = {glyph: metrics[glyph].width for glyph in LATIN.values() if glyph in metrics}
        added = {".notdef": published["space"], "Euro": published["zero"]}
        sets[name] = [(published | added)[glyph] for glyph in LATIN.values()]
    for metrics_name, name, glyphs, added in (
        ("sy", "Symbol", symbol, {"": 250, "Euro": 750, "apple": 250}),
        ("zd", "ZapfDingbats", core_metrics.dingbat_names(), {"": 278}),
    ):
        published = {glyph: metrics.width for glyph, metrics in core_metrics.read(metrics_name).items()}
        sets[name] = [(published | added)[glyph] for glyph in glyphs]
    tables.write(
        "font/standard/tables/glyph_sets.inc",
        "make_standard_fonts.py",
        "",
        "// The glyphs of the Latin fonts: characters, and names as positions in the list of glyph names.",
        tables.array("constexpr char16_t kLatinCharacters[230]", tables.unicode(LATIN)),
        tables.array("constexpr uint16_t kLatinNames[230]", map(NAMES.index, LATIN.values())),
        "// The names of Symbol for the codes from 32 on.",
        tables.array("constexpr uint16_t kSymbolNames[224]", [NAMES.index(name or ".notdef") for name in symbol]),
        "// Advance widths by glyph, in 1/1000 em. The oblique fonts have those of the upright ones.",
        *(tables.array(f"constexpr uint16_t k{name}Widths[]", widths) for name, widths in sets.items()),
    )


def main():
    for metrics_name, (name, font_name) in LATIN_FONTS.items():
        write_outlines(name, latin_outlines(metrics_name, font_name))
    write_outlines("Symbol", symbol_outlines())
    write_outlines("ZapfDingbats", dingbat_outlines())
    write_glyph_sets()


if __name__ == "__main__":
    main()
