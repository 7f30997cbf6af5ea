#pragma once

#include "app/constant/ObjectId.h"
#include "engine/using.h"
#include "engine/widget/Image.h"

#include <string>
#include <string_view>
#include <vector>

// A building on its place, before the land and among those who work there: as much of it as a page leaves room for.
//
//     {"name": "place", "kind": "place", "left": 0, "right": 0, "top": 104, "bottom": 200}
//
// "picture" names a place that has no house of its own. "lower" is the line of the picture that lies on the lower edge. A low
// scene begins at the roof instead, or at the line "upper"; a high one has the picture's middle in its own. "least" is how low
// the scene may become for a list below it, "covered" how much of its foot lies under something else. Low scenes show all of it
// smaller, unless "shrinks" is false. "depth" is the height of a hall that is seen from its foot.
class BuildingPlace final : public Node {
public:
    BuildingPlace();

    void show(int kind, int level, int next = 0);  // in the light of the next level, and now and then as it will look then
    void show(ObjectId building);                  // as it stands in the player's city
    void showObject(int kind, int object);         // a technology, in the place of its house
    void setGround(std::string_view picture);  // who else is there at the moment, such as "place_20003_idle"

    // Who stands there beside those who are painted; the foot is measured from the picture's upper left.
    struct Person {
        std::string figure;  // a troop's number
        Vec2 foot;
        bool looksLeft = false;
        float scale = 1.9f;
        bool isThing = false;  // a trap lies there as its picture
        friend bool operator==(const Person&, const Person&) = default;
    };
    void showPeople(std::vector<Person> people);
    // What else is put here stands on the picture, 640 x 1280, and is never mirrored.
    Node& ground() const { return *ground_; }

    // Gives a list below it, in the same column, the room for so much; the rest is the scene's, and never too little. A list that
    // has to scroll ends within one of its rows, so that one sees it.
    void shareRoom(Node& list, float wanted, float row = 0);
    // The other way round, above a list that one uses daily: it is only seen where so much of the list stays in view.
    void leaveRoom(Node& list, float needed, float highest = 290);

    // Below a short list, in place of empty ground: it begins where the rows end that begin at `top`, and is only seen where it has room.
    // Where there are none the page has something else to show.
    void beginBelow(float top, float heightOfRow, std::size_t rows);

    std::string_view kind() const override { return "place"; }
    void apply(const Attributes& attributes) override;

protected:
    void layOut() override;

private:
    void alternate(const std::string& next);
    void showParts(bool areSeen);
    float scaleOfGround() const;
    float standHouse(float room);  // how high it is

    Node* ground_ = nullptr;
    Image* img_ground = nullptr;
    Image* img_building = nullptr;
    Image* img_next = nullptr;
    Node* img_light = nullptr;
    Node* object_ = nullptr;
    Node* fires = nullptr;
    Node* people_ = nullptr;
    Node* img_shade = nullptr;
    std::vector<Person> shown_;
    NodeRef<> list_;  // with which it shares its room
    float wanted_ = 0;
    float row_ = 0;
    float highest_ = 0;
    bool isBelowRows_ = false;
    float strip_ = 0;  // its height without the picture, where the list has the room
    std::string next_;  // the picture
    Size size_{1, 1}, nextSize_{1, 1};  // of the house and of its next look
    bool mayShrink_ = true;
    bool isHall_ = false;
    float foot_ = 0;
    float covered_ = 0;
    float least_ = 0;
    float lower_ = 985;
    float upper_ = 0;
};
