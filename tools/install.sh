#!/usr/bin/env bash
# Installs what is missing: Debian packages (asking for the password only then) and, for the tools
# and the local server, Node.js packages. Takes no time when everything is there.
set -euo pipefail
cd "$(dirname "$0")/.."

# Any version of Boost will do, and only one can be installed.
installed=$(dpkg-query -W -f '${Package} ${Status}\n' 2> /dev/null |
  sed -n '/ install ok installed$/ { s///; s/^libboost[0-9.]*-dev$/libboost-dev/; p }')
missing=$(comm -23 <(sort tools/packages.txt) <(sort <<< "$installed"))
# The first releases of Node.js 18 list no folders within folders, and don't say so.
node_version=$(node --version 2> /dev/null | tr -d v || true)
dpkg --compare-versions "${node_version:-0}" ge 18.17 && command -v npm > /dev/null || missing="$missing nodejs npm"
missing=$(echo $missing)

# Another source of packages may fail (100), and Debian's be there. Whoever isn't let in is asked only once.
install() {
  local as_root=
  [ "$(id -u)" = 0 ] || as_root=sudo
  $as_root apt-get update -qq || [ $? = 100 ] || return
  # Automatic updates may hold the lock.
  $as_root env DEBIAN_FRONTEND=noninteractive apt-get -o DPkg::Lock::Timeout=300 install -y -qq \
    --no-install-recommends "$@" > /dev/null
}
if [ -n "$missing" ]; then
  echo "Installing: $missing"
  install $missing || {
    echo "These packages of Debian can't be installed. Look whether this machine is online, and run this again," >&2
    echo "or ask an administrator for: apt-get install --no-install-recommends $missing" >&2
    exit 1
  }
fi

# The stamp tells whether node_modules belongs to this lock file.
stamp=node_modules/.installed
if ! cmp -s package-lock.json "$stamp"; then
  echo "Installing the Node.js packages"
  npm ci --loglevel=error > /dev/null || {
    echo "The Node.js packages can't be fetched. Look whether this machine is online, and run this again." >&2
    exit 1
  }
  cp package-lock.json "$stamp"
fi
