/*
 * Shows the goblin's wheels and plays the two things a player can set going: a spin of the current
 * wheel and the draw of another. What is shown is read from rouletteMgr(), and taps send requests
 * whose answers come back as events. A spin turns the disc until the Turned event names the place;
 * a draw runs the strips until the Wheels event names the wheel. Both end in rest(), which clears
 * isDrawing_, running_ and gains_ and only then draws the screen anew. refreshViewdata() does
 * nothing while the disc turns, so a change made in that time shows after rest().
 */
#include "app/controllers/shop/WheelController.h"

#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/general/TextRules.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/RouletteMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Quality.h"
#include "app/util/Taps.h"
#include "app/util/Windows.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/shop/GoodsWindow.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

constexpr int stripCount = 6;
constexpr int iconsOfStrip = 4;
constexpr auto fastStep = 60ms;
constexpr auto timeToLook = 2s;
// With a fast step of 60 ms, 80 steps are 4.8 seconds.
constexpr int stepsOfPatience = 80;  // fast steps without an answer

const ListedScreens wheelScreen{[](ScreenList& list) { list.add<WheelController>("WheelController"); }};

// Sorts a copy, highest property colour first. The sort is stable, so prizes of equal colour stay
// in the order in which the host listed them.
std::vector<tutorial::WheelRewardPB> finestFirst(const tutorial::SingleWheelPB& wheel)
{
    std::vector<tutorial::WheelRewardPB> rewards{wheel.wheelrewardlist().begin(), wheel.wheelrewardlist().end()};
    std::ranges::stable_sort(rewards, std::greater{}, [](const auto& reward) {
        return functionCommon::GetPropertyColor(int(reward.reward().key()));
    });
    return rewards;
}

std::vector<PrizeDisc::Prize> prizesOf(const tutorial::SingleWheelPB& wheel)
{
    std::vector<PrizeDisc::Prize> prizes;
    for (const auto& prize : wheel.wheelrewardlist())
        prizes.push_back({{int(prize.reward().key()), prize.reward().value()}, prize.rewardflag()});
    return prizes;
}

bool hasGold(std::int64_t price)
{
    return playerMgr().GetGoodsCount(objectCateID::GOLD) >= price;
}

// Only the first four of the sorted rewards find a place. With three rewards the fourth icon is
// hidden and its old picture left alone, as there is no reward to read for it.
void showStrip(Node& strip, const tutorial::SingleWheelPB& wheel)
{
    strip.get<Label>("lab_point").setText(textOf("goblin_shop_activity_point", {{"num", wheel.point()}}));
    const auto rewards = finestFirst(wheel);
    for (int i = 0; i < iconsOfStrip; ++i) {
        auto& icon = strip.get<ItemIcon>("icon_" + std::to_string(i + 1));
        icon.setVisible(i < int(rewards.size()));
        if (i < int(rewards.size()))
            icon.setIconByOid(int(rewards[std::size_t(i)].reward().key()));
    }
}

}

WheelController::WheelController()
{
    speaker = WhoSpeaks::goblin;
    title = textOf("goblin_shop_wheel_title");
    hasMoreInfo = true;
    Node& layout = addChild(loadLayout("wheel"));
    bindNodes(layout, {{"disc", disc},
                       {"lab_time", lab_time},
                       {"lab_points", lab_points},
                       {"lab_left", lab_left},
                       {"btn_select", btn_select},
                       {"btn_right", btn_right},
                       {"strips", strips}});
    // Slot 0 of strips_ is the node strip_1, and so on up to slot 5 and strip_6; showStrips()
    // counts by slot.
    for (int i = 1; i <= stripCount; ++i)
        strips_.push_back(&layout.get("strip_" + std::to_string(i)));
    keep(screen().resized().connect([this] { fitStrips(); }));
    disc->hub().onTap([this] { push(); });
    btn_select->onTap([this] { drawAnother(); });
    btn_right->onTap([this] { takeAll(); });
}

void WheelController::viewDidLoad()
{
    // Listening starts before the list is asked for below, so the answer cannot be missed. A
    // Wheels event has two meanings: during a draw it is the answer and sends the strips to their
    // target, otherwise it is just new data.
    keep(rouletteMgr().addModuleEventListener([this](const RouletteEvent& event) {
        switch (event.what) {
        case RouletteEvent::Turned: return turned(event.place);
        case RouletteEvent::Refused: return rest();
        case RouletteEvent::Wheels:
            if (isDrawing_)
                return runStrips(rouletteMgr().getWheelID());
            return refreshViewdata();
        default: return;
        }
    }));
    keep(scheduler().every(1s, [this] { showTime(); }));
    keep(scheduler().every(timeToLook, [this] { passOn(); }));
    rouletteMgr().ReqGetWheelList();
    refreshViewdata();
}

// When the goblin takes his wheels away, the host says so.
void WheelController::showTime()
{
    const std::int64_t left = rouletteMgr().getWheelRemainingTime();
    lab_time->setText(functionCommon::getTimeStringBySeconds(left));
    const auto* const wheels = rouletteMgr().getWheelData();
    // At zero the list is asked for again on each tick of one second, until the host sends an
    // empty list or one with time left. A turning disc is not disturbed; the first tick after it
    // rests asks instead.
    if (left == 0 && wheels && wheels->wheellist_size() > 0 && !disc->isTurning())
        rouletteMgr().ReqGetWheelList();
}

void WheelController::refreshViewdata()
{
    // Drawing now would give the prize away while the disc still turns. rest() calls this again
    // once it has stopped.
    if (disc->isTurning())
        return;
    const auto* const wheels = rouletteMgr().getWheelData();
    const auto* const wheel = rouletteMgr().getSingeWheelData();
    lab_time->setText(functionCommon::getTimeStringBySeconds(rouletteMgr().getWheelRemainingTime()));
    lab_points->setText(textOf("goblin_shop_activity_point", {{"num", functionCommon::convertkDecimalStyle(rouletteMgr().getWheelPoint())}}));
    // There are three states: no list has come yet (neither flag is set), a list with wheels
    // (isOpen), and an empty list (isGone). Only the last hides the panel and the buttons; before
    // the list comes they are visible but disabled.
    const bool isOpen = wheels && wheels->wheellist_size() > 0;
    const bool isGone = wheels && !isOpen;
    fitStrips();
    for (const std::string_view part : {"panel_visit", "btn_select", "btn_right"})
        get(part).setVisible(!isGone);
    const std::int64_t drawCost = wheels ? wheels->wheelcost().value() : 0;
    const auto showPrice = [](Button& button, std::int64_t price) { functionCommon::setPrice(button, objectCateID::GOLD, price); };

    const std::vector<PrizeDisc::Prize> prizes = wheel ? prizesOf(*wheel) : std::vector<PrizeDisc::Prize>{};
    if (wheel || !isOpen)  // else the one that passes by stays there
        disc->show(prizes);
    disc->get("prizes").setOpacity(wheel ? 1 : 0.7f);
    // Without a drawn wheel the prizes are empty and this is 0, which keeps btn_right disabled.
    // That is why isClean asks for a wheel as well: 0 left means all won only if there is one.
    const auto left = std::ranges::count(prizes, false, &PrizeDisc::Prize::isWon);
    const std::int64_t price = wheel ? std::int64_t(wheel->cost().value()) : drawCost;
    const bool isClean = wheel && left == 0;
    // The hub has three uses, matching the branches of push(): put a clean wheel away at no price,
    // spin the drawn one at its own cost, or draw one at the cost given in the list.
    disc->setHub(isGone ? std::string{}
                        : textOf(isClean ? "goblin_wheel_reset"
                                 : wheel ? "wheel_spin"
                                         : "goblin_wheel_select"),
                 {objectCateID::GOLD, isClean || isGone ? 0 : price});
    disc->hub().setEnabled(isOpen && !isDrawing_);
    btn_select->setEnabled(isOpen && !isDrawing_);
    showPrice(*btn_select, drawCost);
    btn_right->setEnabled(left > 0 && !isDrawing_);
    const std::int64_t priceOfAll = wheel ? std::int64_t(wheel->allcost().value()) : 0;
    showPrice(*btn_right, priceOfAll);
    get("lab_all").setPlacement({.left = 10, .right = 10, .top = priceOfAll > 0 ? 16.0f : 32.0f});
    lab_left->setText(isGone ? textOf("goblin_shop_close") : wheel ? textOf("wheel_left", {{"num", left}}) : textOf("goblin_shop_wheel_des"));
    // During a draw the timer or the animation moves the strips, and a refresh must not pull them
    // back. shown_ starts at 0, which is no wheel, so without a drawn one the first is taken.
    if (isOpen && !isDrawing_)
        showStrips(wheel ? rouletteMgr().getWheelID() : std::max(shown_, 1));
}

// Before one is chosen, all wheels pass by with what may be won.
void WheelController::passOn()
{
    // Counting past the last wheel is fine here, because showStrips() wraps the number.
    if (!isDrawing_ && !rouletteMgr().getSingeWheelData())
        showStrips(shown_ + 1);
}

// Wheels run by where there is room for them.
void WheelController::fitStrips()
{
    constexpr float roomForStrips = 1100;
    const auto* const wheels = rouletteMgr().getWheelData();
    strips->setVisible(screen().size().height > roomForStrips && !(wheels && wheels->wheellist().empty()));
    lab_left->setPlacement(strips->isVisible() ? Placement{.left = 210, .right = 6} : Placement{.left = 0, .right = 0});
    constexpr float high = 1300, hidden = 0.22f;
    Node& barker = get("wheel_barker");
    barker.setVisible(strips->isVisible());
    // The width has to be set before the placement, which is worked out from it: 22 percent of the
    // figure stands outside the left edge, about 74 of 336 or 63 of 286.
    barker.setWidth(screen().size().height > high ? 336 : 286);
    barker.setPlacement({.left = -hidden * barker.width(), .bottom = 144});
}

// Before a wheel is drawn there is nothing to turn, and a clean one is only put away.
void WheelController::push()
{
    const auto* const wheel = rouletteMgr().getSingeWheelData();
    if (!wheel)
        return drawAnother();
    // An empty prize list also counts as clean, since all_of is true for no elements.
    if (std::ranges::all_of(wheel->wheelrewardlist(), &tutorial::WheelRewardPB::rewardflag)) {
        WaitingView::startWaiting();
        return rouletteMgr().ReqResetWheel();
    }
    if (!hasGold(wheel->cost().value()))
        return ErrHandle::Handle(ErrDefine::Err_Gold);
    // Gains are held before the request goes out, so that none is announced while the disc turns.
    // rest() lets them go, whether the spin was answered or refused.
    gains_ = itemCenter().holdGains();
    // Nothing else may be started during the turn. The buttons come back through
    // refreshViewdata(), which rest() calls.
    for (Button* const button : {&disc->hub(), btn_select, btn_right})
        button->setEnabled(false);
    disc->spin([this] { rest(); });
    rouletteMgr().ReqGetWheelReward();
}

// If the disc has already come to rest there is nothing left to stop, and rest() simply shows the
// new state.
void WheelController::turned(std::size_t place)
{
    if (disc->isTurning())
        disc->stopAt(place, [this] { rest(); });
    else  // the answer is late
        rest();
}

// The common end of spins and draws, also after a refusal. The order matters: with the disc still
// turning refreshViewdata() would return at once, and with isDrawing_ still set it would leave the
// buttons disabled.
void WheelController::rest()
{
    if (disc->isTurning())
        disc->rest();
    isDrawing_ = false;
    running_ = {};
    gains_ = {};
    refreshViewdata();
}

void WheelController::takeAll()
{
    const auto* const wheel = rouletteMgr().getSingeWheelData();
    if (!wheel)
        return;
    if (!hasGold(wheel->allcost().value()))
        return ErrHandle::Handle(ErrDefine::Err_Gold);
    WaitingView::startWaiting(btn_right);
    rouletteMgr().ReqCleanWheel();
}

void WheelController::drawAnother()
{
    const auto* const wheels = rouletteMgr().getWheelData();
    if (!wheels || isDrawing_)
        return;
    if (!hasGold(wheels->wheelcost().value()))
        return ErrHandle::Handle(ErrDefine::Err_Gold);
    // Set before the refresh, which then disables the buttons and leaves the strips alone. It also
    // turns a second call away until rest() clears it.
    isDrawing_ = true;
    // runStrips() counts from shown_ - 1, so shown_ must be at least 1 for the remainder to stay
    // in range.
    shown_ = std::max(shown_, 1);
    refreshViewdata();
    // The strips run on until a Wheels event arrives. Every 80th step asks for the list again, at
    // 4.8 seconds, 9.6 seconds and so on, and the event that follows ends the run in the same way
    // as a timely answer.
    running_ = scheduler().every(fastStep, [this, steps = 0]() mutable {
        showStrips(shown_ + 1);
        if (++steps % stepsOfPatience == 0)
            rouletteMgr().ReqGetWheelList();  // the answer was lost; the list says which wheel it is now
    });
    rouletteMgr().ReqGetSingleWheel();
}

// Two rounds more, slower with each step, until the drawn one stands in the middle.
void WheelController::runStrips(int target)
{
    const int count = rouletteMgr().getWheelData()->wheellist_size();
    // With 8 wheels, number 6 in the middle and 2 as the target, the way is (2 - 6 + 8) % 8 = 4
    // steps, and two rounds of 8 make it 20, which take 1.6 seconds. From 6, 20 steps lead to (5 +
    // 20) % 8 + 1 = 2. Adding count keeps the remainder from being negative.
    const int steps = (target - shown_ + count) % count + 2 * count;
    animate(Seconds{0.08 * steps}, [this, count, steps, target, from = shown_](float part) {
        // Drops the fast timer, so that only the animation moves the strips from here on. The
        // start was captured in from, so a last fast step does not shift the goal.
        running_ = {};
        // The small addition keeps a product that falls just short of a whole number from losing a
        // step when it is cut to int.
        const int step = int(ease::out(part) * float(steps) + 0.001f);
        // Several frames can fall into one step; the strips are filled again only when the middle
        // wheel changes.
        if (const int next = (from - 1 + step) % count + 1; next != shown_)
            showStrips(next);
        if (part < 1)
            return;
        showStrips(target);
        rest();
    });
}

void WheelController::showStrips(int middle)
{
    const auto* const wheels = rouletteMgr().getWheelData();
    if (!wheels || wheels->wheellist_size() == 0)
        return;
    const int count = wheels->wheellist_size();
    // Wheels are numbered from 1 to count, and the same number serves as the ID below. Of 8
    // wheels, 8 stays 8 and 9 becomes 1; 0 stays 0 and stands for none.
    shown_ = middle == 0 ? 0 : (middle - 1) % count + 1;
    // A slot for which no wheel is found keeps what it showed before.
    for (int slot = 0; slot < stripCount; ++slot)
        if (const auto* const wheel = WheelLogic::getWheelDataByID(*wheels, WheelLogic::GetWheelID(count, shown_, stripCount, slot)))
            showStrip(*strips_[std::size_t(slot)], *wheel);
    // With a drawn wheel and no draw under way the disc is left alone here, as refreshViewdata()
    // has filled it with that wheel's own prizes.
    const bool isPassing = !isDrawing_ && !rouletteMgr().getSingeWheelData();
    if (isPassing || (isDrawing_ && !strips->isVisible()))  // on a low display they run through the disc
        if (const auto* const passing = WheelLogic::getWheelDataByID(*wheels, shown_))
            disc->show(prizesOf(*passing));
}

void WheelController::btnMoreInfoCallback()
{
    const auto* const wheels = rouletteMgr().getWheelData();
    if (!wheels)
        return;
    GoodsWindow::Param param{.title = textOf("items_lab_info")};
    // Each wheel becomes one section headed by its points, in the order sortWheelInfo() gives.
    // Before the list has come, the button does nothing.
    for (const auto* const wheel : WheelLogic::sortWheelInfo(*wheels)) {
        GoodsWindow::Section section{.title = textOf("goblin_shop_activity_point", {{"num", wheel->point()}})};
        for (const auto& prize : wheel->wheelrewardlist())
            section.goods.push_back({int(prize.reward().key()), prize.reward().value()});
        param.sections.push_back(std::move(section));
    }
    openWindow<GoodsWindow>(std::move(param));
}
