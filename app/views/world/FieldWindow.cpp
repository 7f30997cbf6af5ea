/*
 * Shows a resource tile: its level, what is left in it, who holds it, and the progress of the
 * player's own gathering. The constructor fills in what depends on the block's id alone, while
 * refresh redoes the facts, the bar's visibility, the timer and the buttons whenever the tile or
 * its owner changes. While the player's own army gathers there, tick updates the bar and the
 * remaining time every second.
 */
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/world/WorldMapLT.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/Wishes.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/LoadingBar/LoadingBarGather.h"
#include "app/views/WindowView/WindowWithALabel.h"
#include "app/views/march/MarchParam.h"
#include "app/views/world/DetectCostWindow.h"
#include "app/views/world/TileWindows.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

static constexpr int snowfield = 30350;

ResBlockInfoLayer::ResBlockInfoLayer(const tutorial::MapPointPB& point) : TileWindow(point, "resource_info")
{
    const int field = block().GetBlockID();
    setWindowTitle(DescriptionLT::GetName(field));
    offerBookmark(DescriptionLT::GetName(field));
    offerToShare(ChatCate::Chat_Share_Resource, std::to_string(field));
    // A field without a level in the table is shown as level 1.
    content().get<Label>("lab_level").setText(textOf("prison_lv", {{"lv", WorldMapLT::GetLV(field).value_or(1)}}));
    content().get<Label>("lab_desc").setText(textOf(field == snowfield ? "res_snow_tip_2" : "worldmap_res_desc1"));
    // The bar is made once and belongs to the layout; bar_ only points to it, and tick fills it
    // anew.
    bar_ = &content().get("panel_carried").add<LoadingBarGather>(LoadingBarBase::Param{});
    bar_->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
}

void ResBlockInfoLayer::refresh()
{
    const auto& gathering = block().data().gatherdata();
    const std::int64_t holder = gathering.armyinfo().playerid();
    const bool isOwn = holder == playerMgr().GetPlayerid();
    // This stays null for an empty field and may be null for a holder whose record isn't known;
    // the owner line then says that there is no owner.
    const PlayerRecordPtr player = holder > 0 ? otherMgr().GetPlayerData(holder).player : nullptr;
    const int resource = static_cast<int>(block().GetLastResource().key());

    const bool isSnow = block().GetBlockID() == snowfield;  // what it holds is no resource of the stores
    // The sign is only a view, here of a temporary string that lives until showFacts returns, so
    // the facts must not be kept for later.
    showFacts({{isSnow ? "" : std::to_string(resource), isSnow ? textOf("items_type_resource") : DescriptionLT::GetName(resource),
                functionCommon::convertkDecimalStyle(block().GetLastResource().value())},
               {"sign_account", textOf("worldmap_owner_lab"), player ? ownerName(*player) : textOf("worldmap_no_owner")}});
    content().get("panel_bar").setVisible(isOwn);
    timer_ = isOwn ? engine::scheduler().every(1s, [this] { tick(); }) : Listener{};
    // The first scheduled tick comes after a second, so one is made at once to keep the bar and
    // the time from standing empty.
    if (isOwn)
        tick();

    const auto march = [this] { functionCommon::openFor(MarchParam{.point = point()}); };
    const Act info{.name = "btn_info",
                   .title = textOf("btn_title_info"),
                   .tap = [] { openWindow<WindowWithALabel>(textOf("block_info_title"), textOf("block_info_content")); },
                   .stays = true};
    std::vector<Act> acts;
    if (isOwn) {
        // The army's id is copied into the tap because gathering refers to block data that a
        // change of the tile replaces.
        const std::int64_t army = gathering.armyinfo().armyid();
        acts = {info, {"btn_occupied", textOf("btn_title_back_to_city"), [army] { armyMgr().ReqCallBackArmy(army); }}};
    } else if (holder == 0) {
        acts = {info, {"btn_occupied", textOf("btn_title_occupied"), march, "button.green"}};
    } else {
        acts = {{"btn_player_info", textOf("btn_title_data"), [holder] { functionCommon::openFor(PlayerInfoWish{holder}); }},
                {"btn_scout", textOf("btn_title_detect"), [this] { askForScout(point()); }}};
        acts.push_back(info);
        // A friend's field can be looked at and scouted, but gets no attack button.
        if (!isFriend(player.get()))
            acts.push_back({"btn_occupied", textOf("btn_title_attack"), march, "button.red"});
    }
    showActs(acts);
}

void ResBlockInfoLayer::tick()
{
    // Read anew at each tick, since the window may have taken over a newer block in between.
    const auto& gathering = block().data().gatherdata();
    const double gathered = std::floor(gathering.timeinfo().resource());
    // At least 1, so that a maximum of 0 can't divide by zero. With 250.9 gathered of 1000, the
    // floor gives 250 and the bar stands at 25 percent.
    const auto most = static_cast<double>(std::max<std::int64_t>(1, gathering.maxgather()));
    bar_->setLBPercent(gathered / most * 100);
    bar_->addNewLabel(gathering.maxgather());
    bar_->startJumpCurLab(std::int64_t(gathered));
    content().get<Label>("lab_time").setText(functionCommon::getTimeStringBySeconds(gathering.timeinfo().remaining()));
}
