#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "app/config/battle/HBattleRows.h"
#include "app/constant/HBattleWholeDefine.h"

// A part of one of the lists that HRecordList keeps for all its records.
struct RecordRange {
    std::uint32_t first;
    std::uint32_t count;
};

// The target of one cell of a skill.
struct RecCastTarget {
    double skillCellID = 0;  // a cell made by a halo or field cell has its maker's id and a fraction
    int skillCellCate = 0;
    int cellObject = 0;
    int cellTargetCate = 0;
    RecordRange targetUidVec{};
    RecordRange rangeVec{};  // first and last line, first and last row
};

// A fighter as it enters the field.
struct RecFightPer {
    int uid = 0;
    int armyCate = 0;
    int times = 0;
    int oid = 0;
    int personCate = 0;
    std::int64_t curHP = 0;
    double curMorale = 0;
    int pos = 0;
    int activeSkillId = 0;
    RecordRange propertyVec{};
    bool isTroop = false;  // only then the rest counts
    std::int64_t survivalCount = 0;
    std::int64_t count = 0;
    int heroID = 0;
};

// One event of a battle. Which member of the value holds follows from the category, see recordField.
struct HSingleRecord {
    struct PerInit {
        std::uint32_t index;  // see HRecordList::fightPer
    };
    struct SkillCast {
        int skillID;
        int skillType;
        RecordRange recCastTargetVec;
    };
    struct CellTarget {
        int skillID;
        std::uint32_t recCastTarget;
    };
    struct SkillCellTri {
        double skillCellID;
        int cellUid;
        int fromUid;
        int skillCellCate;
        int skillID;
        int targetUid;
    };
    struct Dodge {
        int dodgeType;
        int cellUid;
    };
    struct ModifyProp {
        double propValue;
        int propCate;
        int cellUid;
    };
    struct DamageHP {
        std::int64_t damageHP;
        int cellUid;
    };
    struct AddHP {
        std::int64_t addHP;
        int cellUid;
    };
    struct ChangeMorale {
        double changeValue;
        int changeType;
    };
    struct ModifySurv {
        std::int64_t survValue;
        int cellUid;
    };
    struct ResultKey {
        int key;
        int cellUid;
    };

    int uid = 0;  // the fighter, 0 for the battle itself
    int times = 0;
    int step = 0;
    HBattleWholeDefine::HActionCate cate = HBattleWholeDefine::HA_None;
    union {
        std::int64_t iValue = 0;
        double dValue;
        std::uint32_t strValue;  // see HRecordList::text
        PerInit perValue;
        SkillCast skillCastValue;
        CellTarget cellTargetValue;
        SkillCellTri cellTriValue;
        Dodge dodgeValue;
        ModifyProp modifyPropValue;
        DamageHP damageHPValue;
        AddHP addHPValue;
        ChangeMorale changeMoraleValue;
        ModifySurv modifySurvValue;
        ResultKey resultKeyValue;
    };
};

enum class RecordField {
    None,
    iValue,
    dValue,
    strValue,
    perValue,
    skillCastValue,
    cellTargetValue,
    cellTriValue,
    dodgeValue,
    modifyPropValue,
    damageHPValue,
    addHPValue,
    changeMoraleValue,
    modifySurvValue,
    resultKeyValue,
};

RecordField recordField(HBattleWholeDefine::HActionCate cate);

// An active skill cast by hand or by itself: all that a report tells of a battle's course.
struct CheckRecord {
    int uid = 0;
    int times = 0;
    int step = 0;
    int cate = 0;
};

// The whole account of a battle. Records have one size; what varies in length lies in lists that all records share,
// so that a battle writes thousands of them without asking for memory.
class HRecordList {
public:
    std::span<const HSingleRecord> GetRecordVec() const { return records_; }

    const RecFightPer& fightPer(const HSingleRecord& record) const { return fightPers_[record.perValue.index]; }
    std::span<const KeyValue> propertyVec(const RecFightPer& per) const { return part(properties_, per.propertyVec); }
    std::span<const RecCastTarget> recCastTargetVec(const HSingleRecord& record) const
    {
        return part(castTargets_, record.skillCastValue.recCastTargetVec);
    }
    const RecCastTarget& recCastTarget(const HSingleRecord& record) const { return castTargets_[record.cellTargetValue.recCastTarget]; }
    std::span<const int> targetUidVec(const RecCastTarget& target) const { return part(numbers_, target.targetUidVec); }
    std::span<const int> rangeVec(const RecCastTarget& target) const { return part(numbers_, target.rangeVec); }
    const std::string& text(const HSingleRecord& record) const { return texts_[record.strValue]; }

    const RecFightPer& fightPer(std::uint32_t index) const { return fightPers_[index]; }
    const std::string& text(std::uint32_t index) const { return texts_[index]; }
    std::span<const RecCastTarget> castTargets(RecordRange range) const { return part(castTargets_, range); }
    std::span<const KeyValue> properties(RecordRange range) const { return part(properties_, range); }
    std::span<const int> numbers(RecordRange range) const { return part(numbers_, range); }

    void clear();
    HSingleRecord& add(const HSingleRecord& record) { return records_.emplace_back(record); }
    std::uint32_t addFightPer(const RecFightPer& per, std::span<const KeyValue> properties);
    std::uint32_t addCastTarget(const RecCastTarget& target);
    std::uint32_t castTargetCount() const { return static_cast<std::uint32_t>(castTargets_.size()); }
    RecordRange addNumbers(std::span<const int> numbers);
    std::uint32_t addText(std::string text);

    // One number over every value of every record: equal battles have equal ones.
    std::uint64_t checksum() const;

private:
    template <class T>
    static std::span<const T> part(const std::vector<T>& list, RecordRange range)
    {
        return {list.data() + range.first, range.count};
    }

    std::vector<HSingleRecord> records_;
    std::vector<RecFightPer> fightPers_;
    std::vector<KeyValue> properties_;
    std::vector<RecCastTarget> castTargets_;
    std::vector<int> numbers_;
    std::vector<std::string> texts_;
};

// Records of one step, with the list that holds what they refer to.
using RecordEvent = std::function<void(const HRecordList& all, std::span<const HSingleRecord> records)>;

// A battle's record while it is being written.
class BaseHBattleRecord {
public:
    HRecordList& list() { return list_; }
    const HRecordList& list() const { return list_; }
    std::span<const HSingleRecord> GetRecordVec() const { return list_.GetRecordVec(); }

    // The active casts of both sides: with them and the seed the battle can be run again.
    std::vector<CheckRecord> GetCheckRecordVec() const;

    void SetRecordEventListener(RecordEvent listener);
    // Hands over what is new, if the last of it belongs to this step.
    void UpdateRecordEvent(int step);
    void clear();

private:
    void deliver();

    HRecordList list_;
    std::size_t delivered_ = 0;
    RecordEvent recordEvent_;
};

// Plays a finished record at the pace at which the battle was fought.
class HBattleRecordPlayHelper {
public:
    void BeginBattle(std::shared_ptr<const HRecordList> record);
    void SetRecordEventListener(RecordEvent listener);
    void UpdateBattle();
    void BeginNextBattle();
    void ClientUpdate(double seconds);

    void SetTimeScale(double scale) { timeScale_ = scale; }
    double GetTimeScale() const { return timeScale_; }
    int GetCurStep() const { return curStep_; }

private:
    void playStep();

    std::shared_ptr<const HRecordList> record_;
    RecordEvent recordEvent_;
    std::size_t next_ = 0;
    int curBattleTimes_ = 1;
    int curStep_ = 0;
    double timeScale_ = 1;
    double cumulTime_ = 0;
};
