/*
 * Moves a marching company along its track, with a plate for name and time, and lets it fight at
 * the end. showOwner finds out whose march it is and builds the company; setOff turns the
 * remaining seconds into a moment of arrival, from which step works out the place on each beat.
 * The clock text is renewed once a second, and draw lays the chevrons under the track. The company
 * has to exist before step runs, so the constructor calls showOwner first.
 */
#include "app/views/march/MapArmyAnimationLayer.h"

#include "app/component/events/WorldEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/WholeDefineSound.h"
#include "app/core/Chance.h"
#include "app/logic/general/TextRules.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/util/Sounds.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/march/DispatchLayer.h"
#include "app/views/march/MarchCompany.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr float betweenChevrons = 18;
constexpr float companyScale = 1.1f;
constexpr float attackTime = 6;  // seconds

std::string_view chevronOf(MarchSide side)
{
    // In the order of MarchSide, as are the styles below: another side needs an entry in both.
    constexpr std::array pictures{"march_own", "march_ally", "march_enemy", "march_other"};
    return pictures[std::size_t(side)];
}

std::string_view timeStyleOf(MarchSide side)
{
    constexpr std::array styles{"label.enough", "label.own", "label.enemy", "label"};
    return styles[std::size_t(side)];
}

bool isMineOrFriends(std::int64_t player)
{
    if (player == playerMgr().GetPlayerid())
        return true;
    const PlayerRecordPtr record = player > 0 ? otherMgr().GetPlayerDataEx(player) : nullptr;
    // Alliance 0 means none; without this test two players without an alliance would pass for
    // friends.
    return record && record->aid() != 0 && record->aid() == ownAlliance::id();
}

}

MarchSide sideOf(const tutorial::BattleQueuePB& march)
{
    const std::int64_t owner = march.armyinfo().playerid();
    if (owner == playerMgr().GetPlayerid())
        return MarchSide::Own;
    if (isMineOrFriends(owner))
        return MarchSide::Ally;
    // Whoever marches against the player or his friends is an enemy. If the map doesn't know the
    // target, the march counts as somebody else's.
    const BlockPtr target = worldMapMgr().GetPointData(march.target());
    return target && isMineOrFriends(target->ownerID()) ? MarchSide::Enemy : MarchSide::Other;
}

MapArmyAnimationLayer::MapArmyAnimationLayer(MarchPtr march, Vec2 out, Vec2 target, Node& plates)
    : march_(std::move(march)), out_(out), target_(target)
{
    plate_ = plates.add<Node>();
    plate_->setOrder(1);
    Node& plate = plate_->addChild(loadLayout("march_plate"));
    // The company is looked up at the tap, because showOwner may have put another in its place.
    plate.onTap([this] { company_->tap(); });
    lab_name = &plate.get<Label>("lab_name");
    lab_time = &plate.get<Label>("lab_time");
    // This makes the company that setOff moves. It steps once itself while arrival_ is still zero,
    // and setOff puts that right at once.
    showOwner();
    setOff();
    keep(onBeat([this](Seconds) { step(); }));
    keep(otherMgr().addModuleEventListener([this](const PlayerEvent&) { showOwner(); }));
    timer_ = engine::scheduler().every(1s, [this] { showTime(); });
}

void MapArmyAnimationLayer::onCleanup()
{
    // The plate hangs in another node than the march, so it wouldn't go with it.
    if (plate_)
        plate_->remove();
}

// Only the newest record is counted down.
void MapArmyAnimationLayer::setMarch(MarchPtr march)
{
    const std::int64_t before = std::exchange(march_, std::move(march))->timeinfo().remaining();
    // A fall from 40 to 25 seconds sets a new arrival. A difference of one or two seconds is left
    // alone, so that the company doesn't jump.
    if (std::abs(before - march_->timeinfo().remaining()) > 2)  // somebody has hurried it
        setOff();
    showOwner();
}

// What isn't known of him yet comes later.
void MapArmyAnimationLayer::showOwner()
{
    const PlayerRecordPtr owner = otherMgr().GetPlayerData(march_->armyinfo().playerid()).player;
    const MarchSide side = sideOf(*march_);
    lab_name->setText(functionCommon::KillSign(owner->playername()));
    applyStyle(*lab_name, side == MarchSide::Own ? "label.own" : "label.other");
    // Player events come for others too, so the company is built again only when side or look has
    // changed. The -1 that look_ starts with lets the first call through, even for a march of his
    // own.
    if (side == side_ && owner->marchicon() == look_)
        return;
    side_ = side;
    look_ = owner->marchicon();
    chevron_ = &engine::pictures().frame(chevronOf(side));
    applyStyle(*lab_time, timeStyleOf(side));
    if (company_)
        company_->remove();
    company_ = &add<MarchCompany>(look_, side == MarchSide::Enemy || side == MarchSide::Other, companyScale);
    // march_ is read at the tap, so the window gets the record that setMarch brought last.
    company_->onTap([this] { openWindow<DispatchLayer>(march_); });
    // A company built later knows nothing of the former one's state: touch, direction and action
    // have to be given to it again.
    company_->setTouchable(!isOnPlan_);
    company_->head(target_ - out_);
    company_->play(isFighting_ ? "attack" : "walk");
    step();
}

void MapArmyAnimationLayer::setOff()
{
    // A fixed moment on the scheduler's clock lets step move smoothly between the whole seconds of
    // the record.
    arrival_ = engine::scheduler().now() + std::chrono::seconds{march_->timeinfo().remaining()};
    step();
    showTime();
}

void MapArmyAnimationLayer::showOnPlan(float highest)
{
    highest_ = highest;
    // Remembered for showOwner, which would otherwise make the next company touchable again.
    isOnPlan_ = true;
    company_->setTouchable(false);
    lab_name->parent()->setTouchable(false);
    constexpr float oneLine = 34;
    lab_name->setVisible(false);
    lab_name->parent()->setHeight(oneLine);
    head_ = 66;
    step();
}

void MapArmyAnimationLayer::raisePlate(float by, Seconds sinceLast)
{
    constexpr float sinking = 250;  // units a second
    // It rises at once but sinks by 250 units a second at the most: from 50, with nothing to
    // avoid, it stands at 25 after a tenth of a second.
    raised_ = std::max(by, raised_ - sinking * float(sinceLast.count()));
    plate_->setPosition(platePlace_ + Vec2{0, raised_});
}

Vec2 MapArmyAnimationLayer::armyPlace() const
{
    return company_->position();
}

float MapArmyAnimationLayer::speed() const
{
    return (target_ - out_).length() / std::max(1.0f, float(march_->timeinfo().interval()));
}

bool MapArmyAnimationLayer::isInView() const
{
    const Vec2 place = company_->worldBox().middle();
    const engine::Size view = engine::screen().size();
    return isShown() && place.x > 0 && place.x < view.width && place.y > 0 && place.y < view.height;
}

void MapArmyAnimationLayer::step()
{
    const auto left = std::max(0.0f, float(Seconds{arrival_ - engine::scheduler().now()}.count()));
    // At least the time left, so that the share below doesn't start under zero when the record's
    // interval is shorter, and at least 1 for the division.
    const auto whole = std::max({1.0f, left, float(march_->timeinfo().interval())});
    // The blows take 6 seconds, or half of a short march: 4 of 8. So some time for walking
    // remains, and the divisor below stays above zero.
    const float fight = before_ > 0 ? std::min(attackTime, whole / 2) : 0;
    const Vec2 way = target_ - out_;
    const float length = std::max(1.0f, way.length());
    // It reaches 1 when the fight begins, not at the arrival: of 100 seconds with 6 for the fight,
    // the company stands still after 94.
    const float share = std::clamp((whole - left) / (whole - fight), 0.0f, 1.0f);
    // It stops before_ units short of the target, but not before the middle: 120 of 400 leave 0.7
    // of the way, 300 of 400 would leave 0.25 and become 0.5.
    company_->setPosition(out_ + way * (share * std::max(0.5f, 1 - before_ / length)));
    // The banner is carried behind the leader, so it is low when he walks up the map and high when
    // he walks down: the plate gets 22 more units straight up, 64 to the side and 106 straight
    // down.
    const float banner = look_ > 8000 ? 64 - 42 * way.y / length : 0;  // it follows the leader
    const bool fights = before_ > 0 && left <= fight;
    constexpr float belowFeet = -64;
    const bool hidesEnemy = fights && way.y > 0;  // who stands above the army
    platePlace_ = company_->position() + Vec2{0, hidesEnemy ? belowFeet : head_ + std::max(0.0f, banner)};
    platePlace_.y = std::min(platePlace_.y, highest_);
    plate_->setPosition(platePlace_ + Vec2{0, raised_});
    const auto now = engine::scheduler().now();
    // One stroke is heard every 500 to 900 milliseconds, and none from a fight outside the screen.
    if (fights && now >= nextStroke_ && isInView()) {
        functionCommon::playSoundDeffectEx("map_fight");
        nextStroke_ = now + std::chrono::milliseconds{drawNumber(500, 900)};
    }
    // Past here comes only the change between walking and fighting; playing the action on each
    // beat would start it over and over.
    if (fights == isFighting_)
        return;
    isFighting_ = fights;
    company_->play(fights ? "attack" : "walk");
    // The battle sound belongs to the first second. Of a fight of 6 seconds it is heard with 5.5
    // left, but not by somebody who comes upon it with 3 left.
    if (fights && left > fight - 1)
        functionCommon::playSoundDeffect(Sound::BATTLE);
}

// Whoever is struck may have come into view only now.
void MapArmyAnimationLayer::showTime()
{
    lab_time->setText(functionCommon::getTimeStringBySeconds(march_->timeinfo().remaining()));
    if (isFighting_)
        gViewEvent.dispatchEvent(event_change_monster_status{march_->target(), march_->out()});
}

void MapArmyAnimationLayer::draw(Canvas& canvas, const Paint& paint)
{
    const Vec2 way = target_ - out_;
    const float length = way.length();
    // This also keeps a march without length from the division below.
    if (length < betweenChevrons)
        return;
    const Vec2 ahead = way * (1 / length);
    // Only what lies on the screen; a march may cross the whole map.
    const Size view = engine::Screen::designSize;
    const float around = view.width;
    const engine::Size size = chevron_->size;
    // They flow to the target, five places in a round.
    const Seconds round{std::clamp(15 / speed(), 1.0f, 5.0f)};
    // Within one gap the shift runs from 0 to 18 and starts again; each chevron then stands where
    // the next one was, so the jump isn't seen. At 5 units a second a round lasts 3 seconds and a
    // gap 0.6, six times as fast as the army.
    const float flow = float(std::fmod(Seconds{engine::scheduler().now()} / round * 5, 1.0)) * betweenChevrons;
    for (float at = betweenChevrons + flow; at < length; at += betweenChevrons) {
        const Vec2 place = out_ + ahead * at;
        const Vec2 onScreen = paint.transform(place);
        if (onScreen.x < -around || onScreen.x > 2 * view.width || onScreen.y < -around || onScreen.y > 2 * view.height)
            continue;
        Paint own = paint;
        // Turns the picture's x axis into the direction of the march and puts its middle on the
        // track.
        own.transform = paint.transform * engine::Transform{ahead.x, ahead.y, -ahead.y, ahead.x, place.x, place.y};
        canvas.picture(*chevron_, {-size.width / 2, -size.height / 2, size.width, size.height}, own);
    }
}
