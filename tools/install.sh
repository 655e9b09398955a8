#!/usr/bin/env bash
# Installs missing Debian packages, asking for the password only then, and the Node.js packages of the tools
# and the local server. Returns at once when nothing is missing.
set -euo pipefail
cd "$(dirname "$0")/.."

# Any version of Boost is fine, and only one can be installed.
installed=$(dpkg-query -W -f '${Package} ${Status}\n' 2> /dev/null |
  sed -n '/ install ok installed$/ { s///; s/^libboost[0-9.]*-dev$/libboost-dev/; p }')
missing=$(comm -23 <(sort tools/packages.txt) <(sort <<< "$installed"))
# Node.js before 18.17 ignores `recursive` when it lists folders, without an error.
node_version=$(node --version 2> /dev/null | tr -d v || true)
dpkg --compare-versions "${node_version:-0}" ge 18.17 && command -v npm > /dev/null || missing="$missing nodejs npm"
missing=$(echo $missing)

# apt-get returns 100 when one package source fails, though Debian's may work. A refused password ends the
# installation, so that it isn't asked for again.
install() {
  local as_root=
  [ "$(id -u)" = 0 ] || as_root=sudo
  $as_root apt-get update -qq || [ $? = 100 ] || return
  # Waits for automatic updates, which hold the lock.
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

# The stamp is a copy of the lock file that node_modules was installed from.
stamp=node_modules/.installed
if ! cmp -s package-lock.json "$stamp"; then
  echo "Installing the Node.js packages"
  npm ci --loglevel=error > /dev/null || {
    echo "The Node.js packages can't be fetched. Look whether this machine is online, and run this again." >&2
    exit 1
  }
  cp package-lock.json "$stamp"
fi
