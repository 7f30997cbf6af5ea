#include "app/controllers/hero/StepParts.h"

#include "app/config/Text.h"
#include "app/models/city/CityMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/hero/HeroTexts.h"
#include "app/views/overlay/WaitingView.h"

#include <cmath>

namespace stepParts {

Asked askedOf(const HeroItem& hero, const HeroLogic::Cond& cond, bool needsHim)
{
    Asked asked;
    const CityItem* const city = gModuleMgr.sharedMgr<CityMgr>().GetCurrentCityItem();
    if (!cond || !city)
        return asked;
    const HeroLogic::Means means{*city, hero.data(),
                                 static_cast<double>(gModuleMgr.sharedMgr<HeroMgr>().getPveSkillPointData().count)};
    const GeneralLogic::CondCheck check = GeneralLogic::CheckCond(means, *cond);
    asked.isMet = check.met;
    for (const auto& [key, amount] : check.amounts) {
        if (!HeroLogic::Means::isReached(key)) {
            asked.materials[key] = amount;
            continue;
        }
        const bool isMissing = amount.owned < amount.needed;
        if (!asked.hint.empty() && !isMissing)
            continue;
        asked.hint = heroTexts::needed(key, amount.needed);
        asked.isHintMissing = isMissing;
    }
    if (needsHim && !HeroLogic::mayGrow(hero.data())) {
        asked.hint = textOf("tip_error_hero_not_idle");
        asked.isHintMissing = true;
    }
    return asked;
}

void fill(Step& step, const Asked& asked)
{
    step.materials = asked.materials;
    step.hint = asked.hint;
    step.isHintMissing = asked.isHintMissing;
    if (!asked.materials.empty())
        step.heading = textOf("title_upgrade_consume");
}

Step::Way way(std::string title, std::function<void()> send, bool isEnabled)
{
    return {.title = std::move(title), .isEnabled = isEnabled, .run = [send = std::move(send)] {
                WaitingView::startWaiting();
                send();
            }};
}

Step::Fact fact(const std::string& name, double now, double then)
{
    const auto before = static_cast<std::int64_t>(std::floor(now));
    const auto gain = static_cast<std::int64_t>(std::floor(then)) - before;
    return {name, functionCommon::convertkDecimalStyle(before),
            gain > 0 ? "+" + functionCommon::convertkDecimalStyle(gain) : std::string{}};
}

std::string nameOf(ObjectId hero)
{
    const HeroItem* const item = gModuleMgr.sharedMgr<HeroMgr>().GetHeroItemByID(hero);
    return item ? item->name() : std::string{};
}

ObjectId first(HeroLine line)
{
    const auto& all = gModuleMgr.sharedMgr<HeroMgr>().GetSelfHeroItemListByType(line);
    return all.empty() ? ObjectId{} : all.front()->id();
}

}
