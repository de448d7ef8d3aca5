#!/bin/sh
# Builds the library and makes a first document with it: first-document.pdf in the current folder.
set -eu
here=$PWD
cd "$(dirname "$0")/.."
scripts/install-packages.sh
cmake --preset release
cmake --build --preset release --target first_document
build/release/examples/first_document "$here/first-document.pdf"
echo "Made $here/first-document.pdf"
