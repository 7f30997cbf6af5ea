/*
 * Shows a piece with its three sockets, sets the chosen jewel into an empty one, takes a jewel out
 * of a filled one, and draws set jewels on a piece's cell. The page keeps only the piece's number
 * and the socket that is turned to; show() reads the rest anew from equipCardMgr. Setting goes
 * straight to InlayGem, while taking out opens a window whose rows end in UnloadGem. Each of these
 * requests is preceded by the waiting view.
 */
#include "app/controllers/equip/Jewels.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/config/shop/ShopLT.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/bag/PropGetController.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/equip/OwnedGoods.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/equip/EquipCardMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NodeEffects.h"
#include "app/util/Sounds.h"
#include "app/util/Taps.h"
#include "app/util/Windows.h"
#include "app/views/hero/HeroTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <array>

#include <fmt/format.h>

namespace {

// Sockets are numbered 1 to 3, in the layout's names and in gemIn alike; 0 is free to mean that no
// socket was named.
constexpr int sockets = 3;

// The screens in the list are opened without a piece at hand, so they take the first one owned.
// With none owned the number is 0.
int anyPiece()
{
    const auto pieces = equipCardMgr().pieces();
    return pieces.empty() ? 0 : pieces.front()->equipid().privateid();
}

// The second name opens the page with socket 2 turned to, which skips the search for an empty one.
// The last opens the window for a fixed piece, jewel and socket.
const ListedScreens jewels{[](ScreenList& list) {
    list.add<SettingGemsViewController>("SettingGemsViewController", [] { return std::make_unique<SettingGemsViewController>(anyPiece()); });
    list.add<SettingGemsViewController>("SelectGemController", [] { return std::make_unique<SettingGemsViewController>(anyPiece(), 2); });
    list.add<GemDownItemsController>("GemDownItemsController", [] {
        return std::make_unique<GemDownItemsController>(ObjectId{1001000, 1}, 75000, 1);
    });
}};

// Compares the hole's own index, not its place in the record. 0 means an empty hole as well as one
// that the record doesn't list, so callers treat both as free.
int gemIn(const tutorial::EquipPB& piece, int socket)
{
    for (const auto& hole : piece.gemslot())
        if (hole.index() == socket)
            return hole.gemid();
    return 0;
}

std::string effectOf(int gem)
{
    // Only the first property is put into words. A jewel without any gives an empty text, which
    // the callers can join to others unchecked.
    const PairList* const properties = EquipGemLT::GetGemProperty(gem);
    if (!properties || properties->empty())
        return {};
    return heroTexts::addition(properties->front().key) + " +" + heroTexts::share(properties->front().value);
}

// Every hero may wear any jewel, and feels only what his post has a use for.
std::string worksFor(int gem)
{
    using namespace PropertyAdditionID;
    // The lists are tried in order: the Aediles' additions first, then those for marches, then
    // those for walls. An addition in none of them, so neither TroopLoad nor TrapAttack for
    // example, is said to work for both Commander and Vindicator.
    constexpr std::array onMarches{MarchSpeed, MarchAmountAdd, TroopLoad, GatherSpeed};
    constexpr std::array onWalls{TrapAttack, TrapDefense, FortificationsHealth};
    const PairList* const properties = EquipGemLT::GetGemProperty(gem);
    if (!properties || properties->empty())
        return {};
    const int addition = properties->front().key;
    std::string posts;
    if (std::ranges::count(AedilesAdditionID, addition) > 0)
        posts = heroTexts::post(City_Position::Aediles);
    else if (std::ranges::count(onMarches, addition) > 0)
        posts = heroTexts::post(City_Position::Commander);
    else if (std::ranges::count(onWalls, addition) > 0)
        posts = heroTexts::post(City_Position::Vindicator);
    else
        posts = listText({heroTexts::post(City_Position::Commander), heroTexts::post(City_Position::Vindicator)});
    return textOf("hero_skill_pos", {{"work", posts}});
}

// What its wearer must have reached. A hero's own pieces fit him from the start.
std::string limitsOf(int piece)
{
    // No entry at all gives an empty text, and show() then leaves out the gap before it. An entry
    // without limits gives the text that nothing is needed.
    const PairList* const limits = EquipGemLT::GetEquipLimit(piece);
    if (!limits)
        return {};
    std::string needs;
    for (const Pair& limit : *limits)
        needs += textOf("equip_need", {{"name", DescriptionLT::GetName(limit.key)}, {"value", static_cast<std::int64_t>(limit.value)}});
    return needs.empty() ? textOf("equip_not_need") : needs;
}

// `set` and `shown` differ only while a chosen jewel is tried in the empty hole: set 0, shown
// 75000. Both are 0 for a hole that stays empty.
struct Hole {
    int set;    // the jewel in it, or 0
    int shown;  // that, or the one that is chosen for it
    bool isTurnedTo;
};

// Builds the inside of the socket from nothing each time, so it can be called for every show()
// without old cells or glows piling up.
void showHole(Node& socket, const Hole& hole, const std::function<void()>& turnTo)
{
    constexpr float sideOfGem = 100;
    Node& inside = socket.get("place");
    inside.removeChildren();
    if (hole.isTurnedTo)
        inside.add<Image>("glow_gold").setPlacement({.left = -30, .right = -30, .top = -30, .bottom = -30});
    // The cell takes taps itself, so it has to turn to its socket just as the socket around it
    // does. It holds a copy of `turnTo`, because the reference ends with this call.
    auto& cell = inside.add<PveEquipCell>(
        PveEquipCell::Cell{.objectID = {hole.shown, 0}, .isEventListener = true, .callback = [turnTo](PveEquipCell&) { turnTo(); }}, sideOfGem);
    cell.setPlacement({.middleX = true, .middleY = true});
    if (hole.shown == 0)
        cell.SetEmptyCell();
    else
        cell.setLvPanelVisible(false);
    auto& effect = socket.get<Label>("lab_effect");
    effect.setText(hole.shown ? effectOf(hole.shown) : textOf("no_gem"));
    // One style for a jewel that is really set, one for a jewel that is only tried, one for an
    // empty hole.
    applyStyle(effect, hole.set ? "label.enough" : hole.shown ? "label.rank" : "label.secondary");
}

} // namespace

void buyJewels()
{
    gNavigationController->pushNew<PropGetController>(
        PropGetController::Param{.managerid = objectCateID::GEM_GET_MORE_SHOP_ITEM, .title = textOf("buy_gems"), .isCanUse = true});
}

// Passes no height for the upper layout, which makes it the hall that show() lays the piece in. A
// socket other than 0 is taken as given.
SettingGemsViewController::SettingGemsViewController(int piece, int socket)
    : GoodsPage(textOf("set_gem_equip"), textOf("gems_list"), "jewels_of_piece"), piece_(piece), socket_(socket)
{
    for (int hole = 1; hole <= sockets; ++hole)
        get(fmt::format("socket_{}", hole)).onTap([this, hole] { turnTo(hole); });
    if (socket_ != 0)
        return;
    socket_ = 1;
    // With holes 1 and 2 filled the search goes from 1 to 3 and stops there. With all three filled
    // it also ends at 3, since the bound is tested before the hole. Without a record it stays at
    // 1.
    if (const auto record = equipCardMgr().followed(piece_))
        while (socket_ < sockets && gemIn(*record, socket_) != 0)
            ++socket_;
}

std::vector<PveEquipCell::Cell> SettingGemsViewController::goods() const
{
    return ownedGoods(objectCateID::GEM);
}

// Leaves the chosen good alone, so a jewel picked for one empty hole is tried in the next one that
// is turned to.
void SettingGemsViewController::turnTo(int socket)
{
    socket_ = socket;
    refreshViewdata();
}

// A jewel that is chosen shows itself in the empty hole before it is set.
void SettingGemsViewController::show()
{
    // Looked up at each showing, as the piece may have changed or gone since. Without it nothing
    // can be set, and only buying is offered.
    const auto record = equipCardMgr().followed(piece_);
    if (!record) {
        tell({}, {});
        offerNothing(1);
        return offer(2, {.title = textOf("buy_gems"), .run = buyJewels, .style = "button_slate"});
    }
    // The full id comes from the current record, not from the stored number, and the actions below
    // carry this id with them.
    const ObjectId id = toObjectId(record->equipid());
    hall().lay(id.ObjectID, static_cast<Colors>(record->layer()));
    get<Label>("lab_piece").setText(DescriptionLT::GetName(id.ObjectID));
    const std::string limits = limitsOf(id.ObjectID);
    get<Label>("lab_need").setText(textOf("prison_lv", {{"lv", record->lv()}}) + (limits.empty() ? "" : "   " + limits));

    const int set = gemIn(*record, socket_);
    // With 75000 in hole 1, hole 2 turned to and another jewel chosen, hole 1 shows 75000, hole 2
    // the chosen one and hole 3 nothing. A filled hole never shows the chosen jewel.
    for (int hole = 1; hole <= sockets; ++hole) {
        const int gem = gemIn(*record, hole);
        const int shown = gem == 0 && hole == socket_ && chosen() ? chosen()->ObjectID : gem;
        showHole(get(fmt::format("socket_{}", hole)), {.set = gem, .shown = shown, .isTurnedTo = hole == socket_}, [this, hole] { turnTo(hole); });
    }
    offer(2, {.title = textOf("buy_gems"), .run = buyJewels, .style = "button_slate"});
    // A filled hole must be emptied before it can take another jewel, so the text and the first
    // button are about the jewel in it, whatever is chosen below.
    if (set != 0) {
        tell(DescriptionLT::GetName(set), effectOf(set) + "   " + worksFor(set));
        const auto takeOut = [id, set, socket = socket_] { openWindow<GemDownItemsController>(id, set, socket); };
        return offer(1, {.title = textOf("gem_take_out"), .run = takeOut, .style = "button_slate"});
    }
    if (chosen())
        tell(DescriptionLT::GetName(chosen()->ObjectID), effectOf(chosen()->ObjectID) + "   " + worksFor(chosen()->ObjectID));
    else
        tell(textOf("gem_choose"), {});
    // Holds copies of the piece, jewel and socket as they were shown. The test for a missing jewel
    // guards the dereference, even though the button is disabled then. The strike follows the
    // request directly and doesn't depend on its outcome.
    const auto setIn = [this, id, gem = chosen(), socket = socket_] {
        if (!gem)
            return;
        WaitingView::startWaiting();
        functionCommon::playSoundDeffect(Sound::EQUIP_GEMS);
        equipCardMgr().InlayGem(id, gem->ObjectID, socket);
        hall().strike();
    };
    offer(1, {.title = textOf("btn_setting_gems"), .run = setIn, .isEnabled = chosen().has_value()});
}

// Builds four rows, one for each way. Way 1 is free and breaks the jewel after a question; ways 2
// to 4 each use up a tool, which is bought along with the request if none is owned.
GemDownItemsController::GemDownItemsController(ObjectId piece, int gem, int socket) : WindowBase(textOf("gem_take_out"), "Medium")
{
    constexpr int breaks = 1;
    constexpr float rowHeight = 112;
    // Indexed by the way itself, so the first two places are fillers: way 2 takes 120024, way 4
    // takes 120026.
    constexpr int goods[]{0, 0, 120024, 120025, 120026};  // by the way out
    const int lv = EquipGemLT::GetGemLV(gem).value_or(1);
    for (int way = breaks; way <= 4; ++way) {
        Node& row = addToWindow(loadLayout("jewel_way_out"));
        row.setName(fmt::format("way_{}", way));
        row.setPlacement({.left = 0, .right = 0, .top = rowHeight * static_cast<float>(way - 1)});
        auto& button = row.get<Button>("btn");
        if (way == breaks) {
            row.get<ItemIcon>("icon").setIconByOid(gem);
            row.get<Label>("lab_name").setText(textOf("gems_free"));
            row.get<Label>("lab_text").setText(textOf("gems_default_down"));
            button.setTitle(textOf("btn_title_free"));
            // The window closes before the question is answered, so the inner callback holds its
            // own copies and nothing of the window.
            button.onTap([this, piece, gem, socket] {
                closeWindow();
                ErrHandle::SureTip({.content = textOf("gem_break_sure"), .lBtnCallback = [=] {
                                        WaitingView::startWaiting();
                                        functionCommon::playSoundDeffect(Sound::PUT_BAG);
                                        equipCardMgr().UnloadGem(piece, gem, socket, breaks);
                                    }});
            });
            continue;
        }
        // Ways 2 to 4 must each have a condition with at least one entry in the tables; the first
        // one names the tool.
        const int tool = EquipGemLT::GetGemDownCond(way)->front().key;
        const auto owned = playerMgr().GetGoodsCount(tool);
        const PairList* const price = ShopLT::GetCond(ShopID{objectCateID::SHOP_ITEM}, GoodID{goods[way]});
        // A good that has no price in the shop table counts as 0 gold.
        const auto gold = static_cast<std::int64_t>(price ? price->value(objectCateID::GOLD, 0) : 0);
        row.get<ItemIcon>("icon").setIconByOid(tool);
        row.get<Label>("lab_name").setText(DescriptionLT::GetName(tool));
        row.get<Label>("lab_text").setText(textOf("items_lab_own", {{"num", owned}}));
        button.setTitle(textOf(owned > 0 ? "items_lab_use" : "items_lab_buy_and_use"));
        // An owned tool costs nothing more: with 2 owned the button says use and shows 0, with
        // none it says buy and use and shows the good's price.
        functionCommon::setPrice(button, objectCateID::GOLD, owned > 0 ? 0 : gold);
        functionCommon::setButtonLook(button, owned > 0 ? "button_green_small" : "button_gold_small");
        // Each way reaches up to a certain jewel level. With a limit of 5 a jewel of level 6 finds
        // the button disabled; without a limit in the table it counts as 0, which shuts out every
        // level from 1 up.
        button.setEnabled(lv <= EquipGemLT::GetGemDownLV(way).value_or(0));
        // Number owned and price are those the row was built with, while the player's gold is read
        // at the tap. A good of 0 in the request means that the tool is already owned.
        button.onTap([this, piece, gem, socket, way, owned, gold, good = goods[way]] {
            closeWindow();
            if (owned == 0 && playerMgr().GetGoodsCount(objectCateID::GOLD) < gold)
                return ErrHandle::PopGoToRecharge();
            WaitingView::startWaiting();
            functionCommon::playSoundDeffect(Sound::PUT_BAG);
            equipCardMgr().UnloadGem(piece, gem, socket, way, owned > 0 ? 0 : good);
        });
    }
    fitTo(rowHeight * 4);
}

// May be called again for the same cell: the row is found by its name and emptied, and is loaded
// only the first time.
void showJewels(Node& cell, ObjectId id, std::int64_t owner)
{
    constexpr float atEdge = 8, gap = 2, aboveLevel = 0.29f;
    // Three jewels have to fit the width. A cell of 68 gives (68 - 8) / 3 - 2 = 18 for each; one
    // of 92 would give 26 and is held at 21.
    const float side = std::min(21.0f, (cell.width() - atEdge) / sockets - gap);
    Node* const before = cell.find("row_jewels");
    Node& row = before ? *before : cell.addChild(loadLayout("jewels"));
    row.removeChildren();
    row.setPlacement({.left = atEdge, .bottom = cell.height() * aboveLevel});
    // The piece may be missing, and the row then stays empty. Here the holes are walked in the
    // order of the record, not by their index.
    const auto piece = equipCardMgr().GetEquipInfo(id, owner);
    for (int socket = 0; piece && socket < piece->gemslot_size(); ++socket)
        if (const int jewel = piece->gemslot(socket).gemid())
            row.add<ItemIcon>(jewel, side).setTouchable(false);
        else
            row.add<Node>().setSize({side, side});  // an empty hole keeps its place
}
