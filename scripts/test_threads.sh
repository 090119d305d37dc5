#!/usr/bin/env bash
# Runs the tests of the rooms that have worker threads, and those of the whole client, under the thread sanitizer.
set -euo pipefail
cd "$(dirname "$0")/.."

scripts/packages.sh
scripts/build.sh threads test_app test_engine test_host test_net
ctest --test-dir build/threads --output-on-failure --no-tests=error -j "$(nproc)" \
  -L '^(app|engine|host|net)$' -E OneFailureTest "$@"
