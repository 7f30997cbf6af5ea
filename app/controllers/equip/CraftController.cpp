/*
 * Lets the player lay materials on an anvil and turn them into a piece, over time or at once for
 * gold. laid_ holds the choice so far; while a work is running, its materials are shown instead.
 * Taps in the list arrive through chosenNow, taps on the anvil through take, and both lead to
 * refreshViewdata, which rebuilds the list from goods and then calls show. From the recipe that
 * show finds, offerWork sets up the two buttons. Starting a work empties laid_, and a finished
 * piece is noticed by handOver.
 */
#include "app/controllers/equip/CraftController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/equip/OwnedGoods.h"
#include "app/controllers/equip/Recipes.h"
#include "app/controllers/equip/SuitInfoController.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/equip/EquipCardMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "app/views/WindowView/WindowWithALabel.h"
#include "app/views/hero/HeroTexts.h"
#include "app/views/overlay/WaitingView.h"

#include <algorithm>

#include <fmt/format.h>

using namespace std::chrono_literals;

namespace {

// The anvil layout must have a node for each place, material_1 to material_4, because show looks
// them up by number.
constexpr std::size_t places = 4;

const ListedScreens craft{[](ScreenList& list) {
    list.add<CraftController>("CraftController");
    list.add<CraftController>("CraftController sets", [] { return std::make_unique<CraftController>(Craft::Suit); });
}};

} // namespace

CraftController::CraftController(Craft kind)
    : GoodsPage(textOf(kind == Craft::Suit ? "suit_craft" : "craft"), textOf("materials_list"), "anvil"), kind_(kind)
{
    hasMoreInfo = true;
    isShowOption = true;
    ownButton = {"sign_format_list_bulleted", [kind] {
                     if (kind == Craft::Suit)
                         gNavigationController->pushNew<SuitListLayer>(kind);
                     else
                         gNavigationController->pushNew<EquipRecipesController>(kind);
                 }};
    get<Button>("btn_clear").onTap([this] { lay({}); });
}

void CraftController::viewDidLoad()
{
    GoodsPage::viewDidLoad();
    // The base redraws on the same notice; this second connection looks for a forged piece in it.
    keep(itemCenter().NOTICED.connect([this](ObjectId piece) { handOver(piece); }));
}

// Luck chooses the colour: whoever waits at the anvil sees what it has become.
void CraftController::handOver(ObjectId piece)
{
    // Notices can name other goods too, so the category is tested first and GetEquipInfo is asked
    // about equipment alone.
    const bool isForged = ItemLibClassify::GetCateIDOID(piece.ObjectID) == objectCateID::EQUIPMENT && equipCardMgr().GetEquipInfo(piece);
    if (isForged && gNavigationController->topViewController() == this)
        openWindow<SuitInfoController>(piece);
}

void CraftController::btnMoreInfoCallback()
{
    const bool ofSets = kind_ == Craft::Suit;
    openWindow<WindowWithALabel>(textOf(ofSets ? "info_suit" : "info_craft"), textOf(ofSets ? "desc_suit" : "desc_craft"));
}

// What a running work is made of lies there until it ends.
EquipGemLogic::Materials CraftController::onAnvil() const
{
    // Of the running works the first one is shown, and the keys of its entries are the material
    // ids. With no work running, the player's own choice counts.
    const auto works = equipCardMgr().crafting();
    if (works.empty())
        return laid_;
    EquipGemLogic::Materials materials;
    for (const auto& material : works.front()->item())
        materials.push_back(static_cast<int>(material.key()));
    return materials;
}

void CraftController::lay(EquipGemLogic::Materials materials)
{
    // The redraw has to follow, since the list depends on laid_ too: laying an empty set, as
    // btn_clear does, puts the materials back into the list.
    laid_ = std::move(materials);
    refreshViewdata();
}

// What lies on the anvil is gone from the list.
std::vector<PveEquipCell::Cell> CraftController::goods() const
{
    std::vector<PveEquipCell::Cell> owned = ownedGoods(objectCateID::MATERIAL);
    // For materials lv carries the amount owned. With 3 owned and 2 laid the cell shows 1; with
    // all 3 laid it drops to 0 and is erased below.
    for (PveEquipCell::Cell& cell : owned)
        cell.lv = cell.lv.value_or(0) - std::ranges::count(laid_, cell.objectID.ObjectID);
    std::erase_if(owned, [](const PveEquipCell::Cell& cell) { return cell.lv.value_or(0) <= 0; });
    return owned;
}

void CraftController::chosenNow(ObjectId good)
{
    // GoodsPage::choose redraws right after this call, so no refresh is needed here. During a
    // running work, or with every place taken, the tap changes no more than the selection.
    if (equipCardMgr().crafting().empty() && laid_.size() < places)
        laid_.push_back(good.ObjectID);
}

void CraftController::take(std::size_t place)
{
    // Later materials move up: taking place 1 from A, B, C leaves A, C. A tap on an empty place is
    // beyond the end of laid_ and removes nothing.
    if (equipCardMgr().crafting().empty() && place < laid_.size())
        laid_.erase(laid_.begin() + static_cast<std::ptrdiff_t>(place));
    refreshViewdata();
}

void CraftController::show()
{
    const auto works = equipCardMgr().crafting();
    const EquipGemLogic::Materials materials = onAnvil();
    // An id of 0 draws an empty place.
    for (std::size_t place = 0; place < places; ++place)
        showCell(get(fmt::format("material_{}", place + 1)), place < materials.size() ? materials[place] : 0, 92, [this, place] { take(place); });
    // Without a recipe the result is empty, the anvil is cleared with 0 and both buttons end up
    // disabled.
    const auto recipe = EquipGemLogic::recipeOf(materials);
    hall().lay(recipe.value_or(0), Colors::WHITE);  // luck chooses its colour
    std::string odds;
    if (recipe)
        for (const auto& [colour, chance] : EquipGemLogic::odds(materials))
            odds += heroTexts::colour(colour) + " " + functionCommon::convertPercent(chance) + "   ";
    get<Label>("lab_odds").setText(odds);
    get("lab_odds").setVisible(works.empty());  // the work's own bar takes their place
    get("lab_rate").setVisible(recipe && works.empty());
    hall().setWorking(!works.empty());
    // refreshViewdata has set lab_none by the list alone just before. This correction holds
    // because show is its last step.
    if (!materials.empty())  // what he has lies on the anvil
        get("lab_none").setVisible(false);
    get("btn_clear").setVisible(works.empty() && !laid_.empty());

    Node& job = get("place_job");
    job.removeChildren();
    if (!works.empty()) {
        auto& bar =
            job.add<TimeLBSpeedUpAndCancelView>(TimeLoadingBarBase::Param{.timeInfo = TimeInfoPtr{works.front(), works.front()->mutable_timeinfo()}});
        bar.setPlacement({.left = 0, .right = 0, .middleY = true});
        bar.setCancelTip(textOf("cancel_craft_tip"));
    }
    if (recipe)
        return offerWork(*recipe, works.empty());
    tell(textOf("equip_recipes"), textOf("desc_craft"));
    offer(1, {.title = textOf("craft"), .isEnabled = false});
    offer(2, {.title = textOf("craft_instant"), .isEnabled = false, .style = "button_gold"});
}

// What is short in silver is seen beside it. A hero who is too young, or too little gold, is told of when it comes to it.
void CraftController::offerWork(int recipe, bool isFree)
{
    // Without a current city the time is reckoned with no bonus.
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    const std::int64_t seconds = EquipGemLogic::seconds(recipe, city ? city->additionPercentage(PropertyAdditionID::MergeEquipSpeed) : 0);
    const std::int64_t gold = GeneralLogic::GetMinGlod(seconds).value_or(0);
    const PairList others = EquipGemLogic::others(recipe);
    auto& player = playerMgr();
    // The stock may have changed since the materials were laid, so it is compared again, repeats
    // included: two of one material need at least two in stock. An empty laid_ passes this test,
    // but during a work isFree still blocks both buttons.
    const bool hasMaterials =
        std::ranges::all_of(laid_, [&](int material) { return player.GetGoodsCount(material) >= std::ranges::count(laid_, material); });
    const std::int64_t silver = player.GetGoodsCount(objectCateID::SILVER);
    const auto neededSilver = static_cast<std::int64_t>(others.value(objectCateID::SILVER, 0));
    const bool hasSilver = silver >= neededSilver;
    tell(DescriptionLT::GetName(recipe),
         textOf("forging_time", {{"time", functionCommon::getTimeStringBySeconds(seconds)}}) + "   " +
             valueText(DescriptionLT::GetName(objectCateID::SILVER),
                       functionCommon::convertkDecimalStyle(silver) + " / " + functionCommon::convertkDecimalStyle(neededSilver)),
         isFree && !hasSilver);
    // Runs on a later tap, so it keeps copies of the recipe, price and level from this drawing but
    // reads the gold and the hero level afresh. The gold is tested first, and for the instant way
    // alone.
    const auto send = [this, recipe, gold, level = others.value(objectCateID::HERO_LV, 0)](ProductionMode mode) {
        if (mode == ProductionMode::PM_Instant && playerMgr().GetGoodsCount(objectCateID::GOLD) < gold)
            return ErrHandle::PopGoToRecharge();
        if (heroMgr().GetMaxHeroLV() < level)
            return ErrHandle::PopupTip({.content = textOf("tip_errdefine_351")});
        WaitingView::startWaiting();
        // The exchange hands the materials over and empties laid_ in one step, so the refresh that
        // follows no longer takes them off the list.
        equipCardMgr().MergeEquip(recipe, mode, std::exchange(laid_, {}));
        refreshViewdata();
        // Comes after the refresh, because setWorking in there may call rest and would end the
        // blows.
        hall().strike();
    };
    // One condition serves both buttons, so the instant way needs the materials and the silver as
    // well as the gold.
    const bool mayCraft = isFree && hasMaterials && hasSilver;
    offer(1, {.title = textOf("craft"), .run = [send] { send(ProductionMode::PM_Resources); }, .isEnabled = mayCraft});
    offerForGold(gold, {.title = textOf("craft_instant"), .run = [send] { send(ProductionMode::PM_Instant); }, .isEnabled = mayCraft});
}
