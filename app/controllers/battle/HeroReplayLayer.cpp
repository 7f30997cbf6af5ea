/*
 * Shows a recorded battle of heroes once more. The constructor turns the record into a list for
 * player_, whose listener passes each batch on to the face's field; update drives player_ frame by
 * frame with the time that the face lets pass. The record of the end stops this, and after a short
 * cheer a window offers to leave or to see it again.
 */
#include "app/controllers/battle/HeroReplayLayer.h"

#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/HBattleWholeDefine.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/controllers/battle/ArenaResultWindow.h"
#include "app/controllers/battle/BattlePauseWindow.h"
#include "app/core/Landscape.h"
#include "app/logic/battle/HRecordWire.h"
#include "app/models/arena/ArenaMgr.h"
#include "app/models/player/FirstNames.h"
#include "app/util/Scenes.h"
#include "app/util/Windows.h"
#include "app/views/battle/BattleScenes.h"
#include "engine/node/Action.h"
#include "engine/node/Input.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

// The arena's manager is asked when the scene is built, so the record has to be chosen before
// enterHeroReplay.
const app::SceneLayer heroReplay{
    "BattlePvePlayScene", [] { return std::make_unique<HeroReplayLayer>(arenaMgr().batteRecord(), arenaMgr().getIsPlayRecord()); }};

// The first hero lends his picture to the side; without heroes it is 0.
HeroBattleFace::Side sideOf(const tutorial::ArenaSideData& side)
{
    return {firstNames::read(side.playername()), side.pveherodata().empty() ? 0 : side.pveherodata(0).heroid().objectid()};
}

}

HeroReplayLayer::HeroReplayLayer(std::shared_ptr<const tutorial::PVEBattleRecordPB> record, bool isStored)
    : record_(std::move(record)), isStored_(isStored)
{
    setName("hero_replay");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    face_ = &addChild(std::make_unique<HeroBattleFace>(sideOf(record_->atkdata()), landscapePicture(1)));
    face_->showAsRecord();
    face_->showFoe(sideOf(record_->defdata()));
    face_->wantsPause = [this] { openPause(); };
    keep(input().onBack([this] {
        if (!gViewEvent.dispatchSecondLastEvent())  // the newest window first
            openPause();
        return true;
    }));
    player_.BeginBattle(std::make_shared<const HRecordList>(HBattleService::ConvertToTable(record_->battlerecord())));
    player_.SetRecordEventListener([this](const HRecordList& all, std::span<const HSingleRecord> records) {
        face_->field().show(all, records);
        // Once true it stays true, whatever batches follow.
        isOver_ |= std::ranges::any_of(records, [](const HSingleRecord& each) { return each.cate == HBattleWholeDefine::HA_BattleEnd; });
    });
    keep(scheduler().eachFrame([this](engine::Duration time) { update(std::chrono::duration<double>(time).count()); }));
}

void HeroReplayLayer::update(double seconds)
{
    // The face gets its time even after the end. While the field is busy the record waits, and
    // that time isn't made up for.
    const double passed = face_->pass(seconds);
    if (isOver_ || passed <= 0 || face_->field().isBusy())
        return;
    player_.ClientUpdate(passed);
    // The listener sets isOver_ during ClientUpdate. Later frames return above, so the cheer and
    // the window come only once.
    if (!isOver_)
        return;
    face_->field().cheer();
    run(sequence(delay(1100ms), call([this] { showEnd(); })));
}

void HeroReplayLayer::showEnd()
{
    openWindow<ArenaResultWindow>([this] { btnQuitCallBack(); }, [this] { app::replaySceneLayer(*this); }, *record_, isStored_);
}

void HeroReplayLayer::openPause()
{
    // After the end the result window is already on its way.
    if (isOver_)
        return;
    face_->hold(true);
    openWindow<BattlePauseWindow>([this] { face_->hold(false); }, [this] { btnQuitCallBack(); }, textOf("title_out"));
}

void HeroReplayLayer::btnQuitCallBack()
{
    // Pause and result windows both lead here, but the battle may be left only once.
    if (!std::exchange(isLeaving_, true))
        leaveBattle();
}

void enterHeroReplay()
{
    enterBattle("BattlePvePlayScene");
}
