/*
 * Checks which names, pictures and shown values DescriptionLT gives for an id, and holds its
 * pictures against the rows of L_ObjectIcon. The language is shared by the whole program: the
 * names expected here are English until the last test switches it, and that test ends in en_us
 * again.
 */
#include <doctest/doctest.h>

#include "app/config/DescriptionLT.h"
#include "app/config/TableRow.h"
#include "app/config/Text.h"

#include <set>

TEST_CASE("objects answer with their name and picture, unknown ones with a stand-in")
{
    CHECK(DescriptionLT::GetName(20000) == "Castle");
    CHECK(DescriptionLT::GetName(19999) == "nil");
    CHECK(DescriptionLT::GetIcon(357) == "357.pvr.ccz");
    CHECK(DescriptionLT::GetIcon(342, {.isBig = true, .prefix = "big_"}) == "big_342_hd.pvr.ccz");
    // Without an extension the "_hd" of a big picture is dropped too, so this is the bare name.
    CHECK(DescriptionLT::GetIcon(357, {.isBig = true, .exttype = IconExt::noext}) == "357");
    CHECK(DescriptionLT::GetIcon(0) == "na.pvr.ccz");
    CHECK(DescriptionLT::GetIcon(19999, {.exttype = IconExt::noext}) == "na.pvr.ccz");
    CHECK(DescriptionLT::GetIcon(19999, {.exttype = IconExt::csb}) == "30331.csb");
    CHECK_FALSE(DescriptionLT::GetHeroIcon(19999));
}

TEST_CASE("who borrows a picture gets it from the first who has one")
{
    CHECK(DescriptionLT::GetIcon(57004) == "80004.pvr.ccz");   // a muster scrap shows its troop
    CHECK(DescriptionLT::GetIcon(121036) == "80004.pvr.ccz");  // the good that sells the scrap does too
    CHECK(DescriptionLT::GetHeroIcon(58022) == "10022");
}

TEST_CASE("every object shows one picture, and no picture waits for an object")
{
    std::set<int> painted;
    int last = -1;
    readTable("L_ObjectIcon", [&](const TableRow& row) {
        const int first = row.integer("First");
        // Rows have to be sorted and must not overlap, though gaps are fine: after 10 to 12 a row
        // starting at 12 fails, one starting at 20 passes.
        CHECK_MESSAGE(first > last, first, " stands in two rows");
        last = row.integer("Last");
        // An Icon of digits alone names another object to borrow from and paints nothing. Any
        // other character makes it a picture for every id of the row.
        const std::string icon = row.text("Icon");
        for (int id = first; id <= last; ++id)
            if (icon.find_first_not_of("0123456789") != std::string::npos)
                painted.insert(id);
    });

    // last still holds the end of the final row, which is the highest id as the rows are sorted.
    // stoi takes the number at the front of the picture's name and throws if there is none.
    std::set<int> shown;
    for (int id = 0; id <= last; ++id)
        if (const std::string icon = DescriptionLT::hasTexts(id) ? DescriptionLT::GetIcon(id, {.exttype = IconExt::noext}) : "na.pvr.ccz";
            icon != "na.pvr.ccz")
            shown.insert(std::stoi(icon));
    CHECK(shown == painted);
}

TEST_CASE("items of a family share a picture, once and never by turns")
{
    CHECK(DescriptionLT::ChangeShopItemsIcon(46000) == 46200);
    CHECK(DescriptionLT::GetShowValue(46000) == DescriptionLT::ShownValue{"1m"});
    CHECK(DescriptionLT::GetShowValue(97008) == DescriptionLT::ShownValue{50000});
    CHECK(DescriptionLT::CheckNeedChange(96503));
    CHECK_FALSE(DescriptionLT::GetShowValue(96503));
    CHECK(DescriptionLT::GetChangeColor(96503) == 211);
    // An id without a family comes back unchanged.
    CHECK(DescriptionLT::ChangeShopItemsIcon(5) == 5);
}

TEST_CASE("after a change of language the same questions are answered in it")
{
    setLocale("arab");
    CHECK(DescriptionLT::GetName(20000) == "القلعة");
    CHECK(DescriptionLT::GetShowValue(46000) == DescriptionLT::ShownValue{"1د"});
    CHECK(MoreInfoDescLT::GetMoreInfoList(20010).size() == 16);
    // An unknown locale falls back to en_us, which also restores the language for tests that run
    // later.
    setLocale("no_such_locale");
    CHECK(locale() == "en_us");
    CHECK(DescriptionLT::GetName(20000) == "Castle");
    CHECK(MoreInfoDescLT::GetMoreInfoList(20010)[1].Lv == 5);
    CHECK(MoreInfoDescLT::GetMoreInfoList(20000).empty());
}
