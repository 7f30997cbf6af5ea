#pragma once

#include <string>
#include <unordered_map>

#include "app/battleModule/battleDirector/HBattleRecord.h"

// Tells a battle's record in words, for developers: one line for each event. Events must come in their order, since the
// parser remembers who is who and where they stand.
class HBattleRecordParser {
public:
    // Empty for an event of somebody who never entered.
    std::string ParseSingleRecord(const HRecordList& all, const HSingleRecord& record);

private:
    struct PersonInfo {
        int armyCate;
        int pos;
    };

    std::string person(int uid) const;
    std::string castTarget(const HRecordList& all, const RecCastTarget& target) const;
    std::string casting(const HRecordList& all, const HSingleRecord& record) const;
    std::string cell(const HSingleRecord::SkillCellTri& cell) const;
    std::string describe(const HRecordList& all, const HSingleRecord& record) const;

    std::unordered_map<int, PersonInfo> persons_;
};
