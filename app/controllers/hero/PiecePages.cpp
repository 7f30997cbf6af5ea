/*
 * Builds the page on which a leader's worn piece is raised a level, given its next colour or
 * polished. Each of the three tabs holds a function that looks the piece up through wornAt() and
 * makes a new Step from what the managers know at that moment: both sides, the facts between them,
 * what is asked, and the ways to go on. A way only sends a request through equipCardMgr(). The
 * smith's running job is shared by all three tabs and decides which ways are open.
 * openLeaderPiece() is the way in from outside and sends pieces that can't grow to another page.
 */
#include "app/controllers/hero/GrowthPages.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/equip/Jewels.h"
#include "app/controllers/hero/StepParts.h"
#include "app/controllers/hero/WearPage.h"
#include "app/logic/equip/EquipGemLogic.h"
#include "app/logic/general/Additions.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/equip/EquipCardMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/TimeTexts.h"
#include "app/views/hero/HeroTexts.h"
#include "app/views/overlay/WaitingView.h"

#include <cmath>
#include <utility>

using namespace stepParts;

namespace {

// A piece without a row in the level table is shown as level 1.
Step::Side leaderSide(int piece, int colour)
{
    const PVPEquipLvRow* const row = EquipGemLT::GetHeroPVPEquipLv(piece);
    return {.cell = {.objectID = {piece, 0}, .layer = colour, .lv = row ? row->Lv : 1},
            .name = DescriptionLT::GetName(piece),
            .text = heroTexts::colour(colour)};
}

// What a step brings, and what a polish takes away.
void showAdditions(Step& step, const PairList& now, const PairList& then)
{
    for (Step::Fact& fact : compared(now, then))
        step.facts.push_back(std::move(fact));
}

// The hero is a bare pointer to what heroMgr() holds, so a Worn is for use at once. Callbacks that
// run later capture ids instead.
struct Worn {
    const HeroItem* hero;
    EquipCardMgr::Record piece;
};
std::optional<Worn> wornAt(ObjectId id, int slot)
{
    const HeroItem* const hero = heroMgr().GetHeroItemByID(id);
    // Slots count from 1 and the list from 0: slot 2 reads entry 1. Slot 0, a slot past the end
    // and an unknown hero give nothing, and so does a slot for which followed() finds no piece.
    if (!hero || slot < 1 || slot > hero->slots(HeroLine::Leader).size())
        return std::nullopt;
    auto piece = equipCardMgr().followed(hero->slots(HeroLine::Leader).Get(slot - 1).object().privateid());
    return piece ? std::optional(Worn{hero, std::move(piece)}) : std::nullopt;
}

// The smith's work takes its time, or gold.
void offerWork(Step& step, ObjectId hero, const Worn& worn, const Asked& asked, bool isLevel)
{
    const tutorial::EquipPB& piece = *worn.piece;
    const ObjectId pieceID = toObjectId(piece.equipid());
    const auto* const running = equipCardMgr().GetPVPEquipTimeinfp();
    const auto seconds = isLevel ? EquipGemLT::GetHeroPVPEquipLv(pieceID.ObjectID)->NeedTime
                                 : EquipGemLT::GetHeroPVPLayerEquip(pieceID.ObjectID, piece.layer())->NeedTime;
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // Without a current city the bonus is 0, and the full time of the table goes in.
    const auto time = shortenedTime(seconds.count(), city ? city->additionPercentage(PropertyAdditionID::MergeEquipSpeed) : 0);
    // The price at once has two parts: gold for the time, and gold for the silver that is short.
    // With 30 for the time, and 2000 missing silver that exchanges for 4, it is 34.
    std::int64_t gold = GeneralLogic::GetMinGlod(time).value_or(0);
    bool hasMaterials = !asked.isHintMissing;
    for (const auto& [key, amount] : asked.materials) {
        // Silver is the one material that gold makes up for. Any other that is short closes the
        // way at once, however much gold there is.
        if (key == objectCateID::SILVER && amount.owned < amount.needed)
            gold += GeneralLogic::ExchangeCoin({{key, double(amount.needed - amount.owned)}}).gold;
        else if (amount.owned < amount.needed)
            hasMaterials = false;
    }
    const bool mayGrow = HeroLogic::mayGrow(worn.hero->data());
    // Compared by private id, since two pieces of the same kind share their ObjectID.
    const bool isWorkedOn = running && running->equipID.PrivateID == pieceID.PrivateID;
    // Runs long after this function has returned, so it copies the ids and the flag and holds on
    // to neither worn nor asked.
    const auto send = [=](ProductionMode mode) {
        isLevel ? equipCardMgr().sendRequestPvpUpgradeEquiplv(pieceID, hero, mode)
                : equipCardMgr().sendRequestPvpUpgradeEquiplayer(pieceID, hero, mode);
    };
    const std::string title = textOf(isLevel ? "upgrade" : "btn_upLayer_Title");
    // A job on another piece doesn't stand in the way here, only one on this very piece. The way
    // in time below needs a smith with no job at all, and everything that is asked, silver
    // included.
    const bool mayHurry = hasMaterials && mayGrow && !isWorkedOn && playerMgr().GetGoodsCount(objectCateID::GOLD) >= gold;
    auto atOnce = way(title, [send] { send(ProductionMode::PM_Instant); }, mayHurry);
    atOnce.style = "button_gold";
    atOnce.above = textOf("upgrade_at_once");
    atOnce.currency = objectCateID::GOLD;
    atOnce.price = gold;
    auto inTime = way(title, [send] { send(ProductionMode::PM_Resources); }, asked.isMet && mayGrow && !running);
    inTime.above = running ? textOf("smith_busy") : functionCommon::getTimeStringBySeconds(time);
    step.ways = {std::move(atOnce), std::move(inTime)};
}

std::optional<Step> leaderPieceStep(ObjectId id, int slot, bool isLevel)
{
    const auto worn = wornAt(id, slot);
    if (!worn)
        return std::nullopt;
    const tutorial::EquipPB& piece = *worn->piece;
    const ObjectId pieceID = toObjectId(piece.equipid());
    // Empty where the piece has no further step in this direction; the rest of the function hangs
    // on that.
    const auto cond =
        isLevel ? HeroLogic::nextLeaderPiece(pieceID.ObjectID, piece.layer()) : HeroLogic::nextLeaderColour(pieceID.ObjectID, piece.layer());
    Step step{.now = leaderSide(pieceID.ObjectID, piece.layer())};
    const OwnedEquipProperty owned = EquipCardMgr::polished(piece);
    const PairList now = EquipGemLT::GetPvPEquipProperty(pieceID.ObjectID, piece.layer(), &owned).value_or(PairList{});
    const auto* const running = equipCardMgr().GetPVPEquipTimeinfp();
    if (running) {
        step.job = running->timeInfo;
        step.jobName = DescriptionLT::GetName(running->equipID.ObjectID);
    }
    // Both sides are reckoned with the same empty third part, so the difference comes from level
    // and colour alone.
    const auto power = [](int equip, int colour) { return double(HeroPower::equipmentPower({{equip, colour, {}}})); };
    const auto showPower = [&](double before, double after) {
        step.facts.push_back(fact(DescriptionLT::GetName(objectCateID::POWER), before, after));
    };
    const double powerNow = power(pieceID.ObjectID, piece.layer());
    // Needed by both endings, with and without a next step. An empty socket is passed over, as is
    // a jewel without properties, and of several properties only the first is shown.
    const auto showJewels = [&] {
        for (const auto& socket : piece.gemslot())
            if (const PairList* const jewel = socket.gemid() ? EquipGemLT::GetGemProperty(socket.gemid()) : nullptr; jewel && !jewel->empty())
                step.facts.push_back(
                    {DescriptionLT::GetName(socket.gemid()), heroTexts::addition(jewel->front().key) + " " + heroTexts::share(jewel->front().value)});
    };
    // At the end of the road the piece is compared with itself, so that its values still appear.
    // There is a hint, but no next side and no way.
    if (!cond) {
        showAdditions(step, now, now);
        showPower(powerNow, powerNow);
        showJewels();
        step.hint = textOf("cannot_combine_already");
        return step;
    }
    // A level changes the id and keeps the colour; a colour keeps the id and adds 1. A piece in
    // colour 2 becomes either its NextEquipmentID in colour 2 or itself in colour 3.
    const int nextID = isLevel ? EquipGemLT::GetHeroPVPEquipLv(pieceID.ObjectID)->NextEquipmentID : pieceID.ObjectID;
    const int nextColour = piece.layer() + (isLevel ? 0 : 1);
    step.next = leaderSide(nextID, nextColour);
    // The values after the step are worked out from those in now, which hold the polish, and not
    // from the table alone.
    showAdditions(step, now, EquipGemLogic::carriedOver(now, {pieceID.ObjectID, piece.layer()}, {nextID, nextColour}));
    showPower(powerNow, power(nextID, nextColour));
    showJewels();
    const Asked asked = askedOf(*worn->hero, cond);
    fill(step, asked);
    // Comes after fill(), because it replaces step.ways as a whole.
    offerWork(step, id, *worn, asked, isLevel);
    return step;
}

std::optional<Step> polishStep(ObjectId id, int slot)
{
    const auto worn = wornAt(id, slot);
    if (!worn)
        return std::nullopt;
    const tutorial::EquipPB& piece = *worn->piece;
    const ObjectId pieceID = toObjectId(piece.equipid());
    const OwnedEquipProperty owned = EquipCardMgr::polished(piece);
    const PairList now = EquipGemLT::GetPvPEquipProperty(pieceID.ObjectID, piece.layer(), &owned).value_or(PairList{});
    Step step{.now = leaderSide(pieceID.ObjectID, piece.layer())};
    const auto cond = HeroLogic::polish(piece);
    // A roll lies beside the piece's own properties until the player takes it in their place or
    // rolls again.
    const bool hasRolled = piece.pvprefineprop_size() > 0;
    if (hasRolled) {
        // The same piece stands on both sides; what differs is the properties, his own against the
        // rolled ones.
        step.next = leaderSide(pieceID.ObjectID, piece.layer());
        PairList rolled;
        for (const auto& property : piece.pvprefineprop())
            rolled.set(property.key(), property.value());
        showAdditions(step, now, rolled);
    } else {
        showAdditions(step, now, now);
    }
    if (!cond) {
        step.hint = textOf("polish_tip");
        return step;
    }
    // The table's row for this piece in this colour lists what a roll can bring, and how much.
    if (const auto* const row = EquipGemLT::GetHeroPVPLayerEquip(pieceID.ObjectID, piece.layer()); row)
        for (const Result& chance : row->RefineProp)
            step.chances.push_back({chance.key, heroTexts::addition(chance.key), "+" + heroTexts::share(chance.value)});
    constexpr bool needsHim = false;
    const Asked asked = askedOf(*worn->hero, cond, needsHim);
    fill(step, asked);
    // A new roll throws the one that waits away.
    const auto roll = [=] {
        const auto send = [=] {
            WaitingView::startWaiting();
            equipCardMgr().GetRefineEquip(pieceID);
        };
        if (hasRolled)
            ErrHandle::SureTip({.content = textOf("polish_again_sure"), .lBtnCallback = send});
        else
            send();
    };
    const auto* const running = equipCardMgr().GetPVPEquipTimeinfp();
    const bool isWorkedOn = running && running->equipID.PrivateID == pieceID.PrivateID;
    const bool isSmithFree = !running || (running->heroID == id && !isWorkedOn);
    // The replacement comes first and the new roll second: the lines below reach them by index.
    // Rolling is barred only by work on this very piece, replacing also by a smith who isn't free.
    step.ways = {way(
                     textOf("btn_title_replace"), [=] { equipCardMgr().GetreplaceEquip(pieceID); }, hasRolled && isSmithFree),
                 Step::Way{.title = textOf("btn_polish_Title"), .style = "button_slate", .isEnabled = asked.isMet && !isWorkedOn, .run = roll}};
    if (hasRolled && !isSmithFree)
        step.ways[0].above = textOf("smith_busy");
    if (isWorkedOn)
        step.ways[1].above = textOf("smith_busy");
    return step;
}

using Page = std::unique_ptr<StepPage>;

Page leaderPiecePage(ObjectId hero, int slot, int tab)
{
    // The tabs capture only ids, so each call finds the piece as it is then, even after it has
    // changed. Their order gives the numbers for tab: 0 level, 1 colour, 2 polish.
    auto page = std::make_unique<StepPage>(
        textOf("hero_btn_title_1"),
        std::vector<StepPage::Tab>{{textOf("upgrade"), [=] { return leaderPieceStep(hero, slot, true); }},
                                   {textOf("btn_upLayer_Title"), [=] { return leaderPieceStep(hero, slot, false); }},
                                   {textOf("btn_polish_Title"), [=] { return polishStep(hero, slot); }}},
        tab);
    page->setName("leader_piece");
    // An empty slot has no piece whose jewels could be set, so the side way is left out.
    if (const auto worn = wornAt(hero, slot))
        page->setSideWay("75000", [piece = worn->piece->equipid().privateid()] { gNavigationController->pushNew<SettingGemsViewController>(piece); });
    // Goes back through openLeaderPiece(), since the other slot may hold a piece that belongs on
    // the other page.
    offerPieces(*page, hero, HeroLine::Leader, [hero](int other, int on) { growthPages::openLeaderPiece(hero, other, on); });
    return page;
}

const ListedScreens piecePages{[](ScreenList& list) {
    list.add<StepPage>("EquipUpgradeViewController", [] { return leaderPiecePage(first(HeroLine::Leader), 1, 0); });
    list.add<StepPage>("NewEquipInfoViewController", [] { return leaderPiecePage(first(HeroLine::Leader), 2, 1); });
    for (const char* const name : {"EquipPolishViewController", "PolisWindow"})
        list.add<StepPage>(name, [] { return leaderPiecePage(first(HeroLine::Leader), 1, 2); });
}};

} // namespace

namespace growthPages {

// What the smith has forged neither rises nor changes its colour: it can only make room for another.
void openLeaderPiece(ObjectId hero, int slot, int tab)
{
    // A row in the level table is the test; an empty slot goes to the info page as well.
    // leaderPieceStep() relies on that row when it looks for the next level, so it must not be
    // reached without this test.
    const auto worn = wornAt(hero, slot);
    if (!worn || !EquipGemLT::GetHeroPVPEquipLv(worn->piece->equipid().objectid()))
        gNavigationController->pushNew<EquipInfoViewController>(EquipInfoViewController::Param{.heroid = hero, .slot = slot});
    else
        gNavigationController->pushViewController(leaderPiecePage(hero, slot, tab));
}

}
