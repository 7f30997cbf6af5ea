#pragma once

#include "app/constant/ObjectId.h"
#include "engine/using.h"
#include "engine/widget/Image.h"

// A building on its place, before the land and among those who work there: as much of it as a page leaves room for.
//
//     {"name": "place", "kind": "place", "left": 0, "right": 0, "top": 104, "bottom": 200}
//
// "picture" names a place that has no house of its own. "lower" is the line of the picture that lies on the lower edge, "upper"
// the one that is never cut off, so that a low scene keeps the roof; a high one has the picture's middle in its own.
class BuildingPlace final : public Node {
public:
    BuildingPlace();

    void show(int kind, int level);
    void show(ObjectId building);  // as it stands in the player's city
    void setGround(std::string_view picture);  // who else is there at the moment, such as "place_20003_idle"

    // What is put here stands on the picture, 640 x 1280, and is never mirrored.
    Node& ground() const { return *ground_; }

    std::string_view kind() const override { return "place"; }
    void apply(const Attributes& attributes) override;

protected:
    void layOut() override;

private:
    Node* ground_ = nullptr;
    Image* img_ground = nullptr;
    Image* img_building = nullptr;
    Node* fires = nullptr;
    float lower_ = 985;
    float upper_ = 600;
};
