#pragma once

#include "app/constant/ObjectId.h"
#include "app/logic/battle/RoundBattle.h"
#include "host/troop/Troops.h"
#include "proto/MailPB.pb.h"

#include <span>
#include <vector>

struct Leader {
    int troop;
    ObjectId hero;
};

// One army of one player, or monsters that belong to nobody.
struct Party {
    PlayerId player = 0;
    std::int64_t army = 0;  // 0: those on the wall of his city
    std::vector<Leader> leaders{};
    std::vector<RoundBattle::Troops> monsters{};
    double shelter = 0;  // what the place where it camps adds to its defence
};

struct Battle {
    bool attackersWin = false;
    tutorial::MailBattleResultPB result;  // as the attackers see it
    std::vector<troops::Fate> attackers;  // party by party
    std::vector<troops::Fate> defenders;
    std::vector<double> shares;  // party by party, of the attackers' men: so much of the victory is theirs
};

// Armies meet here and nowhere else: whoever falls leaves the ledger, the record is kept, and what follows for winners and
// losers is set off.
namespace battles {

Battle fight(Request& request, std::span<const Party> attackers, std::span<const Party> defenders, const RoundBattle::Field& field);

}
