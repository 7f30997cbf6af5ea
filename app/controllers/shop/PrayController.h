#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/constant/ObjectId.h"
#include "app/views/TabBar/TabBar.h"
#include "engine/widget/ListView.h"

class BuildingPlace;
class TimeLoadingBarBase;

// The temple: a hero before the altar with the ways to pray, and the gifts that it has brought to friends.
class PrayController final : public SimpleControllerBase {
public:
    PrayController();

    void viewDidLoad() override;
    void refreshViewdata() override;
    void btnMoreInfoCallback() override;  // what the temple does

private:
    void showTab(int tab);
    void showHeroes();
    void showOptions();
    void showPrayer();
    void showGifts();
    void showHero(ObjectId hero);
    void pray(int option);
    void speedUp();
    void opened(std::int64_t gift);

    TabBarTwoBtnLayer& tabs_;
    ObjectId hero_{};  // whom the player has chosen
    TimeLoadingBarBase* bar_ = nullptr;
    Node* panel_pray = nullptr;
    Node* panel_gifts = nullptr;
    Node* panel_choice = nullptr;
    Node* panel_time = nullptr;
    BuildingPlace* place = nullptr;
    ListView* heroes = nullptr;
    ListView* gifts = nullptr;
    Button* btn_getReward = nullptr;
};
void openPrayLayer();  // from anywhere
