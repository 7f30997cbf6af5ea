/*
 * Fills the city with what moves but can't be built: far land, clouds, water, a ship, a patrol and
 * people in the streets. The constructor sets everything going, and from then on beats, scroll
 * signals and actions drive it. Fire in the city exchanges the people for fighters and later for
 * the fallen; all three share walkers_, so whoever adds the next group empties it first. The
 * opening film uses the same scene with a faster patrol, and the dragon's flights are started from
 * outside.
 */
#include "app/views/city/scene/CityLife.h"

#include "app/constant/WholeDefineSound.h"
#include "app/controllers/base/MakerOf.h"
#include "app/core/Eagle.h"
#include "app/util/Sounds.h"
#include "app/views/city/scene/CityPeople.h"
#include "engine/base/Scheduler.h"
#include "engine/effect/Particles.h"
#include "engine/graphics/Shader.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/ColorLayer.h"

#include <cmath>

using namespace std::chrono_literals;

namespace {

// Far above the fighters and the fallen, whose order is the y of their street and at most 1570.
constexpr int skyOrder = 9000;
constexpr int pathPoints = 14;
constexpr float patrolSpeed = 15;
constexpr float filmSpeed = 60;
constexpr float belowHeader = 150;

// Where people go to and fro, from the ground's upper left.
struct Street {
    Vec2 from;
    Vec2 to;
    AnimeType type = AnimeType::people;
};
// Here y counts downwards from the top. Nodes count upwards, so each use subtracts it from the
// ground's height.
constexpr Street streets[]{
    {{560, 905}, {600, 960}},
    {{715, 905}, {655, 940}},
    {{600, 944}, {684, 940}},
    {{437, 640}, {430, 760}},
    {{437, 880}, {452, 1000}},
    {{845, 830}, {838, 960}},
    {{762, 660}, {842, 700}},
    {{600, 1062}, {690, 1062}},
    {{520, 1040}, {505, 1000}},
    {{665, 1215}, {700, 1280}},
    {{470, 1296}, {300, 1300}},
    {{930, 1336}, {1120, 1344}},
    {{234, 1500}, {230, 1640}},
    {{1040, 1570}, {1042, 1700}},
    {{500, 410}, {570, 425}, AnimeType::animal},
    {{560, 455}, {510, 470}, AnimeType::animal},
    {{720, 415}, {800, 430}, AnimeType::animal},
    {{940, 440}, {990, 420}, AnimeType::animal},
    {{520, 1560}, {560, 1600}, AnimeType::animal},
    {{760, 1580}, {720, 1550}, AnimeType::animal},
};

}

// The sky is made from the ground's content in the initializers, so ground_ has to be declared
// before sky_.
CityLife::CityLife(Node& scene, ScrollView& view, bool isMovie)
    : scene_(scene), ground_(view.content()), sky_(ground_.addChild(std::make_unique<Node>(), skyOrder)), isMovie_(isMovie)
{
    sky_.setName("sky");
    sky_.setSize(ground_.size());
    addFarLand(view);
    addClouds(view);
    addSharderEffect();
    addShip();
    addSoldierLayer();
    addCityPeople();
    addTestModels();
    // Not every ground has these places; one that is missing gets no fire.
    for (const auto* place : {"layer_effect_fire1", "layer_effect_fire2"})
        if (Node* const node = ground_.find(place))
            node->add<Figure>("fire").setScale(0.75f);
}

CityLife::~CityLife()
{
    functionCommon::stopSoundDeffectEx(wings_);  // the film can be skipped during a flight
}

// What lies far away goes along with whoever drags the ground, but slower.
void CityLife::addFarLand(ScrollView& view)
{
    constexpr float lag = 0.4f;
    constexpr int belowGround = -1;
    Node& far = ground_.addChild(std::make_unique<Node>(), belowGround);
    far.addChild(loadLayout("changjing_background")).setPlacement({.left = 0, .bottom = 0});
    // Dividing by the zoom turns the offset into units of the ground. An offset of 300 at zoom 1.5
    // is 200 on the ground, so the far land is shifted by 0.4 * 200 = 80.
    const auto follow = [&far, &view] { far.setPosition({lag * view.offset().x / view.zoom(), 0}); };
    // Kept by the node that it moves, so the connection doesn't outlive it.
    far.keep(view.scrolled().connect(follow));
}

// Their shadows drift over the land from left to right, for ever. They move less than the ground when it is dragged.
void CityLife::addClouds(ScrollView& view)
{
    constexpr float speed = 12.8f;
    constexpr float lag = 0.2f;
    Node& drifting = sky_.add<Node>();
    // The shift for dragging is given to the common parent, so it doesn't disturb the drift, which
    // moves each cloud within it.
    drifting.keep(view.scrolled().connect([&drifting, &view] { drifting.setPosition({lag * view.offset().x / view.zoom(), 0}); }));
    Node& clouds = sky_.addChild(loadLayout("changjing_cloud"));
    // Read while the third cloud is still in its layout. Every cloud that leaves on the right
    // begins again at this x.
    const float begin = clouds.get("layer_cloud_3").position().x;
    for (const auto* name : {"layer_cloud_1", "layer_cloud_2", "layer_cloud_3"}) {
        Node& cloud = clouds.get(name);
        const Vec2 first = cloud.position();
        NodePtr<> free = cloud.detach();  // from now on it stands where it flies
        Node& flying = drifting.add<Node>();
        // Pins the picture to the corner of its new parent, so that only the parent's position
        // counts.
        free->setPlacement({.left = 0, .bottom = 0});
        flying.addChild(std::move(free));
        flying.setPosition(first);
        flying.setOpacity(0.55f);
        flying.keep(onBeat([this, &flying, begin](Seconds time) {
            // Multiplied by the time since the last beat, so the clouds drift equally fast at any
            // frame rate.
            const float x = flying.position().x + speed * float(time.count());
            flying.setPosition({x > ground_.width() ? begin : x, flying.position().y});
        }));
    }
    // Only the emptied layout goes; the three clouds have been taken out of it.
    clouds.remove();
}

void CityLife::addSharderEffect()
{
    // One shader for all the water, so the tiles move in step. It's static because they keep a
    // pointer to it and the beat sets its offset.
    static Shader waves{"maincity_wave"};
    for (const int tile : {7, 9, 10, 11, 12})
        if (Node* const water = ground_.find("maincity_ground_" + std::to_string(tile)))
            water->setShader(&waves);
    ground_.keep(onBeat([offset = 0.0f](Seconds time) mutable {
        constexpr float swing = 6.7f;  // seconds
        // Stays below 1 and starts again at 0. After 3.35 s the offset is 0.5, after 6.7 s the
        // round is complete.
        offset = std::fmod(offset + float(time.count()) / swing, 1.0f);
        waves.set("y_offset", offset);
    }));
}

void CityLife::addTestModels()
{
    Eagle& eagle = sky_.add<Eagle>();
    eagle.setName("eagle");
    eagle.setPosition({ground_.width() / 2, ground_.height() / 2});
}

// It rides at anchor on the lake.
void CityLife::addShip()
{
    Image& ship = ground_.add<Image>("ship");
    const Vec2 anchorage{700, ground_.height() - 1745};
    ship.setPosition(anchorage);
    ship.keep(onBeat([&ship, anchorage, time = 0.0f](Seconds since) mutable {
        time += float(since.count());
        // Always reckoned from the anchorage, so errors don't add up. The ship swings 46 to either
        // side in about 52 s and 2 up and down in about 7 s.
        ship.setPosition(anchorage + Vec2{std::cos(time * 0.12f) * 46, std::sin(time * 0.9f) * 2});
    }));
}

// A horseman and three men on foot, out of the gate and back.
void CityLife::addSoldierLayer()
{
    const Vec2 gate = ground_.get("city_soldier_pos_1").position();
    for (std::size_t i = 0; i < cityArmy_.size(); ++i) {
        cityArmy_[i] = &ground_.add<Townsman>(citySoldier(i == 0 ? "_cavalry" : "_infantry"), patrolSpeed);
        cityArmy_[i]->setPosition(gate);
    }
    // The talk is a child of the horseman, so it rides along above his head.
    Node& said = cityArmy_[0]->addChild(MakerOf<PatrolTalk>::make({}), 99);
    said.setPosition({cityArmy_[0]->width() / 2, cityArmy_[0]->height()});
    runArmyAction();
}

void CityLife::runArmyAction()
{
    std::vector<Vec2> way;
    // Point 1 is the gate, where addSoldierLayer has put them, so the way begins with point 2.
    for (int point = 2; point <= pathPoints; ++point)
        way.push_back(ground_.get("city_soldier_pos_" + std::to_string(point)).position());
    for (std::size_t i = 0; i < cityArmy_.size(); ++i) {
        Walker& soldier = *cityArmy_[i];
        // In single file: each sets out when the one before has gone some steps.
        const float speed = isMovie_ ? filmSpeed : patrolSpeed;
        soldier.setSpeed(speed);
        const bool isLast = i + 1 == cityArmy_.size();
        // Dividing by the speed keeps the same gap of 26 in both cases: the second man waits about
        // 1.7 s on patrol and 0.43 s in the film.
        soldier.rest(Seconds{float(i) * 26 / speed}, [this, &soldier, way, isLast] {
            soldier.walk(way, [this, &soldier, isLast] {
                // All walk equally fast and the last sets out last, so the others have arrived
                // when he does. After 8 s the next round begins from where they stand, as nobody
                // is put back at the gate.
                if (isLast)
                    soldier.rest(8s, [this] { runArmyAction(); });
            });
        });
    }
}

void CityLife::emptyHosts()
{
    // Some may have been removed by others meanwhile, so each reference is checked.
    for (const NodeRef<>& walker : walkers_)
        if (walker)
            walker->remove();
    walkers_.clear();
}

void CityLife::addCityPeople()
{
    const auto point = [this](Vec2 place) { return Vec2{place.x, ground_.height() - place.y}; };
    for (const Street& street : streets)
        walkers_.emplace_back(ground_.add<MainCityAnime>(MainCityAnime::Way{point(street.from), point(street.to), street.type}));
}

void CityLife::setBurning(bool isBurning)
{
    // Being told the same state twice changes nothing; otherwise a second red glow would be laid
    // over the first.
    if (isBurning == std::exchange(isBurning_, isBurning))
        return;
    emptyHosts();
    if (!isBurning) {
        // Otherwise the battle would still end after the fire, and soldierDead would replace the
        // people with the fallen.
        timerBattle_.end();
        if (redsp_)
            redsp_->remove();
        return addCityPeople();
    }
    addCityPeopleBattle();
    Node& glow = scene_.add<Node>();
    // Hung on the scene and not on the ground, so the glow stays in place when the ground is
    // dragged. Outside the film it leaves the upper 150 free for the header.
    glow.setPlacement({.left = 0, .right = 0, .top = isMovie_ ? 0 : belowHeader, .bottom = 0});
    glow.add<ColorLayer>(Color{190, 30, 10, 84}).setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    glow.add<Image>("sceneRed").setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    // It covers nearly everything, and the ground below must still be touched.
    glow.setTouchable(false);
    glow.setOpacity(0);
    // A round takes 3 s: half of it dark, then the glow rises and falls in 750 ms each.
    glow.run(forever(sequence(delay(1500ms), fadeTo(750ms, 0.8f), fadeTo(750ms, 0))));
    redsp_ = glow;
}

// Two and two fight in the streets. After half a minute it is quiet.
void CityLife::addCityPeopleBattle()
{
    for (const Street& street : streets) {
        if (street.type == AnimeType::animal)
            continue;
        const Vec2 place{street.from.x, ground_.height() - street.from.y};
        for (const bool isEnemy : {false, true}) {
            // The order is the distance from the upper edge, so whoever stands lower in the
            // picture is drawn in front.
            Figure& soldier = ground_.addChild(std::make_unique<Figure>(isEnemy ? "orc_infantry_red" : citySoldier("_infantry")), int(street.from.y));
            soldier.setScale(0.72f);
            // The two stand 28 apart with the enemy on the right, so he is the one who has to look
            // left.
            soldier.setPosition(place + Vec2{isEnemy ? 14.0f : -14.0f, 0});
            soldier.lookLeft(isEnemy);
            soldier.play("attack");
            walkers_.emplace_back(soldier);
        }
    }
    timerBattle_ = scheduler().after(30s, [this] { soldierDead(); });
}

void CityLife::soldierDead()
{
    emptyHosts();
    for (const Street& street : streets) {
        if (street.type == AnimeType::animal)
            continue;
        Image& fallen = ground_.addChild(std::make_unique<Image>("soldier_dead"), int(street.from.y));
        fallen.setPosition({street.from.x, ground_.height() - street.from.y});
        // Kept with the walkers, so the fallen are cleared away when the burning ends.
        walkers_.emplace_back(fallen);
    }
}

void CityLife::addSceneFireEx()
{
    // A second call adds no more fires while the first ones are there.
    if (firedArmature_)
        return;
    Node& fires = scene_.addChild(loadLayout("scence_opening"), 2);
    fires.setTouchable(false);
    firedArmature_ = fires;
}

void CityLife::addSoldierDeadMovie()
{
    for (int number = 1; number <= pathPoints; ++number)
        if (Node* const place = ground_.find("movie_soldier_dead_" + std::to_string(number))) {
            Image& fallen = place->add<Image>("soldier_dead_1");
            fallen.setPlacement({.middleX = true, .middleY = true});
            fallen.setOpacity(0);
            fallen.run(fadeIn(1s));
        }
}

void CityLife::showDargon(const Flight& flight)
{
    // Dragon and shadow are made together at the first flight and used again for later ones. The
    // sound of rising is therefore heard only once.
    if (!actorDargon_) {
        Figure& dragon = sky_.addChild(std::make_unique<Figure>("99999999"), 99);
        dragon.play("walk");
        dragon.setScale(1.25f);
        actorDargon_ = dragon;
        dargonBlack_ = sky_.add<Image>("FireDargon_shadow");
        functionCommon::playSoundDeffect("dragon_rises");
    }
    Figure& dragon = *actorDargon_.get();
    Image& shadow = *dargonBlack_.get();
    Particles& breath = dragon.add<Particles>("dragon_breath");
    breath.setTrailing(true);
    // The loop of the last flight must stop before wings_ is overwritten, or nobody could end it
    // any more.
    functionCommon::stopSoundDeffectEx(wings_);
    wings_ = functionCommon::playSoundDeffectEx(SoundFile::Dragon_Fly, true);
    landing_ = scheduler().after(std::chrono::duration_cast<Duration>(flight.time), [this] { functionCommon::stopSoundDeffectEx(wings_); });
    const auto breathe = [] { functionCommon::playSoundDeffectEx(SoundFile::Dragon_Fired); };
    // Three breaths, at 0, 0.8 and 1.6 s, however long the flight lasts.
    dragon.run(sequence(call(breathe), delay(800ms), call(breathe), delay(800ms), call(breathe)));

    const Vec2 middle{ground_.width() / 2, ground_.height() / 2};
    const Vec2 from = flight.pos.value_or(middle + Vec2{300, 0});
    // Without a target this only gives a direction, slightly upwards to the left; the dragon then
    // stays where it is.
    const Vec2 to = flight.targetPos.value_or(from + Vec2{-100, 30});
    const bool isToTheRight = to.x > from.x;
    // The mouth is near the front edge of the picture, which changes sides with the direction.
    breath.setPosition({dragon.width() * (isToTheRight ? 0.9f : 0.1f), dragon.height() * 0.6f});
    dragon.lookLeft(!isToTheRight);
    dragon.setRotation(flight.rotation);
    dragon.setPosition(from);
    const Vec2 below = isToTheRight ? Vec2{70, -70} : Vec2{-70, -70};
    shadow.setPosition(from + below);
    // Set back to 1, since the last flight has left the shadow larger.
    shadow.setScale(1);
    shadow.run(scaleTo(3s, 3.5f));
    if (!flight.targetPos)
        return;
    dragon.run(moveTo(flight.time, to));
    // The same time and the same distance keep the shadow with its dragon. On a flight from 900,
    // 900 to 500, 700 it goes from 830, 830 to 430, 630.
    shadow.run(moveTo(flight.time, to + below));
}
