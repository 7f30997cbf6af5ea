/*
 * Runs the wheel of prizes: a tap checks the price, starts the disc and sends the request, and the
 * answer comes back as an event that lets the disc stop at the prize won. While the disc turns,
 * redrawing is suspended and news of gains is held back, so that nothing gives the result away
 * early. Every way out of a spin leads through rest(), which releases the gains and redraws prices
 * and buttons. A timer of one second keeps the countdown going and notices when the event closes.
 */
#include "app/controllers/event/ActivityLuckyTurnTable.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/rank/RankController.h"
#include "app/logic/event/EventRules.h"
#include "app/logic/general/TextRules.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/event/TurnTableMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/rank/RankingMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleTipWindow.h"
#include "app/views/bag/RewardWindow.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/shop/GoodsWindow.h"
#include "app/views/shop/RecordsWindow.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <array>

using namespace std::chrono_literals;

namespace {

// Each number needs a button in the layout under the name that buttonFor() makes of it, such as
// btn_spin_10.
constexpr std::array spins{1, 3, 10};

// The coins must cover all the draws together: at 2 coins a draw, 10 draws need 20, and with 19
// this is false. Coins and gold are never mixed for one spin.
bool hasCoins(int draws)
{
    return playerMgr().GetGoodsCount(objectCateID::HAPPY_COIN) >= turnTableMgr().getTurnTableData().onecostcoin() * draws;
}

bool hasGold(std::int64_t price)
{
    return playerMgr().GetGoodsCount(objectCateID::GOLD) >= price;
}

std::string buttonFor(int draws)
{
    return "btn_spin_" + std::to_string(draws);
}

const ListedScreens activityLuckyTurnTable{[](ScreenList& list) { list.add<ActivityLuckyTurnTable>("ActivityLuckyTurnTable"); }};

// Equal prizes of one spin are added up, so a tenfold spin that gave 5, 5 and 20 of the same thing
// shows a single entry of 30.
std::vector<RecordsWindow::Record> recordsOf(const std::vector<tutorial::LuckyDrawRecordPB>& list)
{
    std::vector<RecordsWindow::Record> records;
    for (const auto& spin : list) {
        std::vector<Gain> prizes;
        for (const auto& prize : spin.result()) {
            const auto same = std::ranges::find(prizes, int(prize.key()), &Gain::objectid);
            if (same == prizes.end())
                prizes.push_back({int(prize.key()), prize.value()});
            else
                same->count += prize.value();
        }
        // Stays empty for a record with fewer than two kinds of prizes, as the line itself already
        // tells them. Otherwise it holds a copy of the list, which is local to this loop.
        std::function<void()> look;
        if (prizes.size() > 1)
            look = [prizes] { openWindow<GoodsWindow>({.title = textOf("reward"), .sections = {{.goods = prizes}}}); };
        records.push_back({.name = otherMgr().GetPlayerData(spin.playerid()).player->playername(),
                           .about = listText(prizes, [](const Gain& prize) { return DescriptionLT::GetCount(prize.objectid, prize.count); }),
                           .count = spin.drawtype(),
                           .picture = "sign_refresh",
                           .isMarked = spin.playerid() == playerMgr().GetPlayerid(),
                           .look = std::move(look)});
    }
    return records;
}

}

ActivityLuckyTurnTable::ActivityLuckyTurnTable()
{
    speaker = WhoSpeaks::goblin;
    title = textOf("lucky_turntable");
    hasMoreInfo = true;
    addChild(loadLayout("lucky_turntable"));
    bindNodes(*this, {{"disc", disc}});
    disc->setAnchor({0.5f, 0.5f});
    // The disc only ever shrinks. At a height of 600 it gets (900 - 410) / 600, about 0.82, on a
    // display of 900, and stays at 1 on one of 1100.
    const auto fit = [this] {
        constexpr float others = 410;  // of the display's height
        disc->setScale(std::min(1.f, (screen().size().height - others) / disc->height()));
    };
    fit();
    keep(screen().resized().connect(fit));
    disc->hub().onTap([this] { spin(1); });
    for (const int draws : spins)
        get(buttonFor(draws)).onTap([this, draws] { spin(draws); });
    get("btn_renew").onTap([this] { renew(); });
    get("btn_records").onTap([this] {
        WaitingView::startWaiting();
        // Set before the request, because showRecords() ignores lists that nobody on this screen
        // asked for.
        wantsRecords_ = true;
        turnTableMgr().ReqGetRecordList();
    });
    get("btn_ranking").onTap([] {
        gNavigationController->pushNew<RankDetailLayer>(RankDetailLayer::Param{RankingListType::RL_LuckyDraw_Count, textOf("turntable_run_ranking")});
    });
}

void ActivityLuckyTurnTable::viewDidLoad()
{
    // Listening starts before the requests below are sent, so their answers find a listener. The
    // refresh at the end draws what is known until then.
    keep(turnTableMgr().addModuleEventListener([this](const TurnTableEvent& event) {
        switch (event.what) {
        case TurnTableEvent::Spun: return stop();
        case TurnTableEvent::Refused: return rest();
        case TurnTableEvent::Records: return showRecords();
        default: refreshViewdata();
        }
    }));
    redrawOn(rankingMgr());
    keep(scheduler().every(1s, [this] { showTime(); }));
    rankingMgr().ReqRankingList(RankingListType::RL_LuckyDraw_Count);
    turnTableMgr().ReqTurntableList();
    refreshViewdata();
}

void ActivityLuckyTurnTable::refreshViewdata()
{
    // New data must not change the prizes under a turning disc. Nothing is lost by leaving here,
    // since rest() calls this again once the disc has stopped.
    if (disc->isTurning())
        return;
    const auto& data = turnTableMgr().getTurnTableData();
    std::vector<PrizeDisc::Prize> prizes;
    for (const auto& prize : data.drawlist())
        prizes.push_back({{int(prize.key()), prize.value()}});
    disc->show(prizes);
    const bool isOpen = turnTableMgr().getTableRemainTime() > 0;
    // Shows the same choice that spin() accepts: coins if they cover all the draws, otherwise
    // gold, even when the player has too little of it.
    const auto priceOf = [&](int draws) {
        return hasCoins(draws) ? Gain{objectCateID::HAPPY_COIN, std::int64_t(data.onecostcoin() * draws)}
                               : Gain{objectCateID::GOLD, std::int64_t(data.onecostgold() * draws)};
    };
    for (const int draws : spins) {
        auto& button = get<Button>(buttonFor(draws));
        button.setEnabled(isOpen);
        functionCommon::setPrice(button, priceOf(draws).objectid, priceOf(draws).count);
    }
    disc->setHub(textOf("wheel_spin"), isOpen ? priceOf(1) : Gain{});
    disc->hub().setEnabled(isOpen);
    for (const auto* const name : {"btn_renew", "btn_records"})
        get<Button>(name).setEnabled(isOpen);
    functionCommon::setPrice(get("btn_renew"), objectCateID::GOLD, data.refreshcoin());
    get<Label>("lab_pot").setText(functionCommon::convertkDecimalStyle(std::int64_t(data.totleprize())));
    get<Label>("lab_coins").setText(functionCommon::convertkDecimalStyle(playerMgr().GetGoodsCount(objectCateID::HAPPY_COIN)));
    const auto ranking = rankingMgr().GetRankList(RankingListType::RL_LuckyDraw_Count);
    // 0 stands for no ranking or no place in it, and the button then shows its title without a
    // number.
    const int own = ranking ? ranking->myranking() : 0;
    get<Button>("btn_ranking").setTitle(own > 0 ? valueText(textOf("turntable_run_ranking"), std::to_string(own)) : textOf("turntable_run_ranking"));
    // Runs from doubledSpin down to 1, where 1 means that the next spin is the doubled one. If
    // doubledSpin is 10, a count of 9 gives 1, and a count of 10 gives 10, shown as 9 spins still
    // to go before it.
    const std::int64_t left = EventRules::doubledSpin - data.count() % EventRules::doubledSpin;
    get<Label>("lab_double")
        .setText(!isOpen     ? textOf("truntable_end_activity")
                 : left == 1 ? textOf("turntable_time_double")
                             : textOf("turntable_double_time", {{"times", left - 1}}));
    showTime();
}

void ActivityLuckyTurnTable::showTime()
{
    const std::int64_t left = turnTableMgr().renewalLeft();
    get<Label>("lab_time").setText(textOf("turntable_refresh_time", {{"times", functionCommon::getTimeStringBySeconds(left)}}));
    const bool isOpen = turnTableMgr().getTableRemainTime() > 0;
    get("lab_time").setVisible(isOpen);
    // At zero the list is asked for again with each tick, until an answer brings a new time.
    if (left == 0 && isOpen && !disc->isTurning())
        turnTableMgr().ReqTurntableList();
    // The enabled button tells that the screen was last drawn while the event was open.
    // refreshViewdata() disables it before it calls back here, which ends the recursion. During a
    // spin the button is already disabled, so this branch waits for the disc.
    if (!isOpen && get<Button>("btn_renew").isEnabled())
        refreshViewdata();
}

void ActivityLuckyTurnTable::spin(int draws)
{
    if (disc->isTurning())
        return;
    if (!hasCoins(draws) && !hasGold(turnTableMgr().getTurnTableData().onecostgold() * draws))
        return ErrHandle::Handle(ErrDefine::Err_Gold);
    // From here on gains are held back, so this has to come before the request that brings them.
    gains_ = itemCenter().holdGains();
    for (const int each : spins)
        get<Button>(buttonFor(each)).setEnabled(false);
    for (Button* const button : {&disc->hub(), &get<Button>("btn_renew"), &get<Button>("btn_records")})
        button->setEnabled(false);
    // The disc has to turn before the request goes out, since stop() takes an answer that finds it
    // still for a late one.
    disc->spin([this] { rest(); });
    turnTableMgr().ReqStartTurntable(draws);
}

void ActivityLuckyTurnTable::renew()
{
    if (!hasGold(turnTableMgr().getTurnTableData().refreshcoin()))
        return ErrHandle::Handle(ErrDefine::Err_Gold);
    WaitingView::startWaiting();
    turnTableMgr().ReqRefreshTurnTable();
}

void ActivityLuckyTurnTable::stop()
{
    const auto& won = turnTableMgr().getTurnTableData().prizeresult();
    if (won.empty() || !disc->isTurning())  // the answer is late
        return rest();
    // Prize ids start at 1 and the disc's places at 0. After several draws the disc stops at the
    // first prize, and the window shows them all. The prizes come before rest(), which would
    // otherwise let go of the held gains before showPrizes() can drop them.
    disc->stopAt(std::size_t(won.Get(0).id() - 1), [this] {
        showPrizes();
        rest();
    });
}

void ActivityLuckyTurnTable::showPrizes()
{
    const auto& data = turnTableMgr().getTurnTableData();
    std::vector<Gain> prizes;
    for (const auto& prize : data.prizeresult())
        prizes.push_back({int(prize.result().key()), prize.result().value()});
    // Counts the spins after the last doubled one, given that count() already includes this round.
    // With a doubledSpin of 10, ten draws that end at 23 give 3, and 10 - 3 - 1 = 6 is the index
    // of spin 20. A negative result means that none of these draws was doubled.
    const std::int64_t sinceDoubled = data.count() % EventRules::doubledSpin;
    itemCenter().dropHeldGains();
    openWindow<RewardWindow>(std::move(prizes), data.prizeresult_size() - sinceDoubled - 1);
}

void ActivityLuckyTurnTable::rest()
{
    // The disc has to be at rest before the refresh below, which does nothing while it turns and
    // would leave the buttons disabled.
    if (disc->isTurning())
        disc->rest();
    gains_ = {};
    rankingMgr().ReqRankingList(RankingListType::RL_LuckyDraw_Count);
    refreshViewdata();
}

void ActivityLuckyTurnTable::showRecords()
{
    // Reads and clears the wish in one step, so one tap opens one window and a later event without
    // a tap opens none.
    if (!std::exchange(wantsRecords_, false))
        return;
    openWindow<RecordsWindow>(
        textOf("turntable_lottery_recard"),
        std::vector<RecordsWindow::Page>{{.title = textOf("turntable_allNote"), .records = recordsOf(turnTableMgr().getRewardListA())},
                                         {.title = textOf("turntable_myNote"), .records = recordsOf(turnTableMgr().getRewardListP())}});
}

void ActivityLuckyTurnTable::btnMoreInfoCallback()
{
    openWindow<SimpleTipWindow>({.title = textOf("turntable_moreinfo_title"), .content = textOf("lucky_draw_about")});
}
