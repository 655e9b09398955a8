#!/usr/bin/env bash
# The first step of ./play and ./test: installs missing packages, and builds the art and the programs.
#   tools/build.sh PRESET [--target NAME]
set -euo pipefail
cd "$(dirname "$(readlink -f "$0")")/.."
preset=$1
unsupported=$'[][#$\'&;^*?|<>"`\\\\]'
if [[ $PWD =~ $unsupported ]]; then
  echo "Please move or rename this folder: the build tools can't cope with ${BASH_REMATCH[0]} in its path. $PWD" >&2
  exit 1
fi
. tools/machine.sh
tools/install.sh

# A first build compiles several small sources together, which is faster. A build directory that was made for
# another folder is configured again.
first_build= build=build/$preset
if [ ! -f "$build/build.ninja" ] || ! grep -qsxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "$build/CMakeCache.txt"; then
  first_build=yes
  rm -f "$build/together.json"
  cmake --fresh --preset "$preset" -DTOGETHER=ON > /dev/null
fi
node tools/assets/build.js out & art_job=$!
wait_for_art() { wait $art_job || { echo "The art can't be drawn: its error stands above." >&2; exit 1; }; }
max_jobs=$(($(nproc) + 2)) jobs=$(parallel_jobs "$max_jobs")
[ "$jobs" = "$max_jobs" ] || wait_for_art # With little memory, drawing and compiling don't run at the same time.

compile() { cmake --build --preset "$@" --parallel "$jobs"; }
configure_separately() { [ "$first_build" ] && [ -z "$(shortage)" ] && cmake --preset "$preset" -DTOGETHER=OFF > /dev/null; }
# If compiling together fails, compiles each source on its own.
compile "$@" || { configure_separately && compile "$@"; } || { kill $art_job 2> /dev/null; exit 1; }
wait_for_art
