#pragma once

#include "app/logic/world/Tile.h"
#include "app/models/world/BlockData.h"
#include "engine/using.h"
#include "engine/widget/Image.h"
#include "engine/widget/ScrollView.h"

#include <chrono>
#include <functional>
#include <optional>
#include <vector>

class MapCitiesLayer;
class MapGround;

// The land round the own city with what a search has found there, as the map has it. The nearest places carry the numbers of
// their rows, and the chosen one, at first the nearest, lies in golden light.
class NearbyLand final : public Node {
public:
    explicit NearbyLand(std::function<void(const Tile&)> tapped);
    ~NearbyLand() override;

    static constexpr std::size_t mostNumbers = 5;
    void show(const std::vector<BlockPtr>& places);  // the nearest first
    void goTo(const Tile& place);
    static constexpr std::chrono::milliseconds wayToPlace{350};

private:
    void layOut() override;
    void choose(const Tile& place);
    void lookAtNearest();
    void fill();
    void placeNumbers(const Rect& view);
    void fillSoon();

    std::function<void(const Tile&)> tapped_;
    ScrollView* scroll_;
    MapGround* ground_;
    Image* light_;
    MapCitiesLayer* objects_;
    Node* numbers_;
    std::vector<Tile> places_;
    Size shownFor_;
    std::optional<Rect> filled_;
    Listener filling_;
};
