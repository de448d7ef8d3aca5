#!/bin/sh
# Installs the Debian packages that building and testing Corvane needs. Does nothing when all are there.
set -eu
packages='
  ccache cmake g++ ninja-build pkg-config
  imagemagick libjpeg-turbo-progs python3-pil
  libagg-dev
  libdeflate-dev
  libjpeg62-turbo-dev
  liblcms2-dev
  libopenjp2-7-dev
  libpng-dev
  libjbig2dec0-dev libtiff-dev
  libhpdf-dev
  libmupdf-dev libfreetype-dev libgumbo-dev libharfbuzz-dev libjbig2dec0-dev libmujs-dev
  debian-reference-ja r-doc-pdf
  libcairo2-dev
  fonts-dejavu-core fonts-dejavu-extra fonts-ipafont-gothic fonts-urw-base35 poppler-data
  openssl
  zlib1g-dev
  libgmock-dev libgtest-dev
  r-doc-pdf
  libgs-common libxml2-utils mupdf-tools poppler-utils qpdf unicode-data
'
missing=''
for package in $packages; do
  dpkg-query -W -f='${db:Status-Status}' "$package" 2>/dev/null | grep -qx installed || missing="$missing $package"
done
[ -n "$missing" ] || exit 0

as_root=''
[ "$(id -u)" = 0 ] || as_root=sudo
$as_root apt-get update -qq
# shellcheck disable=SC2086
DEBIAN_FRONTEND=noninteractive $as_root apt-get install -y -qq --no-install-recommends $missing
