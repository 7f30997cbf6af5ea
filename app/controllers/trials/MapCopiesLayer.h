#pragma once

#include "app/config/world/WorldMapLT.h"
#include "engine/using.h"

#include <array>
#include <map>

class CitiesLayer;
class CopyMapLayer;
class MarchCompany;
struct Tile;

// A chapter of the troop trials on a small map: from the player's city a path leads through all its zones. The army stands on the
// one that it has beaten last, and sets out from there the next time.
class MapCopiesLayer final : public Node {
public:
    explicit MapCopiesLayer(int chapter);

    void refresh();

    // The dots between two places, on a bend to the right or, where one lies straight beside the other, upwards.
    static std::array<Vec2, 5> pathBetween(Vec2 from, Vec2 to);

private:
    void onEnter() override;
    void battleResult();
    void interactPosition(const Tile& tile);
    void showZone(const ZoneChapterRow& row);
    void showArmy();
    void showNext();

    static constexpr int home = 0;

    const WorldMapLT::Zones* rows_;
    CopyMapLayer* map_;
    std::map<int, NodeRef<CitiesLayer>> zones_;
    MarchCompany* army_;
    int armyAt_ = home;  // a zone, whose company is gone until the army leaves
    bool isMarching_ = false;
    NodeRef<> arrow_;
    int next_ = 0;  // the zone that the view has gone to
};
