#!/usr/bin/env bash
# How ./play and ./test begin: installs what is missing, and builds the art and the programs.
#   tools/build.sh PRESET [--target NAME]
set -euo pipefail
cd "$(dirname "$(readlink -f "$0")")/.."
preset=$1
odd=$'[][#$\'&;^*?|<>"`\\\\]'
if [[ $PWD =~ $odd ]]; then
  echo "Please move or rename this folder: the build tools can't cope with ${BASH_REMATCH[0]} in its path. $PWD" >&2
  exit 1
fi
. tools/machine.sh
tools/install.sh

# Who begins anew compiles small sources several at a time. What was built in another folder belongs there.
fresh= build=build/$preset
if [ ! -f "$build/build.ninja" ] || ! grep -qsxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "$build/CMakeCache.txt"; then
  fresh=yes
  rm -f "$build/together.json"
  cmake --fresh --preset "$preset" -DTOGETHER=ON > /dev/null
fi
node tools/assets/build.js out & assets=$!
see_art() { wait $assets || { echo "The art can't be drawn: its error stands above." >&2; exit 1; }; }
most=$(($(nproc) + 2)) jobs=$(at_once "$most")
[ "$jobs" = "$most" ] || see_art # it needs as much memory as a compiler

compile() { cmake --build --preset "$@" --parallel "$jobs"; }
apart() { [ "$fresh" ] && [ -z "$(shortage)" ] && cmake --preset "$preset" -DTOGETHER=OFF > /dev/null; }
# What can't be compiled together can be alone.
compile "$@" || { apart && compile "$@"; } || { kill $assets 2> /dev/null; exit 1; }
see_art
