/*
 * Maps questions, by group and action, to handlers that look nothing up and change nothing. Each
 * handler sends one message in the question's group under the action of its answer: those from
 * empty() send no content, those from echo() the content of the question. The map is built once,
 * at the first call, and shared from then on.
 */
#include "host/core/EmptyAnswers.h"

#include "app/constant/globalcmd.h"

namespace {

void push(Request& request, int group, int action, std::string_view body)
{
    CommandMessage answer{group, action, request.player};
    answer.WriteBinary(body);
    request.send(std::move(answer));
}

Handler empty(int group, int action)
{
    // Captures by value, because the handler outlives this call. It names no record and no form
    // for errors.
    return {[=](Request& request, CommandMessage&) { push(request, group, action, {}); }};
}

// Pages and lists of a kind repeat what was asked for.
Handler echo(int group, int action)
{
    return {[=](Request& request, CommandMessage& wish) {
        // A question without a body has nothing to read, so it gets an empty answer.
        push(request, group, action, wish.AtEnd() ? std::string_view{} : wish.ReadBinary());
    }};
}

} // namespace

const Feature::Answers& emptyAnswers()
{
    static const Feature::Answers answers = [] {
        Feature::Answers all;
        // Entering the same question twice would keep only the later line.
        const auto add = [&all](int group, int wish, int answer) { all[{group, wish}] = empty(group, answer); };
        const auto repeat = [&all](int group, int wish, int answer) { all[{group, wish}] = echo(group, answer); };

        add(CMD_TROOP_MODULE, CTS_TROOP_PRODUCT_DATA, STC_TROOP_PRODUCT_DATA_BACK);
        add(CMD_TROOP_MODULE, CTS_REQUEST_CURE_TROOP_LIST, STC_REQUEST_CURE_TROOP_LIST_BACK);
        add(CMD_EQUIP_CARD, CTS_REQUEST_UPGRADE_PVPEQUIP_DATA, STC_REQUEST_UPGRADE_PVPEQUIP_DATA_BACK);
        add(CMD_HERO_MODULE, CTS_REQUEST_PVESKILLPOINT_DATA, STC_REQUEST_PVESKILLPOINT_DATA_BACK);
        add(CMD_HERO_TARVEN_MODULE, CTS_HERO_TARVEN_RECRUIT_INFO, STC_HERO_TARVEN_RECRUIT_INFO_BACK);

        add(CMD_GAME_MAIL, CTS_MAIL_GET_MAIL_LIST, STC_MAIL_GET_MAIL_LIST_BACK);
        add(CMD_GAME_MAIL, CTS_MAIL_GET_COLLECT_MAIL_LIST, STC_MAIL_GET_COLLECT_MAIL_LIST_BACK);
        add(CMD_GAME_MAIL, CTS_MAIL_GET_NEW_MAIL_SIZE, STC_MAIL_GET_NEW_MAIL_SIZE_BACK);


        add(CMD_GAME_TASK, CTS_TASK_GET_TASK_LIST, STC_TASK_GET_TASK_LIST_BACK);
        add(CMD_GAME_TASK, CTS_REQUEST_LIMIT_CHALLENGE, STC_REQUEST_LIMIT_CHALLENGE_BACK);
        // The one answer here that repeats its question.
        repeat(CMD_QUEST_MODULE, CTS_GET_QUESTLIST, STC_GET_QUESTLIST_BACK);
        add(CMD_ACHIEVEMENT_MODULE, CTS_GET_ACHIEVEMENT_LIST, STC_GET_ACHIEVEMENT_LIST_BACK);

        add(CMD_GAME_ZONEBATTLE, CTS_REQUEST_ZONEDATA, STC_REQUEST_ZONEDATA_BACK);
        add(CMD_GAME_ZONEBATTLE, CTS_REQUEST_PVEHERO_ZONEDATA, STC_REQUEST_PVEHERO_ZONEDATA_BACK);
        add(CMD_GAME_ZONEBATTLE, CTS_GET_HEROFORMATIONS, STC_GET_HEROFORMATIONS_BACK);
        add(CMD_GAME_ARENA_IN_MAIN_MODULE, CTS_ARENA_DATA_REQUEST, STC_ARENA_DATA_REQUEST_BACK);

        return all;
    }();
    return answers;
}
