/*
 * Turns events of the game into notifications of the device and, for those that have just
 * happened, into toasts as well. tell looks up the text and passes on to tellNews, which asks the
 * player's settings and then uses addPushBase. That function is also the way for scheduled entries
 * and replaces them by player and name.
 */
#include "app/models/push/PushLogic.h"

#include "app/component/Screens.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefineNotice.h"
#include "app/models/player/PlayerMgr.h"
#include "launcher/Launcher.h"
#include "native/NativePush.h"

#include <algorithm>
#include <array>
#include <utility>

namespace {

using Names = std::initializer_list<std::string_view>;

bool isOneOf(std::string_view name, Names names)
{
    return std::find(names.begin(), names.end(), name) != names.end();
}

} // namespace

// The name has to match exactly; names outside both lists, such as "building", get the last emoji.
std::string PushLogic::addEmoji(std::string_view name)
{
    if (isOneOf(name, {"sevenday", "protectbuff", "vipbuff", "otherbuff"}))
        return "\U0001F631";
    if (isOneOf(name, {"dailytask", "alliancetask", "onlinetask", "threeday", "freeVitality", "vitalityMax", "skillPoint", "twodayReward",
                       "threedayReward", "sevendayReward"}))
        return "\U0001F60D";
    return "\U0001F618";
}

void PushLogic::tell(PushType kind, std::string_view text, std::string_view screen, std::int64_t lord, std::function<bool()> isOver)
{
    tellNews(kind, std::string{text}, textOf(text), screen, lord, std::move(isOver));
}

void PushLogic::tellNews(PushType kind, const std::string& name, const std::string& news, std::string_view screen, std::int64_t lord,
                         std::function<bool()> isOver)
{
    const bool isWanted = playerMgr().GetPushState(kind);
    // Called even when the kind is switched off: nothing is added then, but an earlier entry of
    // that name still goes away. The notification is due after one second.
    addPushBase({{1, news, isWanted}}, name);  // of several at once one is enough
    if (isWanted && kind != PushType::PushBackCityFinish)   // an army is seen all the way home
        screens().showToast({.type = kind == PushType::PushBeAttack ? InfoType::Alarm : InfoType::News,
                             .value = lord,
                             .name = news,
                             .screen = std::string{screen},
                             .isOver = std::move(isOver)});
}

void PushLogic::addPushBase(const std::vector<PushEntry>& entries, const std::string& name)
{
    const auto& player = playerMgr();
    const std::string emoji = Launcher::isAndroid() ? "" : addEmoji(name);
    // Removal comes first and doesn't depend on the entries, so an empty list, or one in which no
    // entry is needed, clears the name.
    nativePush().remove(player.GetPlayerid(), name);
    for (const PushEntry& entry : entries)
        if (entry.needPush)
            nativePush().add(entry.remaining, player.GetName() + "," + entry.pushDesc + emoji, player.GetPlayerid(), name);
}
