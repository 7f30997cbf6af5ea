/*
 * Leads one hero fight from its first wave to the result window. Taps become wishes, and update
 * passes them to the battle, steps it and watches for the end of a wave or of the fight. The
 * report then goes to the trials manager, whose event opens the result and with it the way out.
 * isOver_, waitsForNext_ and isLeaving_ guard this path against steps after the end or between
 * waves, and against leaving twice. If the layer goes away before its fight was told, onExit
 * finishes it without pictures and reports it.
 */
#include "app/controllers/battle/HeroBattleLayer.h"

#include "app/component/Screens.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/hero/HeroLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/ObjectRange.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/constant/WholeDefineTask.h"
#include "app/controllers/base/PopsUp.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/battle/BattlePauseWindow.h"
#include "app/controllers/battle/HeroBattleResult.h"
#include "app/core/Landscape.h"
#include "app/logic/trials/FightArmy.h"
#include "app/logic/trials/FightReport.h"
#include "app/logic/trials/TrialsLogic.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/task/AchievementMgr.h"
#include "app/util/Scenes.h"
#include "app/util/Sounds.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/battle/BattleScenes.h"
#include "app/views/overlay/CloudLayer.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/node/Action.h"
#include "engine/node/Input.h"

#include <algorithm>

using namespace HBattleWholeDefine;
using namespace std::chrono_literals;

namespace {

const app::SceneLayer heroBattle{"BattleScene", [] { return std::make_unique<HeroBattleLayer>(trialsMgr().fight()); }};

int chapterOf(int zone)
{
    const PVEZoneRow* const row = WorldMapLT::GetPVEZoneInfo(zone);
    return row ? row->ChapterID : 0;
}

HeroBattleFace::Side ownSide(const TrialsMgr::Fight& fight)
{
    const auto& player = playerMgr();
    return {player.GetName(), fight.heroes.empty() ? 0 : fight.heroes.front().herodata().object().objectid()};
}

// Five heroes in the middle of the first chapter.
TrialsMgr::Fight example()
{
    TrialsMgr::Fight fight{.zone = 340008, .code = 7};
    for (const int id : {10000, 10003, 10001, 10004, 10002}) {
        auto& hero = *fight.heroes.emplace_back().mutable_herodata();
        hero.mutable_object()->set_objectid(id);
        hero.mutable_baseproperty()->set_pvelv(9);
        hero.mutable_baseproperty()->set_pvelayer(311);
        hero.mutable_baseproperty()->set_pvestar(2);
        for (const int skill : HeroLT::GetPveHeroPropertyBase(id)->SkillID) {
            auto& learned = *hero.mutable_pveskilllist()->add_skilldata();
            learned.set_key(skill);
            // The size already includes the skill just added, so the first two get 8 and the
            // others 0.
            learned.set_value(hero.pveskilllist().skilldata_size() <= 2 ? 8 : 0);
        }
    }
    sortForStage(fight.heroes);
    for (const int object : {321000, 1510000}) {
        fight.finds.emplace_back().set_key(object);
        fight.finds.back().set_value(1);
    }
    return fight;
}

const ListedScreens heroBattleWindow{[](ScreenList& list) {
    list.add<HeroBattleLayer>("HeroBattleLayer", [] { return std::make_unique<HeroBattleLayer>(example()); });
}};

// Pause, a question, news of a lost line: nobody can lead his heroes there.
bool isBelowWindow()
{
    return std::ranges::any_of(functionCommon::currentWindowLayer().children(), [](const NodePtr<>& child) {
        return dynamic_cast<const WindowBase*>(child.get()) != nullptr;
    });
}

}

std::string_view landOfZone(int zone)
{
    // Two neighbouring map indexes share a picture, as the division drops the remainder: 1 and 2
    // give 1, 3 and 4 give 2.
    return landscapePicture((TrialsLogic::getPVPMapIndex(chapterOf(zone)) + 1) / 2);
}

// members_ is made from fight_, since the parameter is already moved from. In the class fight_
// must therefore be declared before members_.
HeroBattleLayer::HeroBattleLayer(TrialsMgr::Fight fight)
    : fight_(std::move(fight)), battle_(battleTables()), members_(fightArmy(fight_.heroes, fight_.zone))
{
    setName("hero_battle");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    face_ = &addChild(std::make_unique<HeroBattleFace>(ownSide(fight_), landOfZone(fight_.zone)));
    // A tap only notes the wish, and castWishes brings it to the battle with the next step.
    face_->wantsCast = [this](int uid) { wishes_.insert(uid); };
    face_->wantsPause = [this] { openPause(); };
    // Heroes fight by themselves when their lord has shown that he can lead them.
    const tutorial::TaskPB* const lead = achievementMgr().achievement(SingleTask::AutoFightAchievement);
    // Has to come before SetAutoCast below, because forbidAuto changes the mode without calling
    // autoChanged.
    if (lead && lead->status() == EmpireTaskStates::PendingQuest)
        face_->forbidAuto([] {
            openWindow<SimpleTipWindow>({.title = DescriptionLT::GetName(SingleTask::AutoFightAchievement),
                                         .content = DescriptionLT::GetDes(SingleTask::AutoFightAchievement)});
        });
    face_->autoChanged = [this] { battle_.SetAutoCast(face_->isAuto(), true); };
    keep(trialsMgr().addModuleEventListener([this](const TrialsEvent& event) { answered(event); }));
    keep(input().onBack([this] {
        onBack();
        return true;
    }));

    // Foes of all waves are counted, so that the finds spread over the whole fight and not just
    // its first wave.
    const auto foes = std::ranges::count(members_, HArmyCate::HDefArmy, &FightMemberRow::ArmyCate);
    // The highest Times among the members is the number of waves.
    for (const FightMemberRow& member : members_)
        waves_ = std::max(waves_, member.Times);
    face_->setFinds(fight_.finds, int(foes));
    battle_.SetRecordEventListener([this](const HRecordList& all, std::span<const HSingleRecord> records) { face_->field().show(all, records); });
    battle_.BeginBattle(members_, fight_.code);
    battle_.SetAutoCast(face_->isAuto(), true);
    run(sequence(delay(50ms), call([this] { face_->beginWave(1, waves_); })));
    keep(scheduler().eachFrame([this](engine::Duration time) { update(std::chrono::duration<double>(time).count()); }));

    auto& cloud = add<NewCloudLayer>();
    cloud.whenEntered([&cloud] { cloud.stop(); });
}

void HeroBattleLayer::update(double seconds)
{
    // After the end a window no longer stops the game, as the result is a window itself.
    SetStopGame(!isOver_ && isBelowWindow());
    // Called before the checks, so that the field goes on moving between waves and after the end.
    const double passed = face_->pass(seconds);
    if (isOver_ || waitsForNext_ || passed <= 0 || face_->field().isBusy())
        return;
    castWishes();
    battle_.ClientUpdate(passed);
    // Asked before the state of the wave, so that the last wave ends the fight instead of waiting
    // for another.
    if (battle_.IsBattleEnd())
        endOfFight();
    else if (battle_.GetBattleState() == HBState_EndSingleBattle)
        endOfWave();
}

// Between waves and while somebody is silenced the rules refuse a cast: the wish stays until his morale is spent.
void HeroBattleLayer::castWishes()
{
    // Goes over a copy, so that a change to wishes_ during a cast can't upset the loop.
    for (const int uid : std::set<int>{wishes_})
        battle_.FightPerCastActiveSkill(uid);
    // Spent morale is the sign that a cast went through. A wish for a hero with 80 morale is tried
    // once and dropped in the same step.
    std::erase_if(wishes_, [this](int uid) {
        const HeroField::Fighter* const hero = face_->field().find(uid);
        constexpr double enough = 100;
        return !hero || !hero->stands || hero->morale < enough;
    });
    face_->setWaiting({wishes_.begin(), wishes_.end()});
}

void HeroBattleLayer::endOfWave()
{
    waitsForNext_ = true;
    if (!face_->isAuto())
        return face_->askForNext([this] { nextWave(); });
    run(sequence(delay(250ms), call([this] { nextWave(); })));
}

void HeroBattleLayer::nextWave()
{
    // Only the first call after a wave counts, so a repeated one can't skip a wave.
    if (!waitsForNext_)
        return;
    waitsForNext_ = false;
    face_->openBoxes();
    // Comes before beginWave, which needs the new wave's number and its foes.
    battle_.BeginNextBattle();
    face_->beginWave(battle_.GetCurBattleTimes(), waves_);
}

void HeroBattleLayer::endOfFight()
{
    // Stops the steps and the pause at once, while the report waits 1.1 seconds for the cheering.
    isOver_ = true;
    face_->openBoxes();
    face_->field().cheer();
    run(sequence(delay(1100ms), call([this] { sendReport(); })));
}

// The scene ends under the heroes when a new login takes the player away, or with the program. They fight on alone, and what
// they have done is told when there is somebody to tell.
void HeroBattleLayer::onExit()
{
    // Without a manager nobody can be told, and another code there means that this fight is no
    // longer the current one.
    const bool isTold = !gModuleMgr.hasMgr<TrialsMgr>() || trialsMgr().fight().code != fight_.code;
    if (isTold)
        return;
    isOver_ = true;
    // The rest is fought without pictures, so nothing may reach the field any more. Auto casting
    // stands in for the player's taps.
    battle_.SetRecordEventListener({});
    battle_.SetAutoCast(true, true);
    // Runs to the end in one go, without waiting for frames.
    while (!battle_.IsBattleEnd()) {
        battle_.UpdateBattle();
        battle_.BeginNextBattle();  // nothing while a wave is being fought
    }
    trialsMgr().ReqPVEZoneBattleEnd(report());
}

tutorial::PVEBattlePB HeroBattleLayer::report() const
{
    tutorial::PVEBattlePB report = reportOf(battle_, fight_.zone);
    report.set_chapterid(chapterOf(fight_.zone));
    return report;
}

void HeroBattleLayer::sendReport()
{
    // Nobody is kept here by a line that is down. The manager has the report, and the result comes later.
    constexpr auto longEnough = 15s;
    WaitingView::startWaiting();
    // answered ends this timer. If it fires, the player may leave, and an answer that comes later
    // is shown by showsLateEnds in the main scene.
    patience_ = scheduler().after(longEnough, [this] {
        openWindow<SimpleTipWindow>({.content = textOf("battle_end_slow"), .callback = [this] { btnQuitCallBack(); }, .needCloseCallback = true});
    });
    trialsMgr().ReqPVEZoneBattleEnd(report());
}

void HeroBattleLayer::giveUp()
{
    isOver_ = true;
    trialsMgr().giveUp();
    btnQuitCallBack();
}

void HeroBattleLayer::answered(const TrialsEvent& event)
{
    // Once the player is leaving, a result window would only open on a scene that is about to go.
    if (event.kind != TrialsEvent::Ended || isLeaving_)
        return;
    patience_.end();
    if (event.err)
        return btnQuitCallBack();  // the error stands above whatever is shown
    openWindow<HeroBattleResult>(trialsMgr().lastEnd(), fight_.heroes, [this](std::function<void()> then) { btnQuitCallBack(std::move(then)); });
}

void HeroBattleLayer::openPause()
{
    // Going on needs no action here, because update lets the game run again as soon as no window
    // is above it.
    if (!isOver_)
        openWindow<BattlePauseWindow>([] {}, [this] { giveUp(); }, textOf("battle_quit"));
}

// The newest window first: with the pause open, the fight goes on.
void HeroBattleLayer::onBack()
{
    if (!gViewEvent.dispatchSecondLastEvent())
        openPause();
}

void HeroBattleLayer::btnQuitCallBack(std::function<void()> then)
{
    // Several paths lead here, such as giving up, an error or the result, and only the first one
    // changes the scene.
    if (!std::exchange(isLeaving_, true))
        leaveBattle(std::move(then));
}

namespace {

// What came of a fight whose answer had to wait for a line or a login. Comfort for another battle waits until it is read.
const bool showsLateEnds = [] {
    popupStarters().push_back([](PopupQueue& queue) {
        return trialsMgr().addModuleEventListener([&queue](const TrialsEvent& event) {
            // In the battle scene answered shows the result, so this one is limited to the main
            // scene.
            if (event.kind == TrialsEvent::Ended && !event.err && app::currentScene() == "MainScene")
                queue.addOverScreens([] { return std::make_unique<LateBattleResult>(); }, SceneOrder::Order_Window);
        });
    });
    return true;
}();

}

void enterHeroBattle()
{
    // Must be the name under which heroBattle registers the layer above.
    enterBattle("BattleScene");
}
