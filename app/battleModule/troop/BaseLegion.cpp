/*
 * Shows a troop as a block of figures with a count plate and a patch of ground, and plays its
 * walks, attacks, losses and endings. The constructor gives each soldier a home, relative to the
 * legion's own position; attacks and cheers start from there or lead back there. Moving the legion
 * therefore moves the homes with it, while a single soldier's run happens inside the legion.
 * setCount turns the remaining number into fallen soldiers, and fighting, walking and cheering
 * then pass over whoever no longer stands. Once layGroundOn has moved the ground to another layer,
 * carryGround has to bring it after the legion.
 */
#include "app/battleModule/troop/BaseLegion.h"

#include "app/config/DescriptionLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/WholeDefineCity.h"
#include "app/core/FigureHeight.h"
#include "app/core/Shot.h"
#include "app/util/Figures.h"
#include "app/util/NumberTexts.h"
#include "engine/Canvas.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>
#include <array>
#include <cmath>

using namespace std::chrono_literals;

namespace {

// Tags let one sort of action be stopped without the others: Walking runs on the legion, Striking
// on a soldier's figure, Plate on the plate. Cheering jumps also use Striking, so a new attack
// replaces them.
enum Tag : int { Walking = 1, Striking, Plate };

constexpr Seconds flight = 620ms, plateTime = 1400ms;
constexpr float arc = 110;  // of what flies
constexpr Color ownColour = Color::hex(0xC8DAFF), foesColour = Color::hex(0xFFBCAC);  // from head to foot: lords have the same kinds

std::string_view shotOf(int troop)
{
    return TroopLT::GetTroopType(troop) == TroopType::Siege ? "BaseAnimal_Siege_Ball" : "Ranged_Arrow";
}

bool rides(int troop)
{
    const int type = TroopLT::GetTroopType(troop);
    return type == TroopType::Cavalry || type == TroopType::Flight || type == TroopType::Siege;
}

// An engine has its crew beside it, and some beasts that break walls are larger still.
bool isLong(int troop, float width)
{
    // Measured on the own side's figure for both sides, so that friend and foe of the same troop
    // get the same formation.
    return TroopLT::GetTroopType(troop) == TroopType::Siege && widthOf(BaseLegion::figureOf(troop, true)) > width;
}

bool isEngine(int troop)
{
    constexpr float cartAndCrew = 105;
    return isLong(troop, cartAndCrew);
}

bool areRobbers(int leader)
{
    constexpr std::array bands{30501, 30502, 30503, 30504, 31000, 31001, 31002, 31005};
    return std::ranges::count(bands, leader) > 0;
}

float headOfRow(std::string_view figure)
{
    // Low figures count as 34 high, so the plate keeps its distance: a head at 20 gives 38, one at
    // 60 gives 64.
    return std::max(34.f, headOf(figure)) + 4;
}

struct Formation {
    Vec2 room;  // between two who stand behind and beside each other
    int rows, ranks;
    float slant;  // how far each row stands behind the one in front of the viewer
};

// Few rows lean a little; of many that would make a leaning wall, so every second man steps aside.
Formation formationOf(int troop, int rows)
{
    constexpr float dragon = 150;
    // The widest must be asked for first, because they would pass the engine's test as well. A
    // siege troop of 105 or less falls through both and is drawn up like riders.
    if (isLong(troop, dragon))
        return {.room = {150, 84}, .rows = 2, .ranks = 1, .slant = 26};
    if (isEngine(troop))
        return {.room = {110, 44}, .rows = BaseLegion::fewestRows, .ranks = 1, .slant = 9};
    const bool isWall = rows > BaseLegion::fewestRows;  // high enough to need no depth
    const float slant = isWall ? 0.f : 9.f;
    return rides(troop) ? Formation{.room = {46, 36}, .rows = rows, .ranks = isWall ? 3 : 5, .slant = slant}
                        : Formation{.room = {34, 29}, .rows = rows, .ranks = isWall ? 4 : 7, .slant = slant};
}

}

std::string BaseLegion::figureOf(int troop, bool isOwn, int leader)
{
    constexpr std::array towers{86001, 86500, 86503, 87002, 87501, 87502, 87503, 87504, 87506};
    // Traps and towers are settled before the sides are looked at, so their names never get the
    // foe's ending.
    if (TroopLT::GetTroopType(troop) == TroopType::Trap)
        return std::ranges::count(towers, troop) > 0 ? "BaseAnimal_Tower" : "BaseAnimal_Trap";
    const std::string robber = "robber_" + std::to_string(troop) + "_red";
    // The robbers' look is only for foes under one of the listed leaders, and only if a standing
    // motion exists for it; otherwise the usual red figure is taken.
    if (!isOwn && areRobbers(leader) && pictures().motion(robber, "stand"))
        return robber;
    return std::to_string(troop) + (isOwn ? "" : "_red");
}

float BaseLegion::heightOf(int troop, int rows)
{
    const Formation formation = formationOf(troop, rows);
    constexpr float plate = 36;
    // The rows are centred on the legion's position, so the height is the part below it, the upper
    // half of the rows, one head and the plate.
    return footOf(troop, rows) + float(formation.rows - 1) * formation.room.y / 2 + headOfRow(figureOf(troop, true)) + plate;
}

float BaseLegion::footOf(int troop, int rows)
{
    const Formation formation = formationOf(troop, rows);
    // How far the formation reaches below the legion's position. For five rows that are 36 apart:
    // 4 * 36 / 2 + 10 = 82.
    return float(formation.rows - 1) * formation.room.y / 2 + 10;
}

// full_ is at least 1, because setCount divides by it even for a legion that starts with nobody.
BaseLegion::BaseLegion(int troop, std::int64_t count, bool isOwn, int figures, bool looksRight, int rows, int leader)
    : troop_(troop), count_(count), full_(std::max<std::int64_t>(1, count)), side_(looksRight ? 1 : -1), isOwn_(isOwn)
{
    isRiding_ = rides(troop);
    isShooter_ = TroopLT::GetRange(troop, 1).value_or(0) > 0;
    const auto [room, mostRows, ranks, slant] = formationOf(troop, rows);
    rows_ = mostRows;
    // The count is compared in 64 bits and narrowed only after it has been cut to the size of the
    // formation; a huge army would not fit into an int.
    int most = std::min({figures, mostRows * ranks, int(std::min<std::int64_t>(count, mostRows * ranks))});
    // With 6 rows, 20 figures become 18, three full ranks. A single rank may stay incomplete.
    if (slant == 0 && most > mostRows)
        most -= most % mostRows;  // nobody stands alone behind such a wall
    const std::string figure = figureOf(troop, isOwn, leader);
    // Rounded up, so a rank that is begun counts: 13 figures in 5 rows are 3 deep.
    const int deep = (most + mostRows - 1) / mostRows;
    const float toTheFront = isEngine(troop) ? 40.f : 0.f;  // from the foot of whoever is so long
    for (int i = 0; i < most; ++i) {
        const int rank = i / mostRows, inRank = std::min(mostRows, most - rank * mostRows);
        // Centres each rank by itself: three men get the rows -1, 0 and 1, two get -0.5 and 0.5.
        const float row = float(i % mostRows) - float(inRank - 1) / 2;
        const float aside = slant > 0 ? slant * (row + 1) : 7.f * float(i % mostRows % 2);
        // The front is at the legion's position and further ranks lie away from the enemy, hence
        // -side_. Soldiers are made from the front rank backwards; setCount and strike rely on
        // this order.
        const Vec2 home{-side_ * (toTheFront + room.x * float(rank) + aside), room.y * row};
        auto& soldier = add<Figure>(figure);
        soldier.setTint(isOwn ? ownColour : foesColour);
        soldier.lookLeft(!looksRight);
        soldier.setPosition(home);
        // Whoever stands lower on the screen is drawn over those above him.
        soldier.setOrder(-int(home.y));
        // The factor 5 scatters the seven speeds among neighbours: 0.92, 1.07, 1.01, 0.95 and so
        // on, up to 1.10.
        soldier.setSpeed(0.92f + 0.03f * float(i * 5 % 7));  // they don't breathe together
        soldiers_.push_back({&soldier, home});
    }

    plate_ = &addChild(loadLayout("troop_plate"));
    plate_->get<Image>("img_kind").setPicture("arm_" + std::to_string(TroopLT::GetTroopType(troop)) + (isOwn ? "" : "_foe"));
    lab_count_ = &plate_->get<Label>("lab_count");
    bar_ = &plate_->get<ProgressBar>("bar_count");
    applyStyle(*bar_, isOwn ? "bar.own.thin" : "bar.foe.thin");
    middle_ = -side_ * (toTheFront + room.x * float(std::max(0, deep - 1)) / 2);
    const float wings = widthOf(figure) / 2 - middleOf(figure);  // behind its foot
    // The larger of two measures: the ranks with some air, or the last foot with the lean and what
    // is painted behind it. Three ranks of riders, slant 9 and wings of 60 give max(158, 92 + 18 +
    // 60) = 170.
    depth_ = std::max(room.x * float(std::max(1, deep)) + 20, toTheFront + room.x * float(std::max(0, deep - 1)) + 2 * slant + wings);
    auto& ground = add<Image>(isOwn ? "stand_own" : "stand_foe");
    ground.setSize({room.x * float(deep) + 70, room.y * float(mostRows) + 40});
    // Kept in the legion's own coordinates, since carryGround has to convert it anew each time.
    groundPlace_ = {middle_, 16};
    ground.setPosition(groundPlace_);
    // Below the fallen, who get -1000, as those lie below the standing.
    ground.setOrder(-2000);
    ground_ = &ground;
    const float highest = room.y * float(std::min(most, mostRows) - 1) / 2;
    plate_->setPosition({middle_ - plate_->width() / 2, highest + headOfRow(figure)});
    plate_->setOrder(2000);
    // Comes last because it uses the soldiers, the label, the bar, the plate and the ground.
    setCount(count);
}

void BaseLegion::hidePlate()
{
    plate_->setVisible(false);
}

void BaseLegion::showPlateAtTimes()
{
    isPlateRare_ = true;
    plate_->setOpacity(0);
}

void BaseLegion::callForPlate()
{
    // An ordinary plate that is fully visible needs no call, and that of a beaten legion stays
    // away. A rare one is shown again for its time even if it is visible already.
    if (!isPlateRare_ && (count_ == 0 || plate_->opacity() == 1))
        return;
    plate_->stopActions(Plate);
    if (isPlateRare_)
        plate_->run(sequence(fadeIn(120ms), delay(plateTime), fadeOut(300ms)), Plate);
    else
        plate_->run(fadeIn(120ms), Plate);
}

void BaseLegion::yieldPlate()
{
    // Otherwise the ordinary plate of a beaten legion would fade in again at the end of the
    // sequence.
    if (count_ == 0)
        return;
    plate_->stopActions(Plate);
    if (isPlateRare_)
        plate_->run(fadeOut(120ms), Plate);
    else
        plate_->run(sequence(fadeOut(120ms), delay(plateTime), fadeIn(300ms)), Plate);
}

void BaseLegion::layGroundOn(Node& layer)
{
    // From here on the ground no longer follows the legion by itself. The layer must use the same
    // coordinates as the legion's parent, because carryGround sets positions in those.
    layer.addChild(ground_->detach());
    carryGround();
}

void BaseLegion::carryGround()
{
    // Needed again after every change of the legion's place or scale, and while soldiers run, for
    // their spots. Before layGroundOn the ground is still a child, and the conversion would count
    // the legion's place twice.
    ground_->setPosition(toParent()(groundPlace_));
    ground_->setScale(scale());
    for (Soldier& soldier : soldiers_)
        carrySpot(soldier);
}

void BaseLegion::carrySpot(Soldier& soldier)
{
    constexpr float atHome = 12;
    const Vec2 place = soldier.figure->position();
    // A soldier gets a spot of his own only while he stands more than 12 away from home, off the
    // common ground. It is made at the first need, then hidden and shown again, and it fades with
    // the ground.
    const bool isSeen = soldier.stands && (place - soldier.home).length() > atHome && ground_->opacity() > 0;
    if (!soldier.spot) {
        if (!isSeen)
            return;
        soldier.spot = &ground_->parent()->add<Image>(isOwn_ ? "spot_own" : "spot_foe");
        soldier.spot->setSize(isRiding_ ? Size{62, 34} : Size{44, 27});
    }
    soldier.spot->setVisible(isSeen);
    if (!isSeen)
        return;
    soldier.spot->setPosition(toParent()(place));
    soldier.spot->setScale(scale());
    soldier.spot->setOpacity(ground_->opacity());
}

void BaseLegion::keepPlateReadable(float zoom)
{
    constexpr float readable = 0.9f;
    // The plate grows against a small scale and never shrinks below its own size: scale 0.6 at
    // zoom 1 gives 1.5. Its place is worked out anew, as it would otherwise grow to one side only.
    const float larger = std::max(1.f, readable / (scale().x * zoom));
    plate_->setScale(larger);
    plate_->setPosition({middle_ - larger * plate_->width() / 2, plate_->position().y});
}

// The hindmost fall last, and one stands as long as anybody does.
std::optional<Vec2> BaseLegion::setCount(std::int64_t count)
{
    count_ = std::max<std::int64_t>(0, count);
    lab_count_->setText(functionCommon::convertkDecimalStyle(count_));
    bar_->setPercent(100 * float(count_) / float(full_));
    // Rounded up, so 1 of 1000 still leaves one of 20 figures standing, and 430 leave 9. A count
    // above the full one is cut to the number of figures below.
    const auto standing = std::size_t(std::ceil(double(soldiers_.size()) * double(count_) / double(full_)));
    const std::size_t fallen = soldiers_.size() - std::min(standing, soldiers_.size());
    std::optional<Vec2> where;
    for (std::size_t i = 0; i < fallen; ++i) {
        Soldier& soldier = soldiers_[i];
        // Each soldier falls once; a count that rises again raises nobody. The result is the place
        // of the last one who fell in this call, in the parent's coordinates, or nothing if nobody
        // did.
        if (!std::exchange(soldier.stands, false))
            continue;
        Figure& figure = *soldier.figure;
        where = toParent()(figure.position());
        // Everything he was doing has to end first, or a charge under way would carry the dead man
        // home and make him stand.
        figure.stopActions();
        figure.playOnce("die");
        figure.setOrder(-1000);
        figure.run(sequence(delay(100ms * double(i % 4)), together(eased(ease::out, moveBy(260ms, Vec2{-16 * side_, -4})), fadeTo(700ms, 0.62f))));
    }
    if (count_ > 0)
        return where;
    if (!isPlateRare_) {
        plate_->stopActions(Plate);
        plate_->run(fadeOut(500ms));  // or it would lie over those who come after them
    }
    ground_->run(fadeOut(500ms));
    return where;
}

void BaseLegion::walkTo(float x, Seconds time)
{
    stopActions(Walking);
    // A jump without a walk; charged is not called for it.
    if (time <= Seconds{} || std::abs(x - position().x) < 1)
        return setPosition({x, position().y});
    // Its lane may move meanwhile, when the display gets another height.
    const auto walk = [this, x](Seconds duration) {
        return eachPart(duration, [this, x, from = position().x](float part) { setPosition({from + (x - from) * part, position().y}); });
    };
    const auto all = [this](std::string_view action) {
        for (const Soldier& soldier : soldiers_)
            if (soldier.stands)
                soldier.figure->play(action);
    };
    // Those on foot and those who shoot walk evenly for the whole time. Other riders hold back for
    // 35% of it and then speed up, so they arrive at the same moment: of 1 s they wait 350 ms and
    // ride 650 ms.
    if (!isRiding_ || isShooter_) {
        all("walk");
        run(sequence(walk(time), call([all] { all("stand"); })), Walking);
        return;
    }
    constexpr double waits = 0.35;
    run(sequence(delay(time * waits), call([this, all] {
                     all("walk");
                     Node& storm = add<Node>();
                     storm.setPosition({middle_, 20});
                     // Mirrored for a legion that looks left. The effect lies over the soldiers
                     // but under the plate, and takes its node away when it ends.
                     storm.setScale(Vec2{side_, 1});
                     storm.setOrder(1500);
                     playEffect(storm, "Cavalry_Effect", {}, [&storm] { storm.remove(); });
                 }),
                 eased(ease::in, walk(time * (1 - waits))), call([this, all] {
                     all("stand");
                     if (charged)
                         charged();
                 })),
        Walking);
}

Vec2 BaseLegion::middle() const
{
    return toParent()({middle_, 24});
}

Vec2 BaseLegion::someChest() const
{
    std::vector<Vec2> chests;
    for (const Soldier& soldier : soldiers_)
        if (soldier.stands)
            chests.push_back(toParent()(soldier.home + Vec2{0, 16}));
    if (chests.empty())
        return position();
    // One counter for all legions, so shots in succession go to different men. The homes are used,
    // not the places where somebody happens to run.
    static std::size_t next = 0;
    return chests[next++ % chests.size()];
}

void BaseLegion::shootAt(const BaseLegion& enemy, const Soldier& soldier, Seconds time)
{
    // Asked when the shot is due, not when it was planned: the shooter may have fallen or the
    // legion left the field meanwhile.
    if (!parent() || !soldier.stands)
        return;
    auto& shot = shoot(
        *parent(),
        {.model = shotOf(troop_), .from = toParent()(soldier.home + Vec2{10 * side_, 20}), .to = enemy.someChest(), .time = time, .height = arc});
    shot.setOrder(3000);
}

void BaseLegion::strike(BaseLegion& enemy, Seconds until)
{
    int number = 0;
    for (const Soldier& soldier : soldiers_) {
        const int mostStrike = 2 * rows_;  // those in front
        // The limit counts standing men from the front, so those behind step in for the fallen.
        // Shooters have no limit.
        if (!soldier.stands || (!isShooter_ && number >= mostStrike))
            continue;
        Figure& figure = *soldier.figure;
        const Seconds late = 40ms * double(number++ % 5);
        const Seconds action = figure.duration("attack");
        const auto stand = [&figure] { figure.play("stand"); };
        figure.stopActions(Striking);
        if (isShooter_) {
            figure.setPosition(soldier.home);
            // Released when a little more than half of the action is over, all shots land together.
            const Seconds released = std::max(Seconds{}, until - flight - late);
            const Seconds begins = std::max(Seconds{}, released - 0.55 * action);
            figure.run(sequence(delay(begins), call([&figure, stand] { figure.playOnce("attack", stand); }), delay(released - begins),
                                call([this, &enemy, &soldier, time = until - released] { shootAt(enemy, soldier, time); })),
                       Striking);
            continue;
        }
        charge(enemy, soldier, number, until - late);
    }
}

// He runs until he stands among the enemies, strikes, and goes back. Two who run at each other meet half way, and not all in
// one line.
void BaseLegion::charge(const BaseLegion& enemy, const Soldier& soldier, int number, Seconds until)
{
    constexpr float furthest = 170, depth = 50;
    constexpr Seconds running = 420ms, among = 260ms;
    // The enemy's place in this legion's coordinates, which needs both legions under the same
    // parent. Shooters stay at home and are run to all the way; others come towards him, so half
    // is enough. 400 away means 200, which is then cut to 170.
    Vec2 way = toParent().inverse()(enemy.position()) * (enemy.isShooter() ? 1.f : 0.5f);
    way = way * std::min(1.f, furthest / std::max(1.f, way.length()));
    // Spreads the runners from 25 before to 25 behind the goal; the first, with number 1, gets
    // about 14.
    way.x += depth * (float(number * 7 % 10) / 9 - 0.5f);

    Figure& figure = *soldier.figure;
    const auto act = [&figure](std::string_view action) { return call([&figure, action] { figure.play(action); }); };
    const Seconds blow = 0.6 * figure.duration("attack");
    // Counted back from the moment of the blow: for 1200 ms and an attack of 500 ms he waits 480,
    // runs 420, and the blow falls 300 later. With too little time he starts at once and the blow
    // comes later.
    figure.run(sequence(delay(std::max(Seconds{}, until - blow - running)), act("walk"), eased(ease::in, moveTo(running, soldier.home + way)),
                        call([&figure] { figure.playOnce("attack"); }), delay(blow + among), act("walk"),
                        eased(ease::inOut, moveTo(running, soldier.home)), act("stand")),
               Striking);
}

void BaseLegion::takeOffSigns()
{
    // A plate that is waiting to fade in again would otherwise come back.
    plate_->stopActions(Plate);
    for (Node* const part : {plate_, ground_})
        part->run(fadeOut(300ms));
}

// They run on to where the enemy stood, raise their banner and cheer. Towers and engines stay where they are.
void BaseLegion::triumph(float way)
{
    takeOffSigns();
    if (TroopLT::GetTroopType(troop_) == TroopType::Trap)
        return;
    constexpr Seconds running = 600ms;
    stopActions(Walking);
    const bool runs = !isEngine(troop_);
    // way is added to the present x, so it carries its sign. The whole legion moves while each
    // soldier goes to his home within it.
    if (runs)
        run(eased(ease::inOut, eachPart(running, [this, way, from = position().x](float part) { setPosition({from + way * part, position().y}); })),
            Walking);
    Vec2 middle{};
    float highest = -1000;
    int number = 0;
    for (const Soldier& soldier : soldiers_) {
        if (!soldier.stands)
            continue;
        middle = middle + soldier.home;
        highest = std::max(highest, soldier.home.y);
        Figure& figure = *soldier.figure;
        const Seconds late = 50ms * double(number++ * 3 % 7);
        figure.stopActions(Striking);
        figure.play("walk");
        const auto cheer = [&figure, runs] {
            figure.play("victory");
            if (runs)
                figure.run(forever(sequence(jumpBy(340ms, Vec2{}, 16), delay(160ms))), Striking);
        };
        figure.run(sequence(moveTo(running + late, soldier.home), call(cheer)), Striking);
    }
    // Without anybody standing there is no banner, nor a mean place to divide out.
    if (number == 0)
        return;
    auto& banner = add<Figure>(isOwn_ ? "war_banner" : "war_banner_foe");
    banner.setPosition({middle.x / float(number) + 12, highest + 6});
    // Just behind the uppermost standing row, whose order is -highest.
    banner.setOrder(-int(highest) - 8);
    constexpr float legible = 0.75f;
    const float size = std::max(1.f, legible / scale().x);
    // The banner begins flat and rises from no height to its full one. Under a scale of 0.5 its
    // size is 1.5, so that it remains legible.
    banner.setScale(Vec2{size, 0});
    banner.run(sequence(delay(running * 0.5), eased(ease::backOut, scaleTo(260ms, size))));
}

// Whoever stands among them can be told from them.
void BaseLegion::fadeFallen()
{
    constexpr Seconds untilTheyLie = 500ms;
    for (const Soldier& soldier : soldiers_)
        if (!soldier.stands)
            soldier.figure->run(sequence(delay(untilTheyLie), fadeTo(500ms, 0.3f)));
}

// Whoever waits sees an enemy fall.
void BaseLegion::rejoice()
{
    int number = 0;
    // Whoever is walking or striking is passed over, so his action goes on undisturbed. The short
    // move at the end puts the jumper exactly on his home again.
    for (const Soldier& soldier : soldiers_)
        if (soldier.stands && soldier.figure->action() == "stand" && !isEngine(troop_) && TroopLT::GetTroopType(troop_) != TroopType::Trap)
            soldier.figure->run(sequence(delay(60ms * double(number++ * 3 % 7)), repeat(2, jumpBy(300ms, Vec2{}, 14)), moveTo(20ms, soldier.home)),
                                Striking);
}

void BaseLegion::exercise()
{
    for (const Soldier& soldier : soldiers_)
        functionCommon::exercise(*soldier.figure);
}

void BaseLegion::flee()
{
    takeOffSigns();
    int number = 0;
    for (const Soldier& soldier : soldiers_)
        if (soldier.stands) {
            Figure& figure = *soldier.figure;
            // Attacks and jumps have to end, or they would pull him back to his home.
            figure.stopActions();
            figure.lookLeft(side_ > 0);
            figure.play("walk");
            // He runs 170 away from the enemy within a second and fades during the second half of
            // it. He still counts as standing, since only setCount changes that.
            figure.run(
                sequence(delay(40ms * double(number++ % 5)), together(moveBy(1s, Vec2{-170 * side_, 0}), sequence(delay(500ms), fadeOut(500ms)))));
        }
}
