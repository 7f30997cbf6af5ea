/*
 * Draws the head of a battle report: the outcome, both sides with name, place and power, and their
 * soldiers face to face. A report speaks of attackers and defenders, the view of own and other;
 * ownSide() and enemySide() translate by armycate, and the suffix "_my" or "_other" then picks the
 * nodes. The constructor fills the sides first and adds what can be tapped on the enemy, then
 * draws up the armies. A new report also gets an entrance with a sound.
 */
#include "app/views/mail/BattleHead.h"

#include "app/battleModule/troop/BaseLegion.h"
#include "app/config/Text.h"
#include "app/config/troop/TroopLT.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/Wishes.h"
#include "app/core/Shaders.h"
#include "app/logic/mail/MailRules.h"
#include "app/logic/player/People.h"
#include "app/models/mail/MailTexts.h"
#include "app/models/player/FirstNames.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Sounds.h"
#include "app/views/battle/TroopBattleSides.h"
#include "app/views/mail/MailArmyLayer.h"
#include "app/views/march/WarViews.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/effect/Figure.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <functional>
#include <map>
#include <vector>

using namespace std::chrono_literals;

namespace {}

// Adds up the troops of all armies by kind and puts the three largest kinds on the field, the
// largest next to the middle. Each kind gets one column of three figures, however many soldiers it
// has. Own columns go to the left of the middle, the enemy's mirror them on the right.
void drawUp(Node& field, const google::protobuf::RepeatedPtrField<tutorial::MailArmyPB>& armies, bool isOwn, bool isClear, int leader)
{
    std::map<int, std::int64_t> counts;
    for (const auto& army : armies)
        for (const auto& troop : army.troopdetaillist())
            counts[troop.troopid()] += troop.count() + troop.death() + troop.wounded();
    std::vector<std::pair<std::int64_t, int>> kinds;
    for (const auto& [troop, count] : counts)
        kinds.emplace_back(count, troop);
    // Pairs compare by their first part, so the largest count comes first; between equal counts
    // the higher troop id does.
    std::ranges::sort(kinds, std::greater{});
    constexpr float columns[] = {96, 178, 262};
    constexpr int rows = 3, front = 310;
    // This replaces whatever was counted, so three columns appear even for an army with no troops
    // listed.
    if (!isClear)
        kinds.assign(std::size(columns), {0, TroopLT::TroopIDList().front()});  // their shapes would tell what they are
    for (std::size_t column = 0; column < std::min(kinds.size(), std::size(columns)); ++column)
        for (int row = 0; row < rows; ++row) {
            auto& soldier = field.add<Figure>(BaseLegion::figureOf(kinds[column].second, isOwn, leader));
            // The middle row stands 22 further out: the first column has its figures at 96, 118
            // and 96 from the middle.
            const float aside = columns[column] + (row == 1 ? 22.0f : 0);
            soldier.setScale(1.1f);
            soldier.setPosition({field.width() / 2 + (isOwn ? -aside : aside), 84 + 50 * float(row)});
            // Rows stand at 84, 134 and 184 and get the orders 310, 309 and 308, so the lowest row
            // covers those behind it.
            soldier.setOrder(front - row);
            soldier.lookLeft(!isOwn);
            if (!isClear)
                activeShader(soldier, "before_fire");
        }
}

// Any armycate other than attackers counts as the defending side, here and in enemySide(). The
// result refers into the battle and must not outlive it.
const tutorial::MailBattleSidePB& ownSide(const tutorial::MailBattleResultPB& battle)
{
    return battle.armycate() == MailRules::attackers ? battle.atkinfo() : battle.definfo();
}

const tutorial::MailBattleSidePB& enemySide(const tutorial::MailBattleResultPB& battle)
{
    return battle.armycate() == MailRules::attackers ? battle.definfo() : battle.atkinfo();
}

BattleHead::BattleHead(const tutorial::MailBattleResultPB& battle, const Param& param)
{
    Node& head = addChild(loadLayout("battle_head"));
    setHeight(head.height());
    get<Label>("lab_outcome").setText(param.outcome);
    showSide(ownSide(battle), "_my", param.hasPlaces);
    showSide(enemySide(battle), "_other", param.hasPlaces);
    showEnemy(battle, enemySide(battle), param.hasPlaces);

    Node& field = get("panel_field");
    // drawUp() measures from the middle of the field, so the width must be set before the soldiers
    // are placed.
    field.setWidth(engine::screen().size().width);
    field.add<Image>("letter_battle").setPlacement({.bottom = 0, .middleX = true});
    const bool isAttacker = battle.armycate() == MailRules::attackers;
    drawUp(field, isAttacker ? battle.atkarmylist() : battle.defarmylist(), true);
    drawUp(field, isAttacker ? battle.defarmylist() : battle.atkarmylist(), false, true, int(enemySide(battle).id()));
    if (param.isNew)
        comeIn(battle.win());
}

void BattleHead::showSide(const tutorial::MailBattleSidePB& side, const std::string& suffix, bool hasPlace)
{
    // An empty text hides its label, so a missing city or place leaves no trace.
    const auto set = [&](const std::string& name, const std::string& text) {
        Label& label = get<Label>(name + suffix);
        label.setText(text);
        label.setVisible(!text.empty());
    };
    // Only a lord is looked up. The city's name in the report goes first, the one found here fills
    // in for it, and without either the name is empty.
    const auto city = people::isLord(side.id()) ? otherMgr().getCityPoint(side.id()) : std::nullopt;
    const auto& point = side.pos();
    set("lab_name", nameOf(side));
    set("lab_city", firstNames::chosenFor(side.id(), !side.cityname().empty() ? side.cityname() : city ? city->name : ""));
    set("lab_point", hasPlace && side.has_pos() ? textOf("mail_point", {{"k", point.kingdom()}, {"x", point.x()}, {"y", point.y()}}) : "");
    set("lab_power", functionCommon::convertNumberWithUnit(double(side.power())));
    ItemIcon& icon = get<ItemIcon>("icon" + suffix);
    showPicture(icon, side);
    if (side.heroid().objectid() > 0)
        mailArmy::showHero(icon, side.id(), side.heroid());
    // The colour follows the reader and not the role in battle: one's own side is blue, also as
    // attacker.
    icon.setFrameBGLayer(suffix == "_my" ? Colors::BLUE : Colors::RED);
}

void BattleHead::showEnemy(const tutorial::MailBattleResultPB& battle, const tutorial::MailBattleSidePB& side, bool hasPlace)
{
    const int kingdom = playerMgr().GetKingdom();
    // A side without a place counts as here, so its lord can still be opened; showSide() has
    // hidden the label for the place by then.
    const bool isHere = !side.has_pos() || side.pos().kingdom() == kingdom;
    if (hasPlace && isHere)
        get("lab_point_other").onTap([point = side.pos()] { showOnMap(point); });
    else
        applyStyle(get<Label>("lab_point_other"), "label.small");
    // The id is copied because the tap comes later, when the report given to the constructor may
    // be gone.
    if (!battle.isnpc() && people::isLord(side.id()) && isHere)
        get<ItemIcon>("icon_other").setTouchEventCallback([id = side.id()] { functionCommon::openFor(PlayerInfoWish{id}); });
}

void BattleHead::comeIn(bool isWon)
{
    Node& outcome = get("panel_outcome");
    // With the anchor in its middle the panel scales about its centre and not about a corner.
    outcome.setAnchor({0.5f, 0.5f});
    // A victory shrinks from 2.2 to its size, a defeat grows from 0.6.
    outcome.setScale(isWon ? 2.2f : 0.6f);
    outcome.setOpacity(0);
    outcome.run(sequence(delay(650ms), together(fadeIn(200ms), eased(ease::out, scaleTo(350ms, 1)))));
    // The panel waits 650ms and scales for 350ms, so the sound comes just as it reaches its size.
    run(sequence(delay(1s), call([isWon] { functionCommon::playSoundDeffect(isWon ? Sound::Victory : Sound::Lose); })));
}
