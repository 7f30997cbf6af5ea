/*
 * Puts a button for the chests beside the city, with a badge for those that can be opened and the
 * time left under it. News from chestsMgr renews visibility, badge and time together through
 * refresh(), while a clock renews just the time once a second. SideButtonMaker makes the button
 * for its slot, so nobody has to name this class elsewhere.
 */
#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/chest/ChestLogic.h"
#include "app/logic/general/TextRules.h"
#include "app/models/chest/ChestsMgr.h"
#include "app/views/main/NewsBadge.h"
#include "app/views/main/SideButtons.h"
#include "engine/base/Scheduler.h"
#include "engine/widget/Label.h"

using namespace std::chrono_literals;

namespace {

// Beside the city, while a chest's clock runs: when that one is open, and how many were brought home. All others wait with the rewards.
class BoxButton final : public Node {
public:
    BoxButton()
        : button_(addChild(makeSideButton("btn_box", "chest_gold", textOf("box_title"), [] { functionCommon::openListed("ChestsViewController"); })))
    {
        // This node draws nothing of its own, so it takes the size of the button that it holds.
        setSize(button_.size());
        keep(chestsMgr().addModuleEventListener([this](const ChestsEvent&) { refresh(); }));
        // A hidden button needs no new text each second: refresh() writes the time itself when it
        // shows the button again.
        keep(scheduler().every(1s, [this] {
            if (isShown())
                showTime();
        }));
        refresh();
    }

private:
    void refresh()
    {
        setVisible(chestsMgr().BoxisActivate());
        newsBadge::show(button_, chestsMgr().GetCanOpenBoxCount());
        showTime();
    }

    void showTime()
    {
        // Stays 0 when no place is opening, and then the title is shown instead of a time.
        std::int64_t left = 0;
        // Places count from 1 up to and including ChestLogic::places. The loop doesn't stop at a
        // find, so of several opening places the one with the highest number gives the time.
        for (int number = 1; number <= ChestLogic::places; ++number)
            if (const ChestsMgr::Place place = chestsMgr().place(number); place.isOpening)
                left = place.left;
        // Also falls back to the title when the clock has run down to 0 but no news of it has come
        // yet.
        button_.get<Label>("lab_name").setText(left > 0 ? functionCommon::getTimeStringBySeconds(left) : textOf("box_title"));
    }

    Node& button_;
};
const SideButtonMaker button{SideSlot::Chests, [](MainLayer&) { return std::make_unique<BoxButton>(); }};

}
