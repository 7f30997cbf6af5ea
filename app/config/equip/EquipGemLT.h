#pragma once

#include <chrono>
#include <map>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "app/config/Table.h"

struct EquipmentInfoRow {
    int EquipmentID;
    int Lv;
    PairList Limit;
    PairList Property;
    int HeroCate;

    static EquipmentInfoRow read(const TableRow& row);
};

// A suit in one colour. `Property` reads: so many pieces worn, addition, value.
struct EquipmentSuitRow {
    int SuitID;
    int HeroCate;
    std::vector<int> EquipID;
    ResultList Property;
    int Lv;
    PairList MergeResult;

    static EquipmentSuitRow read(const TableRow& row);
};

struct MergeEquipRow {
    int Index;
    PairList Cond;
    std::chrono::seconds NeedTime;
    PairList Reward;       // given besides
    PairList MergeResult;  // what each colour gives
    PairList InstantCraft;
    int Type;

    static MergeEquipRow read(const TableRow& row);
};

struct ReplaceMaterialRow {
    int White, Green, Blue, Purple, Orange;

    static ReplaceMaterialRow read(const TableRow& row);
};

struct GemInfoRow {
    int GemID;
    int Lv;
    PairList Property;
    int Pow;

    static GemInfoRow read(const TableRow& row);
};

struct MergeGemRow {
    int Index;
    PairList Cond;
    double Rate;

    static MergeGemRow read(const TableRow& row);
};

// The step that turns a hero's own equipment into the next piece of its chain.
struct PVPEquipLvRow {
    int EquipmentID;
    int Lv;
    PairList WhiteNeedCond, GreenNeedCond, BlueNeedCond, PurpleNeedCond, OrangeNeedCond;
    std::chrono::seconds NeedTime;
    int NextEquipmentID;  // 0 for the last of a chain

    const PairList& NeedCond(int colour) const;  // nothing for a colour that has no further step

    static PVPEquipLvRow read(const TableRow& row);
};

struct PVPEquipLayerRow {
    int EquipmentID;
    int Layer;
    PairList NeedCond;
    std::chrono::seconds NeedTime;
    PairList Property;
    int Power;
    ResultList RefineProp;

    static PVPEquipLayerRow read(const TableRow& row);
};

// Properties that the server has set on an owned piece. The equipment model knows them; these tables don't.
struct OwnedEquipProperty {
    std::vector<Pair> pvpProp_;
};

// Crafted equipment, suits, materials, gems, and the equipment that heroes own from the start.
// Colours are 210 white to 215 red.
class EquipGemLT {
public:
    static std::optional<int> GetEquipLV(int equip);
    static std::optional<int> GetHeroCate(int equip);
    static std::optional<PairList> GetEquipProperty(int equip);  // a copy: callers add gems to it
    static const PairList* GetEquipLimit(int equip);             // what its wearer must have reached; nothing for a hero's own
    static const std::vector<int>* GetEquipTypeList(int slot);

    static const std::deque<MergeEquipRow>& MergeEquip();
    static const PairList* GetMergeEquipCond(int recipe);
    static const PairList* GetMergeResult(int recipe);
    static std::optional<std::chrono::seconds> GetNeedTime(int recipe);

    // Suits. Bonuses by the number of pieces that they ask for.
    static const EquipmentSuitRow* EquipmentSuit(int suit);
    static const std::vector<const EquipmentSuitRow*>& SuitIDList();  // each suit in white
    static std::pair<int, bool> GetSuitId(int equip);
    static std::optional<std::map<int, PairList>> GetEquipSuitProperty(int equip);
    static std::optional<std::map<int, PairList>> GetSuitProperty(int suit);
    static int GetSuitPropertyNum(int suit);

    static const std::deque<ReplaceMaterialRow>& ReplaceMaterial();
    static const ReplaceMaterialRow* GetReplaceMaterial(int white);
    static std::string_view GetEquipColor(int colour);

    static std::optional<int> GetGemLV(int gem);
    static const PairList* GetGemProperty(int gem);
    static int GetGemPower(int gem);
    static const PairList* GetGemDownCond(int kind);
    static std::optional<int> GetGemDownLV(int kind);
    static std::optional<int> GetGemMergeID(int id);  // what four of a gem or material make
    static const PairList* GetMergeGemCond(int gem);

    // Nothing for what the smith has forged: that neither rises nor changes its colour.
    static const PVPEquipLvRow* GetHeroPVPEquipLv(int equip);
    static int GetPreEquipmentID(int equip);
    static const PVPEquipLayerRow* GetHeroPVPLayerEquip(int equip, int colour = 210);
    static const ResultList* GetHeroPVPRefineEquip(int equip, int colour = 210);
    static std::optional<PairList> GetPvPEquipProperty(int equip, int colour, const OwnedEquipProperty* owned);
    static const std::vector<int>* GetHeroSoltEquip(int hero, int slot);

    static const PairList* GetBreakRate(int colour);  // what taking apart gives, as shares of the colours
};
