/*
 * Tests the guide's films and the overlay that points at things and explains them. The film tests
 * play short lists of steps through Film and follow the step number, which counts from 1, the
 * number of child nodes and the calls of the end callback. The later tests put an overlay on the
 * root, let the layout settle and compare boxes in world coordinates, where y grows upward.
 */
#include "tests/main/MainScreen.h"

#include "app/component/gViewEvent.h"
#include "app/constant/BuildCate.h"
#include "app/util/Windows.h"
#include "app/views/city/scene/MainCityLayer.h"
#include "app/views/guide/GuideMovie.h"
#include "app/views/guide/GuideOverlay.h"
#include "engine/node/Screen.h"
#include "engine/widget/Label.h"

using namespace std::chrono_literals;

namespace {

// The game has to be declared before the movie, because members are made in this order and the
// window needs a running game.
struct Film {
    TestScreen game;
    GuideMovie& movie = openWindow<GuideMovie>();
    int ends = 0;

    void play(std::vector<MovieStep> steps)
    {
        // The callback keeps a pointer to this Film, so the Film has to stay in its place while
        // the movie can still end.
        movie.playeMovie(guideID::op_Welcome, std::move(steps), [this] { ++ends; });
    }
};

MovieStep line(Duration time)
{
    return {.type = GuideStepType::type_dialogue_movie, .time = time, .language_packs = "movie_guide_dialog_02"};
}

}

TEST_CASE("the words of a film go on by themselves or by a tap, and its end is told once")
{
    Film film;
    film.play({line(3s), line(3s), line(3s)});
    CHECK(GuideMovie::getGuideType() == guideType::movieType);
    // If this one were taken, the film would be over after 1s and the step below wouldn't be 2.
    film.play({line(1s)});  // another one doesn't begin meanwhile
    // Just past the 3s of the first line, so the second one is running.
    film.game.wait(3100ms);
    CHECK(film.movie.getCurrentMovieStep() == 2);
    film.game.tap("panel_bg");
    CHECK(film.movie.getCurrentMovieStep() == 3);
    // The third line began with the tap and has its full 3s from there: it still runs after 2s and
    // is over after 3.1s.
    film.game.wait(2s);
    CHECK(film.movie.GetIsMoviePlaying());
    film.game.wait(1100ms);
    CHECK_FALSE(film.movie.GetIsMoviePlaying());
    CHECK(GuideMovie::getGuideType() == guideType::nodeType);
    // Going on or ending once more after the end must not call the callback again.
    film.movie.playeMovieNext();
    film.movie.endMovie();
    CHECK(film.ends == 1);
}

TEST_CASE("a film that is skipped leaves no darkness behind, and what it has begun doesn't go on")
{
    Film film;
    film.play({{.type = GuideStepType::type_fadein_black_screen, .time = 1s}, {.type = GuideStepType::type_doFuc}, line(3s)});
    // Counted while the darkness is there; after the skip exactly this one child is missing.
    const std::size_t whole = film.movie.children().size();
    film.game.wait(10s);
    CHECK(film.movie.getCurrentMovieStep() == 2);  // nobody knows what to do there
    film.game.tap("btn_skip");
    CHECK(film.ends == 1);
    CHECK(film.movie.children().size() == whole - 1);
    // Long enough for the 3s line to run out if the skipped film still went on, which would show
    // as a second end.
    film.game.wait(10s);
    CHECK(film.ends == 1);
}

TEST_CASE("one darkness gives way to the next, and what a film can't show is its owner's")
{
    Film film;
    std::string heard;
    // The listener is kept in a variable for the whole test, since it has to be there when the
    // third step is reached.
    const Listener owner = gViewEvent.addEventListener<event_movie_callback>([&](const auto& event) { heard = event.param.name; });
    film.play({{.type = GuideStepType::type_fadein_black_screen, .time = 1s},
               {.type = GuideStepType::type_fadein_screen, .time = 1s},
               {.type = GuideStepType::type_movie_callback, .param = {.name = "dragon"}},
               line(3s)});
    const std::size_t whole = film.movie.children().size();
    film.game.wait(1500ms);
    // At 1.5s the second step runs. The number of children is the same as in the first, so the old
    // darkness went when the new one came.
    CHECK(film.movie.children().size() == whole);
    film.game.wait(5s);
    CHECK(heard == "dragon");
    // The film stays at the callback step however long it lasts; the owner moves it on with
    // playeMovieNext().
    CHECK(film.movie.getCurrentMovieStep() == 3);
    film.movie.playeMovieNext();
    CHECK(film.movie.getCurrentMovieStep() == 4);
}

TEST_CASE("while the line is down a film waits, and no tap skips what comes next")
{
    Film film;
    film.play({line(30s), line(30s), line(30s)});
    // Keeps the old status to put it back afterwards, as global outlives this test.
    const auto status = std::exchange(global.gameStatus, gameStatusEnum::Disconnect);
    for (int i = 0; i < 3; ++i)
        film.movie.playeMovieNext();
    global.gameStatus = status;
    film.game.wait(3s);
    // Three calls during the break lead one step on, from 1 to 2, and not to the end. The lines
    // last 30s, so none of them has run out by itself.
    CHECK(film.movie.getCurrentMovieStep() == 2);
}

TEST_CASE("a film that goes with its screen doesn't end the next one")
{
    Film film;
    film.play({line(30s)});
    // The first film leaves while its line still runs. From here on film.movie must not be used;
    // the next film has its own reference.
    film.movie.remove();
    GuideMovie& next = openWindow<GuideMovie>();
    next.playeMovie(guideID::op_Welcome, {line(30s)}, [] {});
    film.game.wait(1s);
    // The type is shared by all films, so a late end of the first one would show here as nodeType.
    CHECK(GuideMovie::getGuideType() == guideType::movieType);
}

TEST_CASE("on a page neither who speaks nor Skip hides what is written there")
{
    const TestScreen game;
    auto& page = functionCommon::addWidgetToCurWindow(std::make_unique<Node>());
    page.setName("navigation");
    const auto write = [&page](Vec2 place) -> Label& {
        auto& label = page.add<Label>("Rows of heroes, from one side to the other");
        label.setPosition(place);
        return label;
    };
    const float height = screen().size().height;
    const Label& heroes = write({320, 400});
    // The two texts lie where the overlay could cover them: one in the middle, the other 184 below
    // the upper edge, near Skip.
    const Label& story = write({320, height - 184});
    auto& attack = page.add<Button>("button_green");
    attack.setSize({400, 90});
    attack.setPosition({320, 70});
    auto& guide = screen().root().add<GuideOverlay>();
    guide.showSkip([] {});
    guide.light(attack, 10000, "guide_dialogue_step_108_17");
    // Boxes are right only after the layout has settled, so this comes before they are measured.
    screen().root().settle();
    const auto isHidden = [&guide](const Label& text, const char* by) {
        const Rect one = text.worldBox(), other = guide.find(by)->worldBox();
        // Two boxes overlap when each begins before the other ends, in both directions. Boxes from
        // 0 to 10 and from 10 to 20 only touch and don't count as hidden.
        return one.x < other.right() && other.x < one.right() && one.y < other.top() && other.y < one.top();
    };
    CHECK_FALSE(isHidden(heroes, "lab_dialogue"));
    CHECK_FALSE(isHidden(story, "btn_skip"));
}

TEST_CASE("what is said about a hero's equipment lies on his picture, not on his level and tabs")
{
    TestScreen game;
    game.tap("btn_avatar");
    game.wait(1s);
    game.tap("hero_10000");
    game.wait(1s);
    auto& guide = screen().root().add<GuideOverlay>();
    for (const std::string row : {"row_slot_1", "row_slot_3", "row_slot_5"}) {
        CAPTURE(row);
        guide.light(screen().root().get(row), 10000, "guide_dialogue_step_119_2");
        screen().root().settle();
        const Rect words = guide.find("lab_dialogue")->worldBox();
        // The lower edge of the words lies above the upper edge of the tip, so the two can't
        // overlap at any width.
        CHECK(words.y > screen().root().get("hero_page/lab_tip").worldBox().top());
    }
}

TEST_CASE("over a building the hand hides no name of a button that it points at")
{
    // Each language gets a game of its own, as names differ in length and Arabic runs from right
    // to left.
    for (const LanguageType language : {LanguageType::ENGLISH, LanguageType::ARABIC}) {
        CAPTURE(language);
        TestScreen game{{.language = language}};
        auto& city = dynamic_cast<MainCityLayer&>(game.find("city"));
        // The limit of 100 is there to find the castle at whatever level it has.
        city.openNormalBuilding(cityMgr().GetCurrentCityItem()->GetBuildingLessThanLv(Build_Cate::Build_Castle, 100)->tag());
        game.wait(1s);
        auto& guide = screen().root().add<GuideOverlay>();
        const auto slots = game.find("ring/dayuan").children();
        REQUIRE_FALSE(slots.empty());
        for (const auto& slot : slots) {
            Node& button = *slot->children().front();
            CAPTURE(button.name());
            guide.pointAt(button);
            screen().root().settle();
            const auto& name = button.get<Label>("lab_name");
            // Measures the drawn text and not the label's box, which may be wider than the words.
            const Vec2 from = name.convertToWorld(name.cornerOfText());
            const Rect hand = guide.get("finger").worldBox();
            constexpr float edge = 12;  // of the hand's picture, which is empty there
            // The hand may reach over the name by up to 12. With a name from 100 to 180, a hand
            // that begins at 168 still counts as beside it, one at 167 doesn't.
            const bool isBeside = hand.x + edge >= from.x + name.textSize().width || hand.right() - edge <= from.x;
            // A hand that isn't beside the name has to lie above it, with the same 12 allowed.
            CHECK((isBeside || hand.y + edge >= from.y + name.textSize().height));
        }
    }
}
