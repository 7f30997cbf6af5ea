/*
 * Checks how a CountChooser turns a slider's place, taps and typed text into one count, and how a
 * RewardLine orders what it shows. The chooser sits in a TestFrame, which plays the finger and the
 * keyboard on it by the names of its parts. Each count it tells is kept in a list, so the tests
 * see how often it told as well as what.
 */
#include "tests/frame/TestFrame.h"

#include "app/constant/objectCateID.h"
#include "app/views/widget/CountChooser.h"
#include "app/views/widget/RewardLine.h"

using namespace std::chrono_literals;

namespace {

// The frame must stand before the chooser, which is made inside its host, and told must exist
// before anything is told. The name "count" begins the paths by which the tests reach the parts.
struct Chooser {
    Chooser()
    {
        chooser.setName("count");
        chooser.setPosition({320, 500});
        listener = chooser.changed().connect([this](std::int64_t count) { told.push_back(count); });
    }
    TestFrame frame;
    CountChooser& chooser = frame.host().add<CountChooser>();
    std::vector<std::int64_t> told;
    engine::Listener listener;
};

} // namespace

TEST_CASE("each rule makes its own count of the slider's place, and finds every count again")
{
    struct Case {
        CountRule rule;
        std::int64_t most;
        double percent;
        std::int64_t count;
    };
    Chooser test;
    // Half of 7 is 3.5, and Down gives 3. DownOfTenth first rounds to tenths: 2.94 becomes 2.9 and
    // gives 2, but 2.95 becomes 3.0 and gives 3. The other two differ at an exact half: 1.5 gives
    // 1 with HalfDown and 2 with HalfUp.
    for (const Case& each : {
             Case{CountRule::Down, 7, 50, 3},
             Case{CountRule::Down, 1, 99, 0},
             Case{CountRule::Down, 3, 100, 3},
             Case{CountRule::DownOfTenth, 10, 29.4, 2},
             Case{CountRule::DownOfTenth, 10, 29.5, 3},
             Case{CountRule::DownOfTenth, 7, 50, 3},
             Case{CountRule::HalfDown, 3, 50, 1},
             Case{CountRule::HalfDown, 3, 51, 2},
             Case{CountRule::HalfDown, 3, 83, 2},
             Case{CountRule::HalfDown, 3, 84, 3},
             Case{CountRule::HalfUp, 3, 50, 2},
             Case{CountRule::HalfUp, 3, 49, 1},
         }) {
        CAPTURE(each.most);
        CAPTURE(each.percent);
        test.chooser.setRule(each.rule);
        test.chooser.setMost(each.most);
        test.chooser.setPercent(each.percent);
        CHECK(test.chooser.count() == each.count);
    }
    for (const CountRule rule : {CountRule::Down, CountRule::DownOfTenth, CountRule::HalfDown, CountRule::HalfUp}) {
        test.chooser.setRule(rule);
        for (const std::int64_t most : {1, 7, 99, 860, 2047}) {
            test.chooser.setMost(most);
            bool isSame = true;
            for (std::int64_t count = 0; count <= most; ++count) {
                // The division isn't exact, so a place may come out a hair below its count; even
                // the rules that round down must not lose one by it.
                test.chooser.setPercent(double(count) / double(most) * 100);
                isSame = isSame && test.chooser.count() == count;
            }
            CHECK_MESSAGE(isSame, int(rule), " of ", most);
        }
    }
}

TEST_CASE("a count is told once, however it was chosen, and keeps to the room that others leave")
{
    Chooser test;
    std::int64_t room = 860;
    // The limit is a call that is asked again later, so changing room is enough to change it.
    test.chooser.setLimit([&] { return room; });
    test.chooser.setMost(860);
    test.chooser.setCount(150);
    // Counts set by code aren't told; the taps and the typing below are, with one entry each.
    CHECK(test.told.empty());

    test.frame.play.tap("count/btn_up");
    test.frame.play.tap("count/btn_down");
    test.frame.play.type("count/edit_count", "400");
    CHECK(test.told == std::vector<std::int64_t>{151, 150, 400});
    CHECK(test.frame.play.text("count/edit_count") == "400");

    test.told.clear();
    room = 300;
    test.frame.play.tap("count/btn_up");  // too many already: no more, but none is taken away
    CHECK(test.told.empty());
    test.frame.play.tap("count/btn_down");
    test.frame.play.type("count/edit_count", "5000");
    // From 400 the button goes down by one, although 399 is still above the room of 300. Typing
    // 5000 is cut to the room at once.
    CHECK(test.told == std::vector<std::int64_t>{399, 300});
    test.frame.play.drag("count/slider", {400, 0});
    CHECK(test.chooser.count() == 300);

    test.chooser.setMost(120);  // soldiers have left
    // Unlike setCount(), a lower most that cuts the count is told, since the owner couldn't know
    // the new number otherwise.
    CHECK(test.told.back() == 120);

    test.frame.play.tap("count/edit_count");
    input().typed("75");  // in place of what stands there
    CHECK(test.told.back() == 75);  // its price can be read before return buys
    input().keyPressed(Key::Return);
    CHECK(test.told.back() == 75);
}

TEST_CASE("rewards begin with gold, and one of a thing has no number")
{
    TestFrame frame;
    auto& line = frame.host().add<RewardLine>(38.0f, 3);
    line.show({{41004, 1}, {objectCateID::GOLD, 25}, {42001, 2}, {46000, 3}});
    // Four rewards are given and three are shown. Gold moves from second to first place, the
    // others keep their order, and the last one, 46000, is left out.
    REQUIRE(line.children().size() == 3);
    CHECK(line.children()[0]->find("icon_" + std::to_string(objectCateID::GOLD)));
    // The picture is the one child here, as the amount is 1.
    CHECK(line.children()[1]->children().size() == 1);
    CHECK(line.children()[2]->shownText() == "+2");
}
