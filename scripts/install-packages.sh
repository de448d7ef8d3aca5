#!/bin/sh
# Installs the Debian packages that building and testing Corvane needs, and those given as arguments. Does
# nothing when all are there.
set -eu
library='
  ccache cmake g++ ninja-build openjdk-17-jdk-headless pkg-config
  libagg-dev libdeflate-dev libjpeg62-turbo-dev liblcms2-dev libopenjp2-7-dev libpng-dev zlib1g-dev
'
examples='fonts-dejavu-core fonts-dejavu-extra fonts-ipafont-gothic poppler-data'
tests='
  libgmock-dev libgtest-dev fonts-liberation fonts-urw-base35 libgs-common unicode-data
  imagemagick libxml2-utils mupdf-tools openssl poppler-utils qpdf
'
benchmarks='
  debian-reference-ja r-doc-pdf fontconfig libjpeg-turbo-progs python3-pil
  libcairo2-dev libhpdf-dev libjbig2dec0-dev libtiff-dev
  libmupdf-dev libfreetype-dev libgumbo-dev libharfbuzz-dev libmujs-dev
'
missing=''
for package in $library $examples $tests $benchmarks "$@"; do
  dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null | grep -qx installed || missing="$missing $package"
done
[ -n "$missing" ] || exit 0

as_root=''
[ "$(id -u)" = 0 ] || as_root=sudo
$as_root apt-get update -qq
# shellcheck disable=SC2086
DEBIAN_FRONTEND=noninteractive $as_root apt-get install -y -qq --no-install-recommends $missing
