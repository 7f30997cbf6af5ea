#include "app/views/troop/TroopInfoLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/troop/DefenceLogic.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"

#include <cmath>
#include <fmt/format.h>

namespace {

const ListedScreens windows{[](ScreenList& list) {
    list.add<TroopInfoLayer>("TroopInfoLayer", [] { return std::make_unique<TroopInfoLayer>(80000); });
}};

std::string percent(double share)
{
    return fmt::format("{:.14g}%", std::round(share * 1000) / 10);
}

std::vector<int> additionsFor(int troop)
{
    const auto& ids = DefenceLogic::additionsOf(troop);
    std::vector<int> all = ids.attack;
    all.insert(all.end(), ids.hp.begin(), ids.hp.end());
    all.insert(all.end(), ids.defend.begin(), ids.defend.end());
    return all;
}

// One table for each hero; without any the city's own alone.
std::vector<MoreInformation::Section> sectionsFor(int troop)
{
    const auto& buffs = gModuleMgr.sharedMgr<BuffMgr>();
    const CityItem* const city = gModuleMgr.sharedMgr<CityMgr>().GetCurrentCityItem();
    std::vector<ObjectId> heroes = city ? city->GetHeroList() : std::vector<ObjectId>{};
    if (heroes.empty())
        heroes.emplace_back();
    std::vector<MoreInformation::Section> sections;
    for (const ObjectId hero : heroes) {
        auto& section = sections.emplace_back();
        section.subTitle = hero ? DescriptionLT::GetName(hero.ObjectID) : textOf("text_moreinfo_army_gain_subtitle");
        section.tbHead = {{.text = textOf("text_moreinfo_gain_name"), .scale = 0.5f, .align = engine::Align::Start},
                          {.text = textOf("text_moreinfo_gain_value"), .scale = hero ? 0.2f : 0.5f}};
        if (hero)
            section.tbHead.push_back({.text = textOf("text_moreinfo_gain_hero_name"), .scale = 0.3f});
        for (const int addition : additionsFor(troop)) {
            const double own = buffs.GetAdditionPercentage(addition);
            const double led = hero ? buffs.GetAdditionPercentage(addition, std::span(&hero, 1)) : own;
            auto& line = section.tbData.emplace_back(std::vector{DescriptionLT::GetName(addition), percent(led)});
            if (hero)
                line.push_back("+" + percent(led - own));
        }
    }
    return sections;
}

}

TroopInfoLayer::TroopInfoLayer(int troop) : MoreInformation(textOf("lab_upgrade_btn"), sectionsFor(troop)) {}
