/*
 * Shows a monster on the map: its troops, some of its rewards, its remaining strength and the time
 * until it leaves. The constructor fills in what follows from the monster's id and warns once if
 * too few soldiers are at home. Strength, time and buttons are redone by refresh, and showTime
 * runs every second for a monster that leaves, closing the window at the end.
 */
#include "app/component/Screens.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/WholeDefineNotice.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/world/BattleLogic.h"
#include "app/util/NumberTexts.h"
#include "app/util/Sounds.h"
#include "app/util/TimeTexts.h"
#include "app/views/march/MarchParam.h"
#include "app/views/widget/PveEquipCell.h"
#include "app/views/widget/RewardLine.h"
#include "app/views/world/AllianceDeclareWindow.h"
#include "app/views/world/TileWindows.h"
#include "engine/widget/Label.h"
#include "engine/widget/ProgressBar.h"

using namespace std::chrono_literals;

namespace {

constexpr std::size_t mostRewards = 4;

}

NewMonsterInfoLayer::NewMonsterInfoLayer(const tutorial::MapPointPB& point) : TileWindow(point, "monster_info")
{
    const int monster = block().GetBlockID();
    functionCommon::playSoundDeffect("monster_" + std::to_string(monster));
    setWindowTitle(DescriptionLT::GetName(monster));
    offerBookmark(DescriptionLT::GetName(monster));
    offerToShare(ChatCate::Chat_Share_Monster, std::to_string(monster));
    content().get<Label>("lab_level").setText(textOf("prison_lv", {{"lv", WorldMapLT::GetMLV(monster).value_or(1)}}));
    content().get<Label>("lab_desc").setText(DescriptionLT::GetDes(monster));
    // A monster without a troop list gets no cells here, and a null reward list further down
    // leaves the rewards empty.
    if (const ResultList* const troops = WorldMapLT::GetTroop(monster))
        for (const Result& troop : *troops)
            content().get("troops").add<PveEquipCell>(
                PveEquipCell::Cell{.objectID = {troop.key, 0}, .lv = std::int64_t(troop.value), .isTopTip = true}, 72);
    std::vector<Gain> rewards;
    if (const ResultList* const found = WorldMapLT::GetRewardData(monster))
        for (std::size_t i = 0; i < std::min(found->size(), mostRewards); ++i)
            rewards.push_back({(*found)[i].key, 1});
    content().get<RewardLine>("rewards").show(rewards);
    // Called here and not from refresh, so the toast comes once per window and not with every
    // change of the tile.
    warn();
}

// Whoever marches on it with fewer should know.
void NewMonsterInfoLayer::warn() const
{
    // Measured against what is left of the monster, not its full strength. An equal number of
    // soldiers gives no warning.
    if (BattleLogic::soldiersAtHome() < BattleLogic::soldiersOfMonster(block().GetBlockID(), block().GetProgress()))
        screens().showToast({.type = InfoType::Monster_warning, .objectID = block().GetBlockID()});
}

void NewMonsterInfoLayer::refresh()
{
    auto& bar = content().get<ProgressBar>("bar");
    // Progress is a fraction: 0.35 fills the bar to 35 percent.
    bar.setPercent(static_cast<float>(block().GetProgress() * 100));
    bar.setText(functionCommon::convertkDecimalStyle(BattleLogic::soldiersOfMonster(block().GetBlockID(), block().GetProgress())));
    // A time of 0 or less at this point means no countdown: the label is hidden and showTime isn't
    // started, since it would close the window at once.
    const bool leaves = block().GetMonsterTime() > 0;
    content().get("lab_time").setVisible(leaves);
    timer_ = leaves ? engine::scheduler().every(1s, [this] { showTime(); }) : Listener{};
    if (leaves)
        showTime();
    // Without an alliance the rally button stays in view but is disabled.
    showActs({{"btn_declare", textOf("btn_title_declare"), [this] { callRally(point()); }, "button.slate", ownAlliance::id() > 0},
              {"btn_attack", textOf("btn_title_attack"), [this] { functionCommon::openFor(MarchParam{.point = point()}); }, "button.red"}});
}

void NewMonsterInfoLayer::showTime()
{
    // Asked from the block at each tick instead of counted down, so a newer block corrects the
    // time by itself.
    const std::int64_t left = block().GetMonsterTime();
    content().get<Label>("lab_time").setText(textOf("after_over", {{"time", functionCommon::getTimeStringBySeconds(left)}}));
    if (left <= 0)
        closeWindow();
}
