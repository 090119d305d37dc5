#!/usr/bin/env bash
# Runs the tests of the rooms that share data between threads under the thread sanitizer.
set -euo pipefail
cd "$(dirname "$0")/.."

scripts/packages.sh
scripts/build.sh threads test_net
ctest --test-dir build/threads --output-on-failure --no-tests=error -j "$(nproc)" -L '^net$' "$@"
