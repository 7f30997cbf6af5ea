/*
 * Writes the sections of a letter into a Report: loot and losses, armies, scouted or helping
 * troops, gathered goods, rankings and gifts. The functions keep no state; they read the letter's
 * data, turn it into things or lines and add them below a heading. Most headings are left out when
 * there is nothing to put under them. For a warning, the level of the city's watchtower decides
 * how much is told, and the thresholds in Sharpness hold for the words of the letter as well as
 * for the rows of troops.
 */
#include "app/controllers/mail/MailSections.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/object/ObjectLT.h"
#include "app/config/player/PlayerLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineMail.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/mail/MailRules.h"
#include "app/models/city/CityItem.h"
#include "app/models/city/CityMgr.h"
#include "app/models/mail/MailTexts.h"
#include "app/models/player/FirstNames.h"
#include "app/models/player/OtherMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/mail/BattleHead.h"
#include "app/views/mail/MailArmyLayer.h"
#include "app/views/mail/Report.h"
#include "app/views/widget/ItemIcon.h"
#include "app/views/widget/RewardLine.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"

#include <fmt/format.h>
#include <fmt/ranges.h>

#include <algorithm>
#include <map>
#include <optional>
#include <vector>

namespace {

using Goods = google::protobuf::RepeatedPtrField<tutorial::KeyValuePB>;

std::string numberOf(std::int64_t number)
{
    return functionCommon::convertNumberWithUnit(double(number));
}

std::string levelOf(int level)
{
    // A level of 0, which protobuf gives for an unset field, is shown as 1.
    return textOf("prison_lv", {{"lv", std::max(1, level)}});
}

// What was taken from the player stands there with a minus.
void tellChanges(Report& report, const std::string& title, const Goods& goods, bool isWon, bool countsBuildings = true)
{
    std::vector<Report::Thing> things;
    for (const auto& entry : goods) {
        // An entry that changed nothing is skipped, so a list of zeros leaves no heading either.
        if (entry.value() == 0)
            continue;
        const int object = static_cast<int>(entry.key());
        // A castle in the list of slowed buildings stands for the whole city and gets a name in
        // place of a number. The caller asks for this with countsBuildings set to false.
        const bool isWholeCity = !countsBuildings && Build_Cate::isCastle(object);
        // The sign depends on the outcome: an entry of 300 is shown as 300 after a win and as -300
        // after a loss.
        things.push_back({.object = object,
                          .amount = isWholeCity ? "" : numberOf(isWon ? entry.value() : -entry.value()),
                          .name = isWholeCity ? textOf("fairy_slow_attack") : "",
                          .isLost = !isWon});
    }
    if (things.empty())
        return;
    report.heading(title);
    report.things(things);
}

void tellSealed(Report& report, const std::string& title, const tutorial::MailBattleResultPB& battle)
{
    if (battle.techlist().empty())
        return;
    report.heading(title);
    std::vector<Report::Thing> things;
    for (const int technology : battle.techlist())
        things.push_back({.object = technology});
    report.things(things);
}

// The player's own armies on the left, whichever way his language reads.
void tellArmies(Report& report, const tutorial::MailBattleResultPB& battle)
{
    // An armycate of 0 means that the player attacked. It decides which of the two lists is his
    // own.
    const bool isAttacker = battle.armycate() == 0;
    const auto& own = isAttacker ? battle.atkarmylist() : battle.defarmylist();
    const auto& enemies = isAttacker ? battle.defarmylist() : battle.atkarmylist();
    report.heading(textOf("mail_armies"));
    // Builds the card of one army. The side with fewer armies gets an empty node, so the loop can
    // measure and place both halves without asking. One army against three makes three rows, two
    // of them with an empty half.
    const auto card = [&](const auto& armies, int i, const tutorial::MailBattleSidePB& side, bool isOwn) -> engine::NodePtr<> {
        if (i >= armies.size())
            return std::make_unique<Node>();
        const auto& army = armies[i];
        // An army without a name of its own goes by the name of its side.
        return std::make_unique<MailArmyLayer>(army, army.name().empty() ? nameOf(side) : firstNames::read(army.name()), isOwn);
    };
    for (int i = 0; i < std::max(own.size(), enemies.size()); ++i) {
        auto left = card(own, i, ownSide(battle), true);
        auto right = card(enemies, i, enemySide(battle), false);
        Node& row = report.addChild(loadLayout("army_pair"));
        // Measured before the nodes are moved into the row. The higher card sets the height, and
        // the other is stretched to it.
        const float height = std::max(left->height(), right->height());
        row.setHeight(height);
        // In a right-to-left language the row's "left" half ends up on the right. Swapping the
        // cards beforehand makes up for it.
        if (engine::isRightToLeft())
            std::swap(left, right);
        // The pairs hold pointers, because a node has one owner and can be moved into the row but
        // not copied.
        for (auto& [place, node] : {std::pair{"left", &left}, std::pair{"right", &right}}) {
            Node& side = row.get(place);
            (*node)->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
            side.addChild(std::move(*node));
        }
    }
}

// What an object adds stands beside its name: "Crown +5%".
std::string withBonus(int object)
{
    const auto results = ObjectLT::GetResultandType(object);
    const std::string name = DescriptionLT::GetName(object);
    // Just the first result is looked at. With none, or a value of 0, the bare name remains.
    return results.empty() || results.front().value == 0 ? name : name + " +" + functionCommon::convertPercent(results.front().value);
}

struct TroopCount {
    std::int64_t troop, count;
    int level;
};

void tellTroops(Report& report, const std::string& title, const std::vector<TroopCount>& rows)
{
    // No rows, no heading: callers can pass an empty list.
    if (rows.empty())
        return;
    report.heading(title);
    std::vector<Report::Line> lines;
    for (const TroopCount& row : rows)
        lines.push_back({.object = static_cast<int>(row.troop), .middle = levelOf(row.level), .value = numberOf(row.count)});
    report.lines(lines);
}

// Troops and levels are two lists that belong together by position. If the levels run short, the
// rest count as level 1: three troops with the levels 4 and 2 become 4, 2 and 1.
std::vector<TroopCount> rowsOf(const Goods& troops, const google::protobuf::RepeatedField<int>& levels)
{
    std::vector<TroopCount> rows;
    for (int i = 0; i < troops.size(); ++i)
        rows.push_back({troops[i].key(), troops[i].value(), i < levels.size() ? levels[i] : 1});
    return rows;
}

void tellGoods(Report& report, const std::string& title, const Goods& goods)
{
    // Writes its heading even when there are no goods, so tellFriends() checks for that before it
    // calls.
    std::vector<Report::Thing> things;
    for (const auto& entry : goods)
        things.push_back({static_cast<int>(entry.key()), numberOf(entry.value())});
    report.heading(title);
    report.things(things);
}

// How much the tower on the wall makes out.
enum Sharpness { Names = 5, Numbers = 9, Kinds = 13, Leaders = 17, Strength = 19 };

// Its level; nothing for a city that is gone. Nobody keeps watch in ruins.
std::optional<int> towerOf(const tutorial::EarlyWarningPB& warning)
{
    // The warning names the city by id, and the player may have lost that city since the letter
    // was written.
    const CityItem* const city = cityMgr().GetCityItemByCityID(toObjectId(warning.cityid()));
    if (!city)
        return std::nullopt;
    // A tower that is out of order counts as level 0. That is not the same as no value, which
    // stands for a missing city.
    return BuildingLogic::isOutOfOrder(*city, Build_Cate::Build_Watchtower) ? 0 : city->GetBuildingLevel(Build_Cate::Build_Watchtower).lv;
}

// Adds a row for one group of troops, with as much as the tower makes out. At level 14 the kind
// and level of the troops are told, but the count stays rough, the hero is a question sign and the
// bonuses read "?,?,?". From 17 the hero and the exact count appear, from 19 the bonuses too.
void tellComing(Report& report, const tutorial::MailTroopPB& troop, int tower)
{
    Node& row = report.addChild(loadLayout("warn_troop"));
    const std::string unknown = textOf("mail_unknown");
    if (tower >= Kinds) {
        row.get<ItemIcon>("icon").setIconByOid(troop.troopid());
        row.get<Label>("lab_name").setText(DescriptionLT::GetName(troop.troopid()));
        row.get<Label>("lab_level").setText(levelOf(troop.trooplv()));
    } else {
        row.get<ItemIcon>("icon").setIconName("sign_help");
        row.get<Label>("lab_name").setText(unknown);
    }
    ItemIcon& hero = row.get<ItemIcon>("icon_hero");
    // Below Leaders the question sign stands there whether or not a hero comes along, so that the
    // row doesn't reveal his absence.
    if (tower < Leaders)
        hero.setIconName("sign_help");
    else if (troop.heroid().objectid() != 0)
        hero.setIconByOid(troop.heroid().objectid());
    else
        hero.setVisible(false);
    Label& lab_hero = row.get<Label>("lab_hero");
    // A name needs both a tower that is sharp enough and a hero; a missing one has the objectid 0.
    lab_hero.setVisible(tower >= Leaders && troop.heroid().objectid() != 0);
    if (lab_hero.isVisible())
        lab_hero.setText(DescriptionLT::GetName(troop.heroid().objectid()) + "\n" + levelOf(troop.herolv()));
    row.get<Label>("lab_count")
        .setText(
            tower >= Leaders ? functionCommon::convertkDecimalStyle(troop.count()) : functionCommon::convertNumberToUnknownnumber(troop.count()));
    const auto share = [](double value) { return "+" + functionCommon::convertPercent(value); };
    const auto& more = troop.troopbuff();
    std::vector<std::string> shares{share(more.atkbuff()), share(more.hpbuff()), share(more.defbuff())};
    if (engine::isRightToLeft())  // numbers alone don't turn round with the heading above them
        std::ranges::reverse(shares);
    row.get<Label>("lab_buff").setText(tower >= Strength ? fmt::format("{}", fmt::join(shares, ",")) : "?,?,?");
}

}

// Loot, destroyed buildings, slowed buildings and sealed technologies come first and drop out when
// empty; the armies close the report. In a shared report gains and losses have no minus: 300 taken
// from the loser reads 300 under "mail_loot".
void mailSections::tellBattle(Report& report, const tutorial::MailBattleResultPB& battle, bool isShared)
{
    const bool isWon = battle.win() || isShared;  // strangers read what happened, not who has lost it
    tellChanges(report, textOf(isShared ? "mail_loot" : isWon ? "mail_getitem" : "mail_loseitem"), battle.resourcelist(), isWon);
    tellChanges(report, textOf(isWon ? "mail_kill_building" : "mail_killby_building"), battle.buildlist(), isWon);
    tellChanges(report, textOf(isWon ? "mail_slow_building" : "mail_slowby_building"), battle.slowlist(), isWon, false);
    // Asks for the real outcome and not for isWon, which is also true in a shared report.
    // Strangers thus get the neutral title.
    tellSealed(report, textOf(battle.win() && !isShared ? "sealed_tech" : "sealed_title"), battle);
    tellArmies(report, battle);
}

bool mailSections::isBlind(const tutorial::EarlyWarningPB& warning)
{
    const auto tower = towerOf(warning);
    // A city that is gone is not blind: without a tower value the letter keeps its own words.
    // Levels 0 to 4 are blind, 5 is not.
    return tower && *tower < Names;
}

bool mailSections::seesKinds(const tutorial::EarlyWarningPB& warning)
{
    // Here a missing city counts as level 0, so the kinds stay hidden.
    return towerOf(warning).value_or(0) >= Kinds;
}

void mailSections::tellWarning(Report& report, const tutorial::EarlyWarningPB& warning)
{
    const int tower = towerOf(warning).value_or(0);
    // From 5 to 8 the words of the letter are readable, but there are no rows of troops yet. The
    // check for an empty list also protects the access to the first army below.
    if (tower < Numbers || warning.armydata().armydata().empty())
        return;
    const auto& coming = warning.armydata().armydata(0).troopdetaillist();
    report.heading(textOf("mail_army"), textOf("blood_attack_defense_buff"));
    // From 9 to 12 the number is known but not the kinds, so the groups are added up into one row:
    // 200 and 350 become 550. Kind, hero and bonuses can stay unset, because tellComing() doesn't
    // show them at these levels.
    if (tower < Kinds) {
        tutorial::MailTroopPB all;
        for (const auto& troop : coming)
            all.set_count(all.count() + troop.count());
        return tellComing(report, all, tower);
    }
    for (const auto& troop : coming)
        tellComing(report, troop, tower);
}

void mailSections::tellFriends(Report& report, const tutorial::EarlyWarningMarchPB& march)
{
    // Troops of the same kind and level are added up across the armies: 100 in one and 50 in
    // another make one row of 150. The map also sorts the rows, by kind and then by level.
    std::map<std::pair<int, int>, std::int64_t> sums;
    for (const auto& army : march.armydata())
        for (const auto& troop : army.troopdetaillist())
            sums[{troop.troopid(), troop.trooplv()}] += troop.count();
    std::vector<TroopCount> rows;
    for (const auto& [kind, count] : sums)
        rows.push_back({kind.first, count, kind.second});
    tellTroops(report, textOf("mail_help_army"), rows);
    if (!march.resource().empty())
        tellGoods(report, textOf("mail_help_resource"), march.resource());
}

void mailSections::tellGathered(Report& report, const tutorial::MailGatherDataPB& gathered)
{
    tellGoods(report, textOf("mail_title_get"), gathered.resource());
}

void mailSections::tellFallen(Report& report, const tutorial::MailDeathTroopPB& fallen)
{
    // The player's own dead and those of others get a section each, and one without any falls
    // away.
    tellTroops(report, textOf("mail_troop_death"), rowsOf(fallen.troop(), fallen.mylevellist()));
    tellTroops(report, textOf("mail_troop_death_embassy"), rowsOf(fallen.othertroop(), fallen.otherlevellist()));
}

void mailSections::tellRanking(Report& report, const tutorial::MailRankInfoPB& ranking)
{
    if (ranking.otherplayer().empty())
        return;
    report.heading(textOf("mail_rank_title"));
    std::vector<Report::Line> lines;
    for (const auto& entry : ranking.otherplayer()) {
        // Name and picture come from the player data at every call. The letter's screen redraws on
        // that data, so a name that arrives late finds its way into the list.
        const auto player = otherMgr().GetPlayerData(entry.key()).player;
        lines.push_back({.object = 0,
                         .name = player->playername(),
                         .value = textOf("mail_rank_num", {{"rank", entry.value()}}),
                         .picture = PlayerLT::GetIcon(player->icon())});
    }
    report.lines(lines);
}

void mailSections::tellGifts(Report& report, const tutorial::Mail& letter)
{
    // A ransom is shown like a gift, but it is what the player would have to give.
    const bool isPrice = letter.has_ransom() && letter.ransom().status() != 1;
    // While the ransom is open, its price takes the place of the enclosures. Once its status is 1,
    // the letter is treated like any other.
    std::vector<Gain> gains = gainsOf(isPrice ? letter.ransom().item() : MailRules::enclosures(letter));
    // Entries with a count of 0 or less go before the list is checked, so a letter with nothing
    // else gets no heading.
    std::erase_if(gains, [](const Gain& gain) { return gain.count <= 0; });
    if (gains.empty())
        return;
    const std::string_view usual = letter.messagetype() == MessageType::MAIL_ADD_EQUIPMENT ? "text_mail_equip_title" : "mail_attachment";
    report.heading(textOf(isPrice ? "text_email_extortion_title" : usual));
    // A ranking letter lists its gifts as lines with the bonus beside the name. The other letters
    // show them in the usual form for gifts and are done here.
    if (letter.messagetype() != MessageType::MAIL_DIAMOND_RANK)
        return report.gifts(gains);
    std::vector<Report::Line> lines;
    for (const Gain& gain : gains)
        lines.push_back({.object = gain.objectid, .name = withBonus(gain.objectid), .value = numberOf(gain.count)});
    report.lines(lines);
}
