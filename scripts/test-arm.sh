#!/bin/sh
# Builds everything for 32-bit ARM, runs the tests in an emulator, and compares pages rendered there with those rendered
# here: those of the first document, and the first page of each PDF file that is given as an argument.
set -eu
here=$PWD
cd "$(dirname "$0")/.."
project=$PWD
root=$project/build/armhf/root

# Unpacks Debian's libraries for ARM into a folder. Installing them would bring the machine's own to the same versions.
fetch_libraries() {
  apt=$project/build/armhf/apt
  mkdir -p "$apt/lists/partial" "$apt/archives/partial"
  set -- -qq -o APT::Architecture=armhf -o APT::Architectures=armhf -o APT::Sandbox::User="$(id -un)" \
    -o Dir::State="$apt" -o Dir::State::status=/dev/null -o Dir::Cache="$apt" -o Debug::NoLocking=1
  apt-get "$@" update
  apt-get "$@" install --download-only --no-install-recommends libstdc++6 \
    libagg-dev libdeflate-dev libjpeg62-turbo-dev liblcms2-dev libopenjp2-7-dev libpng-dev zlib1g-dev \
    libgmock-dev libgtest-dev libtiff-dev
  for package in "$apt"/archives/*.deb; do dpkg-deb --extract "$package" "$apt/root"; done
  find "$apt/root" -lname '/*' -exec sh -c 'ln -sfnr "$1$(readlink "$2")" "$2"' - "$apt/root" {} \;
  mv "$apt/root" "$root"
  rm -r "$apt"
}

# render MACHINE EXAMPLE ARGUMENTS... runs an example that was built for `release` or for `armhf`.
run() {
  machine=$1 example=$2
  shift 2
  [ "$machine" = release ] || set -- qemu-arm -L "$root" "$project/build/armhf/examples/$example" "$@"
  "$@"
}

scripts/install-packages.sh g++-arm-linux-gnueabihf qemu-user
[ -d "$root" ] || fetch_libraries
cmake --preset armhf -DCORVANE_WERROR=ON
