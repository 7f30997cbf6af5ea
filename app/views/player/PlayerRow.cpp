/*
 * Fills one list row from a PlayerLine, and holds two helpers, one naming the picture of an
 * alliance rank and one building action buttons. setData() stores the line and sets what comes
 * from it alone, then leaves everything that needs the player's own data to showPlayer(). That
 * step runs again when an event names the stored player, so data that arrives later completes the
 * row without a new setData().
 */
#include "app/views/player/PlayerRow.h"

#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/constant/WholeDefineAlliance.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"

namespace {

std::string withKills(const std::string& about, const tutorial::NotityPlayerPB& player)
{
    const std::string kills = textOf("killed_num", {{"num", functionCommon::convertkDecimalStyle(std::int64_t(player.kills()))}});
    return about.empty() ? kills : about + " · " + kills;
}

}

PlayerRow::PlayerRow() : Row("player_row")
{
    bindNodes(
        *this,
        {{"icon", icon}, {"lab_name", lab_name}, {"lab_about", lab_about}, {"img_number", img_number}, {"lab_number", lab_number}, {"acts", acts}});
    icon->closeTip();
    // Compares with line_ at the time of the event, so a row that has been given another player
    // reacts to the new one.
    keep(otherMgr().addModuleEventListener([this](const PlayerEvent& event) {
        if (event.PlayerID == line_.player)
            showPlayer();
    }));
}

void PlayerRow::setData(const PlayerLine& line)
{
    line_ = line;
    img_number->setPicture(line.picture.empty() ? "sign_swords" : line.picture);
    get<Label>("lab_num").setText(std::to_string(line.place));
    get("lab_num").setVisible(line.place > 0);
    get<Image>("img_rank").setPicture(pictureOfPost(line.post));
    get("img_rank").setVisible(line.post != 0);
    showPlayer();
    showActs(*acts, line.acts);
}

void PlayerRow::showPlayer()
{
    // The player is dereferenced whether or not he was found, so GetPlayerData() has to give a
    // valid pointer in both cases; found only decides about the power below.
    const auto known = otherMgr().GetPlayerData(line_.player);
    const tutorial::NotityPlayerPB& player = *known.player;
    const bool isOwn = line_.player == playerMgr().GetPlayerid();
    const std::string alliance = nameWithTag(player.alliancetay(), player.alliancename());
    icon->setIconName(PlayerLT::GetIcon(player.icon()));
    get("img_vip").setVisible(line_.showsVip);
    // Level 0 shows "v1", the lowest picture asked for.
    get<Image>("img_vip").setPicture("v" + std::to_string(std::max(player.viplv(), 1)));
    lab_name->setText(player.playername());
    applyStyle(*lab_name, isOwn ? "label.own" : "label");
    // Kills go first: with tellsKills and an empty about, the kills stand alone and the alliance
    // is not shown.
    lab_about->setText(line_.tellsKills ? withKills(line_.about, player) : line_.about.empty() ? alliance : line_.about);
    lab_about->setVisible(!lab_about->text().empty());
    applyStyle(*lab_about, line_.aboutStyle);
    lab_number->setText(!line_.number.empty() ? line_.number : known.found ? functionCommon::convertkDecimalStyle(std::int64_t(player.power())) : "");
    lab_number->setVisible(line_.hasNumber);
    // Until the power is known the text is empty, and the picture hides too rather than stand
    // beside nothing.
    img_number->setVisible(line_.hasNumber && !lab_number->text().empty());
}

std::string_view pictureOfPost(int post)
{
    switch (post) {
    case PositionNum::AORG_APOS_MEMBER: return "roma_1";
    case PositionNum::AORG_APOS_ELITE: return "roma_2";
    case PositionNum::AORG_APOS_VICEPRESIDENT: return "roma_3";
    case PositionNum::AORG_APOS_PRESIDENT: return "roma_4";
    default: return "empty";
    }
}

void showActs(Node& place, const std::vector<PlayerLine::Act>& acts)
{
    // A row is filled repeatedly; without this, the buttons of the earlier line would stay.
    place.removeChildren();
    for (std::size_t i = 0; i < acts.size(); ++i) {
        const PlayerLine::Act& act = acts[i];
        Button& button = place.add<Button>();
        applyStyle(button, act.style);
        button.setName("btn_act_" + std::to_string(i + 1));
        button.setSize({acts.size() > 1 ? 112.0f : 132.0f, 50});
        button.titleLabel().setPlacement({.left = 6, .right = 6, .middleY = true});
        button.titleLabel().setMaxLines(1);
        button.titleLabel().setShrinks(true);
        button.setTitle(act.title);
        button.setEnabled(act.isOn);
        // Title and style are used up at once, but the tap comes later, when the caller's vector
        // may be gone: tap and waits are therefore copied. The waiting starts before tap runs, and
        // an empty tap is allowed.
        button.onTap([&button, tap = act.tap, waits = act.waits] {
            if (waits)
                WaitingView::startWaiting(&button);
            if (tap)
                tap();
        });
    }
}
