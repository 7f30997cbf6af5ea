/*
 * One row in the choice of soldiers: a troop, how many of it go, their strength and their leader.
 * setData takes over an entry and fills the row; from then on the handlers set in the constructor
 * pass what the player does to the entry's board, with the troop as the key. A changed count is
 * also written into the row's own copy, from which count and strength are shown again. Leaders are
 * changed by the board alone.
 */
#include "app/views/march/MarchTroopCell.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/troop/TroopLT.h"
#include "app/logic/troop/DefenceLogic.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/util/NumberTexts.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <cmath>

namespace {

double addition(const std::vector<int>& ids, const MarchTroopCell::Entry& entry)
{
    std::vector<ObjectId> heroes{entry.line.hero, entry.keeper};
    // An empty id means that there is no leader or no keeper, and isn't asked about.
    std::erase(heroes, ObjectId{});
    double sum = 0;
    for (const int id : ids)
        sum += buffMgr().GetAdditionPercentage(id, heroes);
    // A share, not a percentage: 0.15 stands for 15 percent, as the sums in showStrength expect.
    return sum;
}

}

MarchTroopCell::MarchTroopCell() : Row("march_troop_cell")
{
    lab_name = &get<Label>("lab_name");
    lab_count = &get<Label>("lab_count");
    lab_health = &get<Label>("lab_health");
    lab_attack = &get<Label>("lab_attack");
    lab_defend = &get<Label>("lab_defend");
    lab_leader = &get<Label>("lab_leader");
    count = &get<CountChooser>("count");
    icon = &get("panel_icon").add<PveEquipCell>(get("panel_icon").width());
    leader = &get("panel_leader").add<PveEquipCell>(get("panel_leader").width());
    for (PveEquipCell* const cell : {icon, leader})
        cell->setPlacement({.middleX = true, .middleY = true});
    edit_soldiers = &get<EditBox>("edit_soldiers");
    count->useField(*edit_soldiers);
    count->setRule(CountRule::HalfUp);
    // The board is asked for the room when the limit is needed, through entry_, so it holds for
    // the troop that the row shows then.
    count->setLimit([this] { return entry_.board->roomFor(entry_.line.troop); });
    keep(count->changed().connect([this](std::int64_t chosen) {
        // The copy comes before the rest, because showCount and showStrength read the count from
        // it.
        entry_.line.count = chosen;
        entry_.board->choose(entry_.line.troop, chosen);
        showCount();
        showStrength();
    }));
    get<Button>("btn_most").onTap([this] { count->setPercent(100); });
    get("panel_leader").onTap([this] { entry_.board->chooseLeader(entry_.line.troop); });
    get<Button>("btn_before").onTap([this] { entry_.board->changeLeader(entry_.line.troop, -1); });
    get<Button>("btn_next").onTap([this] { entry_.board->changeLeader(entry_.line.troop, 1); });
}

void MarchTroopCell::setData(const Entry& entry)
{
    // Comes first: the chooser's limit and handler read entry_, and would otherwise still speak of
    // the former troop.
    entry_ = entry;
    const MarchTroop& line = entry_.line;
    icon->refreshData({.objectID = {line.troop, 0}, .lv = line.lv, .isTopTip = true});
    lab_name->setText(DescriptionLT::GetName(line.troop));
    for (const char* const part : {"panel_leader", "lab_leader", "btn_before", "btn_next"})
        get(part).setVisible(entry.hasLeader);
    // With a leader the chooser leaves room for his panel and buttons at the right.
    const float besideCount = entry.hasLeader ? 158 : 16;
    count->setPlacement({.left = 118, .right = besideCount, .top = 41});
    get("btn_most").setPlacement({.right = besideCount, .bottom = 0});
    count->setCount(0);  // what the row showed before is nobody's choice for these
    count->setMost(line.atHome);
    count->setCount(line.count);
    showCount();
    showStrength();
    showLeader();
}

void MarchTroopCell::showCount()
{
    const MarchTroop& line = entry_.line;
    // If a line-up wants 500 and 300 are at home, it shows 500, so that the gap can be seen.
    const std::string all = functionCommon::convertkDecimalStyle(std::max(line.atHome, line.wanted));
    lab_count->setText(engine::isRightToLeft() ? all + " /" : "/ " + all);  // the slash stands beside the field
    applyStyle(*lab_count, line.isMissing() ? "label.missing" : "label.rank");
}

void MarchTroopCell::showStrength()
{
    const MarchTroop& line = entry_.line;
    const auto& ids = DefenceLogic::additionsOf(line.troop);
    const HeroItem* const hero = heroMgr().GetHeroItemByID(line.hero);
    // Without a leader his part is an empty strength, and the troop's own values and additions
    // remain.
    const auto company = hero ? DefenceLogic::companyOf(hero->data(), line.troop, entry_.board->kinds()) : RoundBattle::Strength{};
    const double soldiers = static_cast<double>(line.count);
    // The stronger of the two kinds of attack counts; one that the table doesn't give is 0 and so
    // drops out.
    const int blow = std::max(TroopLT::GetAttack(line.troop, line.lv).value_or(0), TroopLT::GetRangeAttack(line.troop, line.lv).value_or(0));
    // The shares are added up before they multiply: 1000 soldiers with 20 health, 0.1 from
    // additions and 0.05 from the leader make 23000, not 23100.
    lab_health->setText(functionCommon::convertNumberToK(
        std::round(soldiers * TroopLT::GetHP(line.troop, line.lv).value_or(0) * (1 + addition(ids.hp, entry_) + company.health))));
    lab_attack->setText(functionCommon::convertNumberToK(std::round(soldiers * blow * (1 + addition(ids.attack, entry_) + company.attack))));
    // Defence is shown as a share that doesn't depend on the count: 0.12 and 0.03 give +15%.
    lab_defend->setText("+" + functionCommon::numberText(std::round(100 * (addition(ids.defend, entry_) + company.defence))) + "%");
}

void MarchTroopCell::showLeader()
{
    const ObjectId hero = entry_.line.hero;
    const HeroItem* const item = heroMgr().GetHeroItemByID(hero);
    // The cell stays when the row or the leader changes, so both branches have to set it
    // completely.
    if (item) {
        leader->refreshData({.objectID = hero, .lv = item->lv(HeroLine::Leader), .isPvp = true});
    } else {
        leader->SetEmptyCell();
        leader->icon->setIconName("sign_account");
    }
    lab_leader->setText(item ? item->name() : textOf("march_no_leader"));
}
