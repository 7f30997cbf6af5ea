#pragma once

#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "host/core/Feature.h"
#include "proto/AllianceBasePB.pb.h"

// Nearly all that players ask about alliances is one record with an error code in its answer, whose number follows the
// question's:
//
//     int dismiss(Request& request, const tutorial::AllianceBasePB& wish, tutorial::AllianceBasePB& answer);
//     const Feature feature{"", {allianceQuestion<CTS_ALLIANCE_DISMISS, dismiss>()}};
//
// The answer repeats whom and what it was about, so that nobody has to remember his questions.
template <int action, int (*answerOf)(Request&, const tutorial::AllianceBasePB&, tutorial::AllianceBasePB&), int group = CMD_GAME_ALLIANCE>
Feature::Answers::value_type allianceQuestion()
{
    constexpr int back = action + 1;
    return {{group, action}, handle<tutorial::AllianceBasePB>(
                                 +[](Request& request, const tutorial::AllianceBasePB& wish) {
                                     tutorial::AllianceBasePB answer;
                                     answer.set_cid(wish.has_cid() ? wish.cid() : request.player);
                                     answer.set_pid(wish.pid());
                                     answer.set_aid(wish.aid());
                                     answer.set_name(wish.name());
                                     answer.set_sign(wish.sign());
                                     answer.set_isautojoin(wish.isautojoin());
                                     const int error = answerOf(request, wish, answer);
                                     if (error != ErrDefine::Err_None)
                                         request.refuse(back, answer, error);
                                     request.reply(back, answer);
                                 },
                                 back)};
}
