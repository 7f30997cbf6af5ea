/*
 * Keeps the newcomer's progress in the preferences and knows the technologies with which the trees
 * begin.
 */
#include "app/views/technology/ResearchHints.h"

#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/Preferences.h"

#include <string>

namespace {

std::string key()
{
    // Built at each call, so it follows a change of player; the id must be known before value() or
    // set().
    return "technologyguide" + std::to_string(gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid());
}

} // namespace

int ResearchHints::value()
{
    return static_cast<int>(engine::preferences().integer(key()));
}

void ResearchHints::set(int value)
{
    engine::preferences().set(key(), value);
}

bool ResearchHints::isEntry(int technology)
{
    return technology == 50000 || technology == 51000 || technology == 52000;
}
