#pragma once

#include "engine/graphics/Shader.h"
#include "engine/using.h"
#include "engine/widget/ScrollView.h"

// The land under everything on the map. Only what the player sees is drawn: grass, and over it dry land, sand and sea with
// rough edges.
class MapGround final : public Node {
public:
    explicit MapGround(const ScrollView& view) : view_(view) { sea_.set("foam", 1); }

private:
    void draw(Canvas& canvas, const Paint& paint) override;

    const ScrollView& view_;
    engine::Shader land_{"land"};
    engine::Shader sea_{"land"};
};

engine::Rect shownArea(const ScrollView& view);  // of its content
