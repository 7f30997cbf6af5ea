/*
 * Turns a text into the player's language through a web service. ask looks in a table kept in
 * memory first; on a miss it signs and sends a request, and translatedIn digs the result out of
 * the reply before it is stored and handed to the callback. Whether a service is offered and
 * whether lines are translated by themselves is read afresh from the settings and preferences.
 */
#include "app/util/Translation.h"

#include "app/component/global.h"
#include "app/models/httpnet/HttpCmd.h"
#include "app/util/Languages.h"
#include "engine/Device.h"
#include "engine/Preferences.h"
#include "engine/base/LookUp.h"
#include "launcher/Launcher.h"

#include <nlohmann/json.hpp>

#include <map>
#include <utility>

namespace translation {

namespace {

constexpr auto automaticKey = "TransLanguage";

// By language and text: who changes the language wants another translation.
std::map<std::pair<std::string, std::string>, std::string>& known()
{
    static std::map<std::pair<std::string, std::string>, std::string> all;
    return all;
}

std::string translatedIn(const std::string& body)
{
    // With exceptions off, a malformed body parses to a discarded value, which is no object and so
    // yields an empty text.
    const auto answer = nlohmann::json::parse(body, nullptr, false);
    const auto results = answer.is_object() ? answer.find("trans_result") : answer.end();
    if (!answer.is_object() || results == answer.end() || !results->is_array() || results->empty() || !results->front().is_object())
        return {};
    const auto text = results->front().find("dst");
    return text != results->front().end() && text->is_string() ? text->get<std::string>() : std::string{};
}

}

bool isOffered()
{
    return !Launcher::setting("translateApp2").empty();
}

bool isAutomatic()
{
    return isOffered() && engine::preferences().text(automaticKey, "no") != "no";
}

void setAutomatic(bool isOn)
{
    engine::preferences().set(automaticKey, isOn ? "yes" : "no");
}

void ask(const std::string& text, std::function<void(const std::string&)> done)
{
    // Copied before the request, so the reply is filed under the language asked for even if the
    // player switches meanwhile.
    const std::string language{functionCommon::getBaiduChatLanguageSubfix()};
    if (const auto* const found = engine::lookUp(known(), {language, text}))
        return done(*found);
    const std::string signature =
        engine::md5(Launcher::setting("translateApp2") + text + Launcher::setting("translateSalt2") + Launcher::setting("translateSecret2"));
    HttpCmd::request(gNetAddress::REQUEST_BAIDU_TRANSLATE_LINK(text, language, signature), [=](const HttpCmd::Reply& reply) {
        const std::string translated = reply.succeeded() ? translatedIn(reply.body) : std::string{};
        // An empty result is not stored, so a later call for this text sends a new request.
        if (translated.empty())
            return;
        known()[{language, text}] = translated;
        done(translated);
    });
}

}
