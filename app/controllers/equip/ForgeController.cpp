/*
 * Three pages around the smithy. The first is the building itself, with a menu built from a table
 * and a row with a time bar for each work in progress. The second lists what the player owns of
 * one category and offers what fits it, from combining to taking apart. The third melts many
 * pieces at once: its check boxes are read into one BreakEquipLargeData, which is used to count
 * the fitting pieces and, once the player agrees, is sent as the request.
 */
#include "app/controllers/equip/ForgeController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/equip/Jewels.h"
#include "app/controllers/equip/ObjCombineController.h"
#include "app/controllers/equip/OwnedGoods.h"
#include "app/controllers/equip/SuitInfoController.h"
#include "app/logic/equip/EquipGemLogic.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/equip/EquipCardMgr.h"
#include "app/util/Windows.h"
#include "app/views/LoadingBar/TimeLoadingBarBase.h"
#include "app/views/city/BuildingPlace.h"
#include "app/views/hero/HeroTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Arrange.h"
#include "proto/EquipPB.pb.h"

#include <algorithm>
#include <array>

#include <fmt/format.h>

namespace {

constexpr float widthOfBox = 180;
// Used for the label of a band and again in choice for the range that is sent, so that both name
// the same levels.
constexpr int levelsInBand = 10;

const BuildingScreen smithies{Build_Cate::Build_Smithy, building<ForgeController>, {"icon_function_forge", "lab_queue_craft"}};

const ListedScreens forge{[](ScreenList& list) {
    list.add<ForgeController>("ForgeController", [] { return std::make_unique<ForgeController>(ObjectId{Build_Cate::Build_Smithy, 1}); });
    list.add<ObjListController>("ObjListController", [] { return std::make_unique<ObjListController>(objectCateID::EQUIPMENT); });
    list.add<ObjListController>("ObjListController gems", [] { return std::make_unique<ObjListController>(objectCateID::GEM); });
    list.add<EquipDecomposeController>("EquipDecomposeController");
}};

// The name does double duty as the node name of the tile and as the key of its text. open is a
// plain function pointer, so the lambdas in the table cannot capture anything.
struct Entry {
    const char* name;
    const char* picture;
    void (*open)();
};
constexpr std::array entries{
    Entry{"gem_combine", "icon_gem_combination", [] { gNavigationController->pushNew<ObjCombineController>(objectCateID::GEM); }},
    Entry{"material_combine", "good_material_crate", [] { gNavigationController->pushNew<ObjCombineController>(objectCateID::MATERIAL); }},
    Entry{"equip_list", "icon_equip_view", [] { gNavigationController->pushNew<ObjListController>(objectCateID::EQUIPMENT); }},
    Entry{"gems_list", "icon_gem_view", [] { gNavigationController->pushNew<ObjListController>(objectCateID::GEM); }},
    Entry{"materials_list", "good_iron_bar", [] { gNavigationController->pushNew<ObjListController>(objectCateID::MATERIAL); }}};

// A piece counts as worn as soon as its list of owners has an entry.
bool isWorn(const tutorial::EquipPB& piece)
{
    return !piece.belonglist().belonglist().empty();
}

} // namespace

ForgeController::ForgeController(ObjectId building) : BuildingBaseController(building)
{
    hasMoreInfo = true;
    // The layout has to be added first, since the menu looked up below is part of it.
    addChild(loadLayout("smithy")).get<BuildingPlace>("place").show(building);
    Node& menu = get("menu");
    for (const Entry& entry : entries) {
        Node& tile = menu.addChild(loadLayout("smithy_entry"));
        tile.setName(entry.name);
        auto& icon = tile.get<ItemIcon>("icon");
        icon.setFrameBGLayer(Colors::WHITE);
        icon.setIconName(entry.picture);
        tile.get<Label>("lab_name").setText(textOf(entry.name));
        tile.get<Button>("btn").onTap(entry.open);
    }
}

void ForgeController::viewDidLoad()
{
    redrawOn(equipCardMgr());
    refreshViewdata();
}

// What is worked on: a leader's piece, and beside it one that is made of materials.
void ForgeController::refreshViewdata()
{
    // The rows are built anew each time, so a finished or cancelled work disappears without being
    // searched for.
    Node& jobs = get("jobs");
    jobs.removeChildren();
    const auto add = [&jobs](int piece, const TimeInfoPtr& time, std::string_view cancelTip) {
        Node& job = jobs.addChild(loadLayout("smithy_job"));
        job.get<Label>("lab_job").setText(DescriptionLT::GetName(piece));
        auto& bar = job.get("place_job").add<TimeLBSpeedUpAndCancelView>(TimeLoadingBarBase::Param{.timeInfo = time});
        bar.setPlacement({.left = 0, .right = 0, .middleY = true});
        bar.setCancelTip(textOf(cancelTip));
    };
    for (const auto& work : equipCardMgr().crafting())
        add(work->reelid(), {work, work->mutable_timeinfo()}, "cancel_craft_tip");
    // At most one upgrade is shown; the pointer is null when there is none. It has its own cancel
    // text, apart from that of the crafted pieces.
    if (const EquipCardMgr::Upgrade* const job = equipCardMgr().GetPVPEquipTimeinfp())
        add(job->equipID.ObjectID, job->timeInfo, "cancel_PVPcraft_tip");
    jobs.setVisible(!jobs.children().empty());
}

// A category other than equipment and gems gets the title for materials.
ObjListController::ObjListController(int cate)
    : GoodsPage(textOf(cate == objectCateID::EQUIPMENT ? "equip_list"
                       : cate == objectCateID::GEM     ? "gems_list"
                                                       : "materials_list"),
                textOf("equip_owned")),
      cate_(cate)
{}

std::vector<PveEquipCell::Cell> ObjListController::goods() const
{
    return ownedGoods(cate_);
}

void ObjListController::show()
{
    // The base drops a choice that has left the list before it calls show, so an id here belongs
    // to a good that is still listed. 0 means that nothing is chosen.
    const int object = chosen() ? chosen()->ObjectID : 0;
    // The request to choose a piece would make no sense over an empty list, so it needs at least
    // one piece.
    const bool canChoose = cate_ == objectCateID::EQUIPMENT && !equipCardMgr().pieces().empty();
    tell(object      ? DescriptionLT::GetName(object)
         : canChoose ? textOf("equip_choose")
                     : std::string{},
         object ? DescriptionLT::GetDes(object) : std::string{});
    // Gems and materials have one button, which opens the combining page with the chosen object,
    // or with 0 when none is chosen.
    if (cate_ != objectCateID::EQUIPMENT) {
        offer(1, {.title = textOf("btn_title_combine"),
                  .run = [cate = cate_, object] { gNavigationController->pushNew<ObjCombineController>(cate, object); }});
        return offerNothing(2);
    }
    // Keeps a copy of the choice from this drawing. A new choice redraws the page and so replaces
    // the handler.
    const auto lookAt = [piece = chosen()] {
        if (piece)
            openWindow<SuitInfoController>(*piece);
    };
    offer(1, {.title = textOf("details"), .run = lookAt, .isEnabled = chosen().has_value()});
    // all_of is true for an empty range as well, so the button for melting is missing both when
    // every piece is worn and when there are no pieces.
    if (std::ranges::all_of(equipCardMgr().pieces(), [](const auto& piece) { return isWorn(*piece); }))
        return offerNothing(2);
    const auto takeApart = [] { gNavigationController->pushNew<EquipDecomposeController>(); };
    offer(2, {.title = textOf("equip_fenjie_title"), .run = takeApart, .style = "button_slate"});
}

EquipDecomposeController::EquipDecomposeController()
{
    title = textOf("equip_fenjie_title");
    setHorizon("place_smithy");
    addChild(loadLayout("melting"));
    // The position of a group in the vector becomes the group number of its boxes: 0 for kinds, 1
    // for colours, 2 for levels. refresh and choice rely on these numbers, so a change of order
    // has to be made there too.
    struct Group {
        const char* place;
        std::vector<std::pair<std::string, int>> values;
    };
    std::vector<Group> groups{
        {"kinds",
         {{textOf("weapon"), 10011},
          {textOf("helmet"), 10012},
          {textOf("armor"), 10013},
          {textOf("foot_armor"), 10014},
          {textOf("accessory"), 10015}}},
        {"colours", {}},
        {"levels", {}}};
    // Both ends are included, so the colours from WHITE to ORANGE must be consecutive values.
    for (int colour = Colors::WHITE; colour <= Colors::ORANGE; ++colour)
        groups[1].values.emplace_back(heroTexts::colour(colour), colour);
    // Gives seven bands, starting at 1, 11, 21 and so on up to 61. The label of the last one is
    // 61–70, and the stored value is the first level of the band.
    for (int first = 1; first <= 61; first += levelsInBand)
        groups[2].values.emplace_back(fmt::format("{}–{}", first, first + levelsInBand - 1), first);
    for (int number = 0; const Group& group : groups) {
        for (const auto& [text, value] : group.values) {
            auto& box = get(group.place).add<CheckBox>();
            applyStyle(box, "check");
            box.setWidth(widthOfBox);
            box.setText(text);
            keep(box.changed().connect([this](bool) { refresh(); }));
            // boxes_ merely points to boxes that belong to the group nodes, so these must not be
            // removed while the page is in use.
            boxes_.push_back({number, value, &box});
        }
        ++number;
    }
    get<Button>("btn_melt").onTap([this] { melt(); });
    // Gives the button its first state, before any box has been touched.
    refresh();
}

void EquipDecomposeController::refresh()
{
    // One ticked box in each of the three groups is required; a group left empty does not mean
    // that everything in it is wanted.
    const auto hasChoice = [this](int group) {
        return std::ranges::any_of(boxes_, [group](const Box& box) { return box.group == group && box.box->isChecked(); });
    };
    get<Button>("btn_melt").setEnabled(hasChoice(0) && hasChoice(1) && hasChoice(2));
}

tutorial::BreakEquipLargeData EquipDecomposeController::choice() const
{
    // Read from the boxes on each call, so there is no second copy of the choice to keep in step.
    tutorial::BreakEquipLargeData choice;
    for (const Box& box : boxes_) {
        if (!box.box->isChecked())
            continue;
        switch (box.group) {
        case 0: choice.add_position(box.value); break;
        case 1: choice.add_color(box.value); break;
        // The group of levels. A ticked box with value 11 adds the range from 11 to 20, both ends
        // named.
        default: {
            auto& band = *choice.add_lv();
            band.set_key(box.value);
            band.set_value(box.value + levelsInBand - 1);
        }
        }
    }
    return choice;
}

void EquipDecomposeController::melt()
{
    // The choice is made once for the capture and then tested against every piece. The count also
    // appears in the question below.
    const auto fitting = std::ranges::count_if(equipCardMgr().pieces(), [choice = choice()](const EquipCardMgr::Record& piece) {
        return EquipGemLogic::isChosen(*piece, choice);
    });
    if (fitting == 0)
        return ErrHandle::PopupTip({.content = textOf("equip_no_have")});
    // The choice is fixed when the question opens, and the callback does not use the page itself.
    // Waiting starts with the player's consent, so declining sends nothing.
    ErrHandle::SureTip({.content = textOf("equip_fenjie_sure", {{"num", fitting}}), .lBtnCallback = [choice = choice()] {
                            WaitingView::startWaiting();
                            equipCardMgr().DisintegrateEquipLarge(choice);
                        }});
}
