#!/usr/bin/env bash
# Builds the client and plays the sample world; --help tells the options.
set -euo pipefail
here=$(dirname "$0")

"$here/scripts/packages.sh" >&2
"$here/scripts/build.sh" release velmora_client >&2
exec "$here/build/release/velmora_client" "$@"
