#!/usr/bin/env bash
# Builds and runs every test under the sanitizers. Arguments go to ctest: ./test.sh -R Clock
set -euo pipefail
cd "$(dirname "$0")"

scripts/packages.sh
scripts/build.sh check
ctest --test-dir build/check --output-on-failure -j "$(nproc)" "$@"
