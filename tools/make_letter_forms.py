#!/usr/bin/python3
"""Writes core/text/letter_forms.inc: the letters behind ligatures, the forms that letters take beside each other, and
Chinese characters that have a code of their own as radicals or for older character sets.

Run it without arguments. It takes the decompositions from Python's copy of the Unicode Character Database.
"""

import unicodedata

import tables

BLOCKS = [*range(0x2F00, 0x2FD6), *range(0xF900, 0xFE00), *range(0xFE70, 0xFEFF)]  # in order
LONGEST = 4  # a few forms stand for whole sentences


def literal(text):
    return text.encode("ascii", "backslashreplace").decode().replace("\\x", "\\u00")


def main():
    letters = {code: unicodedata.normalize("NFKC", chr(code)).strip() for code in BLOCKS}
    letters = {code: text for code, text in letters.items() if text != chr(code) and len(text) <= LONGEST}
    tables.write(
        "core/text/letter_forms.inc",
        "make_letter_forms.py",
        f"From the Unicode Character Database {unicodedata.unidata_version}, copyright Unicode, Inc., "
        "https://www.unicode.org/license.txt",
        f"struct TLetterForm {{\n  char16_t Form;\n  char16_t Letters[{LONGEST + 1}];\n}};\n",
        "constexpr TLetterForm kLetterForms[] = {",
        tables.wrap(f'{{0x{code:04X}, u"{literal(text)}"}}' for code, text in letters.items()),
        "};\n",
    )


if __name__ == "__main__":
    main()
