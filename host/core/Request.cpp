/*
 * Holds answers to the form that their handler declares. Group and action come from that form, and
 * an answer in another record, or none where one is due, is an error in the program. Refusals are
 * thrown, with the finished error answer inside if somebody waits for it.
 */
#include "host/core/Request.h"

#include "app/constant/globalcmd.h"
#include "host/core/Feature.h"

#include <fmt/format.h>

CommandMessage AnswerForm::refusal(PlayerId player, int err) const
{
    CommandMessage answer{group, action, player};
    writeError(answer, err);
    return answer;
}

CommandMessage Request::emptyAnswer(const google::protobuf::Descriptor* record) const
{
    // The form is also dropped for handlers that have no writeError, so these can't begin an
    // answer either.
    if (!form_)
        throw std::logic_error{"an answer that nobody waits for"};
    if (record != form_->record)
        throw std::logic_error{fmt::format("an answer ({}, {}) in another record than its handler names", form_->group, form_->action)};
    return {form_->group, form_->action, player};
}

void Request::reply(CommandMessage answer)
{
    sendGoods();
    send(std::move(answer));
    markAnswered();
}

void Request::refuse(int err) const
{
    throw Refused{form_ ? std::optional{form_->refusal(player, err)} : std::nullopt, err};
}

void Handler::answer(Request& request, CommandMessage& question) const
{
    function(request, question);
    // A refusal never gets this far, as it leaves the handler's function as an exception.
    if (form.writeError && !request.isAnswered())
        throw std::logic_error{fmt::format("({}, {}) stays without an answer", question.Cmd(), question.Action())};
}

void checkLists(const google::protobuf::Message& record)
{
    // 5000 entries pass, 5001 don't. Counted are the lists of this record itself, not those inside
    // its nested records.
    constexpr int longest = 5000;
    std::vector<const google::protobuf::FieldDescriptor*> fields;
    record.GetReflection()->ListFields(record, &fields);
    for (const auto* field : fields)
        if (field->is_repeated() && record.GetReflection()->FieldSize(record, field) > longest)
            throw BadMessage{"a list without an end"};
}

// Changes the handler in place and moves it out, so it can be chained onto one that is just being
// made.
Handler Handler::answeredLike(int question) &&
{
    form.action = answerOf(question);
    return std::move(*this);
}

Handler Handler::answeredIn(int group) &&
{
    form.group = group;
    return std::move(*this);
}
