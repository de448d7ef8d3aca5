#!/usr/bin/python3
"""Makes the first inputs of the fuzzers out of PDF files: make_seeds.py FOLDER_OF_PDF_FILES OUTPUT_FOLDER

The output gets a folder for each target. It needs qpdf and ImageMagick.
"""

import base64
import hashlib
import json
import re
import struct
import subprocess
import sys
import zlib
from pathlib import Path

LARGEST_SEED = 32 << 10  # a fuzzer gets further with many small inputs than with a few large ones
LARGEST_STREAM = 1 << 10  # in the outline of a file

# Encrypted files mostly need a password, so these are made of a sample, with options of qpdf.
SAMPLE_FILE = Path(__file__).parent / "samples/pdf/rare_objects.pdf"
ENCRYPTIONS = "40 128,--use-aes=n 128,--use-aes=y 128,--use-aes=y,--cleartext-metadata 256,--force-R5"

# What PDF files don't hold, as options and formats of ImageMagick.
IMAGE_FILES = """
    png24 png32 png48 png64 png8 -interlace,PNG,png32 -monochrome,png -colorspace,Gray,-depth,4,png
    -colorspace,Gray,-alpha,on,png -colors,9,-transparent,white,png8 bmp bmp2 bmp3 dib -alpha,on,bmp -monochrome,bmp3
    -colors,16,bmp3 -colors,200,bmp2 -colors,200,-compress,RLE,bmp3 -define,bmp:subtype=RGB565,bmp
    jpg -interlace,JPEG,jpg -colorspace,CMYK,jpg -colorspace,Gray,jpg jp2 j2k -alpha,on,jp2 -colorspace,Gray,pgx
"""

# The letters by which targets/content.cpp names its resources, by the operators that use them.
RESOURCE_LETTERS = {b"Tf": b"F", b"cs": b"C", b"CS": b"C", b"gs": b"G", b"Do": b"X", b"scn": b"P", b"SCN": b"P",
                    b"sh": b"S", b"BDC": b"L"}


def save(target, data):
    if 0 < len(data) <= LARGEST_SEED:
        folder = Path(sys.argv[2], target)
        folder.mkdir(parents=True, exist_ok=True)
        (folder / hashlib.sha1(data).hexdigest()).write_bytes(data)


def output_of(*command):
    return subprocess.run(command, capture_output=True, check=False).stdout


def outline(path):
    """A file with all its objects in plain, and only the beginnings of its streams."""
    plain = output_of("qpdf", "--decrypt", "--stream-data=uncompress", "--object-streams=disable", path, "-")

    def shortened(match):
        data = match[2][:LARGEST_STREAM]
        return b"/Length %d%sstream\n%s\nendstream" % (len(data), match[1], data)

    return re.sub(rb"/Length \d+([^\n]*\n)stream\n(.*?)endstream", shortened, plain, flags=re.S)


def with_our_resources(content):
    def renamed(match):
        if match[1].startswith(b"/Device") or match[1] == b"/Pattern":
            return match[0]
        return b"/%s%d%s" % (RESOURCE_LETTERS[match[3]], zlib.crc32(match[1]) % 4, match[2])

    return re.sub(rb"(/[^\s/<>\[\]()]+)(\s+(?:[-\d.]+\s+)?(%s))\b" % b"|".join(RESOURCE_LETTERS), renamed, content)


def decrypted(data, key):
    plain = bytearray()
    for byte in data:
        plain.append(byte ^ key >> 8)
        key = ((byte + key) * 52845 + 22719) & 0xFFFF
    return bytes(plain)


def plain_type1(program):
    """A Type 1 program without encryption, in the form of targets/type1.cpp."""
    clear_text, _, encrypted = program.partition(b"currentfile eexec")
    rest = decrypted(encrypted.lstrip(), 55665)[4:]
    private = b""
    while match := re.search(rb"(\d+) (RD|-\|) ", rest):
        end = match.end() + int(match[1])
        charstring = decrypted(rest[match.end():end], 4330)[4:]
        private += b"%s%d RD %s" % (rest[:match.start()], len(charstring), charstring)
        rest = rest[end:]
    return clear_text + b"currentfile eexec\nplain /lenIV -1 def\n" + private.replace(b"/lenIV", b"/unused") + rest


def save_streams(path):
    try:
        objects = json.loads(output_of("qpdf", "--json=2", "--json-key=qpdf", "--json-stream-data=inline", path))["qpdf"][1]
    except ValueError:
        return

    def resolved(value):
        """Of an array, its last element: the filter that is left, and its parameters."""
        if isinstance(value, str) and "obj:" + value in objects:
            return resolved(objects["obj:" + value].get("value"))
        return resolved(value[-1]) if isinstance(value, list) and value else value

    def data_of(reference):
        return base64.b64decode(objects.get(f"obj:{reference}", {}).get("stream", {}).get("data", ""))

    def number(dictionary, key, default=0):
        value = resolved(dictionary.get(key))
        return int(value) & 0xFFFF if isinstance(value, (int, float)) else default

    for name, item in objects.items():
        data = data_of(name.removeprefix("obj:"))
        dictionary = item.get("stream", {}).get("dict", {})
        image_filter = resolved(dictionary.get("/Filter"))
        params = resolved(dictionary.get("/DecodeParms")) or {}
        size = struct.pack(">HH", number(dictionary, "/Width"), number(dictionary, "/Height"))
        if image_filter == "/CCITTFaxDecode":
            flags = 2 * number(params, "/EncodedByteAlign") + 4 + 8 * number(params, "/EndOfLine")
            save("fax", size + struct.pack(">HBB", number(params, "/Columns", 1728), number(params, "/K") & 255, flags) + data[:2048])
        elif image_filter == "/JBIG2Decode":
            shared = data_of(params.get("/JBIG2Globals"))[:LARGEST_SEED]
            save("jbig2", size + struct.pack(">H", len(shared)) + shared + data)
        elif image_filter in ("/DCTDecode", "/JPXDecode"):
            save("image", data[:LARGEST_SEED // 4])
        elif data[:4] in (b"\0\1\0\0", b"true", b"OTTO", b"ttcf"):
            save("sfnt", data)
        elif dictionary.get("/Subtype") in ("/Type1C", "/CIDFontType0C"):
            save("cff", data)
        elif b"currentfile eexec" in data:
            save("type1", data)
            save("type1", plain_type1(data))
        elif b"begincmap" in data:
            save("cmap", data[:LARGEST_SEED // 8])
        elif dictionary.get("/Subtype") != "/Image" and re.search(rb"\s(re|cm|Tf|l)\s", data[:LARGEST_STREAM]):
            save("content", with_our_resources(data[:LARGEST_STREAM]))


def main():
    if len(sys.argv) != 3:
        sys.exit(__doc__)
    for path in sorted(Path(sys.argv[1]).rglob("*.pdf")):
        save("pdf", path.read_bytes())
        save("pdf", outline(path))
        save_streams(path)
    for recipe in ENCRYPTIONS.split():
        save("pdf", output_of("qpdf", "--allow-weak-crypto", "--object-streams=generate", "--static-id", "--static-aes-iv",
                              "--encrypt", "", "owner", *recipe.split(","), "--", SAMPLE_FILE, "-"))
    for recipe in IMAGE_FILES.split():
        *options, file_format = recipe.split(",")
        save("image", output_of("convert", "rose:", "-resize", "50%", *options, file_format + ":-"))


main()
