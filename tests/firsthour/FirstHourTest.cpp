#include "tests/game/TestScreen.h"

#include "app/models/city/CityMgr.h"
#include "engine/App.h"
#include "engine/widget/Button.h"
#include "engine/widget/ListView.h"

#include <cstdlib>
#include <filesystem>
#include <set>

using namespace std::chrono_literals;

namespace {

// Blocks that a newcomer knows from the ground.
constexpr std::string_view castle = "btn_ground_31";
constexpr std::string_view institute = "btn_ground_28";

// Somebody who begins a city and plays for an hour. He sees what is on the screen and taps what can be tapped; where the
// next castle asks for something, he follows the button that leads there.
class Newcomer {
public:
    Newcomer() : app_(engine::App::Display::None, "Realm"), game_({.city = FirstCity::New}), start_(engine::scheduler().now()) {}

    void play()
    {
        picture("start");
        while (castleLevel() < 6 && played() < 1h) {
            closeWindows();
            if (isBuilderBusy()) {
                research();
                hurry();
            } else {
                raiseCastle();
            }
        }
        closeWindows();
        wait(3s);
        picture("end");
    }

    int castleLevel() const { return gModuleMgr.sharedMgr<CityMgr>().GetBuildCastleLv(); }
    std::chrono::minutes minutesPlayed() const { return std::chrono::duration_cast<std::chrono::minutes>(played()); }
    const std::vector<std::string>& story() const { return story_; }

    int monsters = 0, researches = 0, speedUps = 0, freeFinishes = 0, rewards = 0;

private:
    engine::Duration played() const { return engine::scheduler().now() - start_; }

    void tell(const std::string& what)
    {
        const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(played()).count();
        story_.push_back(std::to_string(seconds / 60) + ":" + (seconds % 60 < 10 ? "0" : "") + std::to_string(seconds % 60) + " castle " +
                         std::to_string(castleLevel()) + ": " + what);
    }

    void wait(engine::Duration time)
    {
        game_.wait(time);
        for (const std::string_view error : {"lab_error_tip", "error_tip"})
            if (game_.shows(error))
                FAIL("an error tip: " << game_.tree());
    }
    void tap(std::string_view name)
    {
        game_.tap(name);
        wait(1s);
    }
    bool canTap(std::string_view name) const
    {
        if (!game_.shows(name))
            return false;
        const auto* const button = dynamic_cast<engine::Button*>(&game_.find(name));
        return !button || button->isEnabled();
    }

    // REALM_PICTURES=FOLDER keeps what he sees on his way.
    void picture(const std::string& name)
    {
        const char* const folder = std::getenv("REALM_PICTURES");
        if (!folder)
            return;
        std::filesystem::create_directories(folder);
        const std::string number = std::to_string(100 + ++pictures_).substr(1);
        app_.savePicture(std::filesystem::path(folder) / (number + "-" + name + ".png"));
    }
    void pictureOnce(const std::string& name)
    {
        if (seen_.insert(name).second)
            picture(name);
    }

    // What opens by itself: a castle's new level with its reward, a beaten monster.
    void closeWindows()
    {
        for (int i = 0; i < 10; ++i) {
            if (canTap("btn_get")) {
                pictureOnce("reward");
                tap("btn_get");
                ++rewards;
            } else if (game_.shows("btn_top_close")) {
                pictureOnce("window");
                tap("btn_top_close");
            } else {
                return;
            }
        }
        FAIL("windows without an end: " << game_.tree());
    }

    void bringIntoView(std::string_view block)
    {
        for (int i = 0; i < 8; ++i) {
            const engine::Vec2 middle = game_.find(block).worldBox().middle();
            const engine::Vec2 way{320 - middle.x, 620 - middle.y};
            if (std::abs(way.x) < 200 && std::abs(way.y) < 250)
                return;
            game_.drag("city", {std::clamp(way.x, -250.0f, 250.0f), std::clamp(-way.y, -300.0f, 300.0f)});
            wait(1s);
        }
    }

    void raiseCastle()
    {
        bringIntoView(castle);
        tap(castle);
        pictureOnce("ring");
        tap("ring/btn_upgrade");
        followTheButtons();
    }

    // From what the castle needs to what that needs, until something can be begun.
    void followTheButtons()
    {
        for (int i = 0; i < 10; ++i) {
            if (game_.shows("btn_attack")) {
                pictureOnce("monster");
                tap("btn_attack");
                wait(3s);
                ++monsters;
                tell("beats a monster");
                pictureOnce("beaten");
                return;
            }
            if (game_.shows("btn_build")) {
                pictureOnce("building-list");
                tap("btn_build");
                continue;
            }
            if (canTap("btn_upgrade") || (game_.shows("lab_free") && canTap("btn_upgrade_now"))) {
                pictureOnce("upgrade");
                const bool isFree = game_.shows("lab_free");
                tell((isFree ? "finishes for nothing: " : "begins: ") + game_.text("navigation/lab_title"));
                freeFinishes += isFree;
                tap(isFree ? "btn_upgrade_now" : "btn_upgrade");
                backToCity();
                return;
            }
            pictureOnce("missing");
            const std::string next = rowThatLeadsOn();
            if (next.empty())
                FAIL("a dead end: " << game_.tree());
            tap(next);
            wait(1s);
        }
        FAIL("he is led in circles: " << game_.tree());
    }

    // The first condition that isn't met and has a button.
    std::string rowThatLeadsOn() const
    {
        const auto* const list = dynamic_cast<engine::ListView*>(&game_.find("ScrollView"));
        if (list)
            for (const engine::Node* const row : list->rows())
                if (const std::string button = row->name() + "/btn_getresource"; game_.shows(button))
                    return button;
        return {};
    }

    void backToCity()
    {
        for (int i = 0; i < 5 && gNavigationController->topViewController(); ++i)
            game_.back();
    }

    bool isBuilderBusy() const { return !QueueLogic::GetBuildingTimeQueue().empty(); }

    // What takes longer than a few minutes gets an hourglass.
    void hurry()
    {
        const auto jobs = QueueLogic::GetBuildingTimeQueue();
        if (jobs.empty())
            return;
        const std::chrono::seconds left{jobs.front().timeInfo->remaining()};
        if (left < 6min || !game_.shows("time_queues/row_1/btn_state"))
            return wait(std::min<engine::Duration>(left + 1s, 1min));
        tap("time_queues/row_1/btn_state");
        pictureOnce("speed-up");
        if (game_.shows("row_46200/btn_buy")) {
            tap("row_46200/btn_buy");
            if (game_.shows("btn_use"))
                tap("btn_use");
            ++speedUps;
            tell("uses an hourglass");
        } else {
            wait(1min);
        }
        backToCity();
    }

    void research()
    {
        if (castleLevel() < 2 || researches > 0)
            return;
        bringIntoView(institute);
        tap(institute);
        tap("ring/btn_screen");
        pictureOnce("institute");
        tap("row_2608/btn_to");
        pictureOnce("tree");
        tap("panel_tech_1/btn_tech");
        pictureOnce("technology");
        tap("btn_study");
        pictureOnce("research");
        if (!canTap("btn_upgrade"))
            FAIL("nothing can be researched: " << game_.tree());
        tap("btn_upgrade");
        ++researches;
        tell("researches");
        pictureOnce("researching");
        backToCity();
    }

    engine::App app_;
    TestScreen game_;
    engine::Duration start_;
    std::vector<std::string> story_;
    std::set<std::string> seen_;
    int pictures_ = 0;
};

} // namespace

TEST_CASE("a newcomer has a castle of level 6 within his first hour")
{
    Newcomer anna;
    anna.play();
    for (const std::string& line : anna.story())
        MESSAGE(line);
    CHECK(anna.castleLevel() == 6);
    CHECK(anna.minutesPlayed() < 60min);
    CHECK(anna.monsters > 0);
    CHECK(anna.researches > 0);
    CHECK(anna.speedUps > 0);
    CHECK(anna.freeFinishes > 0);
}
