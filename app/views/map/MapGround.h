#pragma once

#include "app/util/DrawnLand.h"
#include "engine/graphics/Shader.h"
#include "engine/using.h"
#include "engine/widget/ScrollView.h"

#include <array>
#include <map>
#include <string_view>
#include <vector>

// The land under everything on the map. Only what the player sees is drawn: grass, and over it dry land, sand and sea with
// rough edges, in sun and shade.
class MapGround final : public Node {
public:
    explicit MapGround(const ScrollView& view);
    void setMap(int map) { map_ = map; }  // before it is drawn

    void setGardens(std::vector<DrawnLand::Garden> gardens);
    void setEnd(const Rect& tiles) { end_ = tiles; }  // beyond them lie hills, whatever the world has there

private:
    // One land over the view. It stays as it is until the view has moved by a cell.
    struct Sheet {
        std::array<int, 4> cells{};
        std::vector<engine::Vertex> corners;
    };
    template <class ToneAt>
    void lay(Canvas& canvas, std::string_view picture, const Paint& paint, ToneAt&& toneAt, float cell = 44);
    void draw(Canvas& canvas, const Paint& paint) override;
    float beyondAt(Vec2 place) const;

    const ScrollView& view_;
    int map_ = Terrain::firstMap;
    std::map<std::string_view, Sheet> sheets_;
    std::vector<DrawnLand::Garden> gardens_;
    Rect end_;
    engine::Shader land_{"land"};
    engine::Shader coast_{"land"};
};

engine::Rect shownArea(const ScrollView& view);  // of its content
