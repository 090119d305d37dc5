#!/usr/bin/env bash
# Configures and builds a preset: scripts/build.sh release|debug|check|threads [target...]
set -euo pipefail
cd "$(dirname "$0")/.."

preset=$1
shift
[ -f "build/$preset/build.ninja" ] || cmake --preset "$preset"
cmake --build --preset "$preset" ${1:+--target "$@"}
