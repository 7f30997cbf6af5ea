/*
 * Lets the player give goods or gold to one technology, bless it for a time and pay to end the
 * wait between gifts. give() and bless() check what the player holds, start the waiting view and
 * send a request; the shown numbers change when a manager's event leads to refresh(). A timer
 * redraws by the second what depends on the clock. A gift is remembered in given_ until the learnt
 * total is seen to rise, and then it flies into the bar. The second window sells the end of the
 * wait at a price fixed when it opens.
 */
#include "app/controllers/alliance/AllianceTechWindowController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/alliance/AllianceLT.h"
#include "app/config/object/ObjectLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/alliance/ResearchPrices.h"
#include "app/logic/general/TextRules.h"
#include "app/models/alliance/AllianceResearchMgr.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/util/Windows.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>
#include <fmt/format.h>
#include <utility>

namespace {

constexpr int moon = 5, moons = 2;  // five levels are a moon, and two moons need no stars

// Both windows need an argument, so the list opens them with a fixed technology and with a wait of
// 3600 seconds.
const ListedScreens allianceTechWindow{[](ScreenList& list) {
    list.add<AllianceTechWindowController>("AllianceTechWindowController", [] { return std::make_unique<AllianceTechWindowController>(49202); });
    list.add<AllianceRemoveCdWindow>("AllianceRemoveCdWindow", [] { return std::make_unique<AllianceRemoveCdWindow>(3600); });
}};

// Another host may know higher levels than this game.
const auto& rowOf(int technology, int lv)
{
    // A level above the table is read as its highest: with 10 as the top, level 12 gives row 10.
    // The technology itself has to be in the table.
    const auto& table = AllianceLT::AllianceTechnology();
    return *table.find(technology, std::min(lv, table.highestLevel(technology)));
}

// Rules of the alliance are counted, everything else is a share.
std::string effectOf(int technology, int lv)
{
    const PairList& additions = rowOf(technology, lv).AddBuffProp;
    if (additions.empty())
        return textOf("troop_lab_no_strongvs");
    const Pair& addition = additions.front();
    // An addition whose key is the technology's own id is a plain number; other keys are printed
    // as per cent.
    return "+" + (addition.key == technology ? functionCommon::numberText(addition.value) : functionCommon::convertPercent(addition.value));
}

bool isLoyalEnough(const PairList& price)
{
    return static_cast<double>(playerMgr().GetGoodsCount(objectCateID::LOYAL_POINT)) >= price.value(objectCateID::LOYAL_POINT);
}

void noGold()
{
    ErrHandle::Handle(ErrDefine::Err_Gold);
}

}

AllianceTechWindowController::AllianceTechWindowController(int technology) : WindowBase(DescriptionLT::GetName(technology)), id_(technology)
{
    donation_ = &addToWindow(loadLayout("alliance_tech_tab1"));
    donation_->setPlacement({.left = 0, .right = 0, .top = 0});
    get<ItemIcon>("icon").setIconByOid(technology);
    get<Label>("lab_desc").setText(DescriptionLT::GetDes(technology));
    get<Button>("btn_goods").onTap([this] { give(DonateType::Donate_Resource); });
    get<Button>("btn_gold").onTap([this] { give(DonateType::Donate_Gold); });
    // The wait is read at the tap, not when this window was built, so the price fits the time then
    // left.
    get<Button>("btn_hurry").onTap([] { openWindow<AllianceRemoveCdWindow>(allianceResearchMgr().donatetime()); });
    float height = donation_->height();
    const auto* const buffs = AllianceLT::AllianceTechnologyAddBuff().find(technology);
    // Without a plain blessing the second part isn't built and blessings_ stays null, which
    // refreshTime tests before using it.
    if (buffs && buffs->NormalBuff != 0) {
        blessings_ = &addToWindow(loadLayout("alliance_tech_tab2"));
        // The height so far is the top of the second part: 400 for the first and 200 for this one
        // make a window of 600.
        blessings_->setPlacement({.left = 0, .right = 0, .top = height});
        height += blessings_->height();
        for (const auto& [row, kind] :
             {std::pair{"plain", ActiveBuffType::ActiveBuff_Normal}, std::pair{"strong", ActiveBuffType::ActiveBuff_Super}}) {
            auto& button = blessings_->get(row).get<Button>("btn_bless");
            // The kind is copied into the callback, since the loop's own variables are gone by the
            // time of the tap.
            button.onTap([this, blessing = kind] { bless(blessing); });
            // Loyalty is the condition here; bless() tests it once more, together with gold.
            functionCommon::askOnlyIf(button, [this, blessing = kind] { return isLoyalEnough(priceOf(blessing)); });
        }
    }
    fitTo(height);
    keep(allianceResearchMgr().addModuleEventListener([this](const AllianceResearchEvent&) { refresh(); }));
    keep(buffMgr().addModuleEventListener([this](const auto&) { refresh(); }));
    // refreshLevel is left out on purpose of the beat: it makes the sparkling effect anew, which
    // would then start over every second.
    keep(scheduler().every(std::chrono::seconds{1}, [this] {
        refreshDonation();  // stores fill up
        refreshTime();
    }));
    // If the list isn't there yet, its arrival is a research event and so leads back to refresh().
    if (!allianceResearchMgr().getAllianceTechListdata())
        allianceResearchMgr().getAllianceTechList();
    refresh();
}

void AllianceTechWindowController::refresh()
{
    refreshLevel();
    refreshDonation();
    refreshTime();
}

void AllianceTechWindowController::refreshLevel()
{
    const auto research = allianceResearchMgr().getTechListdata(id_);
    const int top = AllianceLT::AllianceTechnology().highestLevel(id_);
    // An empty value means that there is no next level. The bar, the preview and the label for the
    // top all go by it.
    const auto needed = rowOf(id_, research.lv()).UpgradeCond;
    get<ItemIcon>("icon").setFrameBGLayer(research.lv() > 0 ? Colors::BLUE : Colors::WHITE);
    get<Label>("lab_lv").setText(std::to_string(research.lv()) + "/" + std::to_string(top));
    refreshStars(research.lv());
    get<Label>("lab_now").setText(effectOf(id_, research.lv()));
    get("img_next").setVisible(needed.has_value());
    get<Label>("lab_next").setText(needed ? effectOf(id_, research.lv() + 1) : "");
    get("lab_top").setVisible(!needed);
    auto& bar = get<ProgressBar>("bar");
    bar.setPercent(needed ? 100.0f * static_cast<float>(research.curexp()) / static_cast<float>(*needed) : 100);
    bar.setText(needed ? functionCommon::convertkDecimalStyle(research.curexp()) + " / " + functionCommon::convertkDecimalStyle(*needed) : "MAX");
    showGain();
}

// Level 7 shows one moon, two full stars and three empty ones, as 7 % 5 is 2. From level 10 on
// both moons stand alone and the stars are hidden.
void AllianceTechWindowController::refreshStars(int lv)
{
    for (int i = 1; i <= moons; ++i)
        get("img_moon_" + std::to_string(i)).setVisible(lv >= i * moon);
    for (int i = 1; i <= moon; ++i) {
        auto& star = get<Image>("img_stars_" + std::to_string(i));
        star.setVisible(lv < moons * moon);
        star.setPicture(i <= lv % moon ? "sign_star" : "sign_star_empty");
    }
    showLastWon(lv);
}

// The last star or moon that was won sparkles above its mark.
void AllianceTechWindowController::showLastWon(int lv)
{
    // Level 5 and everything from 10 up end on a moon, the other levels on a star. Level 7 has one
    // moon and two stars, so its mark is the third, at 132 + 26 * 2 = 184.
    const bool isMoon = lv == moon || lv >= moons * moon;
    Node& point = get("img_point");
    point.setVisible(lv > 0);
    // At level 0 nothing has been won, and place 0 would lie left of the first mark.
    if (lv == 0)
        return;
    constexpr float pitch = 26;
    const int shownMoons = std::min(lv / moon, moons), place = isMoon ? shownMoons : shownMoons + lv % moon;
    point.setPlacement({.left = 132 + pitch * static_cast<float>(place - 1), .top = 110});
    // This runs at every refresh of the level, so the former effect has to go or they would add
    // up.
    point.removeChildren();
    point.add<Effect>(isMoon ? "Moon_shanshuo" : "xingxing_shanshuo").loop().setPlacement({.middleX = true, .middleY = true});
}

void AllianceTechWindowController::refreshDonation()
{
    const AllianceTechnologyDonateRow& row = *AllianceLT::AllianceTechnologyDonate().find(id_);
    const Pair& goods = row.NormalDonateConsume.front();
    const auto* const research = allianceResearchMgr().getAllianceTechListdata();
    // Before the list arrives an empty record stands in. Its count of 0 keeps the button for goods
    // disabled.
    const auto own = research ? research->alliancetecplayer() : tutorial::AllianceTecPlayerPB{};
    const bool isAtTop = !rowOf(id_, allianceResearchMgr().getTechListdata(id_).lv()).UpgradeCond;
    const std::string loyalty = "+" + functionCommon::numberText(row.NormalReward.front().value);
    get<Label>("lab_left").setText(textOf("donate_time", {{"num", fmt::format("{} / {}", own.curdonatablenum(), own.normaldonatelimit())}}));
    get<Label>("lab_any").setText(textOf("donate_time", {{"num", textOf("donate_no_limit")}}));
    get<ItemIcon>("icon_goods").setIconByOid(goods.key);
    get<Label>("lab_own").setText(textOf("alliance_you_have", {{"num", functionCommon::convertkDecimalStyle(playerMgr().GetGoodsCount(goods.key))}}));
    get<Label>("lab_loyalty").setText(loyalty);
    get<Label>("lab_loyalty_gold").setText(loyalty);
    // The points are multiplied by the gift count, but at least by 1: 20 points with a count of 3
    // show as +60, and with a count of 0 as +20.
    const std::string exp = "+" + functionCommon::convertkDecimalStyle(row.NormalAcquireExp * std::max(1, own.giftcounts()));
    get<Label>("lab_exp").setText(exp);
    get<Label>("lab_exp_gold").setText(exp);
    functionCommon::setPrice(get("btn_goods"), goods.key, static_cast<std::int64_t>(goods.value));
    // Goods can be given while the count lasts; gold has no such limit and ends at the highest
    // level alone.
    get<Button>("btn_goods").setEnabled(!isAtTop && own.curdonatablenum() > 0);
    // Uses the same formula and inputs as the check in give(), so that the price shown is the
    // price tested. Change them together.
    functionCommon::setPrice(get("btn_gold"), objectCateID::GOLD, researchPrices::ofGold(own.curcoindonate(), row.CoinDonateConsume));
    get<Button>("btn_gold").setEnabled(!isAtTop);
}

void AllianceTechWindowController::refreshTime()
{
    const std::int64_t left = allianceResearchMgr().donatetime();
    get("row_time").setVisible(left > 0);
    get<Label>("lab_time").setText(textOf("tech_time_ok", {{"time", functionCommon::getTimeStringBySeconds(left)}}));
    // The price is worked out anew from the remaining seconds each time this runs.
    get<Button>("btn_hurry").setTitle(textOf("alliance_hurry", {{"gold", functionCommon::convertkDecimalStyle(researchPrices::ofWaiting(left))}}));
    if (!blessings_)
        return;
    refreshBlessing(blessings_->get("plain"), ActiveBuffType::ActiveBuff_Normal);
    refreshBlessing(blessings_->get("strong"), ActiveBuffType::ActiveBuff_Super);
}

void AllianceTechWindowController::refreshBlessing(Node& row, ActiveBuffType kind)
{
    const AllianceTechnologyAddBuffRow& buffs = *AllianceLT::AllianceTechnologyAddBuff().find(id_);
    const bool isStrong = kind == ActiveBuffType::ActiveBuff_Super;
    const int item = isStrong ? buffs.SuperBuff : buffs.NormalBuff;
    const PairList& price = priceOf(kind);
    const Buff running = buffMgr().CompareBuff(ObjectLT::GetBuffResult(item)->front().key, buffType::BT_AllianceTech);
    row.get<Label>("lab_desc").setText(DescriptionLT::GetDes(item));
    const auto loyalty = static_cast<std::int64_t>(price.value(objectCateID::LOYAL_POINT));
    row.get<Label>("lab_loyalty").setText(functionCommon::convertkDecimalStyle(loyalty));
    applyStyle(row.get("lab_loyalty"), playerMgr().GetGoodsCount(objectCateID::LOYAL_POINT) < loyalty ? "word.missing" : "word.plain");
    const std::int64_t left = running ? running->timeinfo().remaining() : 0;
    // A buff is found by its key, and its value then tells which blessing it is, in case both use
    // one key. The test for time left comes first and guarantees that running isn't empty.
    const bool isThisOne = left > 0 && running->addproperty(0).value() == ObjectLT::GetBuffResult(item)->front().value;
    row.get<Button>("btn_bless").setTitle(isThisOne ? functionCommon::getTimeStringBySeconds(left) : textOf("alliance_bless"));
    // The blessing that is running shows its remaining time as the title and no price.
    functionCommon::setPrice(row.get("btn_bless"), price.front().key, isThisOne ? 0 : static_cast<std::int64_t>(price.front().value));
    // While a buff found for this key has time left it can't be bought again, and a technology at
    // level 0 can't be blessed at all.
    row.get<Button>("btn_bless").setEnabled(left <= 0 && allianceResearchMgr().getTechListdata(id_).lv() > 0);
}

// Adds the cost of all finished levels to the points of the current one. At level 2 with 30
// points, after levels that cost 100 and 200, it gives 330. Unlike curexp alone, this doesn't fall
// back when a level is reached.
std::int64_t AllianceTechWindowController::learntSoFar() const
{
    const auto research = allianceResearchMgr().getTechListdata(id_);
    std::int64_t sum = research.curexp();
    for (int lv = 0; lv < research.lv(); ++lv)
        sum += rowOf(id_, lv).UpgradeCond.value_or(0);
    return sum;
}

void AllianceTechWindowController::showGain()
{
    // Without the list the total would be taken from missing data, and the first real one would
    // then look like a gain.
    if (!allianceResearchMgr().getAllianceTechListdata())
        return;
    const std::int64_t now = learntSoFar();
    // The first total is compared with itself and gives 0, so opening the window announces
    // nothing. Later a step from 330 to 390 shows +60.
    const std::int64_t gained = now - learnt_.value_or(now);
    learnt_ = now;
    if (gained <= 0)
        return;
    auto& label = get<Label>("lab_gained");
    label.setText("+" + functionCommon::convertkDecimalStyle(gained));
    label.setVisible(true);
    // The last fade has left the label transparent, so it has to be made opaque before it can be
    // seen again.
    label.setOpacity(1);
    throwGifts();
    label.run(engine::sequence(engine::delay(engine::Seconds{0.8}), engine::fadeOut(engine::Seconds{0.6})));
}

// What was given goes into the bar, piece by piece.
void AllianceTechWindowController::throwGifts()
{
    // The total may also rise without a gift from this window; then the label appears but nothing
    // flies.
    if (!given_)
        return;
    // Takes the gift out while reading it, so one gift flies once.
    const bool isGold = *std::exchange(given_, {}) == DonateType::Donate_Gold;
    const int object = isGold ? objectCateID::GOLD : AllianceLT::AllianceTechnologyDonate().find(id_)->NormalDonateConsume.front().key;
    // The buttons and the bar may have different parents, so their middles are taken through world
    // coordinates into those of donation_, where the pieces live.
    const auto middleOf = [this](const Node& node) { return donation_->convertToNode(node.convertToWorld({node.width() / 2, node.height() / 2})); };
    const Vec2 from = middleOf(get(isGold ? "btn_gold" : "btn_goods")), to = middleOf(get("bar"));
    constexpr int pieces = 5;
    constexpr float apart = 26, side = 34;
    for (int i = 0; i < pieces; ++i) {
        ItemIcon& piece = donation_->add<ItemIcon>(object, side);
        piece.setBkVisible(false);
        piece.closeTip();  // it flies over the buttons
        piece.setAnchor({0.5f, 0.5f});
        // The five pieces start side by side, at -52, -26, 0, 26 and 52 from the button's middle.
        piece.setPosition({from.x + apart * static_cast<float>(i - pieces / 2), from.y});
        // Each starts 0.05 seconds after the one before, so the last arrives after 0.2 + 0.35 =
        // 0.55 seconds. The pieces remove themselves at the end.
        piece.run(engine::sequence(engine::delay(engine::Seconds{0.05 * i}), engine::moveTo(engine::Seconds{0.35}, to), engine::removeSelf()));
    }
}

void AllianceTechWindowController::give(DonateType kind)
{
    const auto* const research = allianceResearchMgr().getAllianceTechListdata();
    const AllianceTechnologyDonateRow& row = *AllianceLT::AllianceTechnologyDonate().find(id_);
    if (!research)
        return;
    // The price of gold depends on how often gold was given, which is why the list has to be there
    // first.
    if (kind == DonateType::Donate_Gold &&
        playerMgr().GetGoodsCount(objectCateID::GOLD) < researchPrices::ofGold(research->alliancetecplayer().curcoindonate(), row.CoinDonateConsume))
        return noGold();
    WaitingView::startWaiting(&get<Button>(kind == DonateType::Donate_Gold ? "btn_gold" : "btn_goods"));
    // Noted before the request goes out, so that it is already set when the answer raises the
    // total.
    given_ = kind;
    allianceResearchMgr().DonateAllianceTech(kind, id_);
}

// Hands out a reference into the config table, so nothing is copied; the technology needs a row
// there, which holds wherever the blessings are shown.
const PairList& AllianceTechWindowController::priceOf(ActiveBuffType kind) const
{
    const AllianceTechnologyAddBuffRow& buffs = *AllianceLT::AllianceTechnologyAddBuff().find(id_);
    return kind == ActiveBuffType::ActiveBuff_Super ? buffs.SuperBuffCond : buffs.NormalBuffCond;
}

void AllianceTechWindowController::bless(ActiveBuffType kind)
{
    const PairList& price = priceOf(kind);
    // A price may name gold, and if it does, gold is tested before loyalty; the first shortage is
    // the one reported.
    if (price.contains(objectCateID::GOLD) && static_cast<double>(playerMgr().GetGoodsCount(objectCateID::GOLD)) < price.value(objectCateID::GOLD))
        return noGold();
    if (!isLoyalEnough(price))
        return ErrHandle::PopupTip({.content = textOf("alliance_loyal_no_enough")});
    WaitingView::startWaiting();
    // The request carries the level as it is known at the tap.
    allianceResearchMgr().ActivateAllianceTech(kind, id_, allianceResearchMgr().getTechListdata(id_).lv());
}

// The price is worked out twice from the same seconds, once to be shown and once to be tested, so
// the two agree. Both stay fixed while the window is open, even as the wait gets shorter.
AllianceRemoveCdWindow::AllianceRemoveCdWindow(std::int64_t seconds)
    : TrialsTopWindow({.titleDes = textOf("alliance_tech_CD_title"),
                       .text = textOf("alliance_tech_CD_tip"),
                       .money = researchPrices::ofWaiting(seconds),
                       .callBack = [price = researchPrices::ofWaiting(seconds)] {
                           if (playerMgr().GetGoodsCount(objectCateID::GOLD) < price)
                               return noGold();
                           WaitingView::startWaiting();
                           allianceResearchMgr().RemoveAllianceTechCD();
                       }})
{}
