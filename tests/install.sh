#!/bin/sh
# Installs the build given as the first argument, and builds a program against it in both ways that README.md tells.
set -eu
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
cmake --install "$1" --prefix "$work/installed" >"$work/log" || { cat "$work/log"; exit 1; }
export LD_LIBRARY_PATH="$work/installed/lib"

cat >"$work/version.c" <<'END'
#include <corvane.h>
#include <stdio.h>
int main(void) { return puts(pdfGetCorvaneVersion()) < 0; }
END
cat >"$work/CMakeLists.txt" <<'END'
cmake_minimum_required(VERSION 3.25)
project(version C)
find_package(corvane 3 REQUIRED)
add_executable(version version.c)
target_link_libraries(version corvane::corvane)
END

echo "With pkg-config:"
export PKG_CONFIG_PATH="$work/installed/lib/pkgconfig"
# shellcheck disable=SC2046
cc "$work/version.c" $(pkg-config --cflags --libs corvane) -o "$work/version"
"$work/version"

echo "With CMake:"
cmake -S "$work" -B "$work/build" -G Ninja -DCMAKE_PREFIX_PATH="$work/installed" >"$work/log" || { cat "$work/log"; exit 1; }
cmake --build "$work/build" >"$work/log" || { cat "$work/log"; exit 1; }
"$work/build/version"
