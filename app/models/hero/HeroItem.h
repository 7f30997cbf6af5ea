#pragma once

#include "app/constant/StateDefine.h"
#include "app/logic/hero/HeroPower.h"
#include "app/models/base/Item.h"
#include "app/models/time/TimerItem.h"
#include "proto/HeroData.pb.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>

// Every hero grows twice: as a leader of troops and city, and in the trials.
enum class HeroLine { Leader, Trials };

// A hero of the player's, or one of somebody else's at whom he looks. The record stays where it is while its content
// changes, and its countdowns run.
class HeroItem final : public Item {
public:
    using Slots = google::protobuf::RepeatedPtrField<tutorial::HeroEquipSlotPB>;

    explicit HeroItem(ObjectId id, std::int64_t owner = 0) : Item(id), owner_(owner) {}
    void take(std::shared_ptr<tutorial::HeroData> data);
    void setOthersPost(int post) { othersPost_ = post; }

    const tutorial::HeroData& data() const { return *data_; }
    std::int64_t owner() const { return owner_; }  // 0: this player
    std::string name() const;
    HeroState state() const { return static_cast<HeroState>(data_->baseproperty().state()); }
    int post() const;  // City_Position

    int lv(HeroLine line) const;
    std::int64_t exp(HeroLine line) const;
    std::optional<std::int64_t> neededExp(HeroLine line) const;  // nothing at the highest level
    std::int64_t power(HeroLine line) const;
    const Slots& slots(HeroLine line) const { return line == HeroLine::Leader ? data_->pvpequipslot() : data_->pveequipslot(); }
    HeroPower::TrialHero figures() const;  // for the trials as he is; change it to see what a step brings
    double addition(int addid) const;      // as a leader on his present post

    // Times of what he is busy with: an adventure, his death, or what his live skill does.
    TimeInfoPtr adventure() const;
    TimeInfoPtr revival() const;
    TimeInfoPtr liveSkillTime() const;
    const tutorial::HeroSkillDataPB* liveSkill() const;  // nothing while it is closed
    bool needsPost(int other) const;  // for a live skill that is at work, and would do nothing on the other post

private:
    TimeInfoPtr part(bool isThere, TimeInfo* timeInfo) const;

    std::int64_t owner_;
    int othersPost_ = 0;
    std::shared_ptr<tutorial::HeroData> data_ = std::make_shared<tutorial::HeroData>();
    TimerItem timers_[3];
};
