/*
 * Shows how far a building or technology is, what its next step takes, and the buttons that begin
 * it. The constructor loads the layout, sets the texts that stay and hands each button its mode
 * for the caller's start function. After that refresh() does the rest: showSubject() tells whether
 * the subject can still rise, check() asks the rules, and both together decide which panel shows
 * and which buttons work. Changes in the city or in one of five goods run it again.
 */
#include "app/views/city/scene/UpgradeTitleLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/general/TextRules.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Taps.h"
#include "app/views/city/BuildPlan.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>

namespace {

// Keys for textOf, not finished words. textsOf() fills them by position, so a new field or another
// order here has to be followed in each of its lists.
struct HeadTexts {
    std::string_view instant, now, normal, explanation, originalTime, realTime;
};

HeadTexts textsOf(BuildingUpgradeBaseEnum kind)
{
    // Upgrade has no case of its own and takes the default, as would a kind added later.
    switch (kind) {
    case BuildingUpgradeBaseEnum::Building:
        return {"instant_build", "build_now", "btn_title_build", "build_now_explanation", "build_original_time", "build_real_time"};
    case BuildingUpgradeBaseEnum::Technology:
        return {"instant_research", "research_now", "btn_title_research", "research_now_explanation", "research_original_time", "research_real_time"};
    case BuildingUpgradeBaseEnum::Reconstruction:
        return {"instant_reconstruction",         "reconstruction_now",           "reconstruction_btn_recons",
                "reconstruction_now_explanation", "reconstruction_original_time", "reconstruction_real_time"};
    default:
        return {"instant_upgrade", "upgrade_now", "building_btn_upgrade", "upgrade_now_explanation", "upgrade_original_time", "upgrade_real_time"};
    }
}

// One of each kind of job, as it would stand over its screen.
const ListedScreens upgradeTitle{[](ScreenList& list) {
    using Job = UpgradeTitleLayer::Job;
    // Static, so that the start functions below can use them without capturing; those run long
    // after this function has returned.
    static constexpr ObjectId barracks{Build_Cate::Build_Barrack, 1}, farm{Build_Cate::Build_Farm, 0}, steel{52000, 0};
    constexpr int fieldBlock = 2001;
    // The list is only borrowed while the screens are entered. Job and start are copied into the
    // maker, which is called later and hands a fresh copy to each layer.
    const auto head = [&list](std::string_view name, const Job& job, std::function<void(ProductionMode)> start) {
        list.add<UpgradeTitleLayer>(std::string{name}, [job, start = std::move(start)] { return std::make_unique<UpgradeTitleLayer>(job, start); });
    };
    head("UpgradeTitleLayer", {.subject = barracks}, [](ProductionMode mode) { cityMgr().UpgradeBuilding(barracks, mode); });
    head("UpgradeTitleLayer_build", {BuildingUpgradeBaseEnum::Building, farm},
         [](ProductionMode mode) { BuildPlan{.kind = farm.ObjectID, .block = fieldBlock}.order(mode); });
    head("UpgradeTitleLayer_research", {BuildingUpgradeBaseEnum::Technology, steel},
         [](ProductionMode mode) { researchInstituteMgr().ResearchTechnology(steel, mode); });
    // The subject is the new kind, still without a number, and the third value is the standing
    // building that turns into it.
    head("UpgradeTitleLayer_rebuild", {BuildingUpgradeBaseEnum::Reconstruction, {Build_Cate::Build_Fairy_Barrack, 0}, barracks},
         [](ProductionMode mode) { BuildPlan{.kind = Build_Cate::Build_Fairy_Barrack, .old = barracks}.order(mode); });
}};

} // namespace

UpgradeTitleLayer::UpgradeTitleLayer(const Job& job, std::function<void(ProductionMode)> start) : job_(job)
{
    Node& layout = addChild(loadLayout("upgrade_title_common"));
    setSize(layout.size());
    const HeadTexts texts = textsOf(job.kind);
    get<Label>("lab_instant_build").setText(textOf(texts.instant));
    get<Label>("lab_upgrade_now").setText(textOf(texts.now));
    get<Label>("lab_explanation").setText(textOf(texts.explanation));
    get<Button>("btn_upgrade").setTitle(textOf(texts.normal));
    // Each handler owns a copy of start and of its mode, since the loop's variables and the
    // parameter are gone by the time of a tap.
    for (const auto& [button, mode] : {std::pair{"btn_upgrade", ProductionMode::PM_Resources},
                                       {"btn_instant_build", ProductionMode::PM_Instant},
                                       {"btn_upgrade_now", ProductionMode::PM_Replace}})
        layout.get(button).onTap([start, wanted = mode] { start(wanted); });

    keep(cityMgr().addModuleEventListener([this] { refresh(); }));
    // Having more or less of these can turn a job from payable to short of goods and back, which
    // swaps the panels.
    for (const int resource : {objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE, objectCateID::SILVER})
        keep(playerMgr().addObjectIDEventListener(resource, 0, [this] { refresh(); }));
    refresh();
}

// Needs no layer, so others can ask about a job without showing it. Both kinds of rules are
// brought into one result, so refresh() needn't know which of them answered.
BuildingLogic::UpgradeCheck UpgradeTitleLayer::check(const Job& job)
{
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    // Without a city the answer is a lacking precondition, which leaves all three buttons disabled
    // in refresh().
    if (!city)
        return {.state = OperateState::PrepositionLack};
    if (job.kind != BuildingUpgradeBaseEnum::Technology)
        return BuildingLogic::IsCanUpgradeBuilding(*city, job.subject, job.old);
    auto research = TechnologyLogic::IsCanResearchTechnology(*city, researchInstituteMgr(), job.subject.ObjectID);
    // The state is already settled at this point; the erasing only shortens the list that is
    // handed on.
    research.Preposition.erase(job.subject.ObjectID);  // that its next level needs the present one is no news
    return {.state = research.state,
            .InstantCraft = research.InstantCraft,
            .ResourceCond = research.ResourceCond,
            .OriginalTime = research.ResearchTime,
            .RealTime = research.RealTime,
            .Preposition = research.Preposition,
            .EndTime = research.EndTime};
}

// Writes picture and level and answers whether there is a step left: level 3 of 30 shows 3/30 and
// gives true, 30 of 30 gives false.
bool UpgradeTitleLayer::showSubject()
{
    const int kind = job_.subject.ObjectID;
    const auto show = [this](const std::string& picture, int level, int highest) {
        get<Image>("img_building").setPicture(picture);
        get<Label>("lab_cur_level").setText(std::to_string(level) + "/" + std::to_string(highest));
        return level < highest;
    };
    if (job_.kind == BuildingUpgradeBaseEnum::Technology) {
        const TechnologyItem* const technology = researchInstituteMgr().GetTechnologyByID(kind);
        // An unknown technology leaves picture and level as they were and counts as unable to
        // rise, so no button works.
        return technology && show(DescriptionLT::GetIcon(kind), technology->lv(), technology->MaxLv());
    }
    // When rebuilding, the level is that of the old building, while picture and highest level are
    // those of the new kind. A building that isn't there yet counts as level 0 but borrows the
    // picture of level 1.
    const BuildingItem* const standing = ownCity().GetBuilding(job_.old ? job_.old : job_.subject);
    const int level = standing ? standing->lv() : 0;
    // show() has to stand first, or it would be skipped for a rebuilding and nothing drawn. The
    // old building then overrules its answer: at 30 of 30 nothing can rise, yet it can still
    // become another kind.
    return show(BuildLT::GetModelID(kind, std::max(level, 1)), level, BuildLT::GetBuildingMaxLevel(kind)) || job_.old;
}

void UpgradeTitleLayer::refresh()
{
    const bool canRise = showSubject();
    const auto job = check(job_);
    const HeadTexts texts = textsOf(job_.kind);
    const auto time = [](std::chrono::seconds span) { return functionCommon::getTimeStringBySeconds(span.count()); };
    get<Label>("lab_original_time").setText(textOf(texts.originalTime, {{"time", time(job.OriginalTime)}}));
    get<Label>("lab_real_time").setText(textOf(texts.realTime, {{"time", time(job.RealTime)}}));
    // Both gold buttons carry the same price. Without one they show 0, but are disabled below, so
    // that 0 is never an offer.
    functionCommon::setPrice(get("btn_instant_build"), objectCateID::GOLD, job.InstantCraft.value_or(0), "lab_gold");
    functionCommon::setPrice(get("btn_upgrade_now"), objectCateID::GOLD, job.InstantCraft.value_or(0), "lab_gold_now");

    // Exactly one of the two panels is visible. A lacking precondition keeps the ordinary one,
    // with its buttons disabled.
    const bool isShort = job.state == OperateState::ResourceLack;
    get("panel_upgrade").setVisible(!isShort);
    get("panel_upgrade_now").setVisible(isShort);
    // Gold makes up for missing goods but not for a missing precondition. With goods short and a
    // price known, btn_upgrade is off and btn_upgrade_now on.
    const bool canBegin = canRise && job.state != OperateState::PrepositionLack;
    get<Button>("btn_upgrade").setEnabled(canRise && job.state == OperateState::NotCond);
    // This asks whether there is a price at all, not how high it is.
    get<Button>("btn_instant_build").setEnabled(canBegin && job.InstantCraft);
    get<Button>("btn_upgrade_now").setEnabled(canBegin && job.InstantCraft);
}
