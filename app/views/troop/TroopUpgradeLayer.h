#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "engine/widget/ListView.h"

#include <functional>

class CountChooser;
class TroopPortrait;

// A kind's next level: what it asks for and what it brings. Also the place where soldiers are sent away.
class TroopUpgradeLayer final : public WindowBase {
public:
    explicit TroopUpgradeLayer(int troop, std::function<void()> changed = {});

private:
    void refresh();
    void offerDismissal();
    void btnUpgradeCallBack();

    const int troopID;
    std::function<void()> changed_;
    Listener later_;
    TroopPortrait* portrait = nullptr;
    CountChooser* chooser = nullptr;
    Button* btn_stats = nullptr;
    Button* btn_dismiss = nullptr;
    ListView* list = nullptr;
};
