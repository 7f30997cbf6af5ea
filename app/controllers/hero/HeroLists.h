#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/controllers/hero/HeroCard.h"
#include "app/models/hero/HeroItem.h"
#include "engine/widget/ListView.h"

#include <optional>
#include <vector>

class BarrackTroopsSelectButton;

bool isOnItsPost(const HeroItem& hero, const tutorial::HeroSkillDataPB& skill);  // where it can be called

// The button that calls his skill, or says why not now.
HeroCard::Task::Second liveSkillCall(const HeroItem& hero, const tutorial::HeroSkillDataPB& skill);

// Sends an idle commander on an adventure. Whoever is on one is called back, if his lord is sure.
void exploreOrReturn(ObjectId hero);

// The player's heroes, then all whom he has yet to meet: those who would come at once first. Its place is its owner's.
class NewHeroListView final : public Node {
public:
    explicit NewHeroListView(HeroLine line);

    void refreshViewdata();

private:
    void switchLine(HeroLine line);
    bool isShown(int kind) const;

    HeroLine line_;
    ListView* list = nullptr;
    BarrackTroopsSelectButton* places_ = nullptr;   // in a fight
    BarrackTroopsSelectButton* natures_ = nullptr;
};

// The same as a screen.
class HeroNewListView final : public SimpleControllerBase {
public:
    explicit HeroNewListView(std::optional<HeroLine> line = {});  // else the one that the player looked at last

    void refreshViewdata() override;

private:
    void viewDidLoad() override;

    NewHeroListView* heroes_ = nullptr;
};

// All skills that can be called, with what each takes. It works for a while and then rests.
class HeroSkillListLayer final : public SimpleControllerBase {
public:
    HeroSkillListLayer();

    void refreshViewdata() override;

private:
    void viewDidLoad() override;

    ListView* list = nullptr;
    BarrackTroopsSelectButton* posts_ = nullptr;
};

// Leaders for some troops, on a march or on the wall: only heroes who have nothing else to do, and only commanders. The answer
// is event_march_army_select_hero with the same `troopId`; no hero means that the one who leads them now stays at home.
class HeroSelectMarchLayer final : public SimpleControllerBase {
public:
    HeroSelectMarchLayer(std::optional<ObjectId> current, std::vector<ObjectId> taken, int troopId);

    void refreshViewdata() override;

private:
    void viewDidLoad() override;
    HeroCard cardOf(const HeroItem& hero) const;

    std::optional<ObjectId> current_;
    std::vector<ObjectId> taken_;  // by other troops of the same march
    int troopId_;
    ListView* list = nullptr;
    BarrackTroopsSelectButton* posts_ = nullptr;
};
