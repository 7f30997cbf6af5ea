/*
 * Shows the alliance's technologies in classes that fold, with the player's loyalty and remaining
 * gifts above them. The controller makes one cell for each class in the config table, and when the
 * host's list is there it hands group after group to the cells by position. A cell makes its icons
 * on the first such refresh, because the researches are named in the host's list. The icons then
 * fetch their own level and blessing from the managers. Last of all the scroll view's share of the
 * screen is worked out from the height of the classes.
 */
#include "app/controllers/alliance/AllianceTechController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/alliance/AllianceLT.h"
#include "app/config/object/ObjectLT.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/alliance/AllianceMenu.h"
#include "app/controllers/alliance/AllianceTechWindowController.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/alliance/AllianceExtMgr.h"
#include "app/models/alliance/AllianceResearchMgr.h"
#include "app/models/buff/BuffMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/WindowWithALabel.h"
#include "app/views/widget/ItemIcon.h"
#include "app/views/widget/Place.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Arrange.h"
#include "engine/widget/ProgressBar.h"

#include <algorithm>

#include <fmt/format.h>

namespace {

const ListedScreens allianceTech{[](ScreenList& list) { list.add<AllianceTechController>("AllianceTechController"); }};

const AllianceEntry researchEntry{{.place = 20, .name = "btn_research", .title = "alliance_tech", .picture = "good_open_book", .open = [] {
                                       functionCommon::openListed("AllianceTechController");
                                   }}};

// One technology with its level, progress and a glow while it is blessed. It holds the id alone
// and reads everything else anew in refresh().
class AllianceTechIconCell final : public Node {
public:
    explicit AllianceTechIconCell(int technology) : id_(technology)
    {
        setName("tech_" + std::to_string(technology));
        setSize(addChild(loadLayout("alliance_tech_icon_cell")).size());
        get<ItemIcon>("icon").setIconByOid(technology);
        get<Label>("lab_name").setText(DescriptionLT::GetName(technology));
        onTap([technology] { openWindow<AllianceTechWindowController>(technology); });
    }

    void refresh()
    {
        const auto research = allianceResearchMgr().getTechListdata(id_);
        const int top = AllianceLT::AllianceTechnology().highestLevel(id_);
        const auto needed = AllianceLT::AllianceTechnology().find(id_, research.lv())->UpgradeCond;
        get<Label>("lab_lv").setText(std::to_string(research.lv()) + "/" + std::to_string(top));
        get<ItemIcon>("icon").setFrameBGLayer(research.lv() > 0 ? Colors::BLUE : Colors::WHITE);
        setActiveEffectState(isBlessed());
        // With 30 of 120 points the bar stands at 25. A level that names no needed amount has
        // nothing above it and shows a full bar.
        get<ProgressBar>("bar").setPercent(needed ? 100.0f * static_cast<float>(research.curexp()) / static_cast<float>(*needed) : 100);
    }

    void addActiveEffect()
    {
        if (glow_)
            glow_->remove();
        Effect& glow = add<Effect>("jihuo_chaoji").loop();
        constexpr float fromRight = 26, fromTop = 18;  // the icon's corner
        // Centres the glow on a point 26 from the right and 18 from the top: a glow 60 wide gets
        // right = -4, which puts its middle at 26.
        glow.setPlacement({.right = fromRight - glow.width() / 2, .top = fromTop - glow.height() / 2});
        glow.setOrder(1);
        // The glow lies above the icon, so it has to let taps through to the cell.
        glow.setTouchable(false);
        glow_ = glow;
    }
    // The glow is made the first time it is needed and afterwards just shown or hidden, so
    // repeated refreshes don't pile up effects.
    void setActiveEffectState(bool isActive)
    {
        if (isActive && !glow_)
            addActiveEffect();
        if (glow_)
            glow_->setVisible(isActive);
    }

private:
    // A technology without a row, or with 0 as its plain blessing, can't be blessed. Otherwise a
    // running buff found for that blessing's key has to have time left; how strong it is doesn't
    // matter here.
    bool isBlessed() const
    {
        const auto* const buffs = AllianceLT::AllianceTechnologyAddBuff().find(id_);
        if (!buffs || buffs->NormalBuff == 0)
            return false;
        const Buff running = buffMgr().CompareBuff(ObjectLT::GetBuffResult(buffs->NormalBuff)->front().key, buffType::BT_AllianceTech);
        return running && running->timeinfo().remaining() > 0;
    }

    int id_;
    NodeRef<> glow_;
};

}

// A class of researches below its name. A tap folds it.
class AllianceTechCell final : public Arrange {
public:
    explicit AllianceTechCell(int number) : Arrange(Kind::Column), number_(number)
    {
        setStretch(true);
        setName("class_" + std::to_string(number));
        addChild(loadLayout("alliance_tech_class"));
        get<Label>("lab_number").setText(std::to_string(number));
        // A class that isn't open yet ignores the tap, so its researches stay hidden.
        get<Button>("btn_show").onTap([this] {
            if (isOpen_)
                get("panel_detail").setVisible(!get("panel_detail").isVisible());
        });
    }

    void refresh(const tutorial::AllianceTecClassPB& group)
    {
        // Reached means equal or above: with 10 needed, a class opens at 10.
        isOpen_ = group.curarrivallv() >= group.unlockneedlv();
        int levels = 0, highest = 0;
        for (const auto& research : group.allianceteclist()) {
            // With three researches the first refresh adds three icons, and later ones find 3 < 3
            // false and add none. The icons are kept and refreshed, never rebuilt.
            if (icons_.size() < static_cast<std::size_t>(group.allianceteclist_size()))
                icons_.push_back(&get("panel_detail").add<AllianceTechIconCell>(research.technologyid()));
            levels += research.lv();
            highest += AllianceLT::AllianceTechnology().highestLevel(research.technologyid());
        }
        for (AllianceTechIconCell* const icon : icons_)
            icon->refresh();
        get<Label>("lab_name")
            .setText(isOpen_ ? textOf("atech_title" + std::to_string(number_))
                             : textOf("atech_unlock" + std::to_string(number_),
                                      {{"lv", group.unlockneedlv()}, {"num", group.curarrivallv()}, {"maxlv", group.unlockneedlv()}}));
        applyStyle(get<Label>("lab_name"), isOpen_ ? "label.heading" : "label.secondary");
        get<Label>("lab_levels").setText(isOpen_ ? std::to_string(levels) + " / " + std::to_string(highest) : "");
        get("img_arrow").setVisible(isOpen_);
        get("img_lock").setVisible(!group.status());
        // A locked class is always folded, and one that has just opened is unfolded once. In
        // between the panel is left alone, so a class the player has folded stays folded through
        // later refreshes.
        if (!isOpen_)
            get("panel_detail").setVisible(false);
        else if (!wasOpen_)
            get("panel_detail").setVisible(true);
        wasOpen_ = isOpen_;
    }

private:
    int number_;
    bool isOpen_ = false;
    // The state at the previous refresh. It starts as false, so a class that is open from the
    // beginning is unfolded by its first refresh.
    bool wasOpen_ = false;
    std::vector<AllianceTechIconCell*> icons_;
};

AllianceTechController::AllianceTechController()
{
    title = textOf("alliance_tech");
    addChild(loadLayout("alliance_tech"));
    bindNodes(*this, {{"place", place}, {"scroll", scroll}});
    get<Label>("lab_name").setText(DescriptionLT::GetName(objectCateID::LOYAL_POINT));
    get<Button>("btn_help").onTap([] { openWindow<WindowWithALabel>(textOf("tech_alliance_tech_title"), textOf("atech_tip")); });
    // Classes are numbered from 1, as in the text keys and node names, so classes_[0] is class 1.
    for (int number = 1; number <= static_cast<int>(AllianceLT::AllianceTechnologyClass().size()); ++number)
        classes_.push_back(&scroll->content().add<AllianceTechCell>(number));
}

void AllianceTechController::viewDidLoad()
{
    redrawOn(allianceExtMgr());
    redrawOn(allianceResearchMgr());
    redrawOn(buffMgr());
    // Requested after the listeners are in place, so that the answer finds them.
    allianceResearchMgr().getAllianceTechList();
    refreshViewdata();
}

void AllianceTechController::refreshViewdata()
{
    get<Label>("lab_num").setText(functionCommon::convertkDecimalStyle(allianceExtMgr().CountOf({objectCateID::LOYAL_POINT, 0})));
    // Until the list has arrived, the loyalty above is the one thing that can be shown; the cells
    // stay as they were built.
    const auto* const research = allianceResearchMgr().getAllianceTechListdata();
    if (!research)
        return;
    const auto& own = research->alliancetecplayer();
    get<Label>("lab_times").setText(textOf("donate_time", {{"num", fmt::format("{} / {}", own.curdonatablenum(), own.normaldonatelimit())}}));
    // Bounded on both sides, because the config and the host may disagree about the number of
    // classes. Surplus ones on either side are passed over.
    for (std::size_t i = 0; i < classes_.size() && i < static_cast<std::size_t>(research->alliancetecclasslist_size()); ++i)
        classes_[i]->refresh(research->alliancetecclasslist(static_cast<int>(i)));
    shareRoom();
}

// The scholars have the rest. What a folded class leaves stays free, or its row would move away from the finger.
void AllianceTechController::shareRoom()
{
    // The content has to be laid out first, or the height read next would be that of the state
    // before this refresh.
    scroll->content().settle();
    // This height can just grow: if the classes once took 900 and one is folded to leave 600, it
    // remains 900.
    unfolded_ = std::max(unfolded_, scroll->content().height());
    place->shareRoom(*scroll, unfolded_);
}
