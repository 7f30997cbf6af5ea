#pragma once

#include "app/constant/ObjectId.h"
#include "app/controllers/base/Wishes.h"
#include "engine/base/Scheduler.h"
#include "engine/using.h"
#include "engine/widget/Label.h"

#include <array>

class MainLayer;

// The icon flashes, then the screen opens: of two quick taps only the last one counts.
[[nodiscard]] Listener openFlashing(Node& icon, ResourceWish wish, MainLayer* host = nullptr);

// How much the player owns of the five resources. A tap on one leads to the ways of getting more.
class ResourceBarLayer final : public Node {
public:
    explicit ResourceBarLayer(MainLayer* host = nullptr);  // without one, as on a building's screen, it opens above that

    Node* getResImg(int resource) const;  // its icon, where gains fly to

private:
    struct Count {
        int resource;
        Node* icon = nullptr;
        Label* label = nullptr;
    };

    void bind(Count& count, std::string_view name);
    void refresh(const Count& count);
    void onCleanup() override { opening_.end(); }

    MainLayer* host_;
    std::array<Count, 5> counts_;
    Listener opening_;
};
