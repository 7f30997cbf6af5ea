/*
 * Stores, hands out and replays the records of a battle. Records go into HRecordList, and what
 * varies in length goes into side lists that records reach by index or range. BaseHBattleRecord
 * counts in delivered_ how far its listener has heard, so a record is handed over at most once
 * until clear. HBattleRecordPlayHelper walks a finished list with next_ and hands over one step at
 * a time. For playback BeginBattle comes first, then SetRecordEventListener, which plays step 0.
 */
#include "app/battleModule/battleDirector/HBattleRecord.h"

#include <algorithm>
#include <bit>

#include "app/battleModule/battleDirector/HBattleRecordFields.h"

using namespace HBattleWholeDefine;

namespace {

constexpr double longestFrame = 600;  // seconds; no wave lasts longer

}

// Tells which union member holds for a category. recordFields::visit follows this answer, so a new
// category that does not use iValue needs a case here, or its bits would be taken for an integer.
RecordField recordField(HActionCate cate)
{
    switch (cate) {
    case HA_None: return RecordField::None;
    case HA_FightPerInit: return RecordField::perValue;
    case HA_FirstHitDelay:
    case HA_CurMorale: return RecordField::dValue;
    case HA_SkillCasting: return RecordField::skillCastValue;
    case HA_SkillCellTarget: return RecordField::cellTargetValue;
    case HA_SkillCellNoTri:
    case HA_SkillCellTri: return RecordField::cellTriValue;
    case HA_Dodge: return RecordField::dodgeValue;
    case HA_Log: return RecordField::strValue;
    case HA_ModifyProp: return RecordField::modifyPropValue;
    case HA_NorDamage:
    case HA_CritDamage:
    case HA_ReboundDamage: return RecordField::damageHPValue;
    case HA_NorAddHP:
    case HA_BloodAddHP: return RecordField::addHPValue;
    case HA_ModifyMorale: return RecordField::changeMoraleValue;
    case HA_ModifySurvival: return RecordField::modifySurvValue;
    case HA_AddResultKey:
    case HA_DelResultKey: return RecordField::resultKeyValue;
    default: return RecordField::iValue;
    }
}

// Indexes and ranges in records point into these lists, so they are emptied together; any index
// handed out before is void afterwards.
void HRecordList::clear()
{
    records_.clear();
    fightPers_.clear();
    properties_.clear();
    castTargets_.clear();
    numbers_.clear();
    texts_.clear();
}

std::uint32_t HRecordList::addFightPer(const RecFightPer& per, std::span<const KeyValue> properties)
{
    RecFightPer& added = fightPers_.emplace_back(per);
    // The range is taken before the insert, while the size is still the index of the first new
    // entry: with 12 properties stored and 3 coming it is {12, 3}. Whatever range the caller left
    // in per is overwritten in the stored copy.
    added.propertyVec = {static_cast<std::uint32_t>(properties_.size()), static_cast<std::uint32_t>(properties.size())};
    properties_.insert(properties_.end(), properties.begin(), properties.end());
    return static_cast<std::uint32_t>(fightPers_.size() - 1);
}

std::uint32_t HRecordList::addCastTarget(const RecCastTarget& target)
{
    castTargets_.push_back(target);
    return static_cast<std::uint32_t>(castTargets_.size() - 1);
}

RecordRange HRecordList::addNumbers(std::span<const int> numbers)
{
    const RecordRange range{static_cast<std::uint32_t>(numbers_.size()), static_cast<std::uint32_t>(numbers.size())};
    numbers_.insert(numbers_.end(), numbers.begin(), numbers.end());
    return range;
}

std::uint32_t HRecordList::addText(std::string text)
{
    texts_.push_back(std::move(text));
    return static_cast<std::uint32_t>(texts_.size() - 1);
}

namespace {

// FNV-1a, eight bytes at a time.
class Checksum {
public:
    explicit Checksum(const HRecordList& all) : all_(all) {}

    void operator()(std::string_view, double number) { mix(std::bit_cast<std::uint64_t>(number)); }
    void operator()(std::string_view, std::int64_t number) { mix(static_cast<std::uint64_t>(number)); }
    // A negative int is sign-extended, so it gives the same bits as the equal 64-bit number.
    void operator()(std::string_view, int number) { mix(static_cast<std::uint64_t>(number)); }
    bool has(std::string_view, bool is) const { return is; }

    // Taken by value because visit wants a reference it may write to, while the records here are
    // const.
    template <class Group>
    void group(std::string_view, Group value)
    {
        recordFields::visit(*this, value);
    }
    void numbers(std::string_view name, RecordRange range)
    {
        for (const int number : all_.numbers(range))
            (*this)(name, number);
    }
    void properties(std::string_view name, RecordRange range)
    {
        for (const KeyValue& property : all_.properties(range))
            group(name, property);
    }
    void castTargets(std::string_view name, RecordRange range)
    {
        for (const RecCastTarget& target : all_.castTargets(range))
            group(name, target);
    }
    // A single target is a range of one, so index 7 becomes {7, 1}. The values behind an index are
    // mixed in, not the index.
    void castTarget(std::string_view name, std::uint32_t index) { castTargets(name, {index, 1}); }
    void fightPer(std::string_view name, std::uint32_t index) { group(name, all_.fightPer(index)); }
    void text(std::string_view name, std::uint32_t index)
    {
        for (const char letter : all_.text(index))
            (*this)(name, int{letter});
    }

    std::uint64_t value() const { return value_; }

private:
    void mix(std::uint64_t bits) { value_ = (value_ ^ bits) * 1099511628211u + (value_ >> 47); }

    const HRecordList& all_;
    std::uint64_t value_ = 14695981039346656037u;
};

}

// Reaches the side lists only through records, so an entry that no record refers to does not
// change the sum. The order of records counts.
std::uint64_t HRecordList::checksum() const
{
    Checksum sum{*this};
    for (const HSingleRecord& record : records_)
        sum.group("", record);
    return sum.value();
}

// The category is tested first, since skillCastValue holds only for HA_SkillCasting.
std::vector<CheckRecord> BaseHBattleRecord::GetCheckRecordVec() const
{
    std::vector<CheckRecord> casts;
    for (const HSingleRecord& record : GetRecordVec())
        if (record.cate == HA_SkillCasting && record.skillCastValue.skillType == SkillType_Active)
            casts.push_back({record.uid, record.times, record.step, record.cate});
    return casts;
}

void BaseHBattleRecord::SetRecordEventListener(RecordEvent listener)
{
    recordEvent_ = std::move(listener);
    if (recordEvent_ && delivered_ < GetRecordVec().size())
        deliver();
}

// Looks only at the last record. If that one is of another step, everything new waits; if it fits,
// all that is new goes out in one call, records of earlier steps included.
void BaseHBattleRecord::UpdateRecordEvent(int step)
{
    if (recordEvent_ && delivered_ < GetRecordVec().size() && GetRecordVec().back().step == step)
        deliver();
}

void BaseHBattleRecord::deliver()
{
    // A listener may begin the next wave, cast, or make way for another while he still looks at these.
    const auto fresh = GetRecordVec().subspan(delivered_);
    const std::vector<HSingleRecord> heard{fresh.begin(), fresh.end()};
    const RecordEvent listener = recordEvent_;
    // Moved on before the call, so that a listener who causes another delivery does not get the
    // same records again. With 5 delivered and 8 stored, he hears 5 to 7 and the next delivery
    // starts at 8.
    delivered_ = GetRecordVec().size();
    listener(list_, heard);
}

// The count has to fall with the list, or the first records of the next battle would pass as
// delivered. The listener stays.
void BaseHBattleRecord::clear()
{
    list_.clear();
    delivered_ = 0;
}

void HBattleRecordPlayHelper::BeginBattle(std::shared_ptr<const HRecordList> record)
{
    record_ = std::move(record);
    next_ = 0;
    curBattleTimes_ = 1;
    curStep_ = 0;
}

void HBattleRecordPlayHelper::SetRecordEventListener(RecordEvent listener)
{
    recordEvent_ = std::move(listener);
    playStep();
}

void HBattleRecordPlayHelper::UpdateBattle()
{
    ++curStep_;
    playStep();
}

// The records of the wave must have been played to their end before: next_ skips nothing, so one
// left over would hold up all that follow.
void HBattleRecordPlayHelper::BeginNextBattle()
{
    curStep_ = 0;
    ++curBattleTimes_;
    playStep();
}

void HBattleRecordPlayHelper::ClientUpdate(double seconds)
{
    const double step = 1 / (HBATTLE_STEP_PER_SEC * timeScale_);
    // Written as negations so that NaN is turned away too.
    if (!(seconds > 0) || !(timeScale_ > 0))
        return;
    // The cap bounds the loop below even for an infinite frame; time beyond it is dropped. With a
    // step of 0.1 s, 0.05 s kept and 0.17 s coming, two steps are played and 0.02 s stays for the
    // next call.
    cumulTime_ += std::min(seconds, longestFrame);
    for (; cumulTime_ >= step; cumulTime_ -= step)
        UpdateBattle();
}

// Relies on records sorted by wave and step, as it stops at the first that is not of the present
// step. next_ moves on even without a listener, so those records pass unheard.
void HBattleRecordPlayHelper::playStep()
{
    if (!record_)
        return;
    const auto records = record_->GetRecordVec();
    const std::size_t first = next_;
    while (next_ < records.size() && records[next_].times == curBattleTimes_ && records[next_].step == curStep_)
        ++next_;
    // The listener may begin another record or make way for another; both stay until this step has been heard.
    const auto played = record_;
    const RecordEvent listener = recordEvent_;
    if (listener && next_ > first)
        listener(*played, records.subspan(first, next_ - first));
}
