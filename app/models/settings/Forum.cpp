/*
 * Packs the player's sign-in data into one comma-separated text, has it signed for the game
 * account and builds the forum's address from the result.
 */
#include "app/models/settings/Forum.h"

#include "app/component/Language.h"
#include "app/component/global.h"
#include "app/config/player/PlayerLT.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/login/GameTop.h"
#include "app/models/platform/SignedForm.h"
#include "app/models/player/PlayerMgr.h"
#include "launcher/Launcher.h"

#include <fmt/format.h>

std::string forumAddress()
{
    // The password that all players share never stands in an address in the clear.
    if (Launcher::setting("forum").empty() || Launcher::setting("cipherKey").empty())
        return {};
    const auto& player = playerMgr();
    const std::string number = std::to_string(player.GetPlayerid());
    // The number stands twice: player 42 gives "42,…,mail_42@…". It also replaces a missing name,
    // so that the last field isn't empty.
    const std::string who =
        fmt::format("{0},{1},{2},mail_{0}@{3},{4}", number, Launcher::setting("forumPassword"), PlayerLT::GetIcon(player.GetIcon()),
                    Launcher::setting("forumMail"), player.GetName().empty() ? number : player.GetName());
    // Called twice: without data for the address to be signed, then with the first signed field in
    // it.
    const auto place = [](const std::string& data) { return gNetAddress::HTTP_DISCUSS_ADDRESS(functionCommon::getGameLanguage(), data); };
    const auto form = signedForm(place(""), who, gModuleMgr.getObject<GameTop>().account());
    return gNetAddress::address(place(form[0].second), "", {form[1], form[2]});
}
