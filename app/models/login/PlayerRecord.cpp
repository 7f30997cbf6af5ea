/*
 * Keeps two pairs of marks in the preferences: whether server and role have been chosen, and
 * whether an entry into the game was begun and finished. The first pair is read once in the
 * constructor and then answered from the members; the second is read from the preferences at each
 * question.
 */
#include "app/models/login/PlayerRecord.h"

#include "engine/Preferences.h"
#include "launcher/Launcher.h"

namespace {

constexpr auto serverKey = "isServerSelected";
constexpr auto roleKey = "isRoleSelected";
constexpr auto startKey = "STARTENTERGAME";
constexpr auto endKey = "ENDENTERGAME";

void markEntry(bool started, bool ended)
{
    engine::preferences().set(startKey, started);
    engine::preferences().set(endKey, ended);
}

} // namespace

PlayerRecord::PlayerRecord() : serverSelected_(engine::preferences().boolean(serverKey)), roleSelected_(engine::preferences().boolean(roleKey)) {}

void PlayerRecord::markServerIsSelected()
{
    if (serverSelected_)
        return;
    serverSelected_ = true;
    // Players of these two channels choose their server at every start.
    if (Launcher::channel != Launcher::PlatformType::kiv2_tollan_cn_ios && Launcher::channel != Launcher::PlatformType::kiv2_tollan_cn_android)
        engine::preferences().set(serverKey, true);
}

void PlayerRecord::markRoleIsSelected()
{
    if (roleSelected_)
        return;
    roleSelected_ = true;
    engine::preferences().set(roleKey, true);
}

void PlayerRecord::clearPlayerTrace()
{
    serverSelected_ = roleSelected_ = false;
    engine::preferences().set(serverKey, false);
    engine::preferences().set(roleKey, false);
}

void PlayerRecord::markStartEnterGame()
{
    markEntry(true, false);
}

void PlayerRecord::markEndEnterGame()
{
    markEntry(false, true);
}

void PlayerRecord::clearEnterGameMark()
{
    markEntry(false, false);
}

bool PlayerRecord::getLastTimeNotEnterGame() const
{
    // True only for the pair that markStartEnterGame() writes, started without ended.
    // markEndEnterGame() and clearEnterGameMark() both write started as false and so end it.
    return engine::preferences().boolean(startKey) && !engine::preferences().boolean(endKey);
}
