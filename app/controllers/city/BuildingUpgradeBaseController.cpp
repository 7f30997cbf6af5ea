/*
 * Drives the screens that build, upgrade, rebuild or research. viewDidLoad listens to goods,
 * drawings, queues and the free event; refresh then asks the subclass to show its job and check
 * it, and draws rewards, conditions and buttons from that one check. showButtons stores the open
 * ways in ways_, and a tap hands the matching mode to the subclass's start.
 */
#include "app/controllers/city/BuildingUpgradeBaseController.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/component/macros.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/queue/QueueLogic.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/util/NodeEffects.h"
#include "app/util/Taps.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"

#include <stdexcept>

namespace {

// "Your time 05:12:00", with the time in a colour of its own.
std::vector<TextSpan> timeLine(std::string_view key, std::chrono::seconds time, Color color)
{
    // A mark stands in for the time while the text is fetched, so each language may put the time
    // where it likes. With "Your time " before the mark, place is 10: the first span takes those
    // 10 characters, the second the time, the third what follows the mark.
    const std::string mark = "\x1f";
    const std::string line = textOf(key, {{"time", mark}});
    const std::size_t place = line.find(mark);
    // A text without a place for the time is shown whole in one colour, and the time is left out.
    if (place == std::string::npos)
        return {{line, macros::COLOR_SECONDARY}};
    return {{line.substr(0, place), macros::COLOR_SECONDARY},
            {functionCommon::getTimeStringBySeconds(time.count()), color},
            {line.substr(place + mark.size()), macros::COLOR_SECONDARY}};
}

constexpr Color plainTime = Color::hex(0xF4EAD2);

} // namespace

// What one kind of job says and does differently.
struct BuildingUpgradeBaseController::Kind {
    std::string_view normal;
    std::string_view now;
    std::string_view originalTime;
    std::string_view realTime;
    std::string_view condition;
    std::string_view explanation{};
    bool isResearch = false;
    bool mayBeFree = false;  // when it is so short that the player's VIP level finishes it
    bool showsRewards = false;
};

// The descriptions are static, so the reference stays valid after the call. A value outside the
// four cases throws instead of giving a screen without texts.
const BuildingUpgradeBaseController::Kind& BuildingUpgradeBaseController::kindOf(BuildingUpgradeBaseEnum kind)
{
    static constexpr Kind upgrade{
        .normal = "building_btn_upgrade",
        .now = "instant_upgrade",
        .originalTime = "upgrade_original_time",
        .realTime = "upgrade_real_time",
        .condition = "build_condition",
        .mayBeFree = true};
    static constexpr Kind building{
        .normal = "btn_title_build",
        .now = "instant_build",
        .originalTime = "build_original_time",
        .realTime = "build_real_time",
        .condition = "build_condition",
        .explanation = "build_now_explanation",
        .showsRewards = true};
    static constexpr Kind technology{
        .normal = "btn_title_research",
        .now = "instant_research",
        .originalTime = "research_original_time",
        .realTime = "research_real_time",
        .condition = "research_condition",
        .explanation = "research_now_explanation",
        .isResearch = true};
    static constexpr Kind reconstruction{
        .normal = "reconstruction_btn_recons",
        .now = "instant_reconstruction",
        .originalTime = "reconstruction_original_time",
        .realTime = "reconstruction_real_time",
        .condition = "build_condition",
        .explanation = "reconstruction_now_explanation",
        .showsRewards = true};
    switch (kind) {
    case BuildingUpgradeBaseEnum::Upgrade: return upgrade;
    case BuildingUpgradeBaseEnum::Building: return building;
    case BuildingUpgradeBaseEnum::Technology: return technology;
    case BuildingUpgradeBaseEnum::Reconstruction: return reconstruction;
    }
    throw std::invalid_argument("no such kind of job: " + std::to_string(kind));
}

// Only wires buttons and sets fixed texts. showJob and check belong to the subclass, which isn't
// constructed yet, so the first refresh waits for viewDidLoad.
BuildingUpgradeBaseController::BuildingUpgradeBaseController(BuildingUpgradeBaseEnum kind) : kind_(kindOf(kind))
{
    bindNodes(*this, {{"btn_upgrade", btn_upgrade}, {"btn_upgrade_now", btn_upgrade_now}});
    btn_upgrade->onTap([this] { btnNormalCallback(); });
    btn_upgrade_now->onTap([this] { btnNowCallback(); });

    get<Label>("lab_upgrade").setText(textOf(kind_.normal));
    get<Label>("lab_upgrade_now").setText(textOf(kind_.now));
    get<Label>("img_frame/lab_title").setText(textOf(kind_.condition));
}

void BuildingUpgradeBaseController::viewDidLoad()
{
    // Goods change what can be afforded, so they renew just the conditions and buttons; the other
    // listeners below redraw the whole screen.
    for (const int resource :
         {objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE, objectCateID::SILVER, objectCateID::GOLD})
        keep(playerMgr().addObjectIDEventListener(resource, 0, [this] { refreshButtonsLater(); }));
    for (const int drawing : designDrawingID)
        keep(playerMgr().addObjectIDEventListener(drawing, 0, [this] { refresh(); }));

    // A research job follows the research queue and the rest the builders' queue; events of
    // further queues are ignored.
    const QueueType queue = kind_.isResearch ? QueueType::TechProQue : QueueType::BuildingProQue;
    keep(timeQueueMgr().addModuleEventListener([this, queue](const QueueEvent& event) {
        if (event.queueType == queue)
            refresh();
    }));
    keep(gViewEvent.addEventListener<event_free>([this] { refresh(); }));
    refresh();
}

void BuildingUpgradeBaseController::refresh()
{
    showJob();
    const std::string text = purpose();
    get<Label>("lab_purpose").setText(text);
    get("lab_purpose").setVisible(!text.empty());
    const BuildingLogic::UpgradeCheck job = check();
    get("panel_gives").setVisible(kind_.showsRewards && !job.Reward.empty());
    showRewards(job.Reward);
    showConditions(conditionsOf(job, kind_.isResearch));
    showButtons(job);
}

// Every resource grows each second: one look at the job serves them all. A cart may bring what was missing.
void BuildingUpgradeBaseController::refreshButtonsLater()
{
    // While a look is pending, further requests are dropped: six goods that change together lead
    // to one check. The job's own texts and rewards stay as they are.
    if (!buttonsRefresh_)
        buttonsRefresh_ = scheduler().after({}, [this] {
            // The handle has to be emptied, because a new look is planned only while it is empty.
            buttonsRefresh_.end();
            const BuildingLogic::UpgradeCheck job = check();
            showConditions(conditionsOf(job, kind_.isResearch));
            showButtons(job);
        });
}

// A missing building ranks above missing goods, and those above busy builders: gold helps against both of these.
BuildingUpgradeBaseController::Ways BuildingUpgradeBaseController::waysOf(const BuildingLogic::UpgradeCheck& check, bool mayBeFree)
{
    Ways ways;
    // NotCond is the state in which nothing stands in the way, and the only one that opens the
    // normal button.
    ways.canWait = check.state == OperateState::NotCond;
    ways.isFree = ways.canWait && mayBeFree && QueueLogic::CheckQueueIsFreeByTime(check.RealTime.count());
    // InstantCraft is tested for having a value, not for being above 0, so a price of 0 still
    // opens this way. No gold makes up for a missing building, and without a price there is
    // nothing to pay.
    ways.canPayGold = ways.isFree || (check.state != OperateState::PrepositionLack && check.InstantCraft);
    // Free comes first, then buying the missing goods, and what is left is a plain instant finish,
    // busy builders included. A NotCond job of 240 seconds that CheckQueueIsFreeByTime accepts
    // gets PM_FreeInstant if mayBeFree is set, otherwise PM_Instant.
    ways.goldMode = ways.isFree                                 ? ProductionMode::PM_FreeInstant
                    : check.state == OperateState::ResourceLack ? ProductionMode::PM_Replace
                                                                : ProductionMode::PM_Instant;
    return ways;
}

void BuildingUpgradeBaseController::showButtons(const BuildingLogic::UpgradeCheck& job)
{
    constexpr float dim = 0.7f;
    ways_ = waysOf(job, kind_.mayBeFree);

    get<Label>("lab_whole_time").setText(timeLine(kind_.originalTime, job.OriginalTime, plainTime));
    get<Label>("lab_now_time").setText(timeLine(kind_.realTime, job.RealTime, macros::COLOR_ENOUGH));
    get<Label>("lab_upgrade_time").setText(functionCommon::getTimeStringBySeconds(job.RealTime.count()));
    // A job without a price shows 0 just as a free one does, but its button is disabled below.
    functionCommon::setPrice(*btn_upgrade_now, objectCateID::GOLD, ways_.isFree ? 0 : job.InstantCraft.value_or(0), "lab_gold");

    const bool paysForGoods = job.state == OperateState::ResourceLack && !kind_.explanation.empty();
    get<Label>("lab_explanation").setText(paysForGoods ? textOf(kind_.explanation) : "");

    // The free way is the better one, so it takes over the green.
    functionCommon::setButtonLook(*btn_upgrade, ways_.isFree ? "button_slate" : "button_green");
    functionCommon::setButtonLook(*btn_upgrade_now, ways_.isFree ? "button_green" : "button_gold");
    applyStyle(*btn_upgrade, ways_.isFree ? "button.beside" : "button.asked");
    applyStyle(*btn_upgrade_now, ways_.isFree ? "button.asked" : "button.beside");
    // An absent price is not equal to 0, so a job that can't be bought isn't called free.
    const bool costsNothing = ways_.isFree || job.InstantCraft == 0;
    get("lab_free").setVisible(costsNothing);
    get("lab_gold").setVisible(!costsNothing);

    btn_upgrade->setEnabled(ways_.canWait);
    get("panel_upgrade").setOpacity(ways_.canWait ? 1 : dim);
    btn_upgrade_now->setEnabled(ways_.canPayGold);
    get("panel_upgrade_now").setOpacity(ways_.canPayGold ? 1 : dim);
}

void BuildingUpgradeBaseController::btnNormalCallback()
{
    start(ProductionMode::PM_Resources);
}

void BuildingUpgradeBaseController::btnNowCallback()
{
    // The mode was settled when the buttons were last drawn, so the tap orders what the player saw
    // on them.
    start(ways_.goldMode);
}
