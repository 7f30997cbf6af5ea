#pragma once

#include "app/controllers/city/BuildingBaseController.h"
#include "app/controllers/hero/HeroCard.h"
#include "app/views/WindowView/WindowBase.h"
#include "engine/using.h"
#include "engine/widget/ListView.h"

class NewHeroListView;
class TabBar;

// The tavern: heroes come to its tables, set out from them on adventures, and all of them are known here.
class PubController final : public BuildingBaseController {
public:
    explicit PubController(ObjectId building);
    void showRecruiting();

    void refreshViewdata() override;
    void btnMoreInfoCallback() override;

private:
    enum Tab { Recruit, Adventures, Heroes };

    void viewDidLoad() override;
    void choose(int tab);
    void showRounds();
    void showFreeFirst();
    void showCertain();
    void showAdventures();
    HeroCard cardOf(const HeroItem& hero) const;

    int tab_ = Recruit;
    TabBar* tabs_ = nullptr;
    Node* pages_[3] = {};
    ListView* list_adventures = nullptr;
    NewHeroListView* heroes_ = nullptr;
    Listener countdown_;
};

// Adventures: what they are, and what they may bring.
class PubAdventureTipLayer final : public WindowBase {
public:
    PubAdventureTipLayer();
};
