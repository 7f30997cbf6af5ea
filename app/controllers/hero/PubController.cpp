/*
 * Runs the tavern, with a tab each for recruiting, adventures and the heroes. News from the
 * managers leads to refreshViewdata(), which draws only the tab that is open; taps send requests
 * through heroMgr(), and their results come back as such news. What a round costs is put together
 * by offers() from the host's last word or the tables, drawn by showRounds() and paid for by
 * take(). The objects at the top tie the tavern to its building, the guide, the to-do list and the
 * list of screens.
 */
#include "app/controllers/hero/PubController.h"

#include "app/component/Guide.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/hero/ExploreHeroRewardLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/bag/ResourceGetController.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/hero/HeroLists.h"
#include "app/controllers/hero/PubRecruitRewardLayer.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/equip/EquipCardMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NodeEffects.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/TabBar/TabBar.h"
#include "app/views/WindowView/WindowWithALabel.h"
#include "app/views/city/BuildingPlace.h"
#include "app/views/city/scene/BuildingsLayer.h"
#include "app/views/hero/HeroTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/task/ToDo.h"
#include "app/views/widget/ItemIcon.h"
#include "app/views/widget/RewardCells.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Arrange.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>
#include <cmath>

#include <fmt/format.h>

namespace {

// These go to the host as the kind of round and are compared with Type in the table of draws, so
// they can't be renumbered here alone.
constexpr int inGold = 0;
constexpr int inGoods = 1;
constexpr float sideOfOffer = 52;

// Nothing below names this object or the ones like it: they are there for what their constructors
// do.
const BuildingScreen opener{Build_Cate::Build_Pub, building<PubController>, {"icon_function_pub", "pub_hero"}};
const BuildingWaits freeRounds{Build_Cate::Build_Pub, [] { return heroMgr().GetFreeRecruitNum() > 0; }};

int freeRoundsNow()
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // Without a city or a tavern there are no free rounds, so neither guide nor to-do list sends
    // the player to a building that isn't there.
    const bool stands = city && city->IsBuildingExist(BuildingLogic::GetBuildtoRebuild(*city, Build_Cate::Build_Pub));
    return stands ? static_cast<int>(heroMgr().GetFreeRecruitNum()) : 0;
}

const GuideCheck firstRounds{newGuideID::op_Tavern, [] { return freeRoundsNow() > 0; }};
const ToDo todo(
    todoCate::pub, "todo_pub_title", "20017", [] { return ToDo::State{freeRoundsNow()}; },
    [] { functionCommon::openBuildingLayerByObjID(Build_Cate::Build_Pub); });
const ListedScreens pubScreen{[](ScreenList& list) {
    list.add<PubController>("PubController", [] { return std::make_unique<PubController>(ObjectId{Build_Cate::Build_Pub, 1}); });
    list.add<PubAdventureTipLayer>("PubAdventureTipLayer");
}};

// One of the four offers: what it costs now, and whether it may be taken.
struct Offer {
    int type;
    bool isOnce;
    int currency;
    // In units of currency. While isFree is set it is neither checked against the purse nor shown.
    std::int64_t price;
    bool isFree = false;
    std::string above{};
    // Stays true for rounds in gold, since limit() is called for goods only.
    bool isLeft = true;
};

const tutorial::KeyValuePB* priceOf(const google::protobuf::RepeatedPtrField<tutorial::KeyValuePB>& cost)
{
    // Only the first entry counts as the price. With an empty list the callers fall back: offers()
    // keeps the table's price, savingOn() names no saving.
    return cost.empty() ? nullptr : &cost.Get(0);
}

// What three rounds at once save.
std::string savingOn(const Offer& offer)
{
    // Single rounds at 100 and three for 270 give 1 - 270 / 300, so "−10%". If the single price is
    // unknown, alone is 0 and the comparison fails before anything is divided by it. Needs the
    // host's answer, as limit() does.
    constexpr int rounds = 3;
    const auto* const single = priceOf(heroMgr().tavern()->recruitoncecost());
    const double alone = single ? rounds * double(single->value()) : 0;
    return !offer.isOnce && alone > double(offer.price) ? "−" + functionCommon::convertPercent(1 - double(offer.price) / alone, 0) : std::string{};
}

// Of rounds for goods there are only so many, and now and then one is free.
void limit(Offer& offer)
{
    const auto& tavern = heroMgr().tavern();
    const std::int64_t left = offer.isOnce ? tavern->oncecount() : tavern->continuouscount();
    offer.isLeft = left > 0;
    offer.above = textOf("tavern_rounds_left", {{"num", left}});
    // Three rounds at once are never free, and a single one only while free ones remain; otherwise
    // the number of rounds left stands.
    if (!offer.isOnce || tavern->free() <= 0)
        return;
    // The seconds until the next free round; 0 means that it can be taken now.
    const std::int64_t wait = tavern.left(tavern->cdtime());
    offer.isFree = wait == 0;
    // A free round can be had even when the paid ones are used up: 0 left and no wait still gives
    // true.
    offer.isLeft = offer.isLeft || offer.isFree;
    offer.above = offer.isFree ? textOf("pub_free_num", {{"num", tavern->free()}, {"count", tavern->allfree()}})
                               : textOf("pub_free_time_remaining", {{"time", functionCommon::getTimeStringBySeconds(wait)}});
}

// As the host told last, or as the tables say until it has.
std::array<Offer, 4> offers()
{
    const auto& tavern = heroMgr().tavern();
    const HeroTarvenHeroConfig config = HeroLT::GetHeroTarvenHeroConfig();
    const auto make = [&](int type, bool isOnce) {
        // The first entry of each list is read without a look at its size, so the tables must name
        // a price for all four offers.
        const std::vector<ObjectCount>& table =
            type == inGold ? (isOnce ? config.recruitOnceCost : config.recruitContinuousCost) : (isOnce ? config.onceCost : config.continuousCost);
        Offer offer{.type = type, .isOnce = isOnce, .currency = table.front().key, .price = table.front().value};
        // Until the host has answered, the offer is the table's price with no text above, not free
        // and not limited.
        if (!tavern)
            return offer;
        const auto* const price = type == inGold ? priceOf(isOnce ? tavern->recruitoncecost() : tavern->recruitcontinuouscost())
                                                 : priceOf(isOnce ? tavern->oncecost() : tavern->continuouscost());
        if (price) {
            offer.currency = price->key();
            // The host's value is a floating one, while the purse is compared in whole units.
            offer.price = std::llround(price->value());
        }
        // Has to follow the price above, because savingOn() reckons with offer.price.
        if (type == inGold)
            offer.above = savingOn(offer);
        else
            limit(offer);
        return offer;
    };
    // The order is that of the nodes offer_1 to offer_4, which showRounds() counts through.
    return {make(inGold, true), make(inGold, false), make(inGoods, true), make(inGoods, false)};
}

void take(const Offer& offer)
{
    // First whether a round is left, then whether it can be paid. The offer is a copy from the
    // last drawing, but the purse is read at the tap.
    if (!offer.isLeft)
        return ErrHandle::PopupTip({.title = textOf("tip_error_title"), .content = textOf("tip_errdefine_100122")});
    if (!offer.isFree && playerMgr().GetGoodsCount(offer.currency) < offer.price) {
        // Missing gold leads to the recharge, anything else to the places where that resource is
        // found.
        if (offer.currency == objectCateID::GOLD)
            return ErrHandle::PopGoToRecharge();
        return ErrHandle::PopupTip({.title = textOf("tip_error_title"),
                                    .content = textOf("tip_errdefine_3105"),
                                    .btnTitle = textOf("get_equip_path_tip"),
                                    .callback = [resource = offer.currency] { gNavigationController->pushNew<ResourceGetController>(resource); }});
    }
    WaitingView::startWaiting();
    // Only the single round tells the host whether it is the free one.
    if (offer.isOnce)
        heroMgr().ReqRecruitOnce(offer.type, offer.isFree);
    else
        heroMgr().ReqRecruitContinuous(offer.type);
}

// Who may come: heroes first, then those who leave only seals.
void showWhoComes(Node& place, int type)
{
    constexpr std::size_t most = 8;
    std::vector<int> kinds;
    // Two passes over the same table: the first takes the heroes, the second those known only by
    // their seals. Whoever is drawn both ways is already in the list by then and isn't added
    // again.
    for (const bool wantsHero : {true, false})
        for (const HeroTarvenDrawRow& draw : HeroLT::TarvenDraws()) {
            const bool isHero = ItemLibClassify::GetCateIDOID(draw.Object) == objectCateID::HERO;
            // Seals are shown as the hero they belong to. An entry that leads to no hero gives 0
            // and is dropped.
            const int kind = isHero ? draw.Object : HeroLT::GetHeroObjectIDByPieceId(draw.Object).value_or(0);
            if (draw.Type == type && isHero == wantsHero && kind != 0 && std::ranges::count(kinds, kind) == 0)
                kinds.push_back(kind);
        }
    // In goods the dear ones hardly ever come: the last ones of the table are what one meets.
    if (type == inGoods)
        std::ranges::reverse(kinds);
    // Cut only after the turn, or the wrong end would be lost: of 12 kinds for goods, the 12th
    // down to the 5th remain. The minimum keeps a shorter list from being filled up with zeros.
    kinds.resize(std::min(most, kinds.size()));
    for (const int kind : kinds)
        place.add<ItemIcon>(kind, sideOfOffer);
}

} // namespace

PubController::PubController(ObjectId building) : BuildingBaseController(building)
{
    hasMoreInfo = true;
    title = textOf("pub_name");
    addChild(loadLayout("tavern"));
    // Fills the pointers that choose() and showAdventures() follow without a check, so it comes
    // before anything that draws. The constructor itself chooses no tab; viewDidLoad() does.
    bindNodes(*this, {{"page_recruit", pages_[Recruit]},
                      {"page_adventures", pages_[Adventures]},
                      {"page_heroes", pages_[Heroes]},
                      {"list_adventures", list_adventures}});
    tabs_ = &add<TabBar>(TabBarKind{.tags = {Recruit, Adventures, Heroes}, .drawsSelection = true});
    tabs_->setTitle({textOf("pub_recruit"), textOf("pub_adventures"), textOf("pub_hero")}, [this](int tab) { choose(tab); });
    showWhoComes(get("who_gold"), inGold);
    showWhoComes(get("who_goods"), inGoods);
    get<Button>("btn_certain").onTap([] {
        WaitingView::startWaiting();
        heroMgr().ReqExtraRecruitReward();
    });
    get<Button>("btn_about").onTap([] { openWindow<PubAdventureTipLayer>(); });
}

void PubController::viewDidLoad()
{
    redrawOn(heroMgr());
    redrawOn(equipCardMgr());
    // News of items is only marked for a later drawing. keep() ties the connection to this screen,
    // whose pointer the callback holds.
    keep(itemCenter().NOTICED.connect([this](ObjectId) { redrawLater(); }));
    // The answer comes later; what is drawn until then is from the tables.
    heroMgr().ReqHeroTarvenInfo();
    // No message comes when a wait runs out, so the rounds are drawn anew every second: the time
    // counts down and the free round opens by itself. Other tabs, or a host that named no time,
    // cost nothing.
    countdown_ = scheduler().every(std::chrono::seconds{1}, [this] {
        if (tab_ == Recruit && heroMgr().tavern() && heroMgr().tavern()->cdtime() > 0)
            showRounds();
    });
    // Last, since this draws for the first time.
    showRecruiting();
}

void PubController::showRecruiting()
{
    // The bar is only moved, and choose() called directly, so that the page is drawn even if the
    // tab was open already.
    tabs_->switchTab(Recruit, TabBar::Quietly);
    choose(Recruit);
}

void PubController::choose(int tab)
{
    // Set before anything is drawn, because refreshViewdata() goes by it. The tab's number is also
    // its index in pages_.
    tab_ = tab;
    for (int page = 0; page < 3; ++page)
        pages_[page]->setVisible(page == tab);
    // The list is made when its tab is first opened and then kept. It must exist before
    // refreshViewdata() below, which uses heroes_ unchecked on this tab.
    if (tab == Heroes && !heroes_) {
        heroes_ = &pages_[Heroes]->add<NewHeroListView>(HeroLine::Leader);
        heroes_->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    }
    refreshViewdata();
}

// Heroes and seals that come while the tavern is open are shown one by one, not by a toast.
void PubController::refreshViewdata()
{
    // On the heroes' tab newcomers are put together from seals, elsewhere they were recruited;
    // hence the two titles.
    showNewHeroes(textOf(tab_ == Heroes ? "pub_synthesis_success" : "pub_recruit_success"));
    tabs_->setNotice(Recruit + 1, static_cast<int>(heroMgr().GetFreeRecruitNum()));
    switch (tab_) {
    case Recruit: return showRounds();
    case Adventures: return showAdventures();
    default: heroes_->refreshViewdata();
    }
}

// A round for nothing must not lie below the display's edge. Its room stays in front as long as he is here.
void PubController::showFreeFirst()
{
    if (heroMgr().GetFreeRecruitNum() == 0)
        return;
    get("room_best").setOrder(1);
    get("room_common").setOrder(0);
}

void PubController::showRounds()
{
    showFreeFirst();
    for (int index = 0; const Offer& offer : offers()) {
        Node& way = get(fmt::format("offer_{}", ++index));
        auto& above = way.get<Label>("lab_above");
        above.setText(offer.above);
        // Green for a free round, and for gold, where the text is a saving. For goods the look
        // tells whether rounds are left.
        applyStyle(above, offer.isFree || offer.type == inGold ? "label.enough" : offer.isLeft ? "label.secondary" : "label.missing");
        auto& button = way.get<Button>("btn");
        functionCommon::setButtonLook(button, offer.isFree ? "button_green" : offer.type == inGold ? "button_gold" : "button_slate");
        // Set again with each drawing, so that a tap takes what is on display. The copy is needed,
        // since the array from offers() is gone after the loop.
        button.onTap([offer] { take(offer); });
        way.get<Label>("lab_title").setText(textOf(offer.isOnce ? "pub_recruit" : "pub_recruit_three"));
        way.get("icon").setVisible(!offer.isFree);
        way.get<ItemIcon>("icon").setIconByOid(offer.currency);
        // Prizes take some taps to close: one too many must not buy the next round.
        functionCommon::setPrice(button, offer.currency, offer.isFree ? 0 : offer.price, "lab_price", functionCommon::Asks::Always);
        // After setPrice(), which has the same label in hand and was given 0.
        if (offer.isFree)
            way.get<Label>("lab_price").setText(textOf("btn_title_free"));
    }
    showCertain();
}

// After so many rounds one hero comes for certain.
void PubController::showCertain()
{
    const auto& tavern = heroMgr().tavern();
    const std::int64_t needed = tavern ? tavern->maxrecruittimes() : HeroLT::GetHeroTarvenHeroConfig().maxRecruitTimes;
    // Held at needed, so that what remains can't fall below zero: 12 rounds of 10 count as "10 /
    // 10". Before the host's answer it is 0.
    const std::int64_t done = tavern ? std::min(tavern->currecruittimes(), needed) : 0;
    const int certain = HeroLT::GetHeroTarvenExtraReward().key;
    get<ItemIcon>("icon_certain").setIconByOid(certain);
    auto& lab_certain = get<Label>("lab_certain");
    // Whether he serves already decides the words only; count and bar are the same.
    if (!heroMgr().ofKind(certain)) {
        lab_certain.setText(done < needed ? textOf("pub_ten_time", {{"time", needed - done}}) : textOf("pub_ten_due"));
    } else {  // he serves already: the second one leaves his seals
        const auto seals = HeroLT::GetHeroPieceByObjectID(certain).value_or(0);
        const std::string name = DescriptionLT::GetName(certain);
        lab_certain.setText(done < needed ? textOf("pub_ten_time_seals", {{"time", needed - done}, {"count", seals}, {"name", name}})
                                          : textOf("pub_ten_due_seals", {{"count", seals}, {"name", name}}));
    }
    auto& bar = get<ProgressBar>("bar_certain");
    // The 1 keeps a needed of 0 from being divided by.
    bar.setPercent(100 * float(done) / float(std::max<std::int64_t>(1, needed)));
    bar.setText(fmt::format("{} / {}", done, needed));
    // Opens only on the host's word: with the table's numbers alone nothing can be collected.
    get<Button>("btn_certain").setEnabled(tavern && done >= needed);
}

void PubController::showAdventures()
{
    const HeroMgr::Heroes all = heroMgr().GetExporeHeroList();
    // Counts those who are out at this moment, so 2 of at most 3 reads "2 / 3".
    const auto away = std::ranges::count(all, HeroState::Expore, &HeroItem::state);
    get<Label>("lab_adventures")
        .setText(textOf("pub_adventure_number", {{"adventure_num", fmt::format("{} / {}", away, heroMgr().adventuresAtOnce())}}));
    std::vector<HeroCard> cards;
    for (const HeroItem* const hero : all)
        cards.push_back(cardOf(*hero));
    get("lab_no_adventurer").setVisible(cards.empty());
    constexpr float beginOfList = 84, heightOfHero = 228;
    auto& place = get<BuildingPlace>("page_adventures/place");
    place.show(ObjectId{Build_Cate::Build_Pub, 1});
    // The building's picture starts below as many rows as there are heroes. The size is read here
    // because the next line moves the cards away.
    place.beginBelow(beginOfList, heightOfHero, cards.size());
    showHeroes(*list_adventures, std::move(cards));
}

HeroCard PubController::cardOf(const HeroItem& hero) const
{
    HeroCard::Task task{.isQuiet = true};
    // Only the first skill slot is shown; a hero without one has an empty line.
    if (!hero.data().skillsoltdatalist().empty())
        task.text = heroTexts::rolled(hero.data().skillsoltdatalist().Get(0).skilldata());
    task.time = hero.adventure();
    task.title = textOf(hero.state() == HeroState::Expore ? "btn_title_cancel" : "pub_adventure_send");
    // One call for both directions, matching the two titles above. It keeps the id and not the
    // hero, who may be replaced in heroMgr() before the tap.
    task.run = [id = hero.id()] { exploreOrReturn(id); };
    return {.hero = &hero, .line = HeroLine::Leader, .task = std::move(task)};
}

void PubController::btnMoreInfoCallback()
{
    openWindow<WindowWithALabel>(textOf("more_info"), textOf("pub_recruit_moreinfo"));
}

PubAdventureTipLayer::PubAdventureTipLayer() : WindowBase(textOf("pub_adventure_explain"), "Large")
{
    Node& layout = addToWindow(loadLayout("pub_adventure_tip"));
    Node& goods = layout.get("goods");
    // The rewards come from the tables alone, so the window can open before the host has told
    // anything. Amounts are rounded to whole ones.
    for (const ExploreHeroReward& reward : ExploreHeroRewardLT::getRewardList())
        goods.add<PubGoodsItem>(reward.reward.key, std::llround(reward.reward.value), reward.level);
}
