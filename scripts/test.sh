#!/bin/sh
# Builds everything and runs all tests: once as users get the library, once under the sanitizers.
# The thread sanitizer needs a library of its own, and runs only the test of threads.
set -eu
cd "$(dirname "$0")/.."
scripts/install-packages.sh
for preset in release sanitizers threads; do
  cmake --preset "$preset" -DCORVANE_WERROR=ON -DCORVANE_BENCH="$([ "$preset" = release ] && echo ON || echo OFF)"
  cmake --build --preset "$preset"
  ctest --preset "$preset" --parallel "$(nproc)"
done
