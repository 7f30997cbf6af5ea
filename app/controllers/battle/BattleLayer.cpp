#include "app/controllers/battle/BattleLayer.h"

#include "app/battleModule/troop/BattlePlayer.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/PopsUp.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/battle/TroopBattleResult.h"
#include "app/core/Landscape.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/general/TextRules.h"
#include "app/logic/player/People.h"
#include "app/logic/trials/TrialsLogic.h"
#include "app/models/dataAnalysis/DataAnalysisMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Scenes.h"
#include "app/util/Windows.h"
#include "app/views/battle/BattleScenes.h"
#include "app/views/battle/TroopBattleSides.h"
#include "app/views/mail/MailBattleDetailLayer.h"
#include "app/views/overlay/CloudLayer.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Input.h"
#include "engine/node/Pace.h"
#include "engine/widget/Button.h"
#include "engine/widget/Label.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>
#include <optional>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr int attackers = 0, defenders = 1;
constexpr int slowRounds = 3;
constexpr float laterPace = 1.7f;

const app::SceneLayer troopBattle{"BattleModuleScene", [] { return std::make_unique<BattleLayer>(replayMgr().replay()); }};
const ListedScreens battle{[](ScreenList& list) {
    list.add<BattleLayer>("BattleLayer", [] {
        return std::make_unique<BattleLayer>(ReplayMgr::Replay{.report = exampleReport(true), .battles = exampleRecord()});
    });
}};

// Trials are fought where their chapter lies.
std::string_view landOf(const tutorial::MailBattleResultPB& report)
{
    const int zone = int(report.definfo().id());
    if (ItemLibClassify::GetCateIDOID(zone) != objectCateID::ZONE)
        return landscapePicture(2);
    return battleLand(TrialsLogic::getPVPMapIndexByChapter(TrialsLogic::changePVPZoneIdToChapter(zone)));
}

// Lords fight over fields and the throne, too.
bool isCityStormed(const tutorial::MailBattleResultPB& report)
{
    const auto &place = report.pos(), &home = report.definfo().pos();
    return people::isLord(report.definfo().id()) && place.x() == home.x() && place.y() == home.y() && place.kingdom() == home.kingdom();
}

// A trial or a monster of the city is watched to its end when it has just been fought.
bool mustBeWatched(const ReplayMgr::Replay& replay)
{
    const int enemy = ItemLibClassify::GetCateIDOID(int(replay.report.definfo().id()));
    return replay.isFirstTime && (enemy == objectCateID::ZONE || enemy == objectCateID::CITYMONSTER);
}

// Whoever was torn out of such a battle, because the line was lost for long, reads at home how it ended.
struct Unseen {
    std::int64_t player;
    tutorial::MailBattleResultPB report;
};
std::optional<Unseen> unseen;

NodePtr<> missedEnd()
{
    const auto missed = std::exchange(unseen, std::nullopt);
    if (!missed || missed->player != ownID())
        return nullptr;
    auto window = std::make_unique<Node>();
    window->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    const auto close = [&own = *window] { own.remove(); };
    window->add<TroopBattleResult>(missed->report, close, close);
    return window;
}
const bool showsMissedEnd = [] {
    popupStarters().push_back([](PopupQueue& queue) {
        if (unseen)
            queue.addOverScreens(missedEnd, SceneOrder::Order_Window);
        return Listener{};
    });
    return true;
}();

}

BattleLayer::BattleLayer(ReplayMgr::Replay replay) : replay_(std::move(replay))
{
    setName("troop_battle");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    Node& layout = addChild(loadLayout("troop_battle"));
    bindNodes(layout,
              {{"panel_field", panel_field},
               {"panel_foot", panel_foot},
               {"lab_own_count", lab_own_count},
               {"lab_foe_count", lab_foe_count},
               {"lab_round", lab_round},
               {"bar_own", bar_own},
               {"bar_foe", bar_foe},
               {"btn_replay", btn_replay},
               {"btn_book", btn_book},
               {"btn_quit", btn_quit}});
    const auto& report = replay_.report;
    showNames(layout.get<Label>("lab_own"), layout.get<Label>("lab_foe"), report);
    showPicture(layout.get<ItemIcon>("icon_own"), report.atkinfo());
    showPicture(layout.get<ItemIcon>("icon_foe"), report.definfo());
    if (ownCamp() != attackers) {
        applyStyle(*bar_own, "bar.red");
        applyStyle(*bar_foe, "bar.blue");
    }
    btn_replay->onTap([this] { replayBattle(); });
    btn_book->onTap([this] { readBook(); });
    btn_quit->onTap([this] { btnQuitCallBack(); });
    keep(input().onBack([this] {
        if (!gViewEvent.dispatchSecondLastEvent() && panel_foot->isVisible())  // the newest window first
            btnQuitCallBack();
        return true;
    }));
    setButtonVisible(!mustBeWatched(replay_));
    if (mustBeWatched(replay_))
        unseen = Unseen{ownID(), report};
    addPlayer();
    tellStep("startGame");
}

// How far newcomers come in their first battle.
void BattleLayer::tellStep(const std::string& step) const
{
    if (replay_.isFirstTime)
        dataAnalysisMgr().FinishMonsterPanel(replay_.report.definfo().id(), step);
}

int BattleLayer::ownCamp() const
{
    return replay_.report.armycate() == attackers ? attackers : defenders;
}

void BattleLayer::setButtonVisible(bool isVisible)
{
    panel_foot->setVisible(isVisible);
}

void BattleLayer::addPlayer()
{
    panel_field->removeChildren();
    field_ = &panel_field->add<BattlePlayer>(
        BattleDirector::playByData(replay_.battles.battlerecordlistpb(int(position_))), ownCamp(), int(replay_.report.definfo().id()));
    field_->setLand(landOf(replay_.report));
    field_->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 86});
    if (isCityStormed(replay_.report))
        field_->buildWall(position_ == 0 ? BattlePlayer::Wall::Whole : BattlePlayer::Wall::Broken);
    fullOwn_ = std::max<std::int64_t>(1, field_->troopsLeft(attackers));
    fullFoe_ = std::max<std::int64_t>(1, field_->troopsLeft(defenders));
    field_->changed = [this] {
        nameFirstBlow();
        refresh();
    };
    field_->setName("before_blows");
    field_->roundBegan = [this](int round) {
        if (round > 1)
            tellStep("round_" + std::to_string(round_));
        round_ = round;
        lab_round->setText(textOf("battle_round_title", {{"round", round}}));
        setPace(*field_, round <= slowRounds ? 1.f : laterPace);
    };
    field_->decided = [this] { setPace(*field_, 1); };
    field_->ended = [this] {
        tellStep("round_" + std::to_string(round_));
        playNextPersion();
    };
    field_->run(sequence(delay(200ms), call([this] { field_->play(); })));
    refresh();
}

// The guide speaks when the first blow has fallen, and those whom it has hit: it waits for "after_first_blow".
void BattleLayer::nameFirstBlow()
{
    if (field_->name() == "before_blows") {
        field_->setName("first_blow");
        field_->run(sequence(delay(700ms), call([this] { field_->setName("after_first_blow"); })));
    }
}

void BattleLayer::refresh()
{
    const std::int64_t own = field_->troopsLeft(attackers), foe = field_->troopsLeft(defenders);
    lab_own_count->setText(functionCommon::convertkDecimalStyle(own));
    lab_foe_count->setText(functionCommon::convertkDecimalStyle(foe));
    bar_own->setPercent(100 * float(own) / float(fullOwn_));
    bar_foe->setPercent(100 * float(foe) / float(fullFoe_));
}

void BattleLayer::playNextPersion()
{
    if (int(position_) + 1 >= replay_.battles.battlerecordlistpb_size())
        return showEnd();
    ++position_;
    addPlayer();
}

void BattleLayer::replayBattle()
{
    position_ = 0;
    addPlayer();
}

void BattleLayer::showEnd()
{
    setButtonVisible(false);  // the result has the same ones
    const auto whose = replay_.sharer ? TroopBattleResult::Whose::Others : TroopBattleResult::Whose::Own;
    auto& page = openWindow<TroopBattleResult>(replay_.report, [this] { btnQuitCallBack(); }, nullptr, whose);
    page.addLook("btn_again", textOf("battle_replay"), [this, &page] {
        page.remove();
        setButtonVisible(true);
        replayBattle();
    });
    page.addLook("btn_read", textOf("battle_report"), [this] { readBook(); });
}

// The fight waits for who reads of it.
void BattleLayer::readBook()
{
    auto& book = openWindow<MailBattleDetailLayer>(replay_);
    book.whenCleanedUp([field = NodeRef<BattlePlayer>{*field_}, pace = paceOf(*field_)] {
        if (field)
            setPace(*field.get(), pace);
    });
    setPace(*field_, 0);
}

void BattleLayer::btnQuitCallBack()
{
    if (std::exchange(isLeaving_, true))
        return;
    tellStep("finish");
    unseen.reset();
    leaveBattle();
}
