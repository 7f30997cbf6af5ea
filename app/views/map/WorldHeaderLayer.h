#pragma once

#include "app/views/main/WorldMapView.h"
#include "app/views/WindowView/WindowBase.h"
#include "engine/widget/EditBox.h"
#include "engine/widget/Label.h"

#include <functional>
#include <optional>

// The map's own buttons at the right edge: the small map, search, saved places, the armies, and the map without its bars.
class WorldHeaderLayer final : public WorldMapHeader {
public:
    explicit WorldHeaderLayer(MainLayer& mainLayer);

    Node* getGoldImg() const override;
    void checkWorldHide() override;

private:
    void showEnemy();
    void openMiniMap();
    void btnZoomCallback();

    MainLayer& mainLayer_;
    bool isFull_ = false;  // the bars are hidden
    Listener backKey_;     // brings them back
};

// Below the map: which place lies in the middle, the way home, and the way to any other place.
class WorldPositionLayer final : public WorldMapPosition {
public:
    explicit WorldPositionLayer(MainLayer& mainLayer);

    void setPos(const tutorial::MapPointPB& tile) override;
    std::optional<tutorial::MapPointPB> getPos() const override { return pos_; }
    void startIndicator() override;
    void stopIndicator() override;

private:
    std::optional<tutorial::MapPointPB> pos_;
    Listener waiting_;
    Label* lab_pos = nullptr;
};

// Asks for a place by its numbers.
class GotoPositionLayer final : public WindowBase {
public:
    explicit GotoPositionLayer(std::function<void(int x, int y)> go);

private:
    void sure();

    std::function<void(int x, int y)> go_;
    EditBox* edit_x = nullptr;
    EditBox* edit_y = nullptr;
};
