/*
 * Lets a leader change what he wears in one place. show() is the centre: it reads the hero and the
 * fitting pieces afresh, closes or empties the page if either is lacking, and makes sure that a
 * piece is chosen. Then showPiece() draws that piece against the worn one, and offerPiece() works
 * out whether it may be changed and sets the buttons. The place in param_ counts from 1.
 */
#include "app/controllers/hero/WearPage.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/equip/ForgeController.h"
#include "app/controllers/equip/Jewels.h"
#include "app/controllers/equip/OwnedGoods.h"
#include "app/controllers/equip/SuitInfoController.h"
#include "app/controllers/hero/StepParts.h"
#include "app/logic/equip/EquipGemLogic.h"
#include "app/logic/hero/HeroAdditions.h"
#include "app/models/hero/HeroMgr.h"
#include "app/util/Sounds.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/WindowWithALabel.h"
#include "app/views/hero/HeroTexts.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace {

constexpr float heightOfComparison = 296;

const ListedScreens wearPage{[](ScreenList& list) {
    list.add<EquipInfoViewController>("EquipInfoViewController", [] {
        return std::make_unique<EquipInfoViewController>(EquipInfoViewController::Param{.heroid = stepParts::first(HeroLine::Leader), .slot = 4});
    });
    list.add<EquipInfoViewController>("EquipInfoViewController helmets", [] {
        return std::make_unique<EquipInfoViewController>(EquipInfoViewController::Param{.heroid = stepParts::first(HeroLine::Leader), .slot = 1});
    });
}};

// Compares the PrivateID, which tells apart two pieces of the same kind. An empty id is ruled out
// first, so a bare place never counts as being worked on.
bool isWorkedOn(ObjectId piece)
{
    const auto* const job = equipCardMgr().GetPVPEquipTimeinfp();
    return job && piece && job->equipID.PrivateID == piece.PrivateID;
}

}

EquipInfoViewController::EquipInfoViewController(const Param& param)
    : GoodsPage(textOf("equip_info"), textOf("equip_list"), "piece_compare", heightOfComparison), param_(param)
{
    hasMoreInfo = true;
    get<Button>("btn_gem").onTap([] { gNavigationController->pushNew<ObjListController>(objectCateID::GEM); });
    // A choice can be lacking at the moment of the tap, so it is looked up then and not when the
    // button is set up.
    get<Button>("btn_goto").onTap([this] {
        if (chosen())
            openWindow<SuitInfoController>(*chosen());
    });
}

void EquipInfoViewController::btnMoreInfoCallback()
{
    openWindow<WindowWithALabel>(textOf("equip_detail_title"), textOf("equip_detail_desc"));
}

const HeroItem* EquipInfoViewController::hero() const
{
    return heroMgr().GetHeroItemByID(param_.heroid);
}

// Gives an empty id if the hero is gone or his row is too short for this place. Place 4 needs a
// row of at least 4 and reads entry 3.
ObjectId EquipInfoViewController::worn() const
{
    const HeroItem* const item = hero();
    return item && param_.slot <= item->slots(HeroLine::Leader).size()
               ? toObjectId(item->slots(HeroLine::Leader).Get(param_.slot - 1).object())
               : ObjectId{};
}

// What he wears stands first, what others would miss last.
std::vector<PveEquipCell::Cell> EquipInfoViewController::goods() const
{
    std::vector<PveEquipCell::Cell> all = ownedGoods(objectCateID::EQUIPMENT);
    std::erase_if(all, [this](const PveEquipCell::Cell& cell) { return !EquipGemLogic::fits(cell.objectID.ObjectID, param_.slot); });
    // Sorts by a rank of 0, 1 or 2: the piece he wears, pieces that belong to nobody, then the
    // rest, among them any without a record. The sort is stable, so the order of ownedGoods()
    // holds within a rank. show() relies on the worn piece being in front.
    std::ranges::stable_sort(all, {}, [worn = worn()](const PveEquipCell::Cell& cell) {
        const auto piece = equipCardMgr().GetEquipInfo(cell.objectID);
        return cell.objectID == worn ? 0 : piece && piece->belonglist().belonglist().empty() ? 1 : 2;
    });
    return all;
}

void EquipInfoViewController::show()
{
    const HeroItem* const item = hero();
    const auto all = goods();
    get("btn_goto").setVisible(!all.empty());
    if (!item || all.empty()) {
        // Popping takes away whichever page is on top, so this one does it only when that is
        // itself. A page that never had a piece stays open and says so by its disabled button; one
        // that has lost its last piece closes, as it does when the hero is gone.
        const bool isOnTop = navigationController && navigationController->topViewController() == this;
        if (isOnTop && (!item || hadPieces_))  // the last one went into the fire
            return navigationController->popViewControllerAnimated();
        tell({}, {});
        offer(1, {.title = textOf("btn_equip"), .isEnabled = false});
        return offerNothing(2);
    }
    hadPieces_ = true;
    if (!chosen()) {
        // The wish from the caller is used up here, so it counts for the first choice alone. If
        // that piece is not in the list, or none was asked for, the front one is taken: what he
        // wears, if anything. What follows needs a chosen piece, hence the return.
        const ObjectId wanted = std::exchange(param_.equipid, {});
        const bool isThere = std::ranges::count(all, wanted, [](const auto& cell) { return cell.objectID; }) > 0;
        return choose(isThere ? wanted : all.front().objectID);
    }
    const auto piece = equipCardMgr().GetEquipInfo(*chosen());
    showPiece(piece);
    offerPiece(*item, piece);
}

// Beside each value stands what changes if he puts it on, jewels included.
void EquipInfoViewController::showPiece(const EquipCardMgr::Record& piece)
{
    constexpr float side = 112;
    const ObjectId id = toObjectId(piece->equipid());
    Node& place = get("place_piece");
    // The cell is built anew on each call; without this the old ones would pile up under it.
    place.removeChildren();
    auto& cell = place.add<PveEquipCell>(PveEquipCell::Cell{.objectID = id, .layer = piece->layer()}, side);
    cell.setPlacement({.middleX = true, .middleY = true});
    cell.setLvPanelVisible(false);
    showJewels(cell, id);
    auto& level = get<Label>("lab_level");
    level.setText(textOf("prison_lv", {{"lv", piece->lv()}}));
    // hero() can be dereferenced because show() has already turned back without one. A piece above
    // his level is marked: level 20 for a hero of 18.
    applyStyle(level, hero()->lv(HeroLine::Leader) < piece->lv() ? "label.missing" : "label.secondary");
    const bool isForged = EquipGemLT::GetEquipLimit(id.ObjectID) != nullptr;
    // The category counts from 0 and the posts from 1, so category 0 names post 1. Pieces without
    // a limit in the table get no such line.
    get<Label>("lab_cate")
        .setText(isForged ? textOf("equip_cate", {{"cate", heroTexts::post(EquipGemLT::GetHeroCate(id.ObjectID).value_or(0) + 1)}}) : std::string{});
    // For a bare place the comparison is with an empty list, so that whatever the piece brings
    // counts as gained.
    const auto before = equipCardMgr().GetEquipInfo(worn());
    StepPage::showFacts(get("facts"), stepParts::compared(before ? HeroAdditions::allOf(*before) : PairList{}, HeroAdditions::allOf(*piece)));
}

void EquipInfoViewController::offerPiece(const HeroItem& hero, const EquipCardMgr::Record& piece)
{
    const ObjectId id = toObjectId(piece->equipid());
    const bool isHis = id == worn();
    // Later checks overwrite earlier ones, so the last that applies is the reason shown: level,
    // then smith, then the hero's own state. An empty reason means that the change is allowed.
    std::string reason;
    // Limits are not asked for a piece he already wears, so one above his level can still be taken
    // off. Otherwise a limit of 20 stops a hero of 18 and lets one of 20 through.
    const PairList* const limits = isHis ? nullptr : EquipGemLT::GetEquipLimit(id.ObjectID);
    for (const Pair& limit : limits ? *limits : PairList{})
        if (limit.key == objectCateID::HERO_LV && hero.lv(HeroLine::Leader) < limit.value)
            reason = heroTexts::needed(limit.key, static_cast<std::int64_t>(limit.value));
    // The worn piece counts too, since putting on another would take it off while the smith has
    // it.
    if (isWorkedOn(id) || isWorkedOn(worn()))
        reason = textOf("smith_busy");
    if (!HeroLogic::mayGrow(hero.data()))
        reason = textOf("hero_add_exp_err");
    tell(DescriptionLT::GetName(id.ObjectID), reason, !reason.empty());
    // Whether to take off or put on is settled when the button is made. The page closes right
    // after the request, without waiting for an answer.
    const auto change = [this, id, isHis] {
        functionCommon::playSoundDeffect(Sound::PUT_BAG);
        if (isHis)
            equipCardMgr().UnloadEquip(param_.heroid, id, param_.slot);
        else
            equipCardMgr().WearEquip(param_.heroid, id, param_.slot);
        navigationController->popViewControllerAnimated();
    };
    const auto setJewels = [id] { gNavigationController->pushNew<SettingGemsViewController>(id.PrivateID); };
    offer(1, {.title = textOf(isHis ? "btn_unequip" : "btn_equip"), .run = change, .isEnabled = reason.empty()});
    offer(2, {.title = textOf("btn_setting_gems"), .run = setJewels, .style = "button_slate"});
}
