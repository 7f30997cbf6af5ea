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
#include "app/models/bag/ItemMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/equip/EquipCardMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "app/views/hero/HeroTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/effect/Timeline.h"

#include <algorithm>

#include <fmt/format.h>

namespace {

constexpr std::size_t places = 4;
constexpr float heightOfAnvil = 380;

const ListedScreens craft{[](ScreenList& list) {
    list.add<CraftController>("CraftController");
    for (const char* const name : {"EquipRecipesController", "RecipesBaseController"})
        list.add<EquipRecipesController>(name, [] { return std::make_unique<EquipRecipesController>(false); });
    list.add<EquipRecipesController>("SuitListLayer", [] { return std::make_unique<EquipRecipesController>(true); });
}};

} // namespace

CraftController::CraftController() : GoodsPage(textOf("craft"), textOf("materials_list"), "anvil", heightOfAnvil)
{
    isShowOption = true;
    ownButton = {"sign_format_list_bulleted", [] { gNavigationController->pushNew<EquipRecipesController>(false); }};
}

void CraftController::lay(EquipGemLogic::Materials materials)
{
    laid_ = std::move(materials);
    refreshViewdata();
}

// What lies on the anvil is gone from the list.
std::vector<PveEquipCell::Cell> CraftController::goods() const
{
    std::vector<PveEquipCell::Cell> owned = ownedGoods(objectCateID::MATERIAL);
    for (PveEquipCell::Cell& cell : owned)
        cell.lv = cell.lv.value_or(0) - std::ranges::count(laid_, cell.objectID.ObjectID);
    std::erase_if(owned, [](const PveEquipCell::Cell& cell) { return cell.lv.value_or(0) <= 0; });
    return owned;
}

void CraftController::chosenNow(ObjectId good)
{
    if (laid_.size() < places)
        laid_.push_back(good.ObjectID);
}

void CraftController::take(std::size_t place)
{
    if (place < laid_.size())
        laid_.erase(laid_.begin() + static_cast<std::ptrdiff_t>(place));
    refreshViewdata();
}

void CraftController::show()
{
    for (std::size_t place = 0; place < places; ++place)
        showCell(get(fmt::format("material_{}", place + 1)), place < laid_.size() ? laid_[place] : 0, 92,
                 [this, place] { take(place); });
    const auto recipe = EquipGemLogic::recipeOf(laid_);
    showCell(get("result"), recipe.value_or(0), 120);
    std::string odds;
    if (recipe)
        for (const auto& [colour, chance] : EquipGemLogic::odds(laid_))
            odds += heroTexts::colour(colour) + " " + functionCommon::convertPercent(chance) + "   ";
    get<Label>("lab_odds").setText(odds);

    const auto works = equipCardMgr().crafting();
    Node& job = get("place_job");
    job.removeChildren();
    if (!works.empty()) {
        auto& bar = job.add<TimeLBSpeedUpAndCancelView>(
            TimeLoadingBarBase::Param{.timeInfo = TimeInfoPtr{works.front(), works.front()->mutable_timeinfo()}});
        bar.setPlacement({.left = 0, .right = 0, .middleY = true});
        bar.setCancelTip(textOf("cancel_craft_tip"));
    }
    if (!recipe) {
        tell(textOf("equip_recipes"), textOf("desc_craft"));
        offer(1, textOf("craft"), false, [] {});
        return offer(
            2, textOf("craft_instant"), false, [] {}, "button_gold");
    }
    const CityItem* const city = gModuleMgr.sharedMgr<CityMgr>().GetCurrentCityItem();
    const std::int64_t seconds =
        EquipGemLogic::seconds(*recipe, city ? city->additionPercentage(PropertyAdditionID::MergeEquipSpeed) : 0);
    const std::int64_t gold = GeneralLogic::GetMinGlod(seconds).value_or(0);
    const PairList others = EquipGemLogic::others(*recipe);
    auto& player = gModuleMgr.sharedMgr<PlayerMgr>();
    const bool hasMaterials = std::ranges::all_of(
        laid_, [&](int material) { return player.GetGoodsCount(material) >= std::ranges::count(laid_, material); });
    const bool mayCraft = hasMaterials && player.GetGoodsCount(objectCateID::SILVER) >= others.value(objectCateID::SILVER, 0) &&
                          gModuleMgr.sharedMgr<HeroMgr>().GetMaxHeroLV() >= others.value(objectCateID::HERO_LV, 0);
    tell(DescriptionLT::GetName(*recipe),
         textOf("forging_time", {{"time", functionCommon::getTimeStringBySeconds(seconds)}}) + "   " +
             valueText(DescriptionLT::GetName(objectCateID::SILVER),
                       functionCommon::convertkDecimalStyle(static_cast<std::int64_t>(others.value(objectCateID::SILVER, 0)))));
    const auto send = [this, recipe = *recipe](bool isInstant) {
        WaitingView::startWaiting();
        equipCardMgr().MergeEquip(recipe, isInstant, std::exchange(laid_, {}));
        refreshViewdata();
        playEffect(get("anvil"), "hammer");
    };
    offer(1, textOf("craft"), mayCraft && works.empty(), [send] { send(false); });
    offer(
        2, textOf("craft_instant") + " " + functionCommon::convertkDecimalStyle(gold),
        mayCraft && player.GetGoodsCount(objectCateID::GOLD) >= gold, [send] { send(true); }, "button_gold");
}

EquipRecipesController::EquipRecipesController(bool ofSets)
    : GoodsPage(textOf(ofSets ? "suit_craft" : "equip_recipes"), textOf("equip_list")), ofSets_(ofSets)
{
}

// Those that can be made now come first, then the easier ones.
std::vector<PveEquipCell::Cell> EquipRecipesController::goods() const
{
    const auto& owned = gModuleMgr.sharedMgr<ItemMgr>();
    std::vector<std::pair<bool, PveEquipCell::Cell>> all;
    for (const MergeEquipRow& row : EquipGemLT::MergeEquip()) {
        if (EquipGemLT::GetSuitId(row.Index).second != ofSets_)
            continue;
        const EquipGemLogic::Materials needed = EquipGemLogic::best(row.Index, owned);
        const bool isThere = std::ranges::all_of(needed, [&](int material) {
            return owned.ownedCount({material, 0}) >= static_cast<double>(std::ranges::count(needed, material));
        });
        all.push_back(
            {isThere, {.objectID = {row.Index, 0}, .lv = EquipGemLT::GetEquipLV(row.Index).value_or(1), .tanhao = isThere}});
    }
    std::ranges::stable_sort(all, {}, [](const auto& entry) { return std::pair{!entry.first, entry.second.lv.value_or(0)}; });
    std::vector<PveEquipCell::Cell> cells;
    for (auto& entry : all)
        cells.push_back(std::move(entry.second));
    return cells;
}

void EquipRecipesController::show()
{
    offer(
        2, textOf(ofSets_ ? "equip_recipes" : "suit_craft"), true,
        [other = !ofSets_] {
            gNavigationController->popViewControllerAnimated();
            gNavigationController->pushNew<EquipRecipesController>(other);
        },
        "button_slate");
    if (!chosen()) {
        tell(textOf("equip_recipes"), {});
        return offer(1, textOf("hero_choose"), false, [] {});
    }
    const int recipe = chosen()->ObjectID;
    const std::string forWhom = textOf("hero_warm_cond", {{"herocate", heroTexts::post(EquipGemLT::GetHeroCate(recipe).value_or(0) + 1)}});
    tell(DescriptionLT::GetName(recipe),
         forWhom + "\n" + listText(EquipGemLogic::best(recipe, gModuleMgr.sharedMgr<ItemMgr>()), DescriptionLT::GetName));
    offer(1, textOf("hero_choose"), true, [recipe] {
        gNavigationController->popViewControllerAnimated();
        auto* anvil = dynamic_cast<CraftController*>(gNavigationController->topViewController());
        if (!anvil)
            anvil = &gNavigationController->pushNew<CraftController>();
        anvil->lay(EquipGemLogic::best(recipe, gModuleMgr.sharedMgr<ItemMgr>()));
    });
}
