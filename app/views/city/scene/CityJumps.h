#pragma once

#include "app/constant/ObjectId.h"
#include "app/views/city/scene/BuildingsLayer.h"

#include <optional>

class MainCityLayer;
struct event_build_preview;
struct event_city_move_to_buildpos;

// Jumps to what others want to be seen in the city: a free place, a building, how a new one would look, the next lesson.
class CityJumps {
public:
    explicit CityJumps(MainCityLayer& city);

    void showStart();
    static void addFinger(Node& node);  // points at it for a moment

private:
    void mapMoveToTag(int tag);
    void mapMoveToEmptyBlock(bool isInside, int kind);
    void mapMoveToBuildBlock(const event_city_move_to_buildpos& event);
    void mapMoveToReBuildBlock(ObjectId building);
    void mapMoveToRightPos(bool isWall, std::optional<Vec2> point);
    void previewBuildFun(const event_build_preview& event);
    void cancelPreviewFun();

    MainCityLayer& city_;
    NodeRef<BuildingsLayer> preview_;
    NodeRef<BuildingsLayer> hidden_;  // stands where something else is previewed
};
