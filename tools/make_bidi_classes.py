#!/usr/bin/python3
"""Writes font/bidi/bidi_classes.inc: the bidirectional classes of Unicode 5.0 and the mirrored characters.

Get the data with "npm pack @unicode/unicode-5.0.0", unpack it and run this with the folder "package" as argument.
"""

import base64
import gzip
import json
import os
import re
import sys
import unicodedata

import tables

# In the order of BidiClass.
CLASSES = """
    Other_Neutral Left_To_Right Right_To_Left Arabic_Number European_Number Arabic_Letter Nonspacing_Mark
    Common_Separator European_Separator European_Terminator Boundary_Neutral Segment_Separator White_Space
    Paragraph_Separator Right_To_Left_Override Right_To_Left_Embedding Left_To_Right_Override
    Left_To_Right_Embedding Pop_Directional_Format
""".split()

# Unicode lists these by their first and last character only: ideographs, Hangul, surrogates, private use.
LEFT_TO_RIGHT = [(0x3400, 0x4DB5), (0x4E00, 0x9FBB), (0xAC00, 0xD7A3), (0xD800, 0xDFFF), (0xE000, 0xF8FF)]

BLOCK = 128


def source(package, name):
    with open(os.path.join(package, name, "index.mjs")) as file:
        return file.read()


def read_classes(package):
    """The class of every listed character, stored as runs of (gap, length, class)."""
    packed = re.search(r"Buffer\.from\('([^']+)'", source(package, "Bidi_Class"))[1]
    runs = json.loads(gzip.decompress(base64.b64decode(packed)))
    values, position = {}, 0
    for gap, length, value in zip(*[iter(runs)] * 3):
        position += gap
        values |= dict.fromkeys(range(position, position + length), value)
        position += length
    return values


def read_mirrored(package):
    """Mirrored characters with their images, stored as pairs of (character, distance)."""
    numbers = json.loads(re.search(r"new Map\((\[.*?\])", source(package, "Bidi_Mirroring_Glyph"))[1])
    pairs = [(character, character + distance) for character, distance in zip(*[iter(numbers)] * 2)]
    # Those that Unicode began to mirror after version 3.2 stay as they are.
    mirrored = unicodedata.ucd_3_2_0.mirrored
    pairs = [pair for pair in pairs if all(mirrored(chr(character)) for character in pair)]
    return sorted(pairs + [(image, character) for character, image in pairs])


def main():
    package = sys.argv[1]
    listed = read_classes(package)
    classes = [CLASSES.index(listed.get(character, "Other_Neutral")) for character in range(0x10000)]
    for first, last in LEFT_TO_RIGHT:
        classes[first : last + 1] = [CLASSES.index("Left_To_Right")] * (last + 1 - first)
    blocks, block_of = [], []
    for start in range(0, 0x10000, BLOCK):
        block = classes[start : start + BLOCK]
        if block not in blocks:
            blocks.append(block)
        block_of.append(blocks.index(block))

    mirrored = read_mirrored(package)
    tables.write(
        "font/bidi/bidi_classes.inc",
        "make_bidi_classes.py",
        "From the Unicode Character Database 5.0.0, copyright Unicode, Inc., https://www.unicode.org/license.txt",
        f"// Characters in blocks of {BLOCK}; equal blocks are stored once.",
        tables.array("constexpr uint8_t kBlockOfCharacter[]", block_of),
        f"constexpr uint8_t kClassInBlock[{len(blocks)}][{BLOCK}] = {{",
        *(f"  {{\n{tables.wrap(block)}\n  }}," for block in blocks),
        "};\n",
        "// Characters and their mirror images.",
        tables.array(
            f"constexpr char16_t kMirrored[{len(mirrored)}][2]",
            ["{0x%04X, 0x%04X}" % pair for pair in mirrored],
        ),
    )
    return classes, mirrored


if __name__ == "__main__":
    main()
