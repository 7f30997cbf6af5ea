/*
 * The common base of the windows for map tiles, and the choice of which one opens for a tile.
 * showTileWindow picks the window by the block's category; the base constructor takes the block
 * and listens to the map and to the players, and onEnter draws the place and calls the derived
 * refresh for the first time. Later events either refresh the window or close it. Derived classes
 * describe their content with showFacts and showActs, which rebuild their rows from nothing on
 * each call.
 */
#include "app/views/world/TileWindow.h"

#include "app/component/Screens.h"
#include "app/config/Text.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefineSound.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ThroneWishes.h"
#include "app/logic/world/Terrain.h"
#include "app/models/world/CrossServerMgr.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/chat/ChatMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/util/Sounds.h"
#include "app/util/Windows.h"
#include "app/views/world/CollectRemarkWindow.h"
#include "app/views/march/PlaceView.h"
#include "app/views/world/TileWindows.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Arrange.h"
#include "engine/widget/Label.h"

#include <fmt/core.h>

namespace {

// The next tile of that kind beside the own city, for the windows' pictures.
template <class Window>
auto example(int cate)
{
    return [cate] {
        const auto& map = worldMapMgr();
        const Tile home = map.GetCurrentCityPoint() ? Tile{*map.GetCurrentCityPoint()} : Tile{1, 175, 70};
        Tile next = home;
        // While next equals home nothing has been found, so the first match is taken and later
        // ones must be nearer: distances 5, 3, 3 leave the first of the two at 3. Without a match
        // the window gets the home tile.
        for (const auto& [tile, block] : map.mapdata())
            if (block->GetBlockCate() == cate && tile != home && (next == home || distance(tile, home) < distance(next, home)))
                next = tile;
        return std::make_unique<Window>(next.point());
    };
}

void playSoundOfCity(const BlockData& block)
{
    const CityRecordPtr city = block.GetCityData();
    // A block without city data counts as not burning.
    const bool burns = city && city->citystate() == BlockState::Fired;
    functionCommon::playSoundDeffect(burns ? std::string{Sound::BURNING} : std::to_string(Build_Cate::Build_Embassy));
}

const ListedScreens tileWindow{[](ScreenList& list) {
    list.add<ClearingInfoLayer>("ClearingInfoLayer", example<ClearingInfoLayer>(MapBlockCate::Block_Ldle));
    list.add<ResBlockInfoLayer>("ResBlockInfoLayer", example<ResBlockInfoLayer>(MapBlockCate::Block_Resources));
    list.add<NewMonsterInfoLayer>("NewMonsterInfoLayer", example<NewMonsterInfoLayer>(MapBlockCate::Block_Monster));
    list.add<OwnCityInfoLayer>("OwnCityInfoLayer", example<OwnCityInfoLayer>(MapBlockCate::Block_City));
    list.add<OtherCityInfoLayer>("OtherCityInfoLayer", example<OtherCityInfoLayer>(MapBlockCate::Block_City));
    // Taken from the guardians' table and not from the map, so it needs at least one row there.
    list.add<GuardianInfoLayer>("GuardianInfoLayer", [] {
        return std::make_unique<GuardianInfoLayer>(Tile{1, L_Guardian().front().x, L_Guardian().front().y}.point());
    });
    list.add<CampsLayer>("CampsLayer", example<CampsLayer>(MapBlockCate::Block_City));
}};

}

TileWindow::TileWindow(const tutorial::MapPointPB& point, std::string_view layout, std::int64_t lord)
    : point_(point), block_(worldMapMgr().GetPointData(point))
{
    content_ = &addToWindow(loadLayout(layout));
    // For a place unknown to the map the window builds a block itself, so block_ is never null and
    // block() may dereference it. A lord above 0 makes it a city of his, otherwise it is idle
    // land.
    if (!block_) {
        const auto idle = std::make_shared<tutorial::BlockDataPB>();
        *idle->mutable_point() = point;
        idle->set_cate(lord > 0 ? MapBlockCate::Block_City : MapBlockCate::Block_Ldle);
        idle->set_playerid(lord);
        setObjectId(idle->mutable_cityid(), lord > 0 ? ObjectId{30000, 1} : ObjectId{});
        block_ = std::make_shared<BlockData>(idle);
    }
    // The label is optional: a layout without it gives null and is passed over.
    if (auto* const label = dynamic_cast<Label*>(content_->find("lab_position")))
        label->setText(positionText(point));
    // Both listeners use this window and must not outlive it, so they are handed to keep.
    keep(worldMapMgr().addModuleEventListener([this](const WorldMapEvent& event) {
        if (Tile{event.point} == Tile{point_})
            tileChanged();
    }));
    keep(otherMgr().addModuleEventListener([this](const PlayerEvent& event) {
        // The owner is read at the event, so after a change of owner the window follows the new
        // one.
        if (event.PlayerID == block_->ownerID())
            refresh();
    }));
}

void TileWindow::onEnter()
{
    WindowBase::onEnter();
    settle();
    PlaceLook look = placeLook(*block_);
    look.exercises = true;
    showPlace(content_->get("panel_place"), look, 1.15f);
    // refresh is virtual and needs the finished derived object, so the base constructor can't call
    // it.
    refresh();
}

Button& TileWindow::addCornerButton(std::string_view name, std::string_view sign, float left)
{
    Button& button = panel_window->add<Button>();
    applyStyle(button, "button.slate.small");
    button.setName(std::string{name});
    button.setSize({46, 44});
    button.setPlacement({.left = left, .top = 16});
    button.add<Image>(sign).setPlacement({.bottom = 3, .middleX = true, .middleY = true});
    return button;
}

void TileWindow::offerBookmark(const std::string& name)
{
    addCornerButton("btn_collect", "sign_bookmark", 16).onTap([this, name] {
        openWindow<CollectRemarkWindow>(point_, name);
        closeWindow();
    });
}

void TileWindow::offerToShare(int kind, const std::string& what)
{
    // Beside the bookmark the button starts at 68, which is 16 plus the width of 46 and a gap of
    // 6; alone it takes the 16. The bookmark must therefore be offered first.
    addCornerButton("btn_share", "sign_share_variant", panel_window->find("btn_collect") ? 68 : 16).onTap([this, kind, what] {
        if (ownAlliance::id() == 0)
            return ErrHandle::PopupTip({.content = textOf("alliance_share_fail")});
        // The line holds what, kingdom, x and y: field 30350 at 175, 70 in kingdom 1 is sent as
        // "30350,1,175,70".
        chatMgr().SendChatMsg(ChatType::UNION_CHAT, fmt::format("{},{},{},{}", what, point_.kingdom(), point_.x(), point_.y()),
                              playerMgr().GetPlayerid(), kind);
        ErrHandle::PopupTip({.content = textOf("alliance_share_ing")});
    });
}

void TileWindow::tileChanged()
{
    const BlockPtr now = worldMapMgr().GetPointData(point_);
    // Another category or id means that something else stands there. A change of owner or progress
    // alone keeps the window open, and block_ is replaced before refresh because refresh reads it.
    if (!now || now->GetBlockCate() != block_->GetBlockCate() || now->GetBlockID() != block_->GetBlockID())
        return closeWindow();
    block_ = now;
    refresh();
}

void TileWindow::showActs(const std::vector<Act>& acts)
{
    Node& buttons = content_->get("buttons");
    buttons.removeChildren();
    // Five acts make rows of 2, 2 and 1. The wider button is for a single act in total; the last
    // one of five keeps the common width.
    for (std::size_t i = 0; i < acts.size(); i += 2) {
        Arrange& row = buttons.add<Arrange>(Arrange::Kind::Row);
        row.setGap(14);
        row.setSpread(Align::Middle);
        for (std::size_t each = i; each < std::min(i + 2, acts.size()); ++each) {
            const Act& act = acts[each];
            Button& button = row.add<Button>();
            applyStyle(button, act.style);
            button.setName(std::string{act.name});
            button.setTitle(act.title);
            button.setEnabled(act.isOn);
            button.setWidth(acts.size() == 1 ? 296 : 248);
            // tap and stays are copied, since the list may be gone once showActs returns. The tap
            // runs before the closing because it may still use this window.
            button.onTap([this, tap = act.tap, stays = act.stays] {
                tap();
                if (!stays)
                    closeWindow();
            });
        }
    }
    // The number of rows sets the height. showFacts doesn't fit the window itself, so facts should
    // be filled in before the acts.
    fit();
}

void TileWindow::showFacts(const std::vector<Fact>& facts)
{
    Node& rows = content_->get("facts");
    rows.removeChildren();
    bool isDark = false;
    for (const Fact& fact : facts) {
        Node& row = rows.addChild(loadLayout("tile_fact"));
        // exchange gives the old value and flips it, so the first row is plain, the second dark,
        // and so on.
        applyStyle(row, std::exchange(isDark, !isDark) ? "panel.row.dark" : "panel.row");
        row.setHeight(48);
        row.get<Image>("img_sign").setPicture(fact.sign);
        row.get<Label>("lab_text").setText(fact.text);
        row.get<Label>("lab_value").setText(fact.value);
    }
}

void TileWindow::fit()
{
    settle();
    fitTo(content_->height());
}

void showTileWindow(const tutorial::MapPointPB& point)
{
    auto& map = worldMapMgr();
    const BlockPtr block = map.GetPointData(point);
    if (!block)
        return;
    const auto show = [](auto window) { functionCommon::addWidgetToCurWindow(std::move(window)); };
    switch (block->GetBlockCate()) {
    case MapBlockCate::Block_Ldle:
        // Idle land opens a window only where the terrain is open and the position can be built
        // on; elsewhere the tap does nothing.
        if (Terrain::isOpen(crossServerMgr().map(), point.x(), point.y()) && WorldMapLT::isPosCanBuild(point.x(), point.y()))
            show(std::make_unique<ClearingInfoLayer>(point));
        return;
    case MapBlockCate::Block_Resources: return show(std::make_unique<ResBlockInfoLayer>(point));
    case MapBlockCate::Block_Monster: return show(std::make_unique<NewMonsterInfoLayer>(point));
    case MapBlockCate::Block_BeStationed: return show(std::make_unique<CampsLayer>(point));
    case MapBlockCate::Block_City:
        // The sound is played for both the player's own city and a foreign one, before the two
        // part.
        playSoundOfCity(*block);
        if (map.checkCurCity(block->GetPoint()))
            return show(std::make_unique<OwnCityInfoLayer>(point));
        return show(std::make_unique<OtherCityInfoLayer>(point));
    // Sites of the throne have no tile window here; their block id is passed on as a wish for
    // another screen.
    case MapBlockCate::Block_Throne:
    case MapBlockCate::Block_ThroneBarracks: return functionCommon::openFor(ThroneSiteWish{block->GetBlockID()});
    case MapBlockCate::Block_Throne_NPC: return show(std::make_unique<GuardianInfoLayer>(point));
    case MapBlockCate::Block_ProtectBlock: return ErrHandle::PopupTip({.content = textOf("throne_protect_block_tip")});
    default: return;
    }
}
