#!/bin/sh
# Builds the fuzzers and runs each for some time, ten minutes unless told, beginning with what a folder of PDF files holds:
#
#     scripts/fuzz.sh FOLDER [SECONDS [TARGET...]]
#
# JOBS says how many run at once. Logs, the inputs that a fuzzer has learnt and goes on from next time, and those that
# show a fault are in build/fuzz/runs. `build/fuzz/fuzz/fuzz_TARGET FILE` runs one input again.
set -eu
if [ ! -d "${1-}" ]; then
  echo "usage: $0 FOLDER_OF_PDF_FILES [SECONDS [TARGET...]]" >&2
  exit 2
fi
files=$(realpath "$1")
seconds=${2-600}
shift $(($# < 2 ? 1 : 2))
jobs=${JOBS-$(nproc)}
cd "$(dirname "$0")/.."
targets=${*:-$(basename -s .cpp fuzz/targets/*.cpp)}
runs=build/fuzz/runs

scripts/install-packages.sh clang-16 libclang-rt-16-dev llvm-16 python3
cmake --preset fuzz
cmake --build --preset fuzz --parallel "$jobs"
fuzz/make_seeds.py "$files" $runs/seeds

# A hang is a minute here, which is a second or two without the instruments. With as many branches as the library has,
# the entropic schedule would take more time than the inputs.
# shellcheck disable=SC2016
run='
  mkdir -p $runs/seeds/$0 $runs/learnt/$0
  if build/fuzz/fuzz/fuzz_$0 -max_total_time=$seconds -timeout=60 -rss_limit_mb=2048 -entropic=0 -print_funcs=0 \
    -artifact_prefix=$runs/$0- $runs/learnt/$0 $runs/seeds/$0 fuzz/samples/$0 >$runs/$0.log 2>&1; then
    echo "$0: $(grep DONE $runs/$0.log)"
  else
    echo "$0: FAILED, see $runs/$0.log"
    exit 1
  fi
'
export runs seconds
echo "$targets" | xargs -n 1 -P "$jobs" sh -c "$run"
