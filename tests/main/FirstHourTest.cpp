/*
 * Lets a simulated newcomer play from a new city until his castle reaches level 6 or an hour of
 * game time is over. The test alternates act(), which does at most one thing chosen from what is
 * on the screen, with a wait of 2s that lets the game answer.
 */
#include "tests/main/MainScreen.h"

#include "engine/widget/Button.h"

using namespace std::chrono_literals;

namespace {

// Somebody who has never played. He follows the hand, else the strip that names the next step, and takes what is free.
class Newcomer {
public:
    explicit Newcomer(TestScreen& game) : game_(game) {}

    // The order is the rule: the first thing that fits wins. A reward comes before the hand, the
    // hand before closing a window, and the task strip is followed only when no screen or window
    // is open.
    void act()
    {
        if (game_.shows("btn_sure"))
            FAIL("a tip stops the player: ", game_.text("lab_tip"));
        if (canTap("img_bottom_get"))
            game_.tap("img_bottom_get");
        else if (game_.shows("guide/hand/ring"))
            tapWhatIsPointedAt();
        else if (game_.shows("panel_window"))
            game_.back();
        else if (gNavigationController->GetLayerLength() > 0)
            useScreen();
        else if (game_.shows("ring/btn_upgrade"))
            game_.tap("ring/btn_upgrade");
        else if (game_.shows("row_1") && game_.text("row_1/btn_state") == textOf("btn_title_free"))
            game_.tap("row_1/btn_state");
        else if (game_.shows("recommended_task/lab_get"))
            game_.tap("recommended_task/img_box");
        else if (game_.shows("recommended_task/img_bk"))
            game_.tap("recommended_task/img_bk");
    }

private:
    // A button that is shown but disabled doesn't count; else act() would tap it again and again
    // and never get further.
    bool canTap(std::string_view name) const
    {
        const auto* const button = game_.shows(name) ? dynamic_cast<const Button*>(&game_.find(name)) : nullptr;
        return button && button->isEnabled();
    }
    void tapWhatIsPointedAt()
    {
        const Vec2 point = game_.find("guide/hand/ring").worldBox().middle();
        // Boxes count y from below, tapAt() from above: on a height of 960 a ring at y 200 is
        // tapped at 760.
        game_.tapAt({point.x, screen().size().height - point.y});
    }
    void useScreen()
    {
        // A screen without a usable upgrade is left, so that no open screen holds the player up.
        if (canTap("btn_upgrade"))
            game_.tap("btn_upgrade");
        else
            game_.back();
    }

    TestScreen& game_;
};

} // namespace

TEST_CASE("a newcomer who does what he is told has a castle of level 6 within an hour")
{
    TestScreen game({.city = FirstCity::New});
    Newcomer player(game);
    const auto& cityMgr = gModuleMgr.sharedMgr<CityMgr>();
    const engine::Duration end = scheduler().now() + 1h;
    // With 2s a turn this is at most about 1800 turns; a player who is stuck ends in the failed
    // check below.
    while (cityMgr.GetBuildCastleLv() < 6 && scheduler().now() < end) {
        player.act();
        game.wait(2s);
    }
    CHECK(cityMgr.GetBuildCastleLv() == 6);
}
