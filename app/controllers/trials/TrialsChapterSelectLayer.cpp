/*
 * Draws a chapter as a tall scrolling land with its places along a winding road. `chapterPoint`
 * gives the point for each order number, and places, marks, walker and scrolling all start from
 * it, so they stay together. Everything that changes hangs on `ground_` above the picture.
 * `addPlace` has to run before `showVictory`, which finds the place and its captain by name. The
 * scroll position is handed to the trials manager on exit and read again by `showNext`.
 */
#include "app/controllers/trials/TrialsChapterSelectLayer.h"

#include "app/battleModule/creature/CreatureFactory.h"
#include "app/config/DescriptionLT.h"
#include "app/core/ChapterFigure.h"
#include "app/core/FigureHeight.h"
#include "app/core/Landscape.h"
#include "app/models/trials/TrialsMgr.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"
#include "engine/widget/ScrollView.h"

#include <algorithm>
#include <array>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr Size landSize{640, 1500};
constexpr float figureScale = 1.9f;
constexpr float captainScale = 1.8f, tallest = 112;
constexpr Vec2 besideCaptain{84, -30};
constexpr Seconds clouds = 1600ms;  // until they have parted

// The captain stands on his place, so whoever comes stops a little before it.
Vec2 standAt(int order)
{
    // Each third place belongs to a captain, and the walker stops on the side towards the middle.
    // Order 3 lies at (520, 170), so he stands at (436, 140).
    constexpr int captainEach = 3;
    const Vec2 point = chapterPoint(order);
    if (order % captainEach != 0)
        return point + Vec2{0, 10};
    return point + (point.x > landSize.width / 2 ? Vec2{-besideCaptain.x, besideCaptain.y} : besideCaptain);
}

}

// To and fro, three places a row, from the lower edge upwards. tools/art draws the road through the same points.
Vec2 chapterPoint(int order)
{
    // Orders count from 1. Even rows run left to right and odd ones back, so the road climbs
    // straight from order 3 at (520, 170) to order 4 at (520, 386).
    constexpr std::array across{118.f, 322.f, 520.f};
    constexpr float lowest = 1330, row = 216, bend = 26;
    const int line = (order - 1) / 3, place = (order - 1) % 3;
    const bool isForth = line % 2 == 0;
    // Only the middle place is moved, up in rows that run right and down in those that run back.
    // Order 5 gets 1330 - 216 + 26 = 1140 from the top, which is 360 from below.
    const float down = lowest - row * float(line) + (place == 1 ? (isForth ? -bend : bend) : 0);
    return {across[std::size_t(isForth ? place : 2 - place)], landSize.height - down};
}

std::string_view chapterLand(int mapIndex)
{
    constexpr std::array<std::string_view, 8> lands{
        "chapter_desert", "chapter_steppe", "chapter_forest", "chapter_fen", "chapter_snow", "chapter_ice", "chapter_grave", "chapter_moor"};
    // Indexes start at 1. Those outside the list take the nearest end: 0 gives the first land and
    // 9 the last.
    return lands[std::size_t(std::clamp(mapIndex, 1, 8) - 1)];
}

TrialsChapterSelectLayer::TrialsChapterSelectLayer(int mapIndex) : mapIndex_(mapIndex)
{
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    setUpright(true);
    scroll_ = &add<ScrollView>();
    scroll_->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    scroll_->setInnerSize(landSize);
    auto& picture = scroll_->content().add<Image>(chapterLand(mapIndex));
    picture.setSize(landSize);
    picture.placeAt({});
    ground_ = &scroll_->content().add<Node>();
}

void TrialsChapterSelectLayer::clear()
{
    // Marks and walker hang here too and go with the places, while the picture stays. They have to
    // be added again afterwards.
    ground_->removeChildren();
}

void TrialsChapterSelectLayer::addPlace(const Place& place)
{
    Node& holder = ground_->add<Node>();
    holder.setSize({100, 130});
    // `showVictory` and the guide of a place look for it under this name.
    holder.setName("zone_" + std::to_string(place.zone));
    const Vec2 point = chapterPoint(place.order);
    constexpr Vec2 stone{50, 46};  // of the layout
    holder.placeAt(point - stone);
    // Places further down get the higher order, so they stand in front of those behind them.
    holder.setOrder(-int(point.y));
    Node& layout = holder.addChild(loadLayout("chapter_place"));
    const bool isClosed = place.state == Place::Closed;
    if (place.captain) {
        const auto vo = CreatureVO::get("creature");
        vo->camp = CreatureVODefine::CAMP_DEFFENCE;
        auto& captain = CreatureFactory::add<ChapterFigure>(holder, "Node3D", vo, this, std::to_string(place.captain));
        captain.setName("captain");
        // Tall figures are shrunk to fit: a head at 80 gives 112 / 80 = 1.4, while one at 50 would
        // give 2.24 and is held at 1.8. Taking at least 1 avoids a division by zero.
        captain.setScale(std::min(captainScale, tallest / std::max(1.0f, headOf(captain.figure()))));
        captain.setPosition(stone + Vec2{0, -16});
        // Captains on the right half look left, towards the middle of the land.
        captain.lookLeft(point.x > landSize.width / 2);
        captain.setOrder(-1);
        if (isClosed) {  // what waits further on is only guessed at
            captain.setTint(Color::hex(0x606A74));
            captain.setPaused(true);
        }
        layout.get("img_stone").setVisible(false);
        layout.get("panel_number").setVisible(true);
        layout.get<Label>("lab_captain").setText(place.number);
    } else {
        layout.get<Label>("lab_number").setText(place.state == Place::Won ? "" : place.number);
        layout.get("img_won").setVisible(place.state == Place::Won);
        if (place.state == Place::Won && place.good != 0) {
            auto& good = layout.get<Image>("img_good");
            good.setPicture(DescriptionLT::GetIcon(place.good));
            good.setVisible(true);
        }
        layout.get("img_stone").setOpacity(isClosed ? 0.75f : 1);
    }
    // Negative stars hide the row altogether; 0 shows it with three empty ones.
    layout.get("row_stars").setVisible(place.stars >= 0);
    // Only the missing ones change their picture: with 2 stars, just the third turns empty.
    for (int star = 1; star <= 3; ++star)
        if (star > place.stars)
            layout.get<Image>("img_star_" + std::to_string(star)).setPicture("lv_star_empty");
    if (place.tapped)
        holder.onTap(place.tapped);
}

// Once the clouds have parted. He stands there again for whoever wants to beat him once more.
void TrialsChapterSelectLayer::showVictory(int zone)
{
    Node& holder = ground_->get("zone_" + std::to_string(zone));
    auto& captain = holder.get<Figure>("captain");
    // After 1.6 s he falls, from 3.0 s he fades, and at 4.2 s he is back in his idle pose and
    // fades in.
    captain.run(sequence(delay(clouds), call([&captain] { captain.playOnce("death"); }), delay(1400ms), fadeOut(300ms), delay(900ms),
                         call([&captain] { captain.play("idle"); }), fadeIn(400ms)));
    Node& stars = holder.get("row_stars");
    stars.setOpacity(0);
    stars.setScale(2.2f);
    // Starts at 1.6 + 1.4 = 3.0 s, just as the captain begins to fade.
    stars.run(sequence(delay(clouds + Seconds{1.4}), together(fadeIn(250ms), eased(ease::in, scaleTo(300ms, 1)))));
}

void TrialsChapterSelectLayer::markNext(int order)
{
    auto& circle = ground_->add<Image>("rune_circle");
    circle.setSize({150, 84});
    circle.setPosition(chapterPoint(order) + Vec2{0, -14});
    circle.setTint(Color::hex(0x7FE0B0, 170));
    // Places have minus their height as order, so this lies beneath all that stand within the
    // land.
    circle.setOrder(-landSize.height);
    circle.run(forever(sequence(fadeTo(900ms, 0.35f), fadeTo(900ms, 0.8f))));
    auto& arrow = ground_->add<Image>("sign_arrow_down_bold");
    arrow.setSize({34, 34});
    // At a captain's place the arrow hangs higher, to clear his head.
    arrow.setPosition(chapterPoint(order) + Vec2{0, order % 3 == 0 ? 112.f : 62.f});
    arrow.setTint(Color::hex(0xF7C95A));
    arrow.setOrder(1);
    arrow.setTouchable(false);
    beginMoveUp(arrow);
}

void TrialsChapterSelectLayer::addWalker(int hero, int order, bool comesFromBefore, int before)
{
    // The marks come with the walker, so a caller who adds him need not call `markNext` as well.
    markNext(order);
    const Vec2 place = standAt(order);
    auto& walker = CreatureFactory::add<ChapterFigure>(*ground_, "Node3D", CreatureVO::get("hero"), this, std::to_string(hero));
    walker.setName("walker");
    walker.setScale(figureScale);
    walker.setOrder(2);
    walker.setTouchable(false);
    walker.initAnimation();
    if (!comesFromBefore) {
        walker.setPosition(place);
        walker.setModelFaceing(chapterPoint(order), place);
        return;
    }
    constexpr Seconds leg = 900ms;
    walker.setPosition(standAt(before));
    std::vector<Vec2> way;
    // He passes each place in between: from 2 to 4 the way has the stops 3 and 4. The first stop
    // is not `before`, where he already stands.
    for (int point = before + 1; point < order; ++point)
        way.push_back(standAt(point));
    way.push_back(place);
    // The clouds have to part first.
    walker.rest(clouds, [&walker, leg, way] { walker.runToNextPosWithLine(leg, way); });
}

void TrialsChapterSelectLayer::showPlace(int order, bool isSlow)
{
    scroll_->showPoint({landSize.width / 2, chapterPoint(order).y + 60}, isSlow ? Seconds{0.8} : Seconds{});
}

void TrialsChapterSelectLayer::showNext(int order, bool isNews)
{
    // The same order again changes nothing, so a refresh does not undo the player's own scrolling.
    const int before = std::exchange(next_, order);
    if (before == order)
        return;
    const auto& left = trialsMgr().GetPVEZonePos();
    // The remembered point is used only on the first call, without news and for the same map;
    // otherwise the next place is brought into view.
    if (before == 0 && !isNews && left && left->index == mapIndex_)
        scroll_->showPoint(left->pos);
    else
        showPlace(order);
}

void TrialsChapterSelectLayer::onExit()
{
    // Kept together with the map index, so that another chapter does not take over this position.
    trialsMgr().SetPVEZonePos(scroll_->shownPoint(), mapIndex_);
    Node::onExit();
}
