/*
 * Plays a newcomer's first battle and lesson while a replaced set of native services writes down
 * the names of the events it is told. The player just follows whatever the guide shows, and the
 * order of the names is checked afterwards against a pattern.
 */
#include "tests/game/TestScreen.h"

#include "app/component/Guide.h"
#include "app/constant/WholeDefineGuide.h"
#include "native/NativeServices.h"

#include <algorithm>
#include <regex>

using namespace std::chrono_literals;

TEST_CASE("the statistics hear how far a newcomer comes: each step of a lesson and of the first battle once")
{
    struct Ears : NativeServices {
        std::vector<std::string> heard;
        void analyticsEvent(const std::string& name, const std::string&) override { heard.push_back(name); }
    } ears;
    TestScreen game{{.city = FirstCity::New}};
    // The host forgets the lessons first, and the new login starts from that. The ears are put in
    // after it, so they hear nothing of the login itself.
    game.onHost([](Request& request) { request.db().run("DELETE FROM guide WHERE player = ?", request.player); });
    game.comeAnew();
    useNativeServices(&ears);
    // At most 200 rounds of a second each, so a lesson that gets stuck fails the check below
    // instead of running forever.
    for (int i = 0; i < 200 && !guide().GuideIsFinish(guideID::op_BuildFarm); ++i) {
        for (const char* const next : {"guide_speaker", "guide/hand/ring", "btn_top_close"})
            if (game.shows(next)) {
                // Boxes are measured from the bottom and taps from the top: on a screen 640 high,
                // a middle at 100 is tapped at 540.
                const Vec2 middle = game.find(next).worldBox().middle();
                game.tapAt({middle.x, engine::screen().size().height - middle.y});
                break;
            }
        game.wait(1s);
    }
    // The ears are local to this test and must not be called after it.
    useNativeServices(nullptr);
    CHECK(guide().GuideIsFinish(guideID::op_BuildFarm));

    std::string steps;
    for (const std::string& name : ears.heard)
        if (name.starts_with("attackMonsterPanel_") || name.starts_with("BuildFarm") || name.starts_with("ClaimTask"))
            steps += name.substr(name.starts_with("attack") ? 19 : 0) + " ";
    CAPTURE(steps);
    // Only the rounds of the battle may vary in number. Another step told twice, left out or out
    // of order breaks the match.
    CHECK(std::regex_match(steps, std::regex{"attack march monsterResultBack enterBattle startGame (round_[0-9]+ )+finish ClaimTaskReward3 "
                                             "BuildFarm1 BuildFarm2 BuildFarm3 BuildFarm4 "}));
}
