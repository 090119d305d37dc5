#!/usr/bin/env bash
# Refuses code that isn't formatted, and private members in headers that don't end in an underscore. Takes some seconds.
set -euo pipefail
cd "$(dirname "$0")/.."

scripts/packages.sh clang-format clang-tidy
find src tests tools bench -name '*.h' -o -name '*.cpp' | xargs -n 50 -P "$(nproc)" clang-format --dry-run -Werror

# All headers as one file: each for itself would take as long.
scripts/build.sh release src/protocol/generated/protocol/msg/types.h
find src -name '*.h' | sed 's|src/\(.*\)|#include "\1"|' >build/headers.cpp
clang-tidy --quiet --checks='-*,readability-identifier-naming' build/headers.cpp -- -std=c++20 -fno-caret-diagnostics \
  -I"$PWD/src" -I"$PWD/build/release/src/protocol/generated" -DGLM_FORCE_CTOR_INIT -DGLM_ENABLE_EXPERIMENTAL
