#!/usr/bin/env bash
# Builds and plays the sample world; with --game FOLDER the game in that folder, on its own servers. --help tells more.
set -euo pipefail
here=$(dirname "$0")

program=velmora_sample
[[ " $* " != *" --game "* ]] || program=velmora_client
"$here/scripts/packages.sh" >&2
"$here/scripts/build.sh" release "$program" >&2
exec "$here/build/release/$program" "$@"
