/*
 * Pins what EquipGemLT answers about suits, gems, a hero's own equipment and polished pieces, each
 * with an id that the tables don't know beside those they do.
 */
#include <doctest/doctest.h>

#include "app/config/equip/EquipGemLT.h"

TEST_CASE("a suit counts in the colour of its piece")
{
    CHECK(EquipGemLT::GetSuitId(1010006) == std::pair{351000, true});
    CHECK(EquipGemLT::GetSuitId(1) == std::pair{0, false});
    CHECK_FALSE(EquipGemLT::GetEquipSuitProperty(1));
    CHECK(*EquipGemLT::GetSuitProperty(350001) ==
          std::map<int, PairList>{{2, {{417, 0.013}}}, {4, {{419, 0.013}}}, {6, {{416, 0.013}, {418, 0.013}}}});
    CHECK(EquipGemLT::GetSuitPropertyNum(350001) == 4);
    CHECK(EquipGemLT::GetSuitPropertyNum(1) == 1);
    // The list holds only suits below 351000, although GetSuitId above answers with 351000 itself.
    for (const EquipmentSuitRow* suit : EquipGemLT::SuitIDList())
        CHECK(suit->SuitID < 351000);
    CHECK(*EquipGemLT::GetEquipTypeList(4) == std::vector{10011});
    CHECK(EquipGemLT::GetEquipTypeList(7) == nullptr);
    CHECK(EquipGemLT::GetReplaceMaterial(70500) == nullptr);
    CHECK(EquipGemLT::GetEquipColor(214) == "Orange");
    CHECK(EquipGemLT::GetEquipColor(216) == "White");
}

TEST_CASE("four gems make the next one of their kind")
{
    struct Case {
        int gem;
        std::optional<int> next;
    };
    // The next gem can't be reckoned from the id: 75000 leads to 75013, 13 further on, but 75013
    // leads to 75500. An unknown gem has no next one.
    for (const Case& one : {Case{75000, 75013}, {75012, 75025}, {75013, 75500}, {75500, 75513}, {1, std::nullopt}}) {
        CAPTURE(one.gem);
        CHECK(EquipGemLT::GetGemMergeID(one.gem) == one.next);
    }
    CHECK(*EquipGemLT::GetGemProperty(75013) == PairList{{414, 0.02}});
    CHECK(EquipGemLT::GetGemLV(75500) == 3);
    CHECK_FALSE(EquipGemLT::GetGemLV(1));
    CHECK(EquipGemLT::GetGemDownLV(4) == 6);
    CHECK(EquipGemLT::GetGemDownCond(1) == nullptr);
    CHECK(*EquipGemLT::GetGemDownCond(2) == PairList{{102011, 1}});
    // The way back from 75013: it takes four of 75000, which itself is made of nothing.
    CHECK(*EquipGemLT::GetMergeGemCond(75013) == PairList{{75000, 4}});
    CHECK(EquipGemLT::GetMergeGemCond(75000) == nullptr);
}

TEST_CASE("a hero's own equipment grows in a chain")
{
    CHECK(EquipGemLT::GetPreEquipmentID(1001001) == 1001000);
    // The first of a chain is its own predecessor, so whoever walks back has to stop when the id
    // no longer changes.
    CHECK(EquipGemLT::GetPreEquipmentID(1001000) == 1001000);
    // Goes back by two here, so the predecessor is not simply the id less one.
    CHECK(EquipGemLT::GetPreEquipmentID(1401002) == 1401000);
    CHECK(EquipGemLT::GetHeroPVPLayerEquip(1001000, 0) == nullptr);
    CHECK(EquipGemLT::GetHeroPVPRefineEquip(1001000)->front() == Result{425, 0.01, 0.2});
    CHECK(EquipGemLT::GetHeroSoltEquip(10004, 4)->size() == 7);
    CHECK(EquipGemLT::GetHeroSoltEquip(1, 4) == nullptr);
}

TEST_CASE("what the server has set on a piece counts, and without it the table")
{
    const OwnedEquipProperty polished{{{417, 0.5}}}, bare;
    const PairList& plain = EquipGemLT::GetHeroPVPLayerEquip(1001000, 211)->Property;
    // The server's values replace those of the table and aren't added to them. An empty property
    // and a null pointer both lead back to the table.
    CHECK(EquipGemLT::GetPvPEquipProperty(1001000, 211, &polished) == PairList{{417, 0.5}});
    CHECK(EquipGemLT::GetPvPEquipProperty(1001000, 211, &bare) == plain);
    CHECK(EquipGemLT::GetPvPEquipProperty(1001000, 211, nullptr) == plain);
}
