#pragma once

#include "app/controllers/city/BuildingBaseController.h"
#include "engine/widget/ListView.h"

#include <map>
#include <set>

// The market: what members need, and what the player asks them for. Who has asked stands first.
class MarketController final : public BuildingBaseController {
public:
    explicit MarketController(ObjectId market);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void showOwn();
    void choose(int resource);
    void ask();

    bool isMember_;
    bool isAbroad_ = false;  // in another kingdom, alone
    std::set<int> wanted_;
    std::map<int, Button*> kinds_;
    ListView* list = nullptr;
    Listener timer_;
};
