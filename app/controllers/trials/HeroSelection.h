#pragma once

#include "app/constant/ObjectId.h"
#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/effect/Figure.h"
#include "engine/widget/ListView.h"

#include <string>
#include <vector>

class HeroItem;
class TabBar;

// Choosing up to five heroes for a fight. They stand on the stage as they will fight; a tap on one there sends him back.
class HeroSelection : public SimpleControllerBase {
public:
    explicit HeroSelection(const std::string& confirmText);

    void viewDidLoad() override;

protected:
    virtual std::vector<ObjectId> firstChoice() const { return {}; }
    virtual void confirm() = 0;  // somebody is chosen, and all of them are free
    virtual void chosenChanged() {}

    const std::vector<ObjectId>& chosen() const { return chosen_; }
    void choose(std::vector<ObjectId> heroes);  // leaves out whom the player has lost
    void setWaiting(bool isWaiting);            // the fight is being asked for
    Node& stage() { return *panel_stage; }

private:
    void toggle(ObjectId hero);
    bool areAllFree() const;
    void refresh();
    void refreshStage();
    Figure& addHero(ObjectId hero, Vec2 foot);
    void showArrival(Figure& figure, Vec2 foot);
    void refreshList();
    std::vector<const HeroItem*> shownHeroes() const;

    std::vector<ObjectId> chosen_;  // the most hated first, as they stand
    int place_;                     // whose list is shown, PosType or all
    int newHero_;                   // won in the last fight, and marked until he is chosen once
    ObjectId justAdded_;
    TabBar* tabs_;

    Node* panel_stage;
    Label *lab_power, *lab_none;
    ListView* list;
    Button* btn_attack;
};
