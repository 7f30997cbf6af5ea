/*
 * Stands before the taps of the game: mayTap, set as the gate by guardTaps, lets a tap through,
 * refuses it or turns it into a question about its price. Prices and conditions are kept by the
 * widget's address; setPrice, setUsed and askOnlyIf fill them, and the widget's clean-up empties
 * them. A question that is answered taps the button again with `answered` set, and that second
 * pass isn't asked about. wayFromFinger uses the same prices to move a panel's buttons away from
 * where the finger has been.
 */
#include "app/util/Taps.h"

#include "app/component/Screens.h"
#include "app/component/events/ItemEvents.h"
#include "app/component/gViewEvent.h"
#include "app/component/global.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/DrawingOrder.h"
#include "app/constant/objectCateID.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Sounds.h"
#include "app/util/TapHistory.h"
#include "app/util/Windows.h"
#include "engine/base/LookUp.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Input.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <optional>
#include <span>
#include <vector>

namespace functionCommon {

namespace {

using namespace std::chrono_literals;

constexpr float rippleSize = 90;
constexpr float nearFinger = 40;

struct Price {
    int good = 0;
    std::int64_t amount = 0;
    Asks asks = Asks::WhereNew;
    bool isThingBeside = false;
};

std::map<const Node*, std::string_view> otherSounds;
// Being a key is enough for collectTaking to keep a widget from the finger; hasToAsk also wants an
// amount above 0. So a button that has become free keeps its entry.
std::map<const Node*, Price> prices;  // and the answers, which take nothing by themselves
std::map<const Node*, std::function<bool()>> conditions;  // without which a tap is refused anyhow
std::function<Node*()> openPage;
TapHistory history;
std::optional<TapHistory::Tap> answered;  // the tap about which was asked, while it is carried out
Listener spending;

std::string_view soundOf(const Node& widget)
{
    return lookUp(otherSounds, &widget, Sound::BUTTON_COMMON);
}

void showRipple(Vec2 point)
{
    auto ripple = std::make_unique<Image>("ripple");
    ripple->setSize({rippleSize, rippleSize});
    ripple->setPosition(point);
    ripple->setScale(0.3f);
    Node& added = addWidgetToCurWindow(std::move(ripple), SceneOrder::Order_Ripple);
    // The sequence ends with removeSelf, or each lifted finger would leave an invisible image in
    // the window.
    added.run(sequence(together(scaleTo(300ms, 1), fadeOut(300ms)), removeSelf()));
}

Price priceOf(const Node& widget)
{
    return lookUp(prices, &widget, {});
}

TapHistory::Tap tapOn(Node& widget)
{
    return TapHistory::of(widget, input().quickTaps().place(), openPage ? openPage() : nullptr, priceOf(widget).good);
}

// A button that has no place for its price gets one, below its title where there is one.
void placePrice(Node& button, Node& price)
{
    auto* const titled = dynamic_cast<Button*>(&button);
    if (!titled || titled->title().empty())
        return;
    // Title and price are moved apart by a fifth of the height each: 12 for a button 60 high. A
    // hidden price gives 0, which puts the title back in the middle.
    const float shift = price.isVisible() ? button.height() / 5 : 0;
    titled->titleLabel().setPlacement({.left = 8, .right = 8, .bottom = shift, .middleY = true});
    price.setPlacement({.top = shift, .middleX = true, .middleY = true});
}

void showPrice(Node& button, const Price& price, std::string_view label)
{
    // The layout is added only when there is something to show and the label isn't there yet; a
    // free button without one stays as it is.
    if (!button.find(label)) {
        if (price.amount == 0)
            return;
        button.addChild(loadLayout("price"));
    }
    for (const std::string_view name : {"panel_price", "panel_made"})
        if (Node* const panel = button.find(name))
            panel->setVisible(price.amount > 0);
    // Has to follow the loop, since placePrice reads the visibility set there, and to come before
    // the return, so that the title moves back when the price falls to 0.
    if (Node* const made = button.find("panel_made"))
        placePrice(button, *made);
    if (price.amount == 0)
        return;
    button.get<Label>(label).setText(convertkDecimalStyle(price.amount));
    if (auto* const picture = dynamic_cast<Image*>(button.find("img_price")))
        picture->setPicture(DescriptionLT::GetIcon(price.good));
}

// The first words on it that are no number: "Upgrade now".
std::string actOn(const Node& node)
{
    if (!node.isVisible())
        return {};
    const std::string text = node.shownText();
    // Bytes from 128 on count as letters, since UTF-8 writes everything beyond ASCII with them.
    // Text that begins with a digit is passed over: "Buy 3" is an act, "3 left" isn't.
    const bool isAct = std::ranges::any_of(text, [](unsigned char letter) { return letter >= 128 || std::isalpha(letter); });
    if (isAct && !std::isdigit(static_cast<unsigned char>(text.front())))
        return text;
    for (const auto& child : node.children())
        if (std::string act = actOn(*child); !act.empty())
            return act;
    return {};
}

std::string questionOf(const Node& widget, const Price& price)
{
    const std::string act = actOn(widget);
    if (price.isThingBeside)
        return textOf("use_ask", {{"act", act}, {"thing", DescriptionLT::GetName(price.good)}});
    const std::string cost = DescriptionLT::GetCount(price.good, price.amount);
    return act.empty() ? textOf("price_ask", {{"price", cost}}) : textOf("price_ask_act", {{"act", act}, {"price", cost}});
}

void ask(Node& widget, const Price& price)
{
    // The tap is recorded now, while the last place of the finger is still the one on the button;
    // when the answer comes, it is the one on the tip. The button may be gone by then, hence the
    // NodeRef.
    const auto take = [button = NodeRef<>(widget), price, tap = tapOn(widget)] {
        if (!button)
            return;
        // The answer covers the same good at no more than was asked: after a question about 100, a
        // price of 80 goes through, while one of 120 leaves `answered` empty and is judged afresh
        // by mayTap.
        const Price now = priceOf(*button.get());
        if (now.good == price.good && now.amount <= price.amount)
            answered = tap;
        button->tap();
        // If mayTap has refused at btnStatus, `answered` is still set, and would let the next tap
        // on some other button through unasked.
        answered.reset();
    };
    screens().showTip({.content = questionOf(widget, price), .callback = take, .asks = true});
}

// Who can't pay, or lacks something else, is told so by the button itself.
bool hasToAsk(Node& widget)
{
    const Price price = priceOf(widget);
    const auto condition = conditions.find(&widget);
    // The condition comes last and is called only when there is a price and the player can pay it.
    const bool mayTake =
        price.amount > 0 && playerMgr().GetGoodsCount(price.good) >= price.amount && (condition == conditions.end() || condition->second());
    // Serves two cases with one value: false for whoever can't take it, true for a price that is
    // always asked about.
    if (!mayTake || price.asks == Asks::Always)
        return mayTake;
    return price.isThingBeside ? history.isNewHere(tapOn(widget)) : history.isNew(tapOn(widget));
}

// What a finger shouldn't meet by chance, on the screen.
void collectTaking(const Node& node, std::vector<Rect>& boxes)
{
    if (!node.isVisible())
        return;
    if (prices.contains(&node))
        boxes.push_back(node.worldBox());
    for (const auto& child : node.children())
        collectTaking(*child, boxes);
}

bool isBeside(const Rect& box, Vec2 finger)
{
    return finger.x < box.x - nearFinger || finger.x > box.x + box.width + nearFinger;
}

// Once the box has moved up by `way`.
bool wouldMeet(const Rect& box, Vec2 finger, float way)
{
    // The comparisons are strict, so a box whose edge is exactly nearFinger away no longer meets
    // the finger. The ways tried in wayFromFinger end at just that distance.
    return !isBeside(box, finger) && box.y + way < finger.y + nearFinger && finger.y - nearFinger < box.y + box.height + way;
}

bool mayTap(Node& widget)
{
    if (!global.btnStatus)
        return false;
    if (answered) {
        // Taken out with exchange, so one answer is good for one tap. What enters the history is
        // the tap on the button as it was asked about, without a second click.
        history.add(*std::exchange(answered, {}));
        return true;
    }
    playSoundDeffect(soundOf(widget));
    // Has to be asked before the tap is added: isNew compares with what is in the history, and
    // would find this very tap there.
    if (hasToAsk(widget)) {
        ask(widget, priceOf(widget));
        // Not added to the history yet; that happens when the answer is carried out.
        return false;
    }
    history.add(tapOn(widget));
    return true;
}

}

void guardTaps(std::function<Node*()> page)
{
    openPage = std::move(page);
    history = {};
    input().setTapGate(mayTap);
    spending = gViewEvent.addEventListener<event_spent>([] { input().quickTaps().paid(); });
}

void setPrice(Node& button, int good, std::int64_t amount, std::string_view label, Asks asks)
{
    // Comes before prices[&button], which would make the entry itself; keepFromFinger would then
    // find it there and register no clean-up.
    keepFromFinger(button);
    prices[&button] = amount > 0 ? Price{good, amount, asks} : Price{};
    showPrice(button, prices[&button], label);
}

void askOnlyIf(Node& button, std::function<bool()> canBe)
{
    // `second` is true only for a new key, so later calls replace the condition without
    // registering another clean-up.
    if (conditions.insert_or_assign(&button, std::move(canBe)).second)
        button.whenCleanedUp([&button] { conditions.erase(&button); });
}

void setUsed(Node& button, int item)
{
    keepFromFinger(button);
    // With an amount of 1, hasToAsk asks only while the player has at least one of the item.
    prices[&button] = item ? Price{.good = item, .amount = 1, .isThingBeside = true} : Price{};
}

void keepFromFinger(Node& answer)
{
    // Leaves a price that is already there untouched. Without the clean-up, a later widget at the
    // same address would inherit the entry.
    if (prices.try_emplace(&answer).second)
        answer.whenCleanedUp([&answer] { prices.erase(&answer); });
}

float wayFromFinger(const Node& panel, float room)
{
    std::vector<Rect> boxes;
    collectTaking(panel, boxes);
    // The last tap comes first. The others lie in windows below this one, where a price would have to ask.
    std::vector<Vec2> fingers{input().quickTaps().place()};
    std::ranges::copy(history.placesInWindows(), std::back_inserter(fingers));
    // 0 is among the ways, so a panel that is already clear of the fingers stays where it is.
    std::vector<float> ways{0};
    // Each box in line with a finger gives two ways that just clear it, above and below. For a box
    // from 100 to 150 and a finger at 120 these are 60 and -70.
    for (const Rect& box : boxes)
        for (const Vec2 finger : fingers)
            if (!isBeside(box, finger))
                ways.insert(ways.end(), {finger.y - box.y + nearFinger, finger.y - box.y - box.height - nearFinger});
    // Sorted by length, so the first way that fits is the shortest. It is tried against all boxes,
    // since what frees one may push another under a finger.
    std::ranges::sort(ways, {}, [](float way) { return std::abs(way); });
    const auto shortestFrom = [&](std::span<const Vec2> those) -> std::optional<float> {
        const auto leadsAway = [&](float way) {
            return std::abs(way) <= room && std::ranges::none_of(boxes, [&](const Rect& box) {
                       return std::ranges::any_of(those, [&](Vec2 finger) { return wouldMeet(box, finger, way); });
                   });
        };
        const auto way = std::ranges::find_if(ways, leadsAway);
        return way == ways.end() ? std::nullopt : std::optional(*way);
    };
    // Where no way within `room` clears all fingers, the last tap alone counts; where that fails
    // too, the panel stays.
    return shortestFrom(fingers).value_or(shortestFrom({&fingers.front(), 1}).value_or(0));
}

void setTapSound(Node& widget, std::string_view sound)
{
    // The sound is kept as a view, so its text has to outlive the entry.
    if (otherSounds.insert_or_assign(&widget, sound).second)
        widget.whenCleanedUp([&widget] { otherSounds.erase(&widget); });
}

void addUIWidgetTouchEventListener(Node& widget, Tap tap, std::string_view sound)
{
    // The common click needs no entry, as soundOf falls back to it.
    if (sound != Sound::BUTTON_COMMON)
        setTapSound(widget, sound);
    if (dynamic_cast<Button*>(&widget)) {
        widget.onTap(std::move(tap));
        return;
    }
    widget.onTap([&widget, tap = std::move(tap)] {
        widget.run(sequence(fadeTo(50ms, 0.6f), fadeTo(100ms, 1)));
        tap();
    });
}

void addTouchEffect(Node& layer)
{
    layer.keep(input().lifted().connect(showRipple));
}

}
