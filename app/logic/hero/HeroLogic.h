#pragma once

#include "app/config/PairList.h"
#include "app/logic/general/GeneralLogic.h"
#include "proto/EquipPB.pb.h"
#include "proto/HeroData.pb.h"

#include <cstdint>
#include <optional>

// Conditions for the next step of a hero, or of a piece that he wears: goods, points and levels in one list. The host takes
// exactly this, pages show exactly this, and marks appear exactly when it is met.
namespace HeroLogic {

using tutorial::HeroData;
using Cond = std::optional<PairList>;  // nothing: there is no further step

// A live skill works for a while when it is called, all others always. As in the tables.
enum class SlotKind : std::uint8_t { Passive, Live };

// In the trials.
Cond nextLayer(const HeroData& hero);
Cond nextStar(const HeroData& hero);
Cond nextTrialSkill(const HeroData& hero, int skill);
Cond nextPieceLayer(int piece, int layer);

// As a leader.
Cond nextTreeSkill(const HeroData& hero, int skill);
Cond nextSlot(const HeroData& hero);
Cond nextSlotSkill(const HeroData& hero, int slot, SlotKind kind);
Cond reroll(int hero, int slot, SlotKind kind);
Cond nextLeaderPiece(int piece, int colour);
Cond nextLeaderColour(int piece, int colour);
Cond polish(const tutorial::EquipPB& piece);

// Captured and dead heroes neither grow nor fight in the trials; all others do, also on a march.
bool mayGrow(const HeroData& hero);

const tutorial::HeroSkillSoltPB* slotOf(const HeroData& hero, int slot, SlotKind kind);
int learned(const tutorial::HeroSkillListPB& skills, int skill);  // 0 when not learned

// Means for a step: what somebody owns, and what one hero has reached. `GeneralLogic::CheckCond(means, *cond)` then tells owned
// and needed of every line.
class Means final : public GoodsView {
public:
    Means(const GoodsView& goods, const HeroData& hero, double trialPoints = 0) : goods_(goods), hero_(hero), trialPoints_(trialPoints) {}

    double ownedCount(ObjectId object) const override;
    static bool isReached(int key);  // levels are reached, not used up

private:
    const GoodsView& goods_;
    const HeroData& hero_;
    double trialPoints_;
};

bool isMet(const Means& means, const Cond& cond);

}
