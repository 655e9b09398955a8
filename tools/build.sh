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
tools/install.sh

# Who begins anew compiles small sources several at a time. What was built in another folder belongs there.
fresh= build=build/$preset
if [ ! -f "$build/build.ninja" ] || ! grep -qsxF "CMAKE_HOME_DIRECTORY:INTERNAL=$PWD" "$build/CMakeCache.txt"; then
  fresh=yes
  rm -f "$build/together.json"
  cmake --fresh --preset "$preset" -DTOGETHER=ON > /dev/null
fi
node tools/assets/build.js out & assets=$!
compile() { cmake --build --preset "$@"; }
# What can't be compiled together can be alone.
compile "$@" || { [ "$fresh" ] && cmake --preset "$preset" -DTOGETHER=OFF > /dev/null && compile "$@"; } ||
  { kill $assets; exit 1; }
wait $assets
