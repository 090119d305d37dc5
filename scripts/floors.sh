#!/usr/bin/env bash
# Refuses includes that lead upwards: code uses what stands on its own floor or below it.
set -euo pipefail
cd "$(dirname "$0")/../src"

# From the ground up. Where a room's files live on two floors, the fewer ones have a folder of their own.
floors='base
host
protocol
core
app/common
engine
config core/texts
platform
net
render
scene action engine/levels
ui ui_content/graphics core/services
ui_content platform/login render/camera
config/world
app
scripts'

# What leads upwards all the same: the file, the header, and why.
exceptions='platform/types.cpp platform/login/win_login.h  lists the classes of its whole room
render/types.cpp render/camera/scene_animal.h  the same
render/types.cpp render/camera/shake_on_train.h  the same
render/effect/effect_switches.cpp scene/entity/game_object_util.h  finds a part of its model by name
net/inbox.cpp app/main.h  the main loop records what was delivered
net/net_mod.cpp ui/frames/frame_mgr.h  asks whether the player sees the reconnect screen already
core/services/step_report.cpp app/main.h  the request runs on the first object, the only one that is always there
ui/frames/ui_logic_base.cpp app/script/clr_redirections.h  makes widgets whose class may be a script
ui/widgets/game_ui_component.cpp app/script/clr_redirections.h  the same
ui/widgets/game_ui_component.cpp config/world/main_mod.h  the table of the screens whose pictures fade in
ui_content/loading_alerts.cpp app/entry_url.h  the player asks the entry service once more
ui_content/loading_ui_logic.cpp app/main.h  the first loading screen ends with the first login
ui_content/ui_canvas_helper.cpp app/main.h  how much smaller the scene is drawn than the screen
ui_content/head_ui_container.cpp app/main.h  the same
ui_content/ui_update_position_from_world.cpp app/main.h  the same'

grep -rHoE '^#include *["<][^">]+' --include='*.h' --include='*.cpp' --include='*.inc' */ | sed 's/:#include */ /' |
  awk -v floors="$floors" -v exceptions="$exceptions" '
    function floor_of(path) {
      while (sub(/\/[^\/]*$/, "", path)) if (path in floor) return floor[path]
      return 99  # not of this house
    }
    BEGIN {
      for (i = split(floors, row, "\n"); i > 0; --i) for (j = split(row[i], folder, " "); j > 0; --j) floor[folder[j]] = i
      for (i = split(exceptions, row, "\n"); i > 0; --i) { split(row[i], word, " "); allowed[word[1] " " word[2]] = 1 }
    }
    $2 ~ /^</ && (getline line < substr($2, 2)) < 0 { next }  # of the system
    { $2 = substr($2, 2) }
    floor_of($2) > floor_of($1) && !($0 in allowed) { print $1 " must not include " $2 ": it stands above"; wrong = 1 }
    { delete allowed[$0] }
    END {
      for (pair in allowed) { print "scripts/floors.sh allows what nobody needs any more: " pair; wrong = 1 }
      exit wrong
    }'
