/*
 * Opens the tip of sample objects from every id range, in three languages, and fails on complaints
 * about its labels. Objects without texts are left out.
 */
#include "tests/game/TestScreen.h"
#include "tests/screens/Complaints.h"

#include "app/config/DescriptionLT.h"
#include "app/constant/itemID.h"
#include "app/views/GameTip/GameTipController.h"
#include "engine/App.h"

#include <set>

using namespace std::chrono_literals;

namespace {

// A few of each range: the first, the last, and some between.
std::vector<int> examples()
{
    std::vector<int> objects;
    for (const ItemRange& range : itemID) {
        std::set<int> chosen;
        // Five evenly spaced ids: a range from 100 to 200 gives 100, 125, 150, 175 and 200. In a
        // range of one id all five coincide, and the set keeps one.
        for (int part = 0; part <= 4; ++part)
            chosen.insert(range.ids.first + (range.ids.size() - 1) * part / 4);
        // Fills up to 12 from the start of the range, as the spaced ids may have no texts.
        for (int id = range.ids.first; id <= range.ids.last && chosen.size() < 12; ++id)
            if (DescriptionLT::hasTexts(id))
                chosen.insert(id);
        for (const int id : chosen)
            if (DescriptionLT::hasTexts(id))
                objects.push_back(id);
    }
    return objects;
}

void readTips(LanguageType language)
{
    engine::App app(engine::App::Display::None, "Realm");
    TestScreen game({.size = {640, 960}, .language = language});
    // Taken before the first tip, so that complaints about the main screen aren't blamed on an
    // object.
    const auto known = complaintsNow();
    for (const int object : examples()) {
        GameTipController::show({320, 480}, object);
        game.wait(200ms);
        for (const std::string& complaint : complaintsNow())
            if (!known.contains(complaint) && complaint.find("lab_") != std::string::npos)
                FAIL_CHECK(object, ", ", locale(), ": ", complaint);
        game.back();
    }
}

}

TEST_CASE("the tip of every kind of object can be read")
{
    SUBCASE("in English")
    {
        readTips(LanguageType::ENGLISH);
    }
    SUBCASE("in Arabic")
    {
        readTips(LanguageType::ARABIC);
    }
    SUBCASE("in Chinese")
    {
        readTips(LanguageType::CHINESE);
    }
}
