/*
 * Shows what became of an army in a battle, as a card with totals and heroes and as a window with
 * a row for each kind of troops. MailArmyLayer adds up the army with sumOf(), draws the share
 * still alive as a bar, and opens MailArmyDetailsWin from its button. The window sorts a copy of
 * the troops and stacks a MailArmyCellLayer for each. Card and rows share fill() for the numbers
 * and mailArmy::showHero() for heroes, whose names are refreshed when the hero module reports a
 * change.
 */
#include "app/views/mail/MailArmyLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Quality.h"
#include "app/util/Windows.h"
#include "app/views/mail/ExampleLetters.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>
#include <fmt/format.h>
#include <functional>
#include <tuple>
#include <vector>

namespace {

// The sample letter is a temporary that is gone once the window is made. That works because the
// window copies the troops and showHero() copies the hero's id, so nothing refers to the letter
// later.
const ListedScreens mailArmyWindow{[](ScreenList& list) {
    list.add<MailArmyDetailsWin>("MailArmyDetailsWin", [] {
        return std::make_unique<MailArmyDetailsWin>(exampleLetters::battle()->battleresult().atkarmylist(0));
    });
}};

std::string numberOf(std::int64_t number)
{
    return functionCommon::convertNumberWithUnit(number);
}

// A level that is unset, and so 0, is shown as 1.
std::string levelOf(int level)
{
    return textOf("prison_lv", {{"lv", std::max(1, level)}});
}

// Takes a share of 1, not a percentage: 0.125 becomes "12.50%".
std::string shareOf(double share)
{
    return fmt::format("{:.2f}%", 100 * share);
}

// An unset hero reads as object id 0, the protobuf default, so no separate check for presence is
// needed.
bool isLed(const tutorial::MailTroopPB& troop)
{
    return troop.heroid().objectid() != 0;
}

// The labels are found by name below the node, so the card's layout and the row's layout must both
// have these four.
void fill(const Node& node, const mailArmy::Sum& sum)
{
    node.get<Label>("lab_total").setText(numberOf(sum.total()));
    node.get<Label>("lab_wounded").setText(numberOf(sum.wounded));
    node.get<Label>("lab_fallen").setText(numberOf(sum.fallen));
    node.get<Label>("lab_alive").setText(numberOf(sum.alive));
}

// The player's own heroes are looked up by id, those of others by player and id. With player 0, or
// a hero that isn't found, the general name for the object id is used.
std::string heroName(std::int64_t player, const tutorial::ObjectID& hero)
{
    auto& heroes = heroMgr();
    const ObjectId id = toObjectId(hero);
    const HeroItem* const known =
        player == playerMgr().GetPlayerid() ? heroes.GetHeroItemByID(id)
        : player != 0                       ? heroes.otherHero(player, id)
                                            : nullptr;
    return known ? known->name() : DescriptionLT::GetName(id.ObjectID);
}

// One kind of soldiers, and below it the hero who led them.
class MailArmyCellLayer final : public Node {
public:
    MailArmyCellLayer(const tutorial::MailTroopPB& troop, std::int64_t player)
    {
        Node& row = addChild(loadLayout("army_troop"));
        get<ItemIcon>("icon").setIconByOid(troop.troopid());
        get<Label>("lab_name").setText(DescriptionLT::GetName(troop.troopid()));
        get<Label>("lab_level").setText(levelOf(troop.trooplv()));
        // The order is that of the fields of Sum: alive, fallen, wounded. Swapping two would
        // compile and show wrong numbers.
        fill(*this, {troop.count(), troop.death(), troop.wounded()});
        if (isLed(troop))
            showHero(row, troop, player);
        // Read only now, since showHero() makes the row taller. The details window adds up these
        // heights to fit itself.
        setHeight(row.height());
    }

private:
    void showHero(Node& row, const tutorial::MailTroopPB& troop, std::int64_t player)
    {
        constexpr float withHero = 182;
        row.setHeight(withHero);
        get("panel_hero").setVisible(true);
        mailArmy::showHero(get<ItemIcon>("icon_hero"), player, troop.heroid(), &get<Label>("lab_hero"));
        get<Label>("lab_hero_level").setText(levelOf(troop.herolv()));
        get<Label>("lab_attack").setText(shareOf(troop.troopbuff().atkbuff()));
        get<Label>("lab_health").setText(shareOf(troop.troopbuff().hpbuff()));
        get<Label>("lab_defence").setText(shareOf(troop.troopbuff().defbuff()));
    }
};

// Soldiers first, then traps; among them the best and the newest first.
bool comesFirst(const tutorial::MailTroopPB& one, const tutorial::MailTroopPB& other)
{
    // Tuples are compared from left to right and the greater goes first. With equal colours 80002
    // comes before 80001, and whatever isn't in the ARMY category comes after both, however high
    // its colour.
    const auto rank = [](const tutorial::MailTroopPB& troop) {
        const bool isSoldier = ItemLibClassify::GetCateIDOID(troop.troopid()) == objectCateID::ARMY;
        return std::tuple{isSoldier, functionCommon::GetPropertyColor(troop.troopid()), troop.troopid()};
    };
    return rank(one) > rank(other);
}

}

mailArmy::Sum mailArmy::sumOf(const tutorial::MailArmyPB& army)
{
    Sum sum;
    for (const auto& troop : army.troopdetaillist()) {
        sum.alive += troop.count();
        sum.fallen += troop.death();
        sum.wounded += troop.wounded();
    }
    return sum;
}

void mailArmy::showHero(ItemIcon& icon, std::int64_t player, const tutorial::ObjectID& hero, Label* label)
{
    icon.setIconByOid(hero.objectid());
    // Player and hero are copied because this runs again after the caller's message may be gone.
    // The label is kept as a bare pointer, so it must live as long as the icon that holds the
    // listener.
    const auto showName = [&icon, label, player, hero] {
        const std::string name = heroName(player, hero);
        icon.setTipName(name);
        if (label)
            label->setText(name);
    };
    // Fills in the name at once; the listener below repeats it with whatever name is known by
    // then.
    showName();
    icon.keep(heroMgr().addModuleEventListener(showName));
}

MailArmyLayer::MailArmyLayer(const tutorial::MailArmyPB& army, const std::string& name, bool isOwn)
{
    Node& card = addChild(loadLayout("mail_army_layer"));
    card.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    const mailArmy::Sum sum = mailArmy::sumOf(army);
    Label& lab_name = get<Label>("lab_name");
    lab_name.setText(name);
    applyStyle(lab_name, isOwn ? "label.own" : "label.enemy");
    auto& bar = get<ProgressBar>("bar_alive");
    applyStyle(bar, isOwn ? "bar.blue" : "bar.red");
    // An army without troops has a total of 0 and gets an empty bar instead of a division by zero.
    // For 16'840 alive out of 18'802 the bar stands at about 89.6.
    bar.setPercent(sum.total() > 0 ? 100 * float(sum.alive) / float(sum.total()) : 0);
    fill(*this, sum);
    showHeroes(army);
    // The army is copied into the handler, since the button may be tapped long after the
    // constructor's reference has ended.
    get<Button>("btn_look").onTap([army] { openWindow<MailArmyDetailsWin>(army); });
}

void MailArmyLayer::showHeroes(const tutorial::MailArmyPB& army)
{
    constexpr float above = 190, eachHero = 54, button = 70;
    const auto count = std::ranges::count_if(army.troopdetaillist(), isLed);
    for (const auto& troop : army.troopdetaillist()) {
        if (!isLed(troop))
            continue;
        Node& hero = get("heroes").addChild(loadLayout("army_hero"));
        mailArmy::showHero(hero.get<ItemIcon>("icon"), army.id(), troop.heroid(), &hero.get<Label>("lab_name"));
        hero.get<Label>("lab_level").setText(levelOf(troop.herolv()));
        // Splits the experience evenly and rounds up: 2'400 among 7 heroes is 2'406 / 7, so 343
        // each. The count can't be 0 here, because this line is reached only for a troop with a
        // hero. No experience gives 0 and an empty label.
        const std::int64_t share = (army.exp() + count - 1) / count;
        hero.get<Label>("lab_exp").setText(share > 0 ? "+" + numberOf(share) : "");
    }
    // One hero makes 190 + 54 + 70 = 314, none makes 260. The three constants have to match the
    // layouts.
    setHeight(above + eachHero * float(count) + button);
}

MailArmyDetailsWin::MailArmyDetailsWin(const tutorial::MailArmyPB& army) : WindowBase(textOf("mail_look"), "Full")
{
    constexpr float gap = 8, edges = 16;
    Node& column = addToWindow(loadLayout("army_details")).get("report");
    // Sorting needs a copy, as the message is const and its order belongs to the report.
    std::vector<tutorial::MailTroopPB> troops{army.troopdetaillist().begin(), army.troopdetaillist().end()};
    std::ranges::stable_sort(troops, comesFirst);
    float height = edges;
    // Each row adds its own height and the gap of 8 to the 16 for the edges, so rows with a hero
    // count for more.
    for (const auto& troop : troops)
        height += gap + column.add<MailArmyCellLayer>(troop, army.id()).height();
    fitTo(height);
}
