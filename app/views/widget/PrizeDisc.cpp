/*
 * Turns a wheel of prizes in whole turns until an answer is there, then slows it down onto the
 * chosen place. spin starts the turning, and turnOn repeats itself and looks at the end of each
 * turn whether stopAt has left a stop_ to run. Without one it gives up after a set number of turns
 * and tells the host, who then calls rest. turnTo does the drawing for all of these, and under_
 * remembers the place at the pointer, from which the next way is measured.
 */
#include "app/views/widget/PrizeDisc.h"

#include "app/logic/event/EventRules.h"
#include "app/util/NumberTexts.h"
#include "app/util/Sounds.h"
#include "app/util/Taps.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"

#include <cmath>
#include <numbers>
#include <utility>

using namespace std::chrono_literals;

namespace {

// Makes the kind "disc" known to layouts while statics are initialised.
const bool isDiscKnown = (addKind<PrizeDisc>("disc"), true);

constexpr std::size_t places = EventRules::placesOfWheel;
constexpr float sector = 360.0f / places;
constexpr float radius = 196;       // on which the prizes stand
constexpr Seconds fullTurn = 500ms;
constexpr int patience = 11;        // as many turns without an answer
constexpr float lamp = 18;          // from one lamp of the rim to the next
constexpr int lampsOfTurn = 6;      // how often they change during a turn

}

PrizeDisc::PrizeDisc()
{
    Node& layout = addChild(loadLayout("prize_disc"));
    setSize(layout.size());
    setUpright(true);
    bindNodes(layout, {{"img_disc", img_disc}, {"img_rim", img_rim}, {"btn_hub", btn_hub}});
    for (std::size_t i = 0; i < places; ++i) {
        Node& place = layout.get("prizes").addChild(loadLayout("prize_place"));
        place.setName("prize_" + std::to_string(i + 1));
        place.setAnchor({0.5f, 0.5f});
        places_.push_back(&place);
    }
    // Starts with question marks and, through turnTo, gives the places their first positions; the
    // nodes must be bound and the places made by then.
    show({});
}

void PrizeDisc::show(const std::vector<Prize>& prizes)
{
    for (std::size_t i = 0; i < places; ++i) {
        const bool isKnown = i < prizes.size();
        const bool isWon = isKnown && prizes[i].isWon;
        Node& place = *places_[i];
        auto& icon = place.get<ItemIcon>("icon");
        icon.setVisible(isKnown && !isWon);
        place.get("img_unknown").setVisible(!isKnown);
        place.get("img_won").setVisible(isWon);
        // Unknown and won places count as 1, which hides the label along with that of a single
        // item. Prizes beyond the number of places are ignored.
        const std::int64_t count = isKnown && !isWon ? prizes[i].gain.count : 1;
        place.get("lab_count").setVisible(count > 1);
        place.get<Label>("lab_count").setText("\u00D7 " + functionCommon::convertNumberToK(double(count)));
        if (isKnown)
            icon.setIconByOid(prizes[i].gain.objectid);
    }
    turnTo(angle_);
}

void PrizeDisc::setHub(const std::string& title, Gain price)
{
    btn_hub->get<Label>("lab_hub").setText(title);
    functionCommon::setPrice(*btn_hub, price.objectid, price.count);
}

void PrizeDisc::turnTo(float degrees)
{
    // Taken before angle_ changes, to notice when a sector's border is passed: with sectors of 36
    // degrees, going from 35 to 37 changes 0 to 1 and clicks once.
    const int passed = int(angle_ / sector);
    angle_ = std::fmod(degrees, 360.0f);
    if (isTurning_ && int(angle_ / sector) != passed)
        functionCommon::playSoundDeffectEx(Sound::RouletteBegin);  // a click at each pin
    img_disc->setRotation(angle_);
    const Vec2 middle{width() / 2, width() / 2};  // of the node that holds them
    for (std::size_t i = 0; i < places; ++i) {
        // Angle 0 is at the top and grows clockwise, hence sine for x and minus cosine for y. The
        // places are moved rather than rotated, which keeps them upright. At angle_ 0 the second
        // of ten stands about 115 right of the middle and 159 above it.
        const float turn = (angle_ + sector * float(i)) * std::numbers::pi_v<float> / 180;
        places_[i]->setPlacement({.atX = middle.x + radius * std::sin(turn), .atY = middle.y - radius * std::cos(turn)});
    }
    // Every second lamp is lit: turned by one, the others are.
    if (isTurning_)
        img_rim->setRotation(int(angle_ / 360 * lampsOfTurn) % 2 ? lamp : 0);
}

void PrizeDisc::spin(std::function<void()> unanswered)
{
    // A second call during a turn is ignored, and its callback is dropped.
    if (std::exchange(isTurning_, true))
        return;
    unanswered_ = std::move(unanswered);
    turnOn(patience);
}

// It turns on until the answer is here, and then stops from where it last rested.
void PrizeDisc::turnOn(int turns)
{
    animate(fullTurn, [this, turns, from = angle_](float part) {
        // After rest the remaining frames of this animation do nothing.
        if (!isTurning_)
            return;
        turnTo(from + 360 * part);
        if (part < 1)
            return;
        // An answer waits for the end of the turn, where the disc is back at its resting angle,
        // from which stopAt reckons the way. Each callback is taken out of its member before it
        // runs, so it can set that member again. The host must have passed a callback to spin, as
        // calling an empty std::function throws. Giving up leaves isTurning_ set until the host
        // calls rest.
        if (stop_)
            std::exchange(stop_, nullptr)();
        else if (turns > 1)
            turnOn(turns - 1);
        else
            std::exchange(unanswered_, nullptr)();
    });
}

// The place counts from 0, in the order given to show.
void PrizeDisc::stopAt(std::size_t place, std::function<void()> rested)
{
    stop_ = [this, place, rested = std::move(rested)] {
        // One whole turn plus the sectors still missing. With ten places, going from 2 to 5 takes
        // 7 sectors, 252 + 360 = 612 degrees, which at 500 ms a turn lasts 1.7 seconds.
        const float way = float((places + under_ - place) % places) * sector + 360;
        under_ = place;
        // It begins as fast as it has turned.
        animate(fullTurn * 2 * (way / 360), [this, way, rested, from = angle_](float part) {
            turnTo(from + way * ease::out(part));
            if (part < 1)
                return;
            // Cleared before the last turnTo, so that setting the exact angle makes no click, and
            // before rested, so that the host may spin again from there. The exact angle drops
            // what rounding has added: place 5 of ten rests at 180.
            isTurning_ = false;
            turnTo(-sector * float(under_) + 360);
            functionCommon::playSoundDeffect(Sound::RouletteEnd);
            if (rested)
                rested();
        });
    };
    // Without a spin under way the stop runs at once, with no clicks and with the lamps still.
    if (!isTurning_)
        std::exchange(stop_, nullptr)();
}

// Goes back to the place that was last under the pointer and forgets an answer that still waits.
void PrizeDisc::rest()
{
    stop_ = nullptr;
    isTurning_ = false;
    turnTo(360 - sector * float(under_));
}
