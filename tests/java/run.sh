#!/bin/sh
# Runs CorvaneTest.java in a JVM that checks every call of the library into it: run.sh corvane.jar LIBRARY_FOLDER
set -eu
test=$(cd "$(dirname "$0")" && pwd)/CorvaneTest.java
work=$(mktemp -d)
trap 'rm -rf "$work"' EXIT
cd "$work"
javac -cp "$1" -d . "$test"
if ! java -ea -Xcheck:jni -Djava.awt.headless=true -Djava.library.path="$2" -cp "$1:." CorvaneTest >out 2>log; then
  cat out
  tail -n 30 log
  exit 1
fi
cat out
if grep -e 'WARNING' -e 'FATAL ERROR' out log; then exit 1; fi
for line in 'I/corvane: Rendering aborted...' 'E/corvane: Cannot access Size parameter!' \
  'E/corvane: Invalid page number! Requested: 3, Available: 2' 'E/corvane: Cannot lock bitmap! ErrCode -1' \
  'E/corvane: Pages count of source document does not match pages count of destination document'; do
  grep -qxF "$line" log || { echo "The log lacks: $line"; exit 1; }
done
