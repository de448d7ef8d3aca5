#!/usr/bin/python3
"""Draws every glyph of the standard fonts from the built-in outlines, to be looked at: one font a page of a PDF file.

Run it with the name of the file to write. Each glyph stands in its published box (red) between its origin and its
advance width (blue). It needs Debian's python3-fonttools, python3-reportlab and enscript.
"""

import os
import re
import sys

from reportlab.pdfgen.canvas import Canvas

import core_metrics
import tables
from make_glyph_names import NAMES

# Metrics, outlines, widths and slant of each font, as in font/standard/standard_fonts.cpp.
FONTS = [
    ("com", "courier", "Courier", 0),
    ("cob", "courier_bold", "Courier", 0),
    ("coo", "courier", "Courier", 0.1908),
    ("cobo", "courier_bold", "Courier", 0.1908),
    ("hv", "helvetica", "Helvetica", 0),
    ("hvb", "helvetica_bold", "HelveticaBold", 0),
    ("hvo", "helvetica", "Helvetica", 0.2126),
    ("hvbo", "helvetica_bold", "HelveticaBold", 0.2126),
    ("tir", "times_roman", "TimesRoman", 0),
    ("tib", "times_bold", "TimesBold", 0),
    ("tii", "times_italic", "TimesItalic", 0),
    ("tibi", "times_bold_italic", "TimesBoldItalic", 0),
    ("sy", "symbol", "Symbol", 0),
    ("zd", "zapf_dingbats", "ZapfDingbats", 0),
]
COLUMNS, CELL, EM = 16, 74, 40


def read(file_name):
    """The arrays of a table file by name."""
    with open(os.path.join(tables.ROOT, "font/standard/tables", file_name + ".inc")) as file:
        arrays = re.findall(r" k(\w+)\[\d*\] = \{([^}]*)\}", file.read())
    return {name: [int(number, 0) for number in numbers.split(",")] for name, numbers in arrays}


def draw_glyph(page, points, slant):
    path = page.beginPath()
    points = [(x % 2 + 2 * (y % 2), x // 2 + slant * (y // 2), y // 2) for x, y in points]
    position = 0
    while position < len(points):
        kind, x, y = points[position]
        if kind == 3:
            path.curveTo(*(value for point in points[position : position + 3] for value in point[1:]))
            position += 3
            continue
        if kind == 0 and position > 0:
            path.close()
        (path.lineTo if kind else path.moveTo)(x, y)
        position += 1
    page.drawPath(path, stroke=0, fill=1, fillMode=1)


def draw_font(page, metrics_name, file_name, widths, slant):
    outlines = read(file_name)
    starts = next(array for name, array in outlines.items() if name.endswith("Start"))
    numbers = next(array for name, array in outlines.items() if name.endswith("Points"))
    points = list(zip(*[iter(numbers)] * 2))
    sets = read("glyph_sets")
    names = {"sy": sets["SymbolNames"], "zd": None}.get(metrics_name, sets["LatinNames"])
    names = [NAMES[index] for index in names] if names else core_metrics.dingbat_names()
    published = core_metrics.read(metrics_name)
    for glyph, name in enumerate(names):
        row, column = divmod(glyph, COLUMNS)
        page.saveState()
        page.translate(column * CELL + 14, page._pagesize[1] - (row + 1) * CELL + 22)
        page.setFont("Helvetica", 5.5)
        page.drawString(-8, -18, name)
        page.scale(EM / 1000, EM / 1000)
        page.setLineWidth(8)
        page.setStrokeColorRGB(0.6, 0.7, 1)
        width = sets[widths + "Widths"][glyph]
        for x in (0, width):
            page.line(x, -300, x, 1000)
        page.line(0, 0, width, 0)
        if name in published:
            left, bottom, right, top = published[name].box
            page.setStrokeColorRGB(1, 0.5, 0.5)
            page.rect(left, bottom, right - left, top - bottom)
        draw_glyph(page, points[starts[glyph] : starts[glyph + 1]], slant)
        page.restoreState()
    page.showPage()


def main():
    page = Canvas(sys.argv[1], pagesize=(COLUMNS * CELL, 15 * CELL))
    for font in FONTS:
        draw_font(page, *font)
    page.save()


if __name__ == "__main__":
    main()
