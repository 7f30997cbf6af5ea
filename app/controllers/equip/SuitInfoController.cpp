#include "app/controllers/equip/SuitInfoController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/equip/Jewels.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/equip/EquipCardMgr.h"
#include "app/util/HeroTexts.h"
#include "app/util/Windows.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/ObjectLook.h"
#include "app/views/widget/PveEquipCell.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <optional>

namespace {

EquipCardMgr& equipment()
{
    return gModuleMgr.sharedMgr<EquipCardMgr>();
}

const ListedScreens windows{[](ScreenList& list) {
    list.add<SuitInfoController>("SuitInfoController", [] {
        const auto pieces = equipment().pieces();
        return std::make_unique<SuitInfoController>(pieces.empty() ? ObjectId{1001000, 0}
                                                                   : toObjectId(pieces.front()->equipid()));
    });
}};

} // namespace

SuitInfoController::SuitInfoController(ObjectId id) : WindowBase(DescriptionLT::GetName(id.ObjectID), "Large")
{
    constexpr float side = 112;
    const EquipCardMgr::Record record = id.PrivateID ? equipment().GetEquipInfo(id) : nullptr;
    const int colour = record ? record->layer() : int{lookOf(id.ObjectID).quality};
    Node& layout = addToWindow(loadLayout("suit_info"));
    const auto* const level = EquipGemLT::GetHeroPVPEquipLv(id.ObjectID);
    layout.get("place")
        .add<PveEquipCell>(PveEquipCell::Cell{.objectID = id,
                                              .layer = colour,
                                              .lv = level ? level->Lv : EquipGemLT::GetEquipLV(id.ObjectID).value_or(1)},
                           side)
        .setPlacement({.middleX = true, .middleY = true});
    layout.get<Label>("lab_colour").setText(heroTexts::colour(colour));
    layout.get<Label>("lab_des").setText(DescriptionLT::GetDes(id.ObjectID));

    Node& lines = layout.get("lines");
    const auto heading = [&](const std::string& text) {
        auto& label = lines.add<Label>(text);
        applyStyle(label, "label.heading");
    };
    const auto line = [&](const std::string& name, const std::string& value, std::string_view style = "label") {
        Node& row = lines.addChild(loadLayout("suit_line"));
        row.get<Label>("lab_name").setText(name);
        row.get<Label>("lab_value").setText(value);
        applyStyle(row.get<Label>("lab_name"), style);
    };
    const auto own = EquipGemLT::GetEquipProperty(id.ObjectID);
    const auto polished = record ? std::optional(EquipCardMgr::polished(*record)) : std::nullopt;
    const PairList properties =
        own && !own->empty()
            ? *own
            : EquipGemLT::GetPvPEquipProperty(id.ObjectID, colour, polished ? &*polished : nullptr).value_or(PairList{});
    heading(textOf("equip_info"));
    for (const Pair& property : properties)
        line(heroTexts::addition(property.key), "+" + heroTexts::share(property.value));
    if (record) {
        heading(textOf("suit_gem_addition"));
        bool hasGem = false;
        for (const auto& hole : record->gemslot())
            if (const PairList* const gem = hole.gemid() ? EquipGemLT::GetGemProperty(hole.gemid()) : nullptr) {
                hasGem = true;
                line(DescriptionLT::GetName(hole.gemid()),
                     gem->empty() ? std::string{}
                                  : heroTexts::addition(gem->front().key) + " +" + heroTexts::share(gem->front().value));
            }
        if (!hasGem)
            line(textOf("no_gem"), {}, "label.secondary");
    }
    if (const auto [suit, isSuit] = EquipGemLT::GetSuitId(id.ObjectID); isSuit) {
        heading(DescriptionLT::GetName(suit));
        for (const auto& [count, bonuses] : EquipGemLT::GetSuitProperty(suit).value_or(std::map<int, PairList>{}))
            for (const Pair& bonus : bonuses)
                line(textOf("suit_num", {{"num", count}}) + heroTexts::addition(bonus.key), "+" + heroTexts::share(bonus.value));
        for (const int piece : EquipGemLT::EquipmentSuit(suit)->EquipID) {
            const bool isOwned = std::ranges::any_of(equipment().pieces(),
                                                     [piece](const auto& owned) { return owned->equipid().objectid() == piece; });
            line(DescriptionLT::GetName(piece), textOf(isOwned ? "equip_get" : "equip_no_get"),
                 isOwned ? "label.enough" : "label.secondary");
        }
    }
    constexpr float aroundLines = 220;
    fitTo(aroundLines + lines.height());
    auto& melt = layout.get<Button>("btn_melt");
    melt.setVisible(record && record->belonglist().belonglist().empty());
    melt.onTap([this, id] {
        closeWindow();
        ErrHandle::SureTip(
            {.title = textOf("equip_destroy_title"), .content = textOf("equip_destroy_warm"), .lBtnCallback = [id] {
                 WaitingView::startWaiting();
                 equipment().DisintegrateEquip(id);
             }});
    });
    auto& button = layout.get<Button>("btn_gem");
    button.setVisible(record != nullptr);
    button.onTap([this, piece = id.PrivateID] {
        closeWindow();
        gNavigationController->pushNew<SettingGemsViewController>(piece);
    });
}
