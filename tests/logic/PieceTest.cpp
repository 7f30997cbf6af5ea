/*
 * Moves a piece's property list from one rung to another with carriedOver, a level up or a colour
 * up, and back again. The expected numbers are read from the equip tables, so a change of balance
 * there does not break the test.
 */
#include "app/config/equip/EquipGemLT.h"
#include "app/logic/equip/EquipGemLogic.h"

#include <doctest/doctest.h>

#include <algorithm>

TEST_CASE("a polish stays with a piece that rises, whatever it has added to")
{
    using EquipGemLogic::carriedOver;
    const auto own = [](int equip, int colour) { return EquipGemLT::GetHeroPVPLayerEquip(equip, colour)->Property.front(); };
    constexpr EquipGemLogic::Rung from{1401002, Colors::PURPLE}, toLevel{1401003, Colors::PURPLE}, toColour{1401002, Colors::ORANGE};
    const auto& polishes = EquipGemLT::GetHeroPVPLayerEquip(from.equip, from.colour)->RefineProp;
    for (const Result& polish : polishes)
        for (const EquipGemLogic::Rung to : {toLevel, toColour}) {
            PairList now{own(from.equip, from.colour)}, then{own(to.equip, to.colour)};
            now.add(polish.key, polish.value);
            const auto& later = EquipGemLT::GetHeroPVPLayerEquip(to.equip, to.colour)->RefineProp;
            // A polish keeps its key but takes the value the later rung lists for it, so that key
            // has to be in both lists.
            then.add(polish.key, std::ranges::find(later, polish.key, &Result::key)->value);
            CHECK(carriedOver(now, from, to) == then);
            CHECK(carriedOver(then, to, from) == now);
        }
    CHECK(carriedOver({own(from.equip, from.colour)}, from, toLevel) == PairList{own(toLevel.equip, toLevel.colour)});
}
