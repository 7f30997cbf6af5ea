#pragma once

#include "app/constant/ObjectId.h"
#include "host/core/Request.h"
#include "proto/MailPB.pb.h"

#include <optional>

namespace prison {

struct Prisoner {
    int index = 0;  // never comes back, or a late order would meet the next hero
    PlayerId owner = 0;
    ObjectId hero;
    int lv = 0;
    HostTime since{};
};
std::optional<Prisoner> find(const Request& captor, int index);

// Puts another player's hero into the prison of `captor`. False if he stays free: there is no room, or he is too good for it.
bool capture(Request& captor, PlayerId owner, ObjectId hero);

// After a battle between players: of the leaders who have lost, the one whose men were struck worst, if it was half of them.
void catchLeader(Request& request, const tutorial::MailBattleResultPB& battle);

// The owner has stormed the captor's city: his heroes go home with him.
void rescue(Request& captor, PlayerId owner);

void empty(Request& captor);  // nobody guards it any more

}
