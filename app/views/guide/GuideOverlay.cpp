#include "app/views/guide/GuideOverlay.h"

#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/util/Keys.h"
#include "app/views/guide/MovieDialogues.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Play.h"
#include "engine/node/Screen.h"
#include "engine/widget/ColorLayer.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <limits>
#include <memory>
#include <vector>

using namespace std::chrono_literals;

namespace {

const Color dark = Color::hex(0x060C0F, 0x30);
constexpr float margin = 8;
constexpr float largest = 226;  // of what is large both ways, such as a castle, only the middle is lit
constexpr float lineHeight = 126, lineMargin = 40;
constexpr float slide = 70;
constexpr Size skipSize{108, 44};
constexpr int looksLeft = 10004;  // the steward alone

Rect holeFor(const Node& target)
{
    Rect box = target.worldBox();
    if (box.width > largest && box.height > largest)
        box = {box.middle().x - largest / 2, box.middle().y - largest / 2, largest, largest};
    return {box.x - margin, box.y - margin, box.width + 2 * margin, box.height + 2 * margin};
}

// Over a building all its buttons stay free with their names, not only the one that is meant.
Rect withRing(const Rect& hole)
{
    const Node* const ring = screen().root().find("ring/dayuan");
    if (!ring || !ring->isShown())
        return hole;
    float bottom = hole.y, top = hole.top();
    for (const auto& place : ring->children())
        for (const auto& button : place->children()) {
            bottom = std::min(bottom, button->worldBox().y);
            top = std::max(top, button->worldBox().top());
        }
    return {hole.x, bottom, hole.width, top - bottom};
}

const Node* windowAround(const Node& target)
{
    const Node* node = &target;
    while (node && node->name() != "panel_window")
        node = node->parent();
    return node;
}

float overlap(const Rect& one, const Rect& other)
{
    const float width = std::min(one.right(), other.right()) - std::max(one.x, other.x);
    const float height = std::min(one.top(), other.top()) - std::max(one.y, other.y);
    return width > 0 && height > 0 ? width * height : 0;
}

// How much of the texts below a node would be hidden by something that lies there.
float textCovered(const Node& node, const Rect& by, const Node* except = nullptr)
{
    if (!node.isVisible() || &node == except)
        return 0;
    float covered = 0;
    if (const auto* const label = dynamic_cast<const Label*>(&node); label && !label->text().empty()) {
        const Vec2 corner = label->cornerOfText();
        const Size text = label->textSize();
        const Vec2 one = label->convertToWorld(corner), other = label->convertToWorld({corner.x + text.width, corner.y + text.height});
        covered = overlap({std::min(one.x, other.x), one.y, std::abs(other.x - one.x), other.y - one.y}, by);
    }
    for (const auto& child : node.children())
        covered += textCovered(*child, by, except);
    return covered;
}

Rect handAt(Vec2 finger)
{
    constexpr float beside = 4;
    constexpr Size hand{42, 50};
    return {isRightToLeft() ? finger.x - beside - hand.width : finger.x + beside, finger.y - hand.height, hand.width, hand.height};
}

constexpr float slideOfHand = 4;

// What holds words is read while the hand points at it: it keeps to their end, and moves in from the next button's words.
std::vector<Vec2> placesOnWords(const Rect& hole)
{
    constexpr float fromEnd = 34;
    const float inwards = isRightToLeft() ? 1 : -1, furthest = hole.width / 2 - fromEnd;
    const Vec2 end{hole.middle().x - inwards * furthest, hole.middle().y};
    std::vector<Vec2> places{end, {end.x, hole.y + fromEnd}};
    for (float away = slideOfHand; away <= furthest; away += slideOfHand)
        places.push_back({end.x + inwards * away, end.y});
    return places;
}

// From the middle up, then further to the side.
std::vector<Vec2> placesOnPicture(const Rect& hole)
{
    constexpr float fromTop = 14, fromSide = 4;
    const float outwards = isRightToLeft() ? -1 : 1;
    const Vec2 middle = hole.middle();
    std::vector<Vec2> places{middle};
    for (float aside = 0; aside <= hole.width / 2 - margin - fromSide; aside += slideOfHand)
        for (float y = middle.y; y <= hole.top() - margin - fromTop; y += slideOfHand)
            places.push_back({middle.x + outwards * aside, y});
    return places;
}

// The next task isn't read while somebody speaks, and pieces of it would show beside him.
Listener hideNextTask()
{
    Node* const strip = screen().root().find("recommended_task");
    if (!strip)
        return {};
    strip->setOpacity(0);
    return Listener{std::shared_ptr<void>(strip, [strip = NodeRef<>(*strip)](void*) {
        if (strip)
            strip->setOpacity(1);
    })};
}

} // namespace

GuideOverlay::GuideOverlay()
{
    setName("guide");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    for (Node*& area : shade_) {
        area = &add<ColorLayer>(dark);
        area->setTouchable(true);
        area->setAnchor({});
    }
    edge_ = &add<Image>("guide_hole");
    edge_->setAnchor({});
    hand_ = &add<Effect>("hand").loop();
    skip_ = &add<Button>("button_slate_small");
    skip_->setName("btn_skip");
    skip_->setSize(skipSize);
    clear();
    showSkip({});
}

void GuideOverlay::clear()
{
    for (Node* const area : shade_)
        area->setVisible(false);
    edge_->setVisible(false);
    hand_->setVisible(false);
    hole_ = {};
    meant_ = {};
    back_.end();
    key_.end();
    withoutStrip_.end();
    for (Node** const part : {&line_, &speaker_})
        if (*part)
            std::exchange(*part, nullptr)->remove();
}

// The hand hangs below its finger, to where lines end, and hides neither a name nor a level, or as little of them as it can.
Vec2 GuideOverlay::fingerOn(const Node& target, const Rect& hole) const
{
    const bool isPicture = hole.width < 1.6F * hole.height;
    // A tile's words needn't belong to its button. In the city what lies round a place belongs to the houses behind it.
    const bool isTile = target.parent() && (isPage() || windowAround(target));
    const Node& words = isTile ? *target.parent() : target;
    const std::vector<Vec2> places = isPicture ? placesOnPicture(hole) : placesOnWords(hole);
    Vec2 best = places.front();
    float least = std::numeric_limits<float>::max();
    for (const Vec2 finger : places) {
        const float hidden = isPicture ? textCovered(words, handAt(finger)) : textHidden(handAt(finger));
        if (hidden >= least || !isOnIt(target, finger))
            continue;
        least = hidden;
        best = finger;
        if (hidden <= 0)
            break;
    }
    return best;
}

bool GuideOverlay::isOnIt(const Node& target, Vec2 point) const
{
    for (const Node* const hit : screen().input().touchableAt(point)) {
        const Node* above = hit;
        while (above && above != this)
            above = above->parent();
        if (!above)  // what belongs to the guide lets the finger through
            return hit == &target;
    }
    return false;
}

// What is pointed at last answers the return key, whatever has opened meanwhile.
void GuideOverlay::mean(Node& target)
{
    if (meant_.get() == &target)
        return;
    meant_ = target;
    key_ = functionCommon::tappedOnReturn([this] { return meant_.get(); });
}

void GuideOverlay::showHand(Vec2 place)
{
    hand_->setVisible(true);
    hand_->setPosition(place);
}

void GuideOverlay::pointAt(Node& target)
{
    mean(target);
    showHand(fingerOn(target, holeFor(target)));
}

void GuideOverlay::light(Node& target, int hero, const std::string& text)
{
    if (frame(target, hero, text))
        placeShade(hole_);
    mean(target);
}

void GuideOverlay::hint(Node& target, int hero, const std::string& text, std::function<void()> go)
{
    const bool isNew = frame(target, hero, text);
    for (Node* const area : shade_)
        area->setVisible(false);
    mean(target);
    if (!isNew || !go || !line_)
        return;
    auto& button = line_->get<Button>("btn_go");
    button.setVisible(true);
    button.onTap(std::move(go));
    line_->get("lab_dialogue").setPlacement({.left = 130, .right = 26 + button.width() + 10, .middleY = true});
}

// Whether it is another one than before.
bool GuideOverlay::frame(Node& target, int hero, const std::string& text)
{
    const Rect hole = holeFor(target);
    const bool isNew = !edge_->isVisible() || (hole.middle() - hole_.middle()).length() > 1 || said_ != text;
    if (!isNew)
        return false;
    clear();
    mean(target);
    hole_ = hole;
    said_ = text;
    edge_->setVisible(true);
    edge_->setPosition({hole.x, hole.y});
    edge_->setSize({hole.width, hole.height});
    showHand(fingerOn(target, hole));
    if (!text.empty())
        placeLine(hole, hero, text);
    // What a window asks for is read there, so words lie over its upper edge.
    if (const Node* const window = line_ ? windowAround(target) : nullptr)
        line_->setPlacement(
            {.left = lineMargin, .right = lineMargin, .top = std::max(margin, size().height - window->worldBox().top() - lineHeight - margin)});
    placeSkip(hole);
    return true;
}

void GuideOverlay::placeShade(const Rect& hole)
{
    const Size whole = size();
    const std::array<Rect, 4> areas{Rect{0, 0, whole.width, hole.y}, Rect{0, hole.top(), whole.width, whole.height - hole.top()},
                                    Rect{0, hole.y, hole.x, hole.height}, Rect{hole.right(), hole.y, whole.width - hole.right(), hole.height}};
    for (std::size_t i = 0; i < areas.size(); ++i) {
        const Rect& area = areas[i];
        shade_[i]->setVisible(area.width > 0 && area.height > 0);
        shade_[i]->setPosition({area.x, area.y});
        shade_[i]->setSize({std::max(area.width, 1.0f), std::max(area.height, 1.0f)});
    }
}

void GuideOverlay::placeLine(const Rect& hole, int hero, const std::string& text)
{
    line_ = &addChild(loadLayout("guide_line"));
    line_->get<ItemIcon>("icon").setIconByOid(hero);
    line_->get<Label>("lab_dialogue").setText(textOf(text));
    line_->setPlacement({.left = lineMargin, .right = lineMargin, .top = topOfLine(hole)});
}

// Below the hole, or above it where there is more room. On a page it lies close to the button that it leads to, if that hides less.
float GuideOverlay::topOfLine(const Rect& hole) const
{
    constexpr float distance = 70, highest = 10;
    constexpr float mainBars = 346;  // the next task, the news, and the name of what is to be built stay readable
    constexpr float near = 4 * lineHeight, step = 14;
    const bool isFightOver = engine::Play{screen()}.shows("btn_out");
    if (isFightOver)
        return highest;  // nothing hides what it has brought
    const Rect free = withRing(hole);
    const float below = size().height - std::min(hole.y - distance, free.y - margin);
    const float above = size().height - std::max(free.top() + distance, mainBars) - lineHeight;
    float top = below + lineHeight < size().height - margin ? below : std::max(above, margin);
    if (!isPage())
        return top;
    const float close = size().height - hole.top() - 2 * margin - lineHeight;
    if (close > margin && textHidden(lineAt(close)) < textHidden(lineAt(top)))
        top = close;
    if (textHidden(lineAt(top)) > 0)  // a picture further up may have nothing to read
        for (float higher = close - step; higher > std::max(close - near, margin); higher -= step)
            if (textHidden(lineAt(higher)) <= 0)
                return higher;
    return top;
}

Rect GuideOverlay::lineAt(float top) const
{
    return {lineMargin, size().height - top - lineHeight, size().width - 2 * lineMargin, lineHeight};
}

bool GuideOverlay::isPage() const
{
    const Node* const bar = screen().root().find("navigation");
    return bar && bar->isShown();
}

float GuideOverlay::textHidden(const Rect& by) const
{
    const Node* const window = meant_.get() ? windowAround(*meant_.get()) : nullptr;  // what lies behind it isn't read now
    const Node* const page = isPage() ? screen().root().find("navigation") : nullptr;  // the city behind it isn't read either
    return textCovered(window ? *window : page ? *page : screen().root(), by, this);
}

void GuideOverlay::say(int hero, bool isRight, const std::string& text, std::function<void()> heard)
{
    clear();
    said_ = text;
    speaker_ = &addChild(loadLayout("guide_speaker"), -1);
    withoutStrip_ = hideNextTask();
    auto& portrait = speaker_->get<Image>("img_people");
    functionCommon::showSpeaker(portrait, "portrait_" + std::to_string(hero));
    portrait.setFlipped(isRight != (hero == looksLeft));  // everybody looks into the picture
    speaker_->get<Label>("lab_name")
        .setText(DescriptionLT::hasTexts(hero) ? DescriptionLT::GetName(hero) : std::string{});  // the film has a name for the dragon
    speaker_->get<Label>("lab_dialogue").setText(textOf(text));
    const auto place = [&portrait, isRight, below = portrait.placement()->bottom](float away) {
        portrait.setPlacement(isRight ? engine::Placement{.right = -away, .bottom = below} : engine::Placement{.left = -away, .bottom = below});
    };
    place(slide);
    portrait.animate(250ms, [place](float part) { place(slide * (1 - ease::out(part))); });
    speaker_->setSwallows(true);
    speaker_->onTap(std::move(heard));
    key_ = functionCommon::tappedOnReturn([this] { return speaker_; });
    back_ = gViewEvent.addBackSecondEventView([this] { skip(); });
    placeSkip({});
}

void GuideOverlay::showSkip(std::function<void()> skip)
{
    skip_->setVisible(static_cast<bool>(skip));
    skip_->setTitle(textOf("skip_guid"));  // the player may have chosen another language
    skip_->onTap(std::move(skip));
    placeSkip(hole_);
}

bool GuideOverlay::skip()
{
    if (!isShown() || !skip_->isVisible())
        return false;
    skip_->tap();
    return true;
}

// In the upper corner where lines end, or wherever it covers nothing that is lit, and least of what a page says.
void GuideOverlay::placeSkip(const Rect& hole)
{
    const float left = skipSize.width / 2 + 12, right = size().width - left;
    const float end = isRightToLeft() ? left : right, start = left + right - end;
    const float usual = size().height - 184, lower = usual - skipSize.height - margin;
    const auto boxAt = [](Vec2 place) { return Rect{place.x - skipSize.width / 2, place.y - skipSize.height / 2, skipSize.width, skipSize.height}; };
    const auto isInTheWay = [&](Vec2 place) {
        const Rect box = boxAt(place), wide{box.x - margin, box.y - margin, box.width + 2 * margin, box.height + 2 * margin};
        const auto coversNamed = [&wide](std::string_view name) {
            const Node* const node = screen().root().find(name);
            return node && node->isShown() && overlap(wide, node->worldBox()) > 0;
        };
        constexpr std::array others{"btn_top_close", "panel_boxes"};  // of a window, of a hero fight
        return overlap(wide, hole) > 0 || std::ranges::any_of(others, coversNamed);
    };
    const bool reads = hole.width > 0 && isPage();
    Vec2 best{start, usual};
    float least = std::numeric_limits<float>::max();
    for (const Vec2 place : {Vec2{end, usual}, Vec2{start, usual}, Vec2{end, lower}, Vec2{start, lower}}) {
        const float hidden = isInTheWay(place) ? least : reads ? textHidden(boxAt(place)) : 0;
        if (hidden < least) {
            least = hidden;
            best = place;
        }
    }
    skip_->setPlacement({.atX = isRightToLeft() ? size().width - best.x : best.x, .atY = size().height - best.y});
}
