/*
 * Turns rows of the hero tables into typed structs, with one static read for each kind of row.
 * Each read asks the TableRow for its columns by name, and the accessor picked there settles the
 * member's type. The OrNone accessors are for columns that may hold nothing: they leave an
 * optional or a list that the lookups in HeroLT test before use. Designated initializers must
 * follow the order of the members in the header, so a new column goes to the same place in both.
 */
#include "app/config/hero/HeroRows.h"

HeroPropertyRow HeroPropertyRow::read(const TableRow& row)
{
    return {
        .Index = row.integer("Index"),
        .Post = row.integer("Post"),
        .Cate = row.integer("Cate"),
        .InitSkill = row.integer("InitSkill"),
        .Race = row.integer("Race"),
    };
}

HeroExpRow HeroExpRow::read(const TableRow& row)
{
    return {
        .HeroLv = row.integer("HeroLv"),
        .Exp = row.integer("Exp"),
        .Reward = row.pairs("Reward"),
        .Magic = row.integer("Magic"),
    };
}

HeroTarvenHeroConfigRow HeroTarvenHeroConfigRow::read(const TableRow& row)
{
    // The limits and ExtraRewardNeedTimes stay optional, so a row without a value can be told from
    // one that says 0.
    return {
        .Type = row.integer("Type"),
        .OnceCond = row.results("OnceCond"),
        .ContinuousCond = row.results("ContinuousCond"),
        .OnceRewardTimes = row.integer("OnceRewardTimes"),
        .ContinuousRewardTimes = row.integer("ContinuousRewardTimes"),
        .ExtraRewardNeedTimes = row.integerOrNone("ExtraRewardNeedTimes"),
        .ExtraReward = row.pairsOrNone("ExtraReward"),
        .Free = row.integer("Free"),
        .Cdtime = row.seconds("Cdtime"),
        .onceLimitNum = row.integerOrNone("onceLimitNum"),
        .continuousLimitNum = row.integerOrNone("continuousLimitNum"),
    };
}

HeroTarvenDrawRow HeroTarvenDrawRow::read(const TableRow& row)
{
    // Filled by position, not by name. All four members are int, so swapping two of them would
    // still compile and quietly mix up, say, Count and Weight.
    return {row.integer("Type"), row.integer("Object"), row.integer("Count"), row.integer("Weight")};
}

HeroSkillRow HeroSkillRow::read(const TableRow& row)
{
    // UnlockCond and ResearchCond are kept apart because GetHeroSkillResearchCond takes them from
    // two different levels. An empty Result makes GetHeroSkillResult return null.
    return {
        .Index = row.integer("Index"),
        .Lv = row.integer("Lv"),
        .UnlockCond = row.pairsOrNone("UnlockCond"),
        .ResearchCond = row.pairsOrNone("ResearchCond"),
        .Result = row.pairsOrNone("Result"),
        .Cate = row.integer("Cate"),
    };
}

SkillDataRow SkillDataRow::read(const TableRow& row)
{
    // BuffList and ExploreCont may both be empty, and GetSkillRange picks its source by their
    // sizes. AliveTime goes through an optional integer so that a row without one gets zero
    // seconds, while LiveCond stays optional and keeps the difference between no value and 0.
    return {
        .ID = row.integer("ID"),
        .Lv = row.integer("Lv"),
        .CityPosition = row.integers("CityPosition"),
        .WhenTheTrigger = row.integer("WhenTheTrigger"),
        .Trigger = row.pairsOrNone("Trigger"),
        .BuffList = row.numbersOrNone("BuffList"),
        .ExploreCont = row.numbersOrNone("ExploreCont"),
        .LiveCond = row.integerOrNone("LiveCond"),
        .CdTime = row.seconds("CdTime"),
        .AliveTime = std::chrono::seconds{row.integerOrNone("AliveTime").value_or(0)},
    };
}

SkillRandomRow SkillRandomRow::read(const TableRow& row)
{
    return {
        .Index = row.integer("Index"),
        .SkillID = row.integer("SkillID"),
        .Rate = row.number("Rate"),
        .Type = row.integer("Type"),
    };
}

SkillSlotRow SkillSlotRow::read(const TableRow& row)
{
    return {
        .HeroID = row.integer("HeroID"),
        .Index = row.integer("Index"),
        .UnlockCond = row.pairs("UnlockCond"),
        .RefreshCond = row.pairs("RefreshCond"),
    };
}

OrderLevelRow OrderLevelRow::read(const TableRow& row)
{
    return {.Index = row.integer("Index"), .MinLv = row.integer("MinLv"), .MaxLv = row.integer("MaxLv")};
}

PVEHeroExpLvRow PVEHeroExpLvRow::read(const TableRow& row)
{
    // An empty LimitCond means that no castle level holds the hero back, and
    // GetPveHeroMaxLevelByBuildLv stops its search there. PVEExp may be missing, which
    // GetCurMaxLvNeedExp counts as 0.
    return {
        .PVEHeroLv = row.integer("PVEHeroLv"),
        .LimitCond = row.pairsOrNone("LimitCond"),
        .PVEExp = row.integerOrNone("PVEExp"),
    };
}

PVEHeroLayerRow PVEHeroLayerRow::read(const TableRow& row)
{
    return {
        .HeroID = row.integer("HeroID"),
        .PVELayer = row.integer("PVELayer"),
        .Cond = row.pairsOrNone("Cond"),
        .AddProperty = row.pairsOrNone("AddProperty"),
        .UnlockSkill = row.integersOrNone("UnlockSkill"),
    };
}

PVEHeroStarRow PVEHeroStarRow::read(const TableRow& row)
{
    return {
        .HeroID = row.integer("HeroID"),
        .PVEStar = row.integer("PVEStar"),
        .Cond = row.pairs("Cond"),
        .ArmorUp = row.number("ArmorUp"),
        .FireUp = row.number("FireUp"),
        .TechUp = row.number("TechUp"),
    };
}

PVEHeroSkillRow PVEHeroSkillRow::read(const TableRow& row)
{
    return {
        .Index = row.integer("Index"),
        .Lv = row.integer("Lv"),
        .NeedPoint = row.integer("NeedPoint"),
        .LimitCond = row.pairsOrNone("LimitCond"),
        .UpgradeCond = row.pairsOrNone("UpgradeCond"),
    };
}

PVEHeroPointRow PVEHeroPointRow::read(const TableRow& row)
{
    // Money is keyed by the number of the purchase and VIPAdd by VIP level.
    // GetPveHeroPointBuyMoney also takes the size of Money as the last priced purchase, so its
    // keys have to run from 1 without gaps.
    return {
        .BuyNum = row.integer("BuyNum"),
        .Money = row.pairs("Money"),
        .FreshTime = row.seconds("FreshTime"),
        .LimitPoint = row.integer("LimitPoint"),
        .VIPAdd = row.pairs("VIPAdd"),
    };
}

PVESlotRow PVESlotRow::read(const TableRow& row)
{
    return {.HeroID = row.integer("HeroID"), .Index = row.integer("Index"), .EquipList = row.integers("EquipList")};
}

PveEquipmentRow PveEquipmentRow::read(const TableRow& row)
{
    // The groups start empty because their number depends on which of the four columns below have
    // content.
    PveEquipmentRow piece{
        .EquitpmentID = row.integer("EquitpmentID"),
        .PVELayer = row.integer("PVELayer"),
        .UpCond = row.pairs("UpCond"),
        .Power = row.integer("Power"),
        .properties = {},
    };
    // The order of the names matters, since GetPveEquipmentBaseProperty takes the first group and
    // GetPveEquipmentProValue searches from the front. Empty columns are skipped, so a position
    // does not tell the column: with only BaseProperty and ExtraBlue filled, ExtraBlue is at index
    // 1.
    for (const char* column : {"BaseProperty", "ExtraGreen", "ExtraBlue", "ExtraPuple"})
        if (PairList group = row.pairsOrNone(column); !group.empty())
            piece.properties.push_back(std::move(group));
    return piece;
}
