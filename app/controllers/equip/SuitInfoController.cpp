/*
 * Builds the window for one piece: its picture, colour, level and description, then a list of
 * properties, jewels and set bonuses, with buttons to melt it or to set its jewels. The id decides
 * how much can be told: with a PrivateID the record of an owned piece is looked up, without one
 * only the kind is described. That record, which may be null, steers the helpers that fill the
 * list through Facts. The height is worked out after they have run, since it depends on how many
 * lines they added.
 */
#include "app/controllers/equip/SuitInfoController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/equip/Jewels.h"
#include "app/logic/equip/EquipGemLogic.h"
#include "app/logic/hero/HeroAdditions.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/equip/EquipCardMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/util/Windows.h"
#include "app/views/hero/HeroTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/ObjectLook.h"
#include "app/views/widget/PveEquipCell.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <optional>

namespace {

// Opened by its name, the screen gets no id, so it takes the first owned piece. With none owned,
// the PrivateID of 0 makes the window describe a bare kind.
const ListedScreens suitInfo{[](ScreenList& list) {
    list.add<SuitInfoController>("SuitInfoController", [] {
        const auto pieces = equipCardMgr().pieces();
        return std::make_unique<SuitInfoController>(pieces.empty() ? ObjectId{1001000, 0} : toObjectId(pieces.front()->equipid()));
    });
}};

// Headings with lines below them.
class Facts {
public:
    // Only a reference is kept, so the node has to outlive this object.
    explicit Facts(Node& lines) : lines_(lines) {}

    void heading(const std::string& text) { applyStyle(lines_.add<Label>(text), "label.heading"); }
    // An empty value turns the row into a single text: the name then takes the row's whole width,
    // less 4 at each side.
    void line(const std::string& name, const std::string& value, std::string_view style = "label")
    {
        Node& row = lines_.addChild(loadLayout("suit_line"));
        row.get<Label>("lab_name").setText(name);
        row.get<Label>("lab_value").setText(value);
        applyStyle(row.get<Label>("lab_name"), style);
        if (value.empty())
            row.get("lab_name").setPlacement({.left = 4, .right = 4, .middleY = true});
    }

private:
    Node& lines_;
};

// The kind's own properties come first. If it has none, or an empty list, the PvP table is asked
// with colour and polish. If that has no answer either, the heading stands alone.
void addProperties(Facts& facts, int piece, int colour, const EquipCardMgr::Record& record)
{
    const auto own = EquipGemLT::GetEquipProperty(piece);
    // Held in a local optional because the lookup below takes a pointer, where null stands for a
    // piece without a record.
    const auto polished = record ? std::optional(EquipCardMgr::polished(*record)) : std::nullopt;
    const PairList properties =
        own && !own->empty() ? *own : EquipGemLT::GetPvPEquipProperty(piece, colour, polished ? &*polished : nullptr).value_or(PairList{});
    facts.heading(textOf("equip_info"));
    for (const Pair& property : properties)
        facts.line(heroTexts::addition(property.key), "+" + heroTexts::share(property.value));
}

// Holes with a gemid of 0 and gems without an entry in the table are passed over, so three holes
// with one known jewel give one line. Of a jewel's properties only the first is shown.
void addGems(Facts& facts, const tutorial::EquipPB& record)
{
    facts.heading(textOf("suit_gem_addition"));
    bool hasGem = false;
    for (const auto& hole : record.gemslot())
        if (const PairList* const gem = hole.gemid() ? EquipGemLT::GetGemProperty(hole.gemid()) : nullptr) {
            hasGem = true;
            facts.line(DescriptionLT::GetName(hole.gemid()),
                       gem->empty() ? std::string{} : heroTexts::addition(gem->front().key) + " +" + heroTexts::share(gem->front().value));
        }
    if (!hasGem)
        facts.line(textOf("no_gem"), {}, "label.secondary");
}

// Ownership goes by kind, not by copy: any owned piece with this objectid counts. Worn wins over
// owned in the choice of style, and without a wearer nothing counts as worn.
void addPiece(Facts& facts, int piece, const HeroItem* wearer)
{
    const bool isOwned = std::ranges::any_of(equipCardMgr().pieces(), [piece](const auto& owned) { return owned->equipid().objectid() == piece; });
    const bool isWorn =
        wearer && std::ranges::any_of(wearer->slots(HeroLine::Leader), [piece](const auto& slot) { return slot.object().objectid() == piece; });
    facts.line(textOf("suit_name_quality_get", {{"name", DescriptionLT::GetName(piece)},
                                                {"quality", heroTexts::colour(EquipGemLogic::GetColor(piece))},
                                                {"get", textOf(isOwned ? "equip_get" : "equip_no_get")}}),
               {},
               isWorn    ? "label.enough"
               : isOwned ? "label"
                         : "label.secondary");
}

// Bonuses that work are green, and so are the pieces that their wearer has on.
void addSuit(Facts& facts, int piece, const HeroItem* wearer)
{
    // A piece that belongs to no set adds nothing, not even a heading.
    const auto [suit, isSuit] = EquipGemLT::GetSuitId(piece);
    if (!isSuit)
        return;
    const std::vector<int>& kinds = EquipGemLT::EquipmentSuit(suit)->EquipID;
    // Without a wearer this is 0. With 3 worn, a bonus for 2 pieces is green and one for 4 stays
    // plain.
    const int worn = wearer ? HeroAdditions::wornOf(suit, wearer->data()) : 0;
    facts.heading(textOf("suit_name_num", {{"name", DescriptionLT::GetName(suit)}, {"num", worn}, {"allnum", kinds.size()}}));
    for (const auto& [count, bonuses] : EquipGemLT::GetSuitProperty(suit).value_or(std::map<int, PairList>{}))
        for (const Pair& bonus : bonuses)
            facts.line(textOf("suit_num", {{"num", count}, {"bonus", heroTexts::addition(bonus.key)}}), "+" + heroTexts::share(bonus.value),
                       worn >= count ? "label.enough" : "label");
    for (const int other : kinds)
        addPiece(facts, other, wearer);
}

} // namespace

SuitInfoController::SuitInfoController(ObjectId id) : WindowBase(DescriptionLT::GetName(id.ObjectID), "Large")
{
    constexpr float side = 144;
    const EquipCardMgr::Record record = id.PrivateID ? equipCardMgr().GetEquipInfo(id) : nullptr;
    const int colour = record ? record->layer() : int{lookOf(id.ObjectID).quality};
    Node& layout = addToWindow(loadLayout("suit_info"));
    // Null when the PvP table has no level for this kind. The level then comes from the general
    // table, or is 1 if that has none, and the label with the post is filled in.
    const auto* const level = EquipGemLT::GetHeroPVPEquipLv(id.ObjectID);
    auto cell = std::make_unique<PveEquipCell>(
        PveEquipCell::Cell{.objectID = id, .layer = colour, .lv = level ? level->Lv : EquipGemLT::GetEquipLV(id.ObjectID).value_or(1)}, side);
    showJewels(*cell, id);
    setThing(std::move(cell), side);
    layout.get<Label>("lab_colour").setText(heroTexts::colour(colour));
    if (!level)  // the names of a leader's pieces say it themselves
        layout.get<Label>("lab_cate")
            .setText(textOf("equip_cate", {{"cate", heroTexts::post(EquipGemLT::GetHeroCate(id.ObjectID).value_or(0) + 1)}}));
    auto& about = layout.get<Label>("lab_des");
    about.setText(DescriptionLT::GetDes(id.ObjectID));
    about.setVisible(!about.text().empty());

    Facts facts{layout.get("lines")};
    addProperties(facts, id.ObjectID, colour, record);
    if (record)
        addGems(facts, *record);
    const bool isWorn = record && !record->belonglist().belonglist().empty();
    addSuit(facts, id.ObjectID, isWorn ? heroMgr().GetHeroItemByID(toObjectId(record->belonglist().belonglist(0).belongid())) : nullptr);
    // The heights of head and lines are read just below, so the layout has to be settled first.
    // With a head of 100 and lines of 300 the window gets 108 + 300 + 8 + 84 = 500.
    settle();
    constexpr float belowLines = 84, gap = 8;
    const float aboveLines = layout.get("panel_head").height() + gap;
    layout.get("scroll").setPlacement({.left = 0, .right = 0, .top = aboveLines, .bottom = belowLines});
    fitTo(aboveLines + layout.get("lines").height() + gap + belowLines);

    auto& melt = layout.get<Button>("btn_melt");
    melt.setVisible(record && !isWorn && EquipGemLT::GetEquipLimit(id.ObjectID));  // no recipe leads back from a hero's own
    // The question's callback holds its own copy of id, since this window is closed before the
    // player answers.
    melt.onTap([this, id] {
        closeWindow();
        ErrHandle::SureTip({.title = textOf("equip_destroy_title"), .content = textOf("equip_destroy_warm"), .lBtnCallback = [id] {
                                WaitingView::startWaiting();
                                equipCardMgr().DisintegrateEquip(id);
                            }});
    });
    // Jewels are set in one owned copy, hence the PrivateID instead of the kind, and no button
    // without a record.
    auto& button = layout.get<Button>("btn_gem");
    button.setVisible(record != nullptr);
    button.onTap([this, piece = id.PrivateID] {
        closeWindow();
        gNavigationController->pushNew<SettingGemsViewController>(piece);
    });
}
