#!/bin/sh
# Installs the build given as the first argument, and builds the program of README.md in both ways that it tells.
set -eu
readme=$(cd "$(dirname "$0")/.." && pwd)/README.md
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
cmake --install "$1" --prefix "$work/installed" >"$work/log" || { cat "$work/log"; exit 1; }
export LD_LIBRARY_PATH="$work/installed/lib"

# The examples of README.md in this language.
examples() { awk -v start="\`\`\`$1" '$0 == start {on = 1; next} /^```/ {on = 0} on' "$readme"; }
examples c >"$work/hello.c"
{
  echo 'cmake_minimum_required(VERSION 3.25)'
  echo 'project(hello C)'
  echo 'add_executable(hello hello.c)'
  examples cmake
} >"$work/CMakeLists.txt"

# Runs the program and looks at the document that it makes.
check() {
  (cd "$work" && "$1")
  qpdf --check "$work/hello.pdf" >"$work/log" || { cat "$work/log"; exit 1; }
  pdftotext "$work/hello.pdf" - | grep -x Hello
  rm "$work/hello.pdf"
}

echo "With pkg-config:"
export PKG_CONFIG_PATH="$work/installed/lib/pkgconfig"
# shellcheck disable=SC2046
cc -Wall -Wextra -Werror "$work/hello.c" $(pkg-config --cflags --libs corvane) -o "$work/hello"
check "$work/hello"

echo "With CMake:"
cmake -S "$work" -B "$work/build" -G Ninja -DCMAKE_PREFIX_PATH="$work/installed" >"$work/log" || { cat "$work/log"; exit 1; }
cmake --build "$work/build" >"$work/log" || { cat "$work/log"; exit 1; }
check "$work/build/hello"
