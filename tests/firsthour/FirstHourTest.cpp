/*
 * Plays the first hour of a new city by what the screen shows, and measures how far a player gets.
 * Each round of play() closes what has opened by itself; then it either researches and waits for
 * busy builders, or goes to the castle and follows the buttons to something that can be begun.
 * Every tap goes through tap(), which lets a second pass and ends the run with the story so far if
 * the tap fails. The counters and the time of castle level 6 are public, and the test case judges
 * them at the end.
 */
#include "app/models/queue/QueueLogic.h"
#include "tests/game/TestScreen.h"

#include "app/models/city/CityMgr.h"
#include "app/views/LoadingBar/TimeLBMainWidget.h"
#include "engine/App.h"
#include "engine/widget/Button.h"
#include "engine/widget/ListView.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <optional>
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
    // Members are built in the order of their declaration: start_ comes after game_, so the clock
    // is read when the game already exists.
    Newcomer(LanguageType language, engine::Size display)
        : app_(engine::App::Display::None, "Realm"),
          game_({.city = FirstCity::New, .size = display, .language = language}),
          start_(engine::scheduler().now())
    {}

    void play()
    {
        picture("start");
        // Game time, not real time. Each round lets some of it pass, so the loop ends; the last
        // round may run past the hour.
        while (played() < 1h) {
            // Looked at once a round, so the time noted may be late by the length of one round. It
            // is set only once.
            if (castleLevel() >= 6 && !timeToCastle6)
                timeToCastle6 = played();
            closeWindows();
            if (isBuilderBusy()) {
                research();
                waitForBuilders();
            } else {
                raiseCastle();
            }
        }
        closeWindows();
        wait(3s);
        picture("end");
        if (const char* const folder = std::getenv("REALM_PICTURES"))
            std::ofstream(std::filesystem::path(folder) / "story.txt") << story_;
    }

    int castleLevel() const { return cityMgr().GetBuildCastleLv(); }

    // Stays empty if level 6 isn't seen within the hour.
    std::optional<engine::Duration> timeToCastle6;
    int monsters = 0, researches = 0, speedUps = 0, freeFinishes = 0, rewards = 0;

private:
    engine::Duration played() const { return engine::scheduler().now() - start_; }

    void tell(const std::string& what)
    {
        const auto seconds = std::chrono::duration_cast<std::chrono::seconds>(played()).count();
        // 125 seconds become "2:05": the zero is put in when fewer than ten seconds remain over
        // the minute.
        story_ += std::to_string(seconds / 60) + ":" + (seconds % 60 < 10 ? "0" : "") + std::to_string(seconds % 60) + " castle " +
                  std::to_string(castleLevel()) + ": " + what + "\n";
    }

    void wait(engine::Duration time)
    {
        // Since every tap waits too, a window with the title of an error ends the run soon after
        // the step that caused it.
        game_.wait(time);
        if (game_.shows("lab_window_title") && game_.text("lab_window_title") == textOf("tip_error_title"))
            isStuck("an error");
    }
    void tap(std::string_view name)
    {
        try {
            game_.tap(name);
        } catch (const engine::PlayError& error) {
            isStuck(error.what());
        }
        wait(1s);
    }
    [[noreturn]] void isStuck(const std::string& why)
    {
        // The picture comes first, while the screen still shows the trouble; then the story and
        // the tree go into the exception.
        picture("stuck");
        throw std::runtime_error(why + "\n" + story_ + game_.tree());
    }
    bool canTap(std::string_view name) const
    {
        if (!game_.shows(name))
            return false;
        // A node that is shown but is no Button counts as tappable; a Button has to be enabled as
        // well.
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
        // The third picture gives 103, without its first digit "03", so up to 99 files sort in the
        // order in which they were taken.
        const std::string number = std::to_string(100 + ++pictures_).substr(1);
        app_.savePicture(std::filesystem::path(folder) / (number + "-" + name + ".png"));
    }
    // Everything that he meets for the first time has all its texts.
    void pictureOnce(const std::string& name)
    {
        // insert reports false for a name that was met before, so both the picture and the search
        // for missing texts happen once a name.
        if (!seen_.insert(name).second)
            return;
        picture(name);
        for (const std::string& complaint : engine::inspect(engine::screen()))
            if (complaint.find("no such text") != std::string::npos)
                FAIL_CHECK(name, ": ", complaint);
    }

    // What opens by itself: a castle's new level with its reward, a beaten monster.
    void closeWindows()
    {
        // Closing one window may uncover the next, so he looks again until none of the three kinds
        // is left. Ten rounds without an end count as being stuck.
        for (int i = 0; i < 10; ++i) {
            if (canTap("img_bottom_get")) {
                pictureOnce("reward");
                tap("img_bottom_get");
                ++rewards;
            } else if (game_.shows("jinjie_chenggong/close_view")) {
                tap("jinjie_chenggong/close_view");
            } else if (game_.shows("btn_top_close")) {
                pictureOnce("window");
                tap("btn_top_close");
            } else {
                return;
            }
        }
        isStuck("windows without an end");
    }

    // Drags the city until the block lies near x = 320 and 55% of the height. On a display 960
    // high the goal is y = 528, with 192 to spare either way. A block at (700, 900) is 380 and 372
    // away, so the drag is cut to (-250, 300) and he measures again. After eight tries he goes on,
    // and the tap that follows decides.
    void bringIntoView(std::string_view block)
    {
        for (int i = 0; i < 8; ++i) {
            const engine::Vec2 middle = game_.find(block).worldBox().middle();
            const float height = engine::screen().size().height;
            const engine::Vec2 way{320 - middle.x, 0.55f * height - middle.y};
            if (std::abs(way.x) < 200 && std::abs(way.y) < 0.2f * height)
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
        // Each pass looks at the page that is open now. A fight or something begun ends the walk;
        // the other branches lead one page further.
        for (int i = 0; i < 10; ++i) {
            if (game_.shows("btn_attack")) {
                pictureOnce("monster");
                tap("btn_attack");
                pictureOnce("army");
                tap("battle_prepare_page/btn_march");
                // Gives the battle 90 seconds at most. If btn_out hasn't come by then, the tap
                // below fails and reports it.
                for (int second = 0; second < 90 && !game_.shows("btn_out"); ++second)  // he watches
                    wait(1s);
                tap("btn_out");
                wait(4s);
                ++monsters;
                tell("beats a monster");
                pictureOnce("beaten");
                return;
            }
            if (game_.shows("window_one_button/btn_sure")) {
                pictureOnce("told-where");
                tap("btn_sure");
                wait(1s);
                continue;
            }
            if (game_.shows("btn_build")) {
                pictureOnce("building-list");
                tap("btn_build");
                continue;
            }
            if (canTap("btn_upgrade") || (game_.shows("lab_free") && canTap("btn_upgrade_now"))) {
                pictureOnce("upgrade");
                // Read before the tap, as is the title, because backToCity() and the tap itself
                // change what is on the screen.
                const bool isFree = game_.shows("lab_free");
                tell((isFree ? "finishes for nothing: " : "begins: ") + gNavigationController->topViewController()->title);
                freeFinishes += isFree;
                tap(isFree ? "btn_upgrade_now" : "btn_upgrade");
                backToCity();
                return;
            }
            // Nothing can be begun here, so some condition isn't met: he takes the row that leads
            // on, and without one he is stuck.
            pictureOnce("missing");
            const std::string next = rowThatLeadsOn();
            if (next.empty())
                isStuck("a dead end");
            tap(next);
            wait(1s);
        }
        isStuck("he is led in circles");
    }

    // The first condition that isn't met and has a button.
    std::string rowThatLeadsOn() const
    {
        // A page without a ScrollView, or with one that is no ListView, gives an empty name, which
        // the caller takes for a dead end.
        if (const auto* const list = game_.shows("ScrollView") ? dynamic_cast<engine::ListView*>(&game_.find("ScrollView")) : nullptr)
            for (const engine::Node* const row : list->rows())
                if (const std::string button = row->name() + "/btn_getresource"; game_.shows(button))
                    return button;
        return {};
    }

    void backToCity()
    {
        // Stops as soon as no screen is left on the stack; five steps are the limit.
        for (int i = 0; i < 5 && gNavigationController->topViewController(); ++i)
            game_.back();
    }

    bool isBuilderBusy() const { return !QueueLogic::GetBuildingTimeQueue().empty(); }

    // The row of running jobs that tells of the builders.
    std::string builderRow() const
    {
        for (int i = 1; i <= 3; ++i) {
            const std::string row = "time_queues/row_" + std::to_string(i);
            // The cast to a reference throws if a row is of another type, so a change of the
            // widget shows up at once.
            if (game_.shows(row) && dynamic_cast<TimeLBMainWidget&>(game_.find(row)).timeInfo()->queuecate() == QueueType::BuildingProQue)
                return row;
        }
        return {};
    }

    // The last minutes are free; what takes long gets an hourglass. Otherwise he looks at his city.
    void waitForBuilders()
    {
        const std::chrono::seconds left{QueueLogic::GetBuildingTimeQueue().front().timeInfo->remaining()};
        const std::string row = builderRow();
        if (row.empty())
            isStuck("no row for the builders");
        if (game_.text(row + "/btn_state") == textOf("btn_title_free")) {
            pictureOnce("free");
            tap(row + "/btn_state");
            ++freeFinishes;
            return tell("finishes for nothing");
        }
        // With 14 minutes left he only waits 30 seconds, and play() comes back here; with 20 he
        // opens the list of hourglasses.
        if (left < 15min)
            return wait(30s);
        tap(row + "/btn_state");
        pictureOnce("speed-up");
        for (int i = 0; i < 4 && !canTap("row_46200/btn_use"); ++i) {  // shorter ones lie above it
            game_.drag("use_items/list", {0, -300});
            wait(1s);
        }
        if (game_.shows("row_46200/btn_use")) {
            tap("row_46200/btn_use");
            ++speedUps;
            tell("uses an hourglass");
        } else {
            // No hourglass is left, so time has to pass here, or play() would hurry through the
            // same pages again.
            wait(1min);
        }
        backToCity();
    }

    // As long as there is silver for it.
    void research()
    {
        // Needs a castle of level 2 and a free place in the queue, and gives up for good once the
        // silver has run out.
        if (castleLevel() < 2 || isOutOfSilver_ || !QueueLogic::CheckQueue(QueueType::TechProQue))
            return;
        bringIntoView(institute);
        tap(institute);
        tap("ring/btn_screen");
        pictureOnce("institute");
        tap("row_2608/btn_to");
        pictureOnce("tree");
        // Takes turns between two technologies: the first with an even count of researches, the
        // second with an odd one. The count rises only when one was begun.
        tap(researches % 2 ? "panel_tech_2/btn_tech" : "panel_tech_1/btn_tech");
        pictureOnce("technology");
        tap("btn_study");
        pictureOnce("research");
        if (canTap("btn_upgrade")) {
            tell("researches " + gNavigationController->topViewController()->title);
            tap("btn_upgrade");
            ++researches;
            pictureOnce("researching");
        } else {
            // Never set back, so a button that is disabled once ends research for the rest of the
            // hour.
            isOutOfSilver_ = true;
        }
        backToCity();
    }

    // Declared before game_, so the app exists first and is destroyed last.
    engine::App app_;
    TestScreen game_;
    engine::Duration start_;
    std::string story_;
    std::set<std::string> seen_;
    int pictures_ = 0;
    bool isOutOfSilver_ = false;
};

} // namespace

TEST_CASE("a newcomer has a castle of level 6 long before his first hour is over, and never gets stuck")
{
    LanguageType language = LanguageType::ENGLISH;
    engine::Size display = engine::Screen::designSize;
    // doctest runs the whole case once for each subcase. This one is empty because the values
    // above already fit it.
    SUBCASE("in English") {}
    SUBCASE("in Arabic on a small display")
    {
        language = LanguageType::ARABIC;
        display.height = 960;
    }
    Newcomer anna{language, display};
    anna.play();
    // REQUIRE, because the next line reads the value and may not do so when it is empty.
    REQUIRE(anna.timeToCastle6);
    CHECK(*anna.timeToCastle6 < 45min);
    CHECK(anna.monsters > 0);
    CHECK(anna.researches > 0);
    CHECK(anna.speedUps > 0);
    CHECK(anna.freeFinishes > 0);
    CHECK(anna.rewards > 0);
}
