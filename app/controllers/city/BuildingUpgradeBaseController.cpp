#include "app/controllers/city/BuildingUpgradeBaseController.h"

#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/component/macros.h"
#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/time/QueueLogic.h"
#include "app/models/time/TimeQueueMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/city/ResourceRewardLayer.h"

#include <array>

namespace {

struct JobTexts {
    std::string_view normal;
    std::string_view now;
    std::string_view originalTime;
    std::string_view realTime;
    std::string_view condition;
    std::string_view explanation;
};

const JobTexts& textsOf(BuildingUpgradeBaseEnum mode)
{
    static constexpr std::array<JobTexts, 4> texts{{
        {"building_btn_upgrade", "instant_upgrade", "upgrade_original_time", "upgrade_real_time", "build_condition", {}},
        {"btn_title_build", "instant_build", "build_original_time", "build_real_time", "build_condition", "build_now_explanation"},
        {"btn_title_research", "instant_research", "research_original_time", "research_real_time", "research_condition",
         "research_now_explanation"},
        {"reconstruction_btn_recons", "instant_reconstruction", "reconstruction_original_time", "reconstruction_real_time",
         "build_condition", "reconstruction_now_explanation"},
    }};
    return texts.at(mode - 1);
}

// "Your time 05:12:00", with the time in a colour of its own.
std::vector<TextSpan> timeLine(std::string_view key, std::chrono::seconds time, Color color)
{
    const std::string mark = "\x1f";
    const std::string line = textOf(key, {{"time", mark}});
    const std::size_t place = line.find(mark);
    if (place == std::string::npos)
        return {{line, macros::COLOR_SECONDARY}};
    return {{line.substr(0, place), macros::COLOR_SECONDARY},
            {functionCommon::getTimeStringBySeconds(time.count()), color},
            {line.substr(place + mark.size()), macros::COLOR_SECONDARY}};
}

constexpr Color plainTime = Color::hex(0xF4EAD2);

} // namespace

BuildingUpgradeBaseController::BuildingUpgradeBaseController(BuildingUpgradeBaseEnum mode) : mode_(mode)
{
    bindNodes(*this, {{"btn_upgrade", btn_upgrade}, {"btn_upgrade_now", btn_upgrade_now}, {"ScrollView", conditions_}});
    btn_upgrade->onTap([this] { btnNormalCallback(); });
    btn_upgrade_now->onTap([this] { btnNowCallback(); });

    const JobTexts& texts = textsOf(mode);
    get<Label>("lab_upgrade").setText(textOf(texts.normal));
    get<Label>("lab_upgrade_now").setText(textOf(texts.now));
    get<Label>("img_frame/lab_title").setText(textOf(texts.condition));
}

void BuildingUpgradeBaseController::viewDidLoad()
{
    auto& playerMgr = gModuleMgr.sharedMgr<PlayerMgr>();
    for (const int resource :
         {objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE, objectCateID::SILVER, objectCateID::GOLD})
        keep(playerMgr.addObjectIDEventListener(resource, 0, [this] { refreshUpgradeBtn(); }));
    for (const int drawing : designDrawingID)
        keep(playerMgr.addObjectIDEventListener(drawing, 0, [this] { refresh(); }));

    const QueueType queue = mode_ == BuildingUpgradeBaseEnum::Technology ? QueueType::TechProQue : QueueType::BuildingProQue;
    keep(gModuleMgr.sharedMgr<TimeQueueMgr>().addModuleEventListener([this, queue](const QueueEvent& event) {
        if (event.queueType == queue)
            refresh();
    }));
    keep(gViewEvent.addEventListener<event_free>([this] { refresh(); }));
    refresh();
}

void BuildingUpgradeBaseController::refresh()
{
    showJob();
    const BuildingLogic::UpgradeCheck job = check();
    std::vector<Condition> lines = conditionsOf(job, mode_ == BuildingUpgradeBaseEnum::Technology);
    if (showsRewards())
        for (Condition& reward : rewardsOf(job))
            lines.push_back(std::move(reward));
    conditions_->setConditions(std::move(lines));
    showButtons(job);
}

void BuildingUpgradeBaseController::refreshUpgradeBtn()
{
    showButtons(check());
}

// A missing building ranks above missing goods, and those above busy builders: gold helps against both of these.
BuildingUpgradeBaseController::Ways BuildingUpgradeBaseController::waysOf(const BuildingLogic::UpgradeCheck& check, bool mayBeFree)
{
    Ways ways;
    ways.canWait = check.state == OperateState::NotCond;
    ways.isFree = ways.canWait && mayBeFree && QueueLogic::CheckQueueIsFreeByTime(check.RealTime.count());
    ways.canPayGold = ways.isFree || (check.state != OperateState::PrepositionLack && check.InstantCraft);
    ways.goldMode = ways.isFree                                     ? ProductionMode::PM_FreeInstant
                    : check.state == OperateState::ResourceLack ? ProductionMode::PM_Replace
                                                                  : ProductionMode::PM_Instant;
    return ways;
}

void BuildingUpgradeBaseController::showButtons(const BuildingLogic::UpgradeCheck& job)
{
    constexpr float dim = 0.7f;
    errType = job.state;
    ways_ = waysOf(job, mayBeFree());

    const JobTexts& texts = textsOf(mode_);
    get<Label>("lab_whole_time").setText(timeLine(texts.originalTime, job.OriginalTime, plainTime));
    get<Label>("lab_now_time").setText(timeLine(texts.realTime, job.RealTime, macros::COLOR_ENOUGH));
    get<Label>("lab_upgrade_time").setText(functionCommon::getTimeStringBySeconds(job.RealTime.count()));
    get<Label>("lab_gold").setText(functionCommon::convertkDecimalStyle(job.InstantCraft.value_or(0)));

    const bool paysForGoods = job.state == OperateState::ResourceLack && !texts.explanation.empty();
    get<Label>("lab_explanation").setText(paysForGoods ? textOf(texts.explanation) : "");

    // The free way is the better one, so it takes over the green.
    btn_upgrade->setPictures(ways_.isFree ? "button_slate" : "button_green", ways_.isFree ? "button_slate_pressed" : "button_green_pressed",
                             "button_off");
    btn_upgrade_now->setPictures(ways_.isFree ? "button_green" : "button_gold",
                                 ways_.isFree ? "button_green_pressed" : "button_gold_pressed", "button_off");
    get("lab_free").setVisible(ways_.isFree);
    get("panel_upgrade_now").setVisible(!ways_.isFree);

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
    start(ways_.goldMode);
}

