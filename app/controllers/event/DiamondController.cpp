/*
 * One screen with two faces, chosen by isOwn(): the player himself sees the prizes of the diamond
 * ranking, and for anyone else it lists the diamonds that can be given. A gift goes from an offer
 * built in showGifts through give() to activityMgr, and the Given event makes the screen ask again
 * for the counts, the records and the receiver's data. isOpen_ remembers whether the activity was
 * running at the last redraw; showTime compares it with the clock every second and asks for a
 * redraw when they differ. Both faces end in shareRoom, which divides the height between scene and
 * list.
 */
#include "app/controllers/event/DiamondController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/shop/ShopLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/rank/RankController.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/event/EventRules.h"
#include "app/logic/general/TextRules.h"
#include "app/models/bag/ItemMgr.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/player/FirstNames.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/rank/RankingMgr.h"
#include "app/models/world/CrossServerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/event/StepRow.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/player/PlayerActs.h"
#include "app/views/player/PlayerRow.h"
#include "app/views/shop/OfferCell.h"
#include "app/views/shop/RecordsWindow.h"
#include "app/views/widget/RewardLine.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"

#include <algorithm>
#include <cmath>

using namespace std::chrono_literals;

namespace {

// The second name needs someone other than the player, so it takes his id plus one; isOwn() is
// then false and the gifts are shown.
const ListedScreens diamond{[](ScreenList& list) {
    list.add<DiamondController>("DiamondController", [] { return std::make_unique<DiamondController>(playerMgr().GetPlayerid()); });
    list.add<DiamondController>("DiamondGift", [] { return std::make_unique<DiamondController>(playerMgr().GetPlayerid() + 1); });
}};

bool isAbroad()
{
    return crossServerMgr().isGuest();
}

// Both acts below come through here, so a guest on another server gets the tip from either and no
// screen is pushed.
void open(std::int64_t player)
{
    if (isAbroad())
        return ErrHandle::PopupTip({.title = textOf("tip_error_title"), .content = textOf("diamond_crossServer_tip")});
    gNavigationController->pushNew<DiamondController>(player);
}

const PlayerAct act{
    PlayerActOrder::Diamonds,
    {.name = "btn_diamonds",
     .title = "chat_info_send_diamond",
     .picture = "jewel_diamond",
     .state = PlayerAct::others,
     .act = [](std::int64_t player) {
         // The castle level is checked only at home. Abroad the call goes on to open(), whose tip
         // names the real reason.
         if (!isAbroad() && cityMgr().GetBuildCastleLv() < CastleLevel::givesDiamonds)
             return ErrHandle::PopupTip({.content = textOf("diamond_tip")});
         open(player);
     }}};
// One's own page asks for no castle level; open() still refuses it abroad.
const PlayerAct ownDiamonds{
    PlayerActOrder::OwnDiamonds,
    {.name = "btn_own_diamonds", .title = "player_info_rose", .picture = "jewel_diamond", .state = PlayerAct::own, .act = open, .inWindow = false}};

}

DiamondController::DiamondController(std::int64_t player) : player_(player)
{
    title = textOf(isOwn() ? "diamond_own_title" : "chat_info_send_diamond");
    setHorizon("place_market");
    hasMoreInfo = true;
    addChild(loadLayout("diamonds"));
    // Fills count and list from the layout just loaded; both are null before this, so it must come
    // ahead of their first use.
    bindNodes(*this, {{"count", count}, {"list", list}});
    count->setVisible(!isOwn());
    count->setMost(EventRules::diamondsAtOnce);
    count->setLimit([] { return EventRules::diamondsAtOnce; });
    // The listener for changes is connected only in viewDidLoad, so setting the first number
    // doesn't draw any gifts yet.
    count->setCount(1);
    get("btn_ranking").onTap([] {
        // The id of the activity is read at the tap, not when the screen is built, when it may not
        // have been known.
        gNavigationController->pushNew<RankDetailLayer>(
            RankDetailLayer::Param{RankingListType::RL_DiamondRank, textOf("diamond_rank_title"), activityMgr().GetDiamondActivityID()});
    });
    get("btn_records").onTap([this] { showRecords(); });
}

bool DiamondController::isOwn() const
{
    return player_ == playerMgr().GetPlayerid();
}

void DiamondController::viewDidLoad()
{
    keep(activityMgr().addModuleEventListener([this](const ActivityEvent& event) {
        // The data is asked for again after a failure as well, so that the free count and the sums
        // shown come from a new answer and not from what was expected of the gift.
        if (event.what == ActivityEvent::Given) {
            if (event.err == ErrDefine::Err_DiamondRank_TimeEnd)
                ErrHandle::PopupTip({.title = textOf("tip_error_title"), .content = textOf("diamond_activity_close")});
            activityMgr().getOwnDiamondData();
            activityMgr().getSendDiamondRecordData();
            otherMgr().reqPlayerByID(player_);
        }
        redrawLater();
    }));
    redrawOn(otherMgr());
    redrawOn(rankingMgr());
    // Another number changes only the offers and their prices, so the gifts are redrawn without
    // the rest of the screen.
    keep(count->changed().connect([this](std::int64_t) { showGifts(); }));
    // Owned diamonds decide whether an offer is given or bought. The prizes on one's own page
    // don't depend on them.
    if (!isOwn())
        for (const int item : {GoodsID::Diamond1, GoodsID::Diamond10, GoodsID::Diamond100})
            keep(playerMgr().addObjectIDEventListener(item, 0, [this] { redrawLater(); }));
    keep(scheduler().every(1s, [this] { showTime(); }));
    // shareRoom works from the height of the screen, so a new size needs a new division.
    keep(screen().resized().connect([this] { redrawLater(); }));
    otherMgr().reqPlayerByID(player_);  // his rank
    activityMgr().getOwnDiamondData();
    activityMgr().getSendDiamondRecordData();
    rankingMgr().ReqRankingList(RankingListType::RL_DiamondRank, {0, 29});
    refreshViewdata();
}

void DiamondController::refreshViewdata()
{
    // Has to be set before showTime runs below, which would otherwise find the old value and ask
    // for yet another redraw.
    isOpen_ = activityMgr().getRemainingTimeInfo() > 0;
    const auto known = otherMgr().GetPlayerData(player_);
    Node& panel_player = get("panel_player");
    panel_player.removeChildren();
    auto& row = panel_player.add<PlayerRow>();
    row.setPlacement({.left = 0, .right = 0, .top = 0});
    row.setData({.player = player_,
                 .picture = std::to_string(DiamondType::One_Diamond),
                 .number = valueText(textOf("diamonds_got"), std::to_string(known.player->diamondsum()))});
    // A rank of 0 or less means that there is none and shows a text in its place.
    const auto rankText = [](int rank) { return rank > 0 ? std::to_string(rank) : textOf("rank_null"); };
    get<Label>("lab_rank").setText(rankText(known.player->currank()));
    get<Label>("lab_last").setText(rankText(known.player->lastrank()));
    get<Label>("lab_about").setText(textOf(isOpen_ ? "diamond_own_desc" : "diamond_activity_close"));
    showTime();
    if (isOwn())
        showPrizes();
    else
        showGifts();
}

void DiamondController::showTime()
{
    const std::int64_t left = activityMgr().getRemainingTimeInfo();
    get<Label>("lab_time").setText(left > 0 ? functionCommon::getTimeStringBySeconds(left) : textOf("rank_null"));
    // Catches the start of the activity as well as its end. When the time falls to 0 while isOpen_
    // is still true, a redraw is asked for; that sets isOpen_ to false, and the next ticks find
    // both equal.
    if (isOpen_ != (left > 0))
        redrawLater();
}

// Without a ranking the list is emptied, and the scene gets whatever room that leaves.
void DiamondController::showPrizes()
{
    std::vector<EventStep> prizes;
    if (const auto ranking = rankingMgr().GetRankList(RankingListType::RL_DiamondRank))
        for (const auto& bracket : ranking->rankingrewardinfo())
            prizes.push_back({.id = int(prizes.size()) + 1,
                              .title = textOf("activity_personal_rank_label", {{"index", bracket.ranking()}}),
                              .rewards = gainsOf(bracket.rewardlist())});
    showStepTiles(*list, prizes);
    // Prizes stand two to a row, and an odd one takes a row of its own: 5 prizes make 3 rows, so 3
    // * 140 + 16 = 436. The division must be in float, or the half row would be lost before
    // rounding up.
    constexpr float heightOfPair = 140, atFoot = 16;
    shareRoom(heightOfPair * std::ceil(float(prizes.size()) / 2) + atFoot);
}

// Free ones first, then those that the player has. Only who has neither buys them.
void DiamondController::showGifts()
{
    std::vector<Offer> offers;
    // At least one is offered, even if the counter reports 0.
    const std::int64_t wanted = std::max<std::int64_t>(1, count->count());
    // Comes before shareRoom, which places the list lower while the counter is visible.
    count->setVisible(isOpen_);
    for (const ShopRow& good : ShopLT::ShopList(ShopID{objectCateID::DIAMOND_SHOP_ITEM})) {
        // The item is the first result of the shop row, so a row must have at least one.
        const int item = good.Result.front().key;
        // Free gifts exist only for the single diamond; the other items go straight to what is
        // owned.
        const std::int64_t free = item == DiamondType::One_Diamond ? activityMgr().getFreeCountInfo() : 0;
        const std::int64_t owned = itemMgr().wholeCount(item);
        // One gift draws on one source and doesn't mix them. With 10 wanted, 3 free and 20 owned,
        // 3 are given free; with none free and 4 owned, 4 are given; with neither, all 10 are
        // bought.
        const std::int64_t given = std::min(wanted, free > 0 ? free : owned > 0 ? owned : wanted);
        // The button keeps the amount worked out here, the same one that the offer shows, and not
        // the counter's value at the time of the tap.
        Offer offer{.id = item,
                    .name = DescriptionLT::GetName(item),
                    .goods = {{item, given}},
                    .about = textOf("items_lab_own", {{"num", functionCommon::convertkDecimalStyle(owned)}}),
                    .isOpen = isOpen_,
                    .buy = [this, item, given, id = good.Index] { give(item, given, id); }};
        if (free > 0) {
            offer.left = textOf("diamond_free_num", {{"num", free}});
            offer.act = textOf("diamond_free_btn");
        } else if (owned > 0) {
            offer.act = textOf("give");
        } else {
            // The price in the shop is for one, so 10 at 5 gold cost 50. It is widened before
            // multiplying, so that the product is formed in 64 bits.
            offer.price = {objectCateID::GOLD, std::int64_t(good.Cond.value(objectCateID::GOLD)) * given};
        }
        offers.push_back(std::move(offer));
    }
    // The number of offers is needed here, so the height is shared out before the list takes them
    // over.
    constexpr float heightOfGift = 176, atFoot = 16;
    shareRoom(heightOfGift * float(offers.size()) + atFoot);
    list->show<OfferCell>(std::move(offers));
}

// What the list leaves shows more of the lady.
void DiamondController::shareRoom(float wanted)
{
    // The scene grows by what is left over, by 68 at most, and the page moves down by the same
    // amount. On a screen 960 high, one's own page with 436 wanted leaves 960 - 298 - 104 - 76 -
    // 436 = 46, so the scene is 318 high and the page starts at 344. If the list wants more than
    // there is, nothing is added and the scene keeps its lowest height.
    constexpr float highest = 340, lowest = 272, page = 298, foot = 104;
    constexpr float belowPlayer = 76, belowCount = 158;
    const float top = count->isVisible() ? belowCount : belowPlayer;
    const float more = std::clamp(screen().size().height - page - foot - top - wanted, 0.0f, highest - lowest);
    get("scene").setHeight(lowest + more);
    get("page").setPlacement({.left = 0, .right = 0, .top = page + more, .bottom = foot});
    list->setPlacement({.left = 0, .right = 0, .top = top, .bottom = 0});
}

// The shop row goes along with every gift, free, owned or bought; the call itself doesn't say
// which of these it is.
void DiamondController::give(int item, std::int64_t number, int shopID)
{
    WaitingView::startWaiting();
    activityMgr().getSendDiamondData(player_, item, number, shopID);
}

// Shows the records already received and sends no request; viewDidLoad and each Given event do
// that. The days are flattened into two lists, given and got, and each keeps the order in which
// the records came.
void DiamondController::showRecords()
{
    std::vector<RecordsWindow::Record> given, got;
    for (const auto& day : activityMgr().getSendRecordInfo())
        for (const auto& record : day.singlesendrecord())
            (record.issend() ? given : got)
                .push_back({.name = firstNames::read(record.playername()),
                            .about = functionCommon::localTime(record.time()),
                            .count = record.num(),
                            .picture = std::to_string(DiamondType::One_Diamond)});
    std::vector<RecordsWindow::Page> pages{
        {.title = textOf("diamonds_given"), .records = std::move(given)}, {.title = textOf("diamonds_got"), .records = std::move(got)}};
    openWindow<RecordsWindow>(textOf("diamond_record_title"), std::move(pages));
}

// The text is the same for both faces of the screen.
void DiamondController::btnMoreInfoCallback()
{
    openWindow<SimpleTipWindow>({.title = textOf("diamond_more_info_desc_title"), .content = textOf("diamond_more_info_desc")});
}
