#!/usr/bin/env bash
# Configures and builds a preset: scripts/build.sh release|debug|check|threads [target...]
set -euo pipefail
cd "$(dirname "$0")/.."

preset=$1
shift
# A build folder that has moved with the project still points to the old place.
if [ ! -f "build/$preset/build.ninja" ] ||
  ! grep -qxF "CMAKE_HOME_DIRECTORY:INTERNAL=$(pwd -P)" "build/$preset/CMakeCache.txt"; then
  cmake --fresh --preset "$preset"
fi
cmake --build --preset "$preset" ${1:+--target "$@"}
