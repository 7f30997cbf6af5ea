#pragma once

#include "app/constant/ObjectId.h"
#include "app/views/widget/Place.h"

#include <string>

// A building on its place, before the land and among those who work there: as much of it as a page leaves room for.
//
//     {"name": "place", "kind": "place", "left": 0, "right": 0, "top": 104, "bottom": 200}
//
// Low scenes begin at the roof. "picture" names a place that has no house of its own.
class BuildingPlace final : public Place {
public:
    BuildingPlace();

    void show(int kind, int level, int next = 0);  // in the light of the next level, and soon as it will look then
    void show(ObjectId building);                  // as it stands in the player's city
    void showObject(int kind, int object);         // a technology, in the place of its house

protected:
    Lines mustBeSeen() const override;
    float firstSeen(float seen, float covered) const override;
    float lowest() const override;
    void standThings(float seen, float covered) override;

private:
    void alternate(const std::string& next);

    Image* img_building = nullptr;
    Image* img_next = nullptr;
    Node* object_ = nullptr;
    Node* fires = nullptr;
    std::string next_;  // the picture
    Size size_{1, 1}, nextSize_{1, 1};  // of the house and of its next look
    bool isCastle_ = false;
    float foot_ = 0;
    float standsAt_ = 0;  // its foot now
    float standing_ = 0;  // how high it is now
};
