#!/usr/bin/env bash
# Installs what is missing: Debian packages (asking for the password only then) and, for the tools
# and the local server, Node.js packages. Takes no time when everything is there.
set -euo pipefail
cd "$(dirname "$0")/.."

installed=$(dpkg-query -W -f '${Package} ${Status}\n' 2> /dev/null | sed -n 's/ install ok installed$//p')
missing=$(comm -23 <(sort tools/packages.txt) <(sort <<< "$installed"))
node_version=$(node --version 2>/dev/null | sed 's/^v\([0-9]*\).*/\1/' || true)
[ "${node_version:-0}" -ge 18 ] && command -v npm > /dev/null || missing="$missing nodejs npm"
missing=$(echo $missing)
if [ -n "$missing" ]; then
  echo "Installing: $missing"
  as_root=
  [ "$(id -u)" = 0 ] || as_root=sudo
  $as_root apt-get update -qq
  $as_root env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends $missing > /dev/null
fi

# The stamp tells whether node_modules belongs to this lock file.
stamp=node_modules/.installed
if ! cmp -s package-lock.json "$stamp"; then
  npm ci --loglevel=error > /dev/null
  cp package-lock.json "$stamp"
fi
