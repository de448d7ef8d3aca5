#!/bin/sh
# Lets the command in the arguments make its document, and reads that with other programs.
set -eu
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
"$@" "$work/first.pdf"
qpdf --check "$work/first.pdf"

# Something from each part, in the order of the pages.
pdftotext "$work/first.pdf" - | tr '\f' '\n' | grep -x -e 'Corvane' -e 'Dear reader,' -e 'Fair winds!' \
  -e 'Evening wind' -e '.*the wind itself' -e 'Съешь.*' -e 'Price list' -e 'DeviceN' >"$work/found"
diff - "$work/found" <<'END'
Corvane
Dear reader,
Fair winds!
Evening wind
Select what stands here: the wind itself
Съешь же ещё этих мягких булок
Price list
DeviceN
END

echo "On a full disk it must fail:"
! "$@" /dev/full
