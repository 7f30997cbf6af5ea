#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"

// Places that the player has saved, and the lords who have marched on him. The watchtower shows the same.
class CollectViewController final : public SimpleControllerBase {
public:
    explicit CollectViewController(std::string heading = {});

    void viewDidLoad() override;

private:
    void refresh();
    void showPlaces();
    void showEnemies();

    bool showsEnemies_ = false;
    ListView* list = nullptr;
};
