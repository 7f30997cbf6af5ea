#pragma once

#include "app/views/widget/People.h"
#include "engine/using.h"
#include "engine/widget/Image.h"

#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// A place in the evening, with those who live there: a picture of 640 x 1280, and 100 more at each side, of which a page shows
// as much as it has room for.
//
// "picture" names it. "lower" is the line of the picture that lies on the lower edge; a high scene has the picture's middle in
// its own. "upper" is the first line that is seen, "least" is how low the scene may become for a list below it, "covered" how
// much of its foot lies under something else. Low scenes show all of it smaller, unless "shrinks" is false. "depth" is the
// height of a hall that is seen from its foot.
class Place : public Node {
public:
    Place();

    void setGround(std::string_view picture);  // who else is there at the moment, such as "place_20003_idle"
    const std::string& picture() const { return picture_; }
    void setLower(float line);
    void setUpper(float line);
    // Below a list, which stays the brightest on its page. The light is that of the fires, where no house has its own.
    void setDusk(bool hasLight);

    using Person = People::Person;
    void showPeople(std::vector<Person> people) { people_->show(std::move(people)); }  // beside those who are painted there
    // The ground for what else is put here: it stands on the picture, 640 x 1280, and is never mirrored.
    Node& ground() const { return *ground_; }
    // How far a line of the picture lies below the scene's upper edge, as long as it has this height.
    float depthOf(float line, float height) const;

    // Gives a list below it, in the same column, the room for so much; the rest is the scene's, and never too little. A list that
    // has to scroll ends within one of its rows, so that one sees it.
    void shareRoom(Node& list, float wanted, float row = 0);
    // The other way round, above a list that one uses daily: it is only seen where so much of the list stays in view.
    void leaveRoom(Node& list, float needed, float highest = 290);

    // Below a short list that has something to do with who stands there: it begins where the rows end that begin at `top`, and is
    // only seen where it has room. Where there are none the page has something else to show.
    void beginBelow(float top, float heightOfRow, std::size_t rows);

    std::string_view kind() const override { return "place"; }
    void apply(const Attributes& attributes) override;

protected:
    struct Lines {
        float first, last;
    };
    virtual Lines mustBeSeen() const;  // in a low scene, which shows all of it smaller
    virtual float firstSeen(float seen, float covered) const;  // the line on its upper edge, when so many fit
    virtual float lowest() const;      // above a list that scrolls
    virtual void standThings(float /*seen*/, float /*covered*/) {}  // what stands there may have to be smaller

    void layOut() override;
    float upper() const { return upper_; }
    bool keepsSize() const { return strip_ > 0; }  // where soldiers stand, who would hide what is smaller

    static constexpr float feet = 940;  // of those who stand foremost

    Image* img_light = nullptr;

private:
    void showParts(bool areSeen);
    float scaleOfGround(float height) const;

    Node* ground_ = nullptr;
    Image* img_ground = nullptr;
    People* people_ = nullptr;
    Node* img_shade = nullptr;
    std::string picture_;
    std::shared_ptr<const void> pixels_;
    NodeRef<> list_;  // with which it shares its room
    float wanted_ = 0;
    float row_ = 0;
    float highest_ = 0;
    bool isBelowRows_ = false;
    float strip_ = 0;  // its height without the picture, where the list has the room
    bool mayShrink_ = true;
    bool isHall_ = false;
    float covered_ = 0;
    float least_ = 0;
    float lower_ = 985;
    float upper_ = 0;
};
