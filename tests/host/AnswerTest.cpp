/*
 * Sends the question of each answer that the features register and expects a reply within one turn
 * that reports a fault. A question that carries a record goes out first with a body nobody can
 * parse, and then again, like the questions without a record, to a handler that throws. errorIn
 * takes the error out of a reply whose type is known only at run time.
 */
#include "TestCity.h"

#include "app/constant/ErrDefine.h"
#include "host/core/Feature.h"

#include <google/protobuf/dynamic_message.h>
#include <google/protobuf/stubs/logging.h>

#include <algorithm>

namespace {

// The first of the four field names that the record has decides. A record with none of them yields
// Err_None, so the comparison with Err_Fault fails.
int errorIn(CommandMessage answer, const google::protobuf::Descriptor* record)
{
    // A factory must outlive the messages made from its prototypes, so it is declared first.
    google::protobuf::DynamicMessageFactory factory;
    const std::unique_ptr<google::protobuf::Message> message{factory.GetPrototype(record)->New()};
    answer.ReadPb(*message);
    for (const char* name : {"err", "error", "result", "actionBack"})
        if (const auto* const field = record->FindFieldByName(name))
            return message->GetReflection()->GetInt32(*message, field);
    return ErrDefine::Err_None;
}

}

TEST_CASE("every question is answered at once with an error when it can't be read, or its handler fails")
{
    TestCity city;
    city.host->limits() = NetServer::Limits::none();
    engine::setErrorHandler([](const std::string&) {});
    const google::protobuf::LogSilencer quiet;
    const auto check = [&](const CommandMessage& question, const AnswerForm& form) {
        // Otherwise an earlier answer to the same question could be taken for this one.
        city.player.heard.clear();
        city.player.net().sendCmdP(question);
        city.turn();
        city.player.listen();
        const auto answer = std::ranges::find_if(city.player.heard, [&](const CommandMessage& message) {
            return message.Cmd() == form.group && message.Action() == form.action;
        });
        REQUIRE(answer != city.player.heard.end());
        // Without a record there is no field to look into, so a body that isn't empty has to do.
        CHECK((form.record ? errorIn(*answer, form.record) == ErrDefine::Err_Fault : !answer->body().empty()));
    };
    for (const Feature* feature : Feature::all())
        for (const auto& [key, handler] : feature->answers) {
            const int number = key.second;
            CAPTURE(number);
            const CommandMessage question{key.first, number};
            const AnswerForm& form = city.host->handlerOf(question)->form;
            if (!form.writeError)
                continue;
            if (handler.record) {
                CommandMessage broken = question;
                // A lone 0xff announces a further byte that never comes, so no record can be
                // parsed from it.
                broken.WriteBinary("\xff");
                check(broken, form);
            }
            // Replaced only now, so that the broken question above still goes to the feature's own
            // handler.
            city.host->answerInstead(number, [](Request&, CommandMessage&) { throw std::logic_error{"a fault"}; });
            check(question, form);
        }
}
