#pragma once

#include "app/core/WorldMonster.h"
#include "app/models/world/BlockData.h"
#include "app/views/march/PlaceView.h"
#include "engine/using.h"
#include "engine/widget/Image.h"

#include <functional>
#include <vector>

std::int64_t holderOf(const BlockData& block);  // whose city it is, or whose army stands there

// A building or company on a tile of the map: a city, a field, a camp, monsters. Its plate with level and name lies on
// another layer, above everything that stands there. Lessons find a field as field_357_12_34, after what it holds, and
// monsters as monster_lv1_12_34; a trial on the map of its chapter is zone_300000.
class CitiesLayer final : public Node {
public:
    CitiesLayer(BlockPtr block, Node& plates);

    void refreshLayer(BlockPtr block);  // the same place, described anew
    void refreshPlate();
    void strikeBack(Vec2 enemy);  // on the map; monsters turn to him until the news come
    const BlockData& block() const { return *block_; }
    void playDeathAnimation();
    void playZhencha();  // scouts were here
    bool contains(Vec2 own) const override;

private:
    void onCleanup() override;
    void build();
    void fitArea();
    void layOutSuburb(float wall);
    void layOutAcres();
    void muster(const PlaceLook& look);
    void showState();
    void showBuilding();
    void letHover(Image& building);
    void showFlags();
    void raiseFlag(std::string_view cloth, int badge, Vec2 place, float scale);
    void showTitle(Node& point, int title);

    BlockPtr block_;
    Node& plates_;
    PlaceLook look_;
    NodeRef<> plate_;
    Node* body_ = nullptr;
    Node* state_ = nullptr;  // flames, a dome of peace, a crown
    Node* flags_ = nullptr;
    std::vector<WorldMonster*> company_;
    bool isFighting_ = false;
    Listener timer_;  // of a guardian who rests
};
