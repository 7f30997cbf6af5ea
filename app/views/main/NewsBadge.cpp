#include "app/views/main/NewsBadge.h"

#include "app/models/main/MainNews.h"
#include "app/models/player/PlayerMgr.h"
#include "app/views/widget/BadgeLayer.h"
#include "engine/Preferences.h"

#include <algorithm>
#include <map>
#include <string>

namespace {

std::map<std::string, int> counts;  // by the buttons' names, as they stand there
std::string open;                   // whose page the player looks at

}

void newsBadge::show(Node& button, int count, const Placement& where)
{
    const std::string key = "SEEN_" + button.name() + "_" + playerMgr().keptAs();
    const std::int64_t known = engine::preferences().integer(key);
    int& shown = counts[button.name()];
    const bool hasFallen = count < shown && mainNews().isWhole;  // after a login the numbers have yet to come together
    shown = count;
    const std::int64_t seen = open == button.name() ? count : hasFallen ? std::min<std::int64_t>(known, count) : known;
    if (seen != known)
        engine::preferences().set(key, seen);
    BadgeLayer::show(button, count, where, count <= seen);
}

void newsBadge::look(Node& button)
{
    open = button.name();
    show(button, counts[open]);
}

void newsBadge::endLook()
{
    open.clear();
}
