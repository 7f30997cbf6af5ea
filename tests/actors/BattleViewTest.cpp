/*
 * Plays whole battles through the view and measures where things land on the screen. In the two
 * tests with heroes a battle engine runs beside the field: a listener hands its records to the
 * field, a busy field holds the engine up, and after both the clock moves and the measuring is
 * done. The battle of soldiers is fought out beforehand and only played back from its record.
 * Jerks judges how smoothly the ground moves in the first and the last test.
 */
#include "tests/actors/Scene.h"

#include "app/battleModule/battleDirector/HBaseBattle.h"
#include "app/battleModule/hero/HeroField.h"
#include "app/battleModule/troop/BattlePlayer.h"
#include "app/config/hero/HeroLT.h"
#include "app/logic/battle/RoundBattle.h"
#include "app/logic/trials/FightArmy.h"

#include <doctest/doctest.h>

using namespace std::chrono_literals;

namespace {

constexpr Duration frame = 16'667us;

// How far what stood in the middle goes from one frame to the next, against the frame before: a shake takes some points,
// a jump many.
class Jerks {
public:
    explicit Jerks(Node& ground) : ground_(ground) {}

    // To be called once after every frame. The point of the ground that was in the middle at the
    // last look is sought again, and its way since then is compared with the way before: a steady
    // glide of 8 points a frame counts as 0, a sudden stop from it as 8.
    void look()
    {
        const Vec2 way = ground_.convertToWorld(inMiddle_) - middle;
        constexpr int first = 3;  // it has begun
        // The first look has no point from an earlier one, and the second compares its way with
        // that empty one, so neither tells anything. Counting begins with the fourth look.
        if (++frames_ > first)
            largest_ = std::max(largest_, (way - way_).length());
        way_ = way;
        // Taken anew each time, so that way covers a single frame and not the whole journey.
        inMiddle_ = ground_.convertToNode(middle);
    }
    float largest() const { return largest_; }

private:
    static constexpr Vec2 middle{320, 500};
    Node& ground_;
    Vec2 inMiddle_, way_;
    float largest_ = 0;
    int frames_ = 0;
};

// Five heroes who differ only in their id and the skills that come with it. Each id must have a
// row in HeroLT, from which the skill ids are read.
std::vector<tutorial::HeroDetailPB> team()
{
    std::vector<tutorial::HeroDetailPB> heroes;
    for (const int id : {10000, 10012, 10001, 10014, 10002}) {
        auto& hero = *heroes.emplace_back().mutable_herodata();
        hero.mutable_object()->set_objectid(id);
        hero.mutable_baseproperty()->set_pvelv(30);
        hero.mutable_baseproperty()->set_pvelayer(313);
        hero.mutable_baseproperty()->set_pvestar(3);
        for (const int skill : HeroLT::GetPveHeroPropertyBase(id)->SkillID) {
            auto& learned = *hero.mutable_pveskilllist()->add_skilldata();
            learned.set_key(skill);
            learned.set_value(24);
        }
    }
    sortForStage(heroes);
    return heroes;
}

constexpr float quake = 50;  // the heaviest blow shakes it so much

}

TEST_CASE("the view of a battle of heroes glides, from wave to wave and to whoever has his moment")
{
    constexpr int zone = 345018;
    constexpr double seconds = std::chrono::duration<double>(frame).count();
    for (const float foot : {244.f, 420.f}) {  // a display of 1136, and one of 960
        const Scene scene;
        auto& field = scene.root().add<HeroField>();
        field.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = foot});
        field.keepFree(254);
        int casts = 0;
        // Adds 1 for a hero of the own side and 0 for an enemy.
        field.cast = [&](const HeroField::Fighter& caster, int) { casts += caster.isOwn; };
        auto members = fightArmy(team(), zone);
        HBaseBattlePVE battle{battleTables()};
        // Set before the battle begins, so that the field also gets what is recorded at the very
        // start.
        battle.SetRecordEventListener([&](const HRecordList& all, std::span<const HSingleRecord> records) { field.show(all, records); });
        battle.BeginBattle(members, 7);
        battle.SetAutoCast(true, true);
        Jerks jerks{field.ground()};
        while (!battle.IsBattleEnd()) {
            // Only the engine waits for a busy field. The field's look and the clock go on below,
            // or it would stay busy for ever.
            if (!field.isBusy())
                battle.ClientUpdate(seconds);
            if (battle.GetBattleState() == HBattleWholeDefine::HBState_EndSingleBattle)
                battle.BeginNextBattle();
            field.look(seconds);
            scene.wait(frame);
            jerks.look();
        }
        // A view that never had to turn would glide too. The casts and the three waves show that
        // there was reason to move.
        CHECK(casts > 3);
        CHECK(battle.GetCurBattleTimes() == 3);
        CHECK(jerks.largest() < quake);
    }
}

// With his arms, his head and his feet, also while the view turns to somebody else.
TEST_CASE("every hero who fights is in view")
{
    // Battle n takes zone 345018 + 3n, so the last is 345045. Odd numbers have a foot of 244, even
    // ones of 420.
    constexpr int battles = 10, zone = 345018;
    constexpr float glide = 10;  // the view takes a moment
    constexpr Duration tick = 100ms;
    constexpr double seconds = std::chrono::duration<double>(tick).count();
    for (int number = 0; number < battles; ++number) {
        const Scene scene;
        auto& field = scene.root().add<HeroField>();
        field.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = number % 2 ? 244.f : 420.f});
        field.keepFree(254);
        HBaseBattlePVE battle{battleTables()};
        battle.SetRecordEventListener([&](const HRecordList& all, std::span<const HSingleRecord> records) { field.show(all, records); });
        auto members = fightArmy(team(), zone + 3 * number);
        battle.BeginBattle(members, number);
        battle.SetAutoCast(true, true);
        while (!battle.IsBattleEnd()) {
            if (!field.isBusy())
                battle.ClientUpdate(seconds);
            if (battle.GetBattleState() == HBattleWholeDefine::HBState_EndSingleBattle)
                battle.BeginNextBattle();
            field.look(seconds);
            scene.wait(tick);
            for (const bool isOwn : {true, false})
                for (const HeroField::Fighter* const fighter : field.fighters(isOwn)) {
                    const auto* const figure = dynamic_cast<const HeroFigure*>(field.Node::find("fighter_" + std::to_string(fighter->uid)));
                    // Whoever is still more than a point from his goal is let off, enemies in
                    // every wave but own heroes only in the first. On their way to later waves the
                    // own heroes must stay in view.
                    const bool comes = figure && (figure->position() - figure->goal()).length() > 1 && (!isOwn || battle.GetCurBattleTimes() == 1);
                    if (!figure || comes)
                        continue;
                    const auto seen = [figure](Vec2 way) { return figure->convertToWorld(way); };
                    // A fallen body needs its height sideways, unless the figure breaks down
                    // instead of lying there. Own heroes need that room on the left, enemies on
                    // the right: an own one with a height of 150 and a reach of 60 must have the
                    // point 150 to his left no farther out than -10.
                    const float lying = fighter->stands || figure->breaksDown() ? 0 : figure->height();
                    CAPTURE(number);
                    CAPTURE(fighter->stands);
                    CAPTURE(fighter->isCaptain);
                    CAPTURE(isOwn);
                    CHECK(seen({-std::max(figure->reach(-1), isOwn ? lying : 0), 0}).x >= -glide);
                    CHECK(seen({std::max(figure->reach(1), isOwn ? 0 : lying), 0}).x <= field.width() + glide);
                    if (!fighter->stands)
                        continue;
                    CHECK(seen({}).y >= field.worldBox().y);
                    CHECK(seen({0, figure->height()}).y <= field.worldBox().top());
                }
        }
    }
}

TEST_CASE("the view of a battle of soldiers glides, also when an army has fallen")
{
    std::vector<RoundBattle::Troops> own{{80000, 7, 5200}, {80001, 7, 4400}, {80002, 7, 2700}, {80003, 7, 1900}};
    std::vector<RoundBattle::Troops> theirs{{83000, 4, 1900}, {83001, 4, 1800}, {83002, 1, 300}};
    const Scene scene;
    auto& field = scene.root().add<BattlePlayer>(BattleDirector::playByData(RoundBattle::fight(own, theirs).record));
    bool isOver = false;
    field.ended = [&] { isOver = true; };
    field.play();
    Jerks jerks{field.ground()};
    // Nothing but the ended callback leaves this loop, so it is set before play().
    while (!isOver) {
        scene.wait(frame);
        jerks.look();
    }
    CHECK(jerks.largest() < quake);
}
