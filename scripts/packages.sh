#!/usr/bin/env bash
# Installs the Debian packages that the build needs, and those that are named; does nothing when all are there.
set -euo pipefail

packages=(ca-certificates g++ cmake ninja-build ccache lld protobuf-compiler libprotobuf-dev libprotoc-dev libsqlite3-dev
  liblzma-dev libcurl4-openssl-dev libssl-dev nlohmann-json3-dev libglm-dev libpng-dev libjpeg-dev
  libgtest-dev libgmock-dev libbenchmark-dev "$@")

missing=()
for package in "${packages[@]}"; do
  dpkg-query -W -f='${Status}' "$package" 2>/dev/null | grep -q 'ok installed' || missing+=("$package")
done
[ ${#missing[@]} -eq 0 ] && exit 0

root=()
if [ "$(id -u)" -ne 0 ]; then
  command -v sudo >/dev/null || { echo "Missing packages, and no right to install them: ${missing[*]}" >&2; exit 1; }
  root=(sudo)
fi
echo "Installing: ${missing[*]}"
"${root[@]}" apt-get update -qq
"${root[@]}" env DEBIAN_FRONTEND=noninteractive apt-get install -y -qq --no-install-recommends "${missing[@]}"
