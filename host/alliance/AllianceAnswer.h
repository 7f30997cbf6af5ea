#pragma once

#include "host/core/Feature.h"
#include "proto/AllianceBasePB.pb.h"

// Nearly all that players ask about alliances is one record with an error code in its answer:
//
//     int dismiss(Request& request, const tutorial::AllianceBasePB& wish, tutorial::AllianceBasePB& answer);
//     const Feature feature{"", {{{CMD_GAME_ALLIANCE, CTS_ALLIANCE_DISMISS}, handle(allianceAnswer<dismiss>)}}};
//
// The answer repeats whom and what it was about, so that nobody has to remember his questions.
template <int (*find)(Request&, const tutorial::AllianceBasePB& wish, tutorial::AllianceBasePB& answer)>
void allianceAnswer(Request& request, const tutorial::AllianceBasePB& wish)
{
    tutorial::AllianceBasePB answer;
    answer.set_cid(wish.has_cid() ? wish.cid() : request.player);
    answer.set_pid(wish.pid());
    answer.set_aid(wish.aid());
    answer.set_name(wish.name());
    answer.set_sign(wish.sign());
    answer.set_isautojoin(wish.isautojoin());
    if (const int error = find(request, wish, answer))
        request.refuse(answer, error);
    request.reply(answer);
}
