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

# These run an example, given with its arguments.
on_this_machine() {
  example=$1 && shift
  "$project/build/release/examples/$example" "$@"
}
on_arm() {
  example=$1 && shift
  qemu-arm -L "$root" "$project/build/armhf/examples/$example" "$@"
}

# compare_page PAGE FILE_FOR_THIS_MACHINE FILE_FOR_ARM
compare_page() {
  on_this_machine render_page "$2" "$1" 100 "$work/here.png"
  on_arm render_page "$3" "$1" 100 "$work/arm.png"
  count=$(compare -metric AE "$work/here.png" "$work/arm.png" null: 2>&1) || status=1
  echo "$(basename "$2"), page $1: $count pixels differ"
}

scripts/install-packages.sh g++-arm-linux-gnueabihf qemu-user
[ -d "$root" ] || fetch_libraries
cmake --preset armhf -DCORVANE_WERROR=ON
cmake --build --preset armhf
ctest --preset armhf --parallel "$(nproc)"

cmake --preset release
cmake --build --preset release --target first_document render_page
cd "$here"
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
status=0
on_this_machine first_document "$work/first-document.pdf"
on_arm first_document "$work/from-arm.pdf"
pages=$(qpdf --show-npages "$work/first-document.pdf")
for page in $(seq "$pages"); do compare_page "$page" "$work/first-document.pdf" "$work/from-arm.pdf"; done
for file in "$@"; do compare_page 1 "$file" "$file"; done
exit $status
