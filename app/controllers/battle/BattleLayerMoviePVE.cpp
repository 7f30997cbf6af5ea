/*
 * Stages a scripted hero fight as part of a film: four heroes against a captain and three further
 * monsters, simulated live by the battle rules. The constructor builds the face, ties the battle's
 * records to the field, begins the battle and only then lets frames drive it. Each frame goes
 * through the face, which turns real time into battle time, and the battle moves on by that amount
 * until the film's event sets hasFled_.
 */
#include "app/controllers/battle/BattleLayerMoviePVE.h"

#include "app/battleModule/BattleSounds.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/config/hero/HeroLT.h"
#include "app/controllers/base/ScreenList.h"
#include "app/core/Landscape.h"
#include "app/logic/trials/FightArmy.h"
#include "app/views/guide/MovieStep.h"

using namespace HBattleWholeDefine;

namespace {

const ListedScreens battleLayerMoviePVE{[](ScreenList& list) { list.add<BattleLayerMoviePVE>("BattleLayerMoviePVE"); }};

constexpr int graves = 4, seed = 7;
constexpr int captain = 188017;
const std::string dragon = "99999999";

// Four who have seen it all, ready to show at once what they can do, against somebody larger than life.
std::vector<FightMemberRow> cast()
{
    std::vector<FightMemberRow> members;
    for (const int id : {10000, 10003, 10004, 10012}) {
        FightMemberRow hero{.HeroID = id, .HeroLv = 60, .StarLv = 4, .OrderLv = 318, .ExtraProperty = {P_Morale, 100}};
        // UnlockSkill holds no value at first, so it needs one before the loop can insert into it.
        hero.UnlockSkill.emplace();
        // Skills go in as flat pairs, the id followed by 40: skills a and b give {a, 40, b, 40}.
        for (const int skill : HeroLT::GetPveHeroPropertyBase(id)->SkillID)
            hero.UnlockSkill->insert(hero.UnlockSkill->end(), {skill, 40});
        members.push_back(std::move(hero));
    }
    members.push_back({.ArmyCate = HArmyCate::HDefArmy, .MonsterID = captain, .MonsterLv = 90, .RoleType = 1});
    for (const int id : {180004, 180604, 180904})
        members.push_back({.ArmyCate = HArmyCate::HDefArmy, .MonsterID = id, .MonsterLv = 50});
    return members;
}

}

BattleLayerMoviePVE::BattleLayerMoviePVE() : battle_(battleTables()), members_(cast())
{
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    face_ = &addChild(std::make_unique<HeroBattleFace>(HeroBattleFace::Side{}, landscapePicture(graves)));
    face_->showAsFilm();
    face_->field().camera().setCameraPos({-1200, 700, 600});
    // Registered under the captain's id, because HeroBattleFace::showCast looks for a disguise by
    // the caster's oid.
    face_->field().disguise(captain, {dragon, textOf("movie_dialogue_title_" + dragon)});
    battle_.SetRecordEventListener([this](const HRecordList& all, std::span<const HSingleRecord> records) { face_->field().show(all, records); });
    battle_.BeginBattle(members_, seed);
    battle_.SetAutoCast(true, true);
    keep(scheduler().eachFrame([this](engine::Duration time) {
        const double passed = face_->pass(std::chrono::duration<double>(time).count());
        // No step is taken while the field is busy, so the fight doesn't run ahead of its picture.
        if (!hasFled_ && !face_->field().isBusy() && !battle_.IsBattleEnd())
            battle_.ClientUpdate(passed);
    }));
    keep(gViewEvent.addEventListener<event_movie_callback>([this](const auto& event) {
        if (event.param.name != "dragonFlees")
            return;
        // Nothing resets this. The battle gets no more time, while pass still runs each frame and
        // keeps the field moving.
        hasFled_ = true;
        playBattleSound("dragon_rises");
        face_->field().flyAway(captain);
    }));
}
