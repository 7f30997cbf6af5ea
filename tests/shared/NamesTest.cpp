/*
 * Texts whose names are put together from table values are looked up here one after another while
 * a handler gathers the engine's error messages, and the test fails with the whole list if there
 * is one.
 */
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/battle/HBattleDataLT.h"
#include "app/config/city/BuildLT.h"
#include "app/logic/hero/SkillValues.h"
#include "app/views/buff/BuffShopCell.h"
#include "app/views/hero/HeroTexts.h"
#include "engine/base/Errors.h"

#include <doctest/doctest.h>

// Names of texts that are put together from parts: each part that a table can bring makes a name that exists.
TEST_CASE("whatever a table puts into the name of a text makes one that exists")
{
    std::string missing;
    // It collects instead of stopping, so one run tells of all bad names. It writes to a local
    // string by reference, hence it is taken out again before the test ends.
    engine::setErrorHandler([&](const std::string& what) { missing += "\n  " + what; });
    for (const HBattleHeroRow& hero : HBattleDataLT::shared().heroes()) {
        heroTexts::nature(hero.HeroID);
        textOf("hero_career_define_" + std::to_string(hero.CareerType));
        textOf("hero_posType_" + std::to_string(hero.PosType));
    }
    for (const HBattleSkillRow& skill : HBattleDataLT::shared().skills())
        for (const auto& [property, gain] : HBattleDataLogic::gainsOf(skill.SkillID, 1))
            heroTexts::property(property);
    // Both families are needed: an addition of 7 asks for buff_name_7 and buff_desc_7.
    for (const BuffKind& kind : buffKinds())
        for (const char* const family : {"buff_name_", "buff_desc_"})
            textOf(family + std::to_string(kind.addition));
    for (const int building : BuildLT::GetBuildIDList())
        MoreInfoDescLT::GetMoreInfoList(building);
    engine::setErrorHandler({});
    INFO(missing);
    CHECK(missing.empty());
}
