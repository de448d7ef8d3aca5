"""Writes generated C++ tables. Shared by the make_*.py tools beside it."""

import os
import textwrap

ROOT = os.path.join(os.path.dirname(os.path.abspath(__file__)), "..")


def wrap(values):
    return textwrap.indent(textwrap.fill(", ".join(map(str, values)), 118), "  ")


def array(declaration, values):
    """An array; the declaration is for instance "constexpr uint16_t kWidths[]"."""
    return f"{declaration} = {{\n{wrap(values)}\n}};\n"


def unicode(values):
    """Characters as numbers that read well."""
    return [f"0x{value:04X}" if value else "0" for value in values]


def write(path, tool, notice, *parts):
    """Writes a table file under the project's root, headed by where it comes from."""
    lines = [f"Made by tools/{tool}: change that, not this file."] + notice.strip().splitlines()
    comment = "".join(f"// {line}".rstrip() + "\n" for line in lines)
    with open(os.path.join(ROOT, path), "w") as out:
        out.write(comment + "\n" + "\n".join(parts))
