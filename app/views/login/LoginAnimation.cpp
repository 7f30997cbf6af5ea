/*
 * Builds the storm from the "login" layout and keeps it going with three repeating timers: near
 * bolts, far bolts and the glow in the sky. Where bolts may strike is read from marker nodes when
 * the node is entered, and strike() then picks among these places at random. Its flashes remove
 * themselves, and dropping the timers stops new ones.
 */
#include "app/views/login/LoginAnimation.h"

#include "engine/base/Scheduler.h"
#include "engine/effect/Figure.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Screen.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <random>

using namespace std::chrono_literals;

LoginAnimation::LoginAnimation()
{
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    Node& layout = addChild(loadLayout("login"));
    bindNodes(layout, {{"cloud", cloud}, {"img_anime", img_anime}, {"glow1", glow1}, {"glow2", glow2}});
    cloud->run(forever(rotateBy(90s, 360)));
    // Where they are depends on the display.
    whenEntered([this] {
        screen().root().settle();
        // takePlaces() removes the markers it reads, so reading again on a second entry would
        // replace the places with an empty list.
        if (near_.empty())
            near_ = takePlaces("shandian_");
        if (far_.empty())
            far_ = takePlaces("shandian2_");
    });
    addCaller();
    glow1->setOpacity(0);
    glow2->setOpacity(0);

    timers_.push_back(scheduler().every(3s, [this] { strike("halo_lightning_bolt_1_", near_, 3); }));
    timers_.push_back(scheduler().every(1s, [this] { strike("halo_lightning_bolt_2_", far_, 7); }));
    timers_.push_back(scheduler().every(10s, [this] { updateSkyLight(); }));
    updateSkyLight();
}

// The layout shows with pictures where lightning may strike; they are not seen themselves.
std::vector<LoginAnimation::Place> LoginAnimation::takePlaces(const std::string& name)
{
    std::vector<Place> places;
    // The markers must be numbered from 1 without a gap: with 1, 2 and 4 the search ends after
    // two.
    while (Node* place = img_anime->find(name + std::to_string(places.size() + 1))) {
        places.push_back({place->position(), place->scale(), place->rotation(), place->opacity()});
        place->remove();
    }
    return places;
}

// He leans into the wind, and turns from one side to the other.
void LoginAnimation::addCaller()
{
    Figure& caller = addChild(std::make_unique<Figure>("10003"), 3);
    caller.setName("Logining");
    caller.setPlacement({.bottom = 240, .middleX = true});
    caller.setScale(4);
    caller.setRotation(-10);
    caller.play("cast");
    caller.run(forever(sequence(delay(2s), call([&caller] { caller.lookLeft(!caller.looksLeft()); }))));
}

// A bolt grows within a few pictures. Each begins with another one, so that no two are alike.
void LoginAnimation::strike(const std::string& bolt, std::vector<Place>& places, std::size_t count)
{
    constexpr int pictures = 4, shown = 12;
    static std::mt19937 random{std::random_device{}()};
    // Shuffling and then taking the first few gives each bolt of one strike a place of its own.
    std::shuffle(places.begin(), places.end(), random);
    for (std::size_t i = 0; i < std::min(count, places.size()); ++i) {
        const int first = std::uniform_int_distribution{0, pictures - 1}(random);
        // The pictures are numbered 1 to 4 and go round: with first = 2 the steps 0 to 3 show 3,
        // 4, 1, 2.
        const auto picture = [bolt, first](int step) { return bolt + std::to_string((first + step) % pictures + 1); };
        Image& flash = img_anime->add<Image>(picture(0));
        flash.setPosition(places[i].position);
        flash.setScale(places[i].scale);
        flash.setRotation(places[i].rotation);
        flash.setOpacity(places[i].opacity);
        // Twelve steps in 600ms make 50ms for each picture and three rounds of the four. At the
        // very end step 12 wraps round to the first picture again.
        flash.run(sequence(eachPart(600ms, [&flash, picture](float part) { flash.setPicture(picture(int(part * shown))); }), removeSelf()));
    }
}

void LoginAnimation::updateSkyLight()
{
    // The second glow starts at 1200ms, while the first is still fading until 1270ms, so the light
    // seems to pass on.
    glow1->run(sequence(delay(1s), fadeIn(30ms), fadeOut(240ms)));
    glow2->run(sequence(delay(1200ms), fadeIn(30ms), fadeOut(240ms)));
}
