/*
 * Lets an idle hero pray for experience and shares out the gifts that come of prayers. The first
 * tab shows either the choice of hero and prayer or, while prayMgr has a prayer, its state with
 * the time bar and the reward; the second lists the gifts. Taps only send requests; the managers'
 * events then lead to refreshViewdata, which draws both tabs again. hero_ is the one choice kept
 * here, and showHeroes puts it right whenever its hero is no longer idle.
 */
#include "app/controllers/shop/PrayController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/config/shop/GoblinTables.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/alliance/AllianceMenu.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/base/Wishes.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/PrayMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/MoreInformation.h"
#include "app/views/hero/HeroFigures.h"
#include "app/views/hero/HeroTexts.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "app/views/city/BuildingPlace.h"
#include "app/views/city/scene/BuildingsLayer.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/player/PlayerRow.h"
#include "app/views/shop/RecordsWindow.h"
#include "app/views/widget/ItemIcon.h"
#include "app/views/widget/ObjectLook.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace {

std::string experience(double exp)
{
    return "+" + functionCommon::convertkDecimalStyle(PrayMgr::experienceOf(exp));
}

constexpr float heightOfGift = 80;

// Counted from 1, as the tab bar does; its callback hands these values to showTab.
enum PrayTab { Praying = 1, Gifts };

const ListedScreens prayScreen{[](ScreenList& list) { list.add<PrayController>("PrayController"); }};

// The temple's own building leads to the alliance while nobody prays.
const BuildingScreen whilePraying(InsteadOfBuilding::WhilePraying, [](ObjectId) -> std::unique_ptr<UIViewController> {
    if (heroMgr().GetHeroListByState(HeroState::Pray).empty())
        return nullptr;
    return std::make_unique<PrayController>();
});
const BuildingWaits prayerWaits{Build_Cate::Build_Pray, [] { return prayMgr().isReady() || prayMgr().giftsToTake() > 0; }};
// The count adds one for a finished prayer to the gifts: 2 gifts and a prayer that is ready give
// 3.
const AllianceEntry temple{{.place = 75, .name = "btn_pray", .title = "pray_title", .picture = "21006_1", .open = openPrayLayer, .count = [] {
                                return prayMgr().giftsToTake() + int{prayMgr().isReady()};
                            }}};

// What one portrait in the row of heroes needs. The hero belongs to heroMgr and is only pointed
// to, so heads are made anew for each drawing and not kept.
struct Head {
    const HeroItem* hero;
    bool isChosen;
    std::function<void()> choose;
};

class HeadCell final : public Row {
public:
    HeadCell() : Row("pray_hero") { icon_ = &get<ItemIcon>("icon"); }
    // Names the row by its hero, not by its position, which shifts when heroes come and go.
    static int rowId(const Head& head) { return head.hero->id().ObjectID; }
    void setData(const Head& head)
    {
        icon_->setIconByOid(head.hero->id().ObjectID);
        icon_->setTouchEventCallback(head.choose);
        get<Label>("lab_lv").setText(textOf("hero_lv_short", {{"lv", head.hero->lv(HeroLine::Leader)}}));
        get("img_chosen").setVisible(head.isChosen);
        get("icon").setOpacity(head.isChosen ? 1 : 0.7f);
    }

private:
    ItemIcon* icon_;
};

// A gift is taken once the player's own id stands among its shares; that switches its button off.
bool hasShare(const tutorial::BlessingGiftsPB& gift)
{
    const std::int64_t own = playerMgr().GetPlayerid();
    return std::ranges::any_of(gift.rewardlist(), [own](const auto& share) { return share.playerid() == own; });
}

}

void openPrayLayer()
{
    // The name must be the one under which prayScreen lists the controller.
    functionCommon::openListed("PrayController");
}

PrayController::PrayController() : tabs_(add<TabBarTwoBtnLayer>())
{
    speaker = WhoSpeaks::goblin;
    title = textOf("pray_title");
    hasMoreInfo = true;
    Node& layout = addChild(loadLayout("pray"));
    bindNodes(layout, {{"panel_pray", panel_pray},
                       {"panel_gifts", panel_gifts},
                       {"panel_choice", panel_choice},
                       {"panel_time", panel_time},
                       {"heroes", heroes},
                       {"place", place},
                       {"gifts", gifts},
                       {"btn_getReward", btn_getReward}});
    place->show({Build_Cate::Build_Pray, 1});
    tabs_.setOrder(1);
    tabs_.setTitle({textOf("pray_title_pray"), textOf("pray_reward_title")}, [this](int tab) { showTab(tab); });
    for (const int option : {0, 1}) {
        // Options count from 0 in the data and from 1 in the layout: option 0 is the node
        // option_1.
        Node& button = layout.get("option_" + std::to_string(option + 1)).get("btn_pray");
        button.onTap([this, option] { pray(option); });
        // The condition looks up hero_ when it is asked, not now, for no hero has been chosen yet
        // while the screen is being built.
        functionCommon::askOnlyIf(button, [this] { return heroMgr().GetHeroItemByID(hero_) != nullptr; });
    }
    layout.get("btn_speedup").onTap([this] { speedUp(); });
    btn_getReward->onTap([this] {
        WaitingView::startWaiting(btn_getReward);
        prayMgr().getPrayReward();
    });
    showTab(Praying);
}

void PrayController::viewDidLoad()
{
    // An opened gift shows its window of shares at once; the redraw that follows switches the
    // gift's button off.
    keep(prayMgr().addModuleEventListener([this](const PrayEvent& event) {
        if (event.what == PrayEvent::Opened)
            opened(event.gift);
        redrawLater();
    }));
    redrawOn(heroMgr());
    keep(playerMgr().addObjectIDEventListener(objectCateID::GOLD, 0, [this] { redrawLater(); }));
    // Scales the altar up until it is as high as its parent, and never below its own size: 1200
    // over 800 gives 1.5, 600 over 800 stays at 1. The layout must be settled first, or the
    // heights are not yet known. It runs once here and again after each change of the display's
    // size.
    const auto coverWall = [this] {  // of a tall display as well
        settle();
        Node& altar = get("img_altar");
        altar.setScale(std::max(1.f, altar.parent()->height() / altar.height()));
    };
    keep(screen().resized().connect(coverWall));
    coverWall();
    prayMgr().sendBlessingGiftsList(1, 50);
    prayMgr().getPrayList();
    refreshViewdata();
}

void PrayController::btnMoreInfoCallback()
{
    openWindow<MoreInformation>(textOf("pray_title"), std::vector{MoreInformation::Section{.desc = textOf("pray_about")}});
}

void PrayController::showTab(int tab)
{
    panel_pray->setVisible(tab == Praying);
    panel_gifts->setVisible(tab != Praying);
    if (tab != Praying)
        showGifts();  // only now it is known how much room they have
}

// Draws everything from the managers' present state. With a prayer under way the heroes and the
// options give way to its panel; without one the options appear only after their data has arrived.
void PrayController::refreshViewdata()
{
    tabs_.setNoticeRight(prayMgr().giftsToTake());
    const auto* const prayer = prayMgr().prayer();
    panel_choice->setVisible(prayMgr().getPrayDataList() && !prayer);
    panel_time->setVisible(prayer != nullptr);
    heroes->setVisible(!prayer);
    if (prayer)
        showPrayer();
    else
        showHeroes();
    showOptions();
    showGifts();
}

// Whoever has nothing else to do may pray.
void PrayController::showHeroes()
{
    std::vector<Head> heads;
    auto idle = heroMgr().GetHeroListByState(HeroState::Idle);
    // The choice survives a redraw as long as its hero is idle. Otherwise the first idle hero is
    // taken, or an empty id if there is none, and then showHero asks for a choice.
    if (!std::ranges::count(idle, hero_, [](const HeroItem* hero) { return hero->id(); }))
        hero_ = idle.empty() ? ObjectId{} : idle.front()->id();
    // The function keeps the id and not the pointer, because the hero may have changed or gone by
    // the time of the tap. The tap draws the whole screen again, which moves the mark to the new
    // portrait.
    for (const HeroItem* const hero : idle)
        heads.push_back({hero, hero->id() == hero_, [this, id = hero->id()] {
                             hero_ = id;
                             refreshViewdata();
                         }});
    heroes->show<HeadCell>(std::move(heads));
    showHero(hero_);
}

// Used for the chosen hero as well as the one who prays. An id without a hero hides the picture,
// stops its movement and shows the request to choose one.
void PrayController::showHero(ObjectId id)
{
    const HeroItem* const hero = heroMgr().GetHeroItemByID(id);
    panel_pray->get("img_hero").setVisible(hero != nullptr);
    panel_pray->get<Label>("lab_hero").setText(hero ? hero->name() : textOf("pray_click"));
    panel_pray->get<Label>("lab_post").setText(hero ? heroTexts::post(hero->post()) : std::string{});
    auto& picture = panel_pray->get<Image>("img_hero");
    if (!hero)
        return functionCommon::letMove(picture, 0);
    constexpr float aboveName = 200;
    picture.setPicture("portrait_" + std::to_string(id.ObjectID));
    functionCommon::letMove(picture, id.ObjectID, aboveName);
}

void PrayController::showOptions()
{
    const auto* const data = prayMgr().getPrayDataList();
    panel_choice->get<Label>("lab_gold")
        .setText(textOf("redbag_lab_nave_coin", {{"money", functionCommon::convertkDecimalStyle(playerMgr().GetGoodsCount(objectCateID::GOLD))}}));
    for (const int option : {0, 1}) {
        Node& panel = panel_choice->get("option_" + std::to_string(option + 1));
        // Before the data has come, or with only one prayer on offer, the panels without an entry
        // are hidden and skipped, so that no missing entry is read.
        const bool isThere = data && option < data->data_size();
        panel.setVisible(isThere);
        if (!isThere)
            continue;
        // Time and experience come from the configuration, the price from the data of prayMgr. An
        // activity the table doesn't know leaves both labels empty but can still be chosen.
        const PrayRow* const row = prayers().find(data->data(option).activityid());
        panel.get<Label>("lab_time").setText(row ? functionCommon::getTimeStringBySeconds(row->Time.count()) : std::string{});
        panel.get<Label>("lab_exp").setText(row ? experience(row->Exp) : std::string{});
        auto& button = panel.get<Button>("btn_pray");
        const auto& cond = data->data(option).cond();
        // Without a condition the prayer is free: a price of 0 gold, which everybody can pay, so
        // the button stays on.
        const std::int64_t price = cond.empty() ? 0 : std::int64_t(cond[0].value());
        const int currency = cond.empty() ? int{objectCateID::GOLD} : int(cond[0].key());
        functionCommon::setPrice(button, currency, price);
        button.setEnabled(playerMgr().GetGoodsCount(currency) >= price);
    }
}

// Must only be called while there is a prayer, as it is dereferenced unchecked; refreshViewdata
// sees to that. A finished prayer offers its reward, a running one the speed-up and the time bar.
void PrayController::showPrayer()
{
    const auto& prayer = *prayMgr().prayer();
    showHero(toObjectId(prayer.heroid()));
    const bool isReady = prayer.canreceive();
    panel_time->get<Label>("lab_state").setText(textOf(isReady ? "pray_end" : "pray_hero_state"));
    panel_time->get<Label>("lab_reward").setText(experience(prayer.reward_size() > 0 ? double(prayer.reward(0).value()) : 0));
    btn_getReward->setVisible(isReady);
    panel_time->get("btn_speedup").setVisible(!isReady);
    // Each redraw would add another bar on top of the last, so the old one goes first. bar_ is
    // emptied in the same step and never points to a removed node.
    if (bar_)
        std::exchange(bar_, nullptr)->remove();
    // A bar is made only for time that still runs; a prayer that is ready, or has no running time,
    // leaves bar_ null.
    if (const TimeInfoPtr time = prayMgr().getPrayTimeInfo(); !isReady && ::isRunning(time)) {
        bar_ = &panel_time->get("panel_bar").add<TimeLoadingBarBase>(TimeLoadingBarBase::Param{.timeInfo = time});
        bar_->setPlacement({.left = 0, .right = 0, .middleY = true});
    }
}

void PrayController::pray(int option)
{
    const auto* const data = prayMgr().getPrayDataList();
    // Checked again at the tap, since the list may have changed after the buttons were drawn; the
    // option is an index and must lie within it.
    if (!data || option >= data->data_size())
        return ErrHandle::PopupTip({.content = textOf("pray_err_time")});
    if (!heroMgr().GetHeroItemByID(hero_))
        return ErrHandle::PopupTip({.content = textOf("pray_click")});
    WaitingView::startWaiting();
    prayMgr().RequestPray(hero_, data->data(option).activityid());
}

void PrayController::speedUp()
{
    functionCommon::openFor(
        SpeedUpWish{.timeInfo = prayMgr().getPrayTimeInfo(), .cateid = objectCateID::SEEP_UP_ITEM, .title = textOf("pray_speedUp_title")});
}

// Draws one line per gift, with the number of shares given out so far and a button that is off
// once the player has his own. It is called on each redraw and also when the tab is opened.
void PrayController::showGifts()
{
    std::vector<PlayerLine> lines;
    for (const auto& gift : prayMgr().getShareList()) {
        const bool isTaken = hasShare(gift);
        lines.push_back(
            {.player = gift.playerid(),
             .picture = "icon_bag",
             .number = std::to_string(gift.rewardlist_size()),
             .acts = {{.title = textOf(isTaken ? "tip_repeat_get" : "pary_reward_ordinary"),
                       .tap = [id = gift.uniqueid()] { prayMgr().sendGetShareReward(id); },
                       .isOn = !isTaken,
                       .waits = true,
                       .style = "button.green.small"}},
             .showsVip = true});
    }
    panel_gifts->get("lab_nothing").setVisible(lines.empty());
    place->setGround(lines.empty() ? "place_21006_idle" : "place_21006");
    // Three gifts ask for 3 * 80 = 240. The count is read before show takes the lines away.
    place->shareRoom(*gifts, float(lines.size()) * heightOfGift);
    gifts->show<PlayerRow>(std::move(lines));
}

// Who has got what: one's own share first.
void PrayController::opened(std::int64_t id)
{
    const std::int64_t own = playerMgr().GetPlayerid();
    std::vector<RecordsWindow::Record> records;
    for (const auto& gift : prayMgr().getShareList())
        for (const auto& share : gift.rewardlist()) {
            // The id picks one gift from the whole list. If it is not there, the window opens
            // without records.
            if (gift.uniqueid() != id)
                continue;
            const int object = int(share.reward().key());
            const auto player = otherMgr().GetPlayerData(share.playerid());
            records.push_back({.name = player.player->playername(),
                               .about = DescriptionLT::GetName(object),
                               .count = share.reward().value(),
                               .picture = lookOf(object).picture,
                               .isMarked = share.playerid() == own});
        }
    // Moves the player's own share to the front and leaves the others in their order, which a
    // plain partition would not promise: A, B, own, C becomes own, A, B, C.
    std::stable_partition(records.begin(), records.end(), [](const auto& record) { return record.isMarked; });
    openWindow<RecordsWindow>(textOf("pray_reward_title"), std::vector<RecordsWindow::Page>{{.records = std::move(records)}});
}
