/*
 * Hides idle soldiers in the bunker for a time and shows them while they are there. chosen_ holds
 * how many of each kind shall go: best fills it, choose changes one kind, and refresh trims it to
 * those still at home before anything is drawn. hide leads to send, at once for gold, or through a
 * window where the price in goods is put together from several stocks. The screen marks nobody as
 * hidden by itself; it follows what barracksMgr reports.
 */
#include "app/controllers/troop/BunkerViewController.h"

#include "app/component/events/ArmyEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/config/troop/TroopLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineSound.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/troop/DefenceLogic.h"
#include "app/models/bag/ItemMgr.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/BunkerMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/util/MarchRules.h"
#include "app/util/NumberTexts.h"
#include "app/util/Sounds.h"
#include "app/util/Taps.h"
#include "app/util/Windows.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "app/views/troop/Ranks.h"
#include "app/views/troop/TroopCellLayer.h"
#include "app/views/troop/TroopPortrait.h"
#include "app/views/widget/CountChooser.h"
#include "engine/layout/Layout.h"
#include "engine/widget/ProgressBar.h"
#include "proto/BuildPB.pb.h"

#include <algorithm>
#include <array>

namespace {

const BuildingScreen bunkers{Build_Cate::Build_Bunker, building<BunkerViewController>, {"icon_function_protect", "bunker_to_protect"}};
const ListedScreens bunkerScreen{[](ScreenList& list) {
    list.add<BunkerViewController>("BunkerViewController", [] {
        return std::make_unique<BunkerViewController>(ObjectId{Build_Cate::Build_Bunker, 1});
    });
    // Opened by name, both windows get a callback that does nothing, so confirming there only
    // closes them.
    list.add<HideCountLayer>("HideCountLayer", [] { return std::make_unique<HideCountLayer>(80000, 100, 700, [](std::int64_t) {}); });
    list.add<BunkerResourcesController>("BunkerResourcesController", [] {
        return std::make_unique<BunkerResourcesController>(8600, [](const PairList&) {});
    });
}};

constexpr int paidInGoods = 1;
constexpr std::size_t mostKinds = 7;
constexpr float heightOfCard = 232;
// The names are parts of widget names, as in slider_stone and lab_stone_help. choosers_ is filled
// in this order, and the window for goods reads both by one index.
constexpr std::array<std::pair<int, std::string_view>, 5> resources{
    {{objectCateID::STONE, "stone"},
     {objectCateID::WOOD, "wood"},
     {objectCateID::ORE, "ore"},
     {objectCateID::FOOD, "food"},
     {objectCateID::SILVER, "silver"}}};

// Whole ones: stores hold parts, too, and nobody can pay with these.
int priceInGoods()
{
    return BuildLT::GetBunkerProtectCost(Build_Cate::Build_Bunker, ownCity().GetBuildingLevel(Build_Cate::Build_Bunker).lv);
}

// Traps are listed among the idle troops but can't hide, so they are dropped here, for the cards
// and for the choice alike.
Soldiers atHome()
{
    Soldiers soldiers = barracksMgr().troopsIn(TroopState::Troop_Idle);
    std::erase_if(soldiers, [](const auto& entry) { return DefenceLogic::isTrap(entry.first); });
    return soldiers;
}

} // namespace

BunkerViewController::BunkerViewController(ObjectId bunker) : BuildingBaseController(bunker)
{
    title = DescriptionLT::GetName(bunker.ObjectID);
    hasMoreInfo = true;
    addChild(loadLayout("bunker_layer"));
    bindNodes(*this, {{"place", place}, {"list", list}});
    get<Button>("btn_queue_all").onTap([this] {
        chosen_ = best();
        refresh();
    });
    get<Button>("btn_jump_to_barrack").onTap([] { functionCommon::openBuildingFromToDoMgr(Build_Cate::Build_Barrack); });
    // Offers are numbered from 1 without gaps, and the first number without a row ends the loop.
    // Each row needs its label and button in the layout.
    for (int offer = 1; const TroopProtectCostRow* row = BuildLT::GetBunkerProtectInfo(offer); ++offer) {
        const std::string number = std::to_string(offer);
        const auto hours = std::chrono::duration_cast<std::chrono::hours>(row->Time).count();
        get<Label>("lab_hours_" + number).setText(textOf("text_bunker_btn_protect", {{"num", hours}}));
        // The first offer is paid in goods, by the level of the bunker; the others take their
        // price in gold from the table.
        const auto price = offer == paidInGoods ? std::int64_t{priceInGoods()} : static_cast<std::int64_t>(row->Cond.value(objectCateID::GOLD));
        auto& button = get<Button>("btn_protect_" + number);
        button.get<Label>("lab_price").setText(functionCommon::convertkDecimalStyle(price));
        if (offer != paidInGoods)  // they are chosen in a window
            functionCommon::setPrice(button, objectCateID::GOLD, price);
        button.onTap([this, offer] { hide(offer); });
    }
    get<Button>("btn_protect_cancel").onTap([] {
        // The state is asked for only after the player agrees, because the stay may have ended
        // while the question was open.
        ErrHandle::SureTip({.title = textOf("notice"), .content = textOf("bunker_cancel_ask"), .lBtnCallback = [] {
                                if (const auto& state = bunkerMgr().getProtectTroopMsg())
                                    timeQueueMgr().CancelTimeQueue(state->timeinfo().timeid());
                            }});
    });
}

void BunkerViewController::viewDidLoad()
{
    redrawOn(barracksMgr());
    keep(gViewEvent.addEventListener<event_bunker_protectTroop_update>([this] { redrawLater(); }));
    // The listener is in place before the request, so the answer can't be missed. Until it comes,
    // the screen draws what is known already.
    bunkerMgr().ReqProtectTroop();
    chosen_ = best();
    refresh();
}

// Room is measured in people, not in soldiers, and kinds differ in how many people one soldier
// counts for.
std::int64_t BunkerViewController::room() const
{
    return BuildingLogic::GetMarchSize(ownCity(), Build_Cate::Build_Bunker);
}

// 100 soldiers of 2 people and 50 of 3 make 350. The level matters as well, so the sum can change
// though the soldiers stay the same.
std::int64_t BunkerViewController::people(const Soldiers& soldiers) const
{
    std::int64_t sum = 0;
    for (const auto& [troop, count] : soldiers)
        sum += count * TroopLT::GetTroopPopul(troop, barracksMgr().getTroopLv(troop));
    return sum;
}

// The best kinds first, as long as there is room.
Soldiers BunkerViewController::best() const
{
    Soldiers hiding;
    std::int64_t left = room();
    const Soldiers home = atHome();
    // Goes from the highest id down and takes as many as fit. With room for 100, 30 soldiers of 2
    // people take 60; the next kind at 3 people gets 40 / 3 = 13 soldiers, and the 1 left over can
    // still go to a kind that needs no more.
    for (auto kind = home.rbegin(); kind != home.rend(); ++kind) {
        const int each = TroopLT::GetTroopPopul(kind->first, barracksMgr().getTroopLv(kind->first));
        if (const std::int64_t count = std::min(kind->second, left / each); count > 0) {
            hiding[kind->first] = count;
            left -= count * each;
        }
    }
    return hiding;
}

void BunkerViewController::refresh()
{
    const Soldiers hidden = barracksMgr().troopsIn(TroopState::Troop_Protect);
    const bool isProtected = !hidden.empty();
    const Soldiers home = atHome();
    // This holds only at the first redraw after the stay has ended. The exchange stores the new
    // state in any case, so later redraws leave the player's own choice alone.
    if (std::exchange(wasProtected_, isProtected) && !isProtected)
        chosen_ = best();  // they have come out, and could go in again
    // Whoever has left the city can't hide.
    for (auto& [troop, count] : chosen_)
        count = std::min(count, home.contains(troop) ? home.at(troop) : 0);
    // Kinds with a count of 0 go, so an empty chosen_ means that nobody is picked. The buttons of
    // the offers depend on that.
    std::erase_if(chosen_, [](const auto& entry) { return entry.second <= 0; });

    showCards(hidden);
    // During a stay the bar and the scene show who is inside, before it who would go.
    showRoom(isProtected ? hidden : chosen_);
    showScene(isProtected ? hidden : chosen_);
    get("panel_choice").setVisible(!isProtected);
    get("img_bunker_bottom").setVisible(!isProtected);
    get("img_bunker_isProtect").setVisible(isProtected);
    for (int offer = 1; offer <= 3; ++offer)
        get<Button>("btn_protect_" + std::to_string(offer)).setEnabled(!chosen_.empty());
    if (isProtected)
        showTime();
}

// During a stay the cards show the hidden soldiers and can't be tapped. Otherwise they show
// everyone at home, with the chosen number added to each card.
void BunkerViewController::showCards(const Soldiers& hidden)
{
    const bool isProtected = !hidden.empty();
    const Soldiers soldiers = isProtected ? hidden : atHome();
    std::vector<TroopCard> cards;
    for (const auto& [troop, count] : soldiers) {
        const auto wish = chosen_.find(troop);
        cards.push_back({.troop = troop, .level = barracksMgr().getTroopLv(troop), .count = count});
        if (isProtected)
            continue;
        cards.back().more = wish == chosen_.end() ? 0 : wish->second;
        cards.back().tapped = [this, kind = troop] { choose(kind); };
    }
    std::ranges::sort(cards, DefenceLogic::isBetter, &TroopCard::troop);
    get("panel_not_troop_tip").setVisible(cards.empty());
    // An empty list has two reasons: the armies are out marching, or there are no troops.
    get<Label>("lab_not_troop_tip").setText(textOf(functionCommon::getTroopArmyMax().out > 0 ? "march_all_out" : "no_troop_tip"));
    get<Button>("btn_queue_all").setEnabled(!cards.empty());
    // Three cards share a row and a started row counts in full: 7 cards give (7 + 2) / 3 = 3 rows,
    // 696 high.
    place->shareRoom(*list, heightOfCard * float((cards.size() + 2) / 3));
    list->show<TroopCellLayer>(std::move(cards));
}

void BunkerViewController::showRoom(const Soldiers& inside)
{
    const std::int64_t taken = people(inside);
    auto& bar = get<ProgressBar>("loadingbar_bunker");
    // A bunker without room would divide by zero and shows an empty bar. More people than room
    // fill the bar to 100 at most, while the text still tells the real numbers.
    bar.setPercent(room() > 0 ? std::min(100.0f, 100 * static_cast<float>(taken) / static_cast<float>(room())) : 0);
    bar.setText(
        valueText(textOf("citywall_people_lab"), functionCommon::convertkDecimalStyle(taken) + " / " + functionCommon::convertkDecimalStyle(room())));
}

void BunkerViewController::showTime()
{
    const auto& state = bunkerMgr().getProtectTroopMsg();
    if (!state || !state->has_timeinfo())
        return;
    const TimeInfoPtr time{state, state->mutable_timeinfo()};
    // The bar is made once, when a stay with a known time is first shown; after that it only gets
    // the new time.
    if (!time_) {
        Node& room = get("panel_time");
        time_ = &room.add<TimeLoadingBarBase>(TimeLoadingBarBase::Param{.timeInfo = time, .size = {room.width(), room.height()}});
        time_->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    }
    time_->refreshView(time);
}

// The best kinds come first, each with its share of men.
void BunkerViewController::showScene(const Soldiers& soldiers)
{
    constexpr float left = 30, right = 610, foot = 764;
    constexpr float usual = 2.1f, whenMany = 1.7f;
    constexpr std::size_t few = 4;
    constexpr int mostMen = 6;
    // The largest count must be known before any company gets its men, hence the two passes.
    std::int64_t largest = 0;
    std::vector<Company> companies;
    for (const auto& [troop, count] : soldiers)
        largest = std::max(largest, count);
    for (const auto& [troop, count] : soldiers)
        companies.push_back({troop, shownOf(count, largest, mostMen)});
    std::ranges::sort(companies, DefenceLogic::isBetter, &Company::troop);
    // The cut comes after sorting, so of 9 kinds the two weakest are left out. With more than four
    // kinds the people are drawn smaller.
    companies.resize(std::min(companies.size(), mostKinds));
    place->showPeople(inRanks(companies, left, right, foot, companies.size() > few ? whenMany : usual));
}

void BunkerViewController::choose(int troop)
{
    // The kind's own share is taken out first and counts as free. With room for 100, others taking
    // 60 and 2 people a soldier, up to 20 can be chosen, even if 15 of them are chosen already.
    Soldiers others = chosen_;
    others.erase(troop);
    const std::int64_t left = (room() - people(others)) / TroopLT::GetTroopPopul(troop, barracksMgr().getTroopLv(troop));
    const std::int64_t chosen = chosen_.contains(troop) ? chosen_.at(troop) : 0;
    // The others may fill more than the room, which would make the limit negative, so it stops at
    // 0. Upwards it ends at the soldiers who are idle.
    openWindow<HideCountLayer>(
        troop, chosen, std::clamp<std::int64_t>(left, 0, barracksMgr().GetIdleTroopCount(troop)), [this, troop](std::int64_t count) {
            // A 0 may be stored here, since refresh removes it right away.
            chosen_[troop] = count;
            refresh();
        });
}

void BunkerViewController::hide(int offer)
{
    // Gold is checked before sending, and the player is led to buy some if it falls short. Goods
    // need no check here, because their window lets nobody confirm less than the price.
    if (offer != paidInGoods) {
        if (itemMgr().wholeCount(objectCateID::GOLD) < BuildLT::GetBunkerProtectInfo(offer)->Cond.value(objectCateID::GOLD))
            return ErrHandle::PopGoToRecharge();
        return send(offer, {});
    }
    openWindow<BunkerResourcesController>(priceInGoods(), [this](const PairList& goods) { send(paidInGoods, goods); });
}

// Offers in gold come with an empty price. chosen_ isn't cleared: once the soldiers no longer
// count as idle, refresh trims it.
void BunkerViewController::send(int offer, const PairList& price)
{
    std::vector<ArmyConfigRow> rows;
    for (const auto& [troop, count] : chosen_)
        rows.push_back({troop, count});
    functionCommon::playSoundDeffect(Sound::EXPEDITION);
    bunkerMgr().protectTroop(offer, rows, price);
}

HideCountLayer::HideCountLayer(int troop, std::int64_t chosen, std::int64_t most, std::function<void(std::int64_t)> done)
    : WindowBase(DescriptionLT::GetName(troop), "Large")
{
    addToWindow(loadLayout("bunker_count"));
    fitTo(400);
    get<TroopPortrait>("portrait").show(troop, barracksMgr().getTroopLv(troop));
    auto& chooser = get<CountChooser>("chooser");
    chooser.setRule(CountRule::HalfUp);
    // The bound goes in before the count, so that the count meets the right range.
    chooser.setMost(most);
    chooser.setCount(chosen);
    get("lab_full").setVisible(most == 0);
    get<Button>("btn_sure").setEnabled(most > 0);
    // The callback lives in the handler of this window's own button, so it runs before the window
    // is closed.
    get<Button>("btn_sure").onTap([this, &chooser, done = std::move(done)] {
        done(chooser.count());
        closeWindow();
    });
}

BunkerResourcesController::BunkerResourcesController(std::int64_t price, std::function<void(const PairList&)> pay)
    : WindowBase(textOf("title_bunker_resource_choose"), "Full"), price_(price)
{
    setSpeaker(WhoSpeaks::smith);
    addToWindow(loadLayout("bunker_resource"));
    fitTo(640);
    std::vector<std::pair<std::int64_t, int>> stocks;
    for (const auto& [resource, name] : resources) {
        auto& chooser = get<CountChooser>("slider_" + std::string(name));
        chooser.setRule(CountRule::HalfUp);
        // Neither more than the price nor more than the stock: for a price of 8600 and a stock of
        // 5000 the slider ends at 5000.
        chooser.setMost(std::min(price, itemMgr().wholeCount(resource)));
        // Stocks can change while the window is open, so the bound follows. The handler uses
        // price_, since the parameter is gone by then.
        keep(playerMgr().addObjectIDEventListener(resource, 0, [this, &chooser, changed = resource] {
            chooser.setMost(std::min(price_, itemMgr().wholeCount(changed)));
            refresh();
        }));
        // A slider may take what the others leave open plus what it holds itself. With a price of
        // 8600, a sum of 8000 and 3000 on this one, it may go up to 8600 - 8000 + 3000 = 3600.
        chooser.setLimit([this, &chooser] { return price_ - sum() + chooser.count(); });
        keep(chooser.changed().connect([this](std::int64_t) { refresh(); }));
        choosers_.emplace_back(resource, &chooser);
        stocks.emplace_back(itemMgr().wholeCount(resource), resource);
    }
    // The fullest stocks pay first: 8600 from stocks of 5000 and 4000 takes 5000 and 3600, and the
    // rest stay at 0. If all together are too small, a part of the price remains open.
    std::ranges::sort(stocks, std::greater{});
    std::int64_t left = price;
    for (const auto& [stock, resource] : stocks) {
        // Both lists were filled in the same loop, so the search finds its chooser.
        CountChooser& chooser = *std::ranges::find(choosers_, resource, &std::pair<int, CountChooser*>::first)->second;
        chooser.setCount(std::min(left, chooser.most()));
        left -= chooser.count();
    }
    // Only goods that are really given enter the price, so it holds no entries of 0.
    get<Button>("btn_help").onTap([this, pay = std::move(pay)] {
        PairList goods;
        for (const auto& [resource, chooser] : choosers_)
            if (chooser->count() > 0)
                goods.set(resource, static_cast<double>(chooser->count()));
        pay(goods);
        closeWindow();
    });
    refresh();
}

std::int64_t BunkerResourcesController::sum() const
{
    std::int64_t total = 0;
    for (const auto& [resource, chooser] : choosers_)
        total += chooser->count();
    return total;
}

void BunkerResourcesController::refresh()
{
    get<Label>("lab_help_count").setText(functionCommon::convertkDecimalStyle(sum()) + " / " + functionCommon::convertkDecimalStyle(price_));
    for (std::size_t i = 0; i < choosers_.size(); ++i)
        get<Label>("lab_" + std::string(resources[i].second) + "_help")
            .setText(functionCommon::convertkDecimalStyle(choosers_[i].second->count()) + " / " +
                     functionCommon::convertNumberWithUnit(double(itemMgr().wholeCount(resources[i].first))));
    // The sum has to meet the price exactly: at 8599 of 8600 the button stays off.
    get<Button>("btn_help").setEnabled(sum() == price_);
}
