/*
 * Lets one page answer the same question over two ways. Over HTTP `answerSigned` takes the player
 * from the signed data, while `answerInGame` uses the request that the game's own line already
 * has. Both find the page by its path, split the data with its separator and hand the parts to its
 * `answer`.
 */
#include "host/web/PlayerPage.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "host/core/Feature.h"
#include "host/core/Host.h"
#include "host/web/SignedQuery.h"
#include "proto/ServicePB.pb.h"

#include <nlohmann/json.hpp>

#include <algorithm>

namespace {

const PlayerPage* pageAt(std::string_view path)
{
    const auto& pages = PlayerPage::all();
    const auto found = std::ranges::find(pages, path, &PlayerPage::path);
    return found == pages.end() ? nullptr : *found;
}

WebReply answerSigned(Host& host, const WebQuery& query)
{
    // Never null here: `answerWeb` sets "service" to the path it matched, and the page's
    // constructor registered that path.
    const PlayerPage& page = *pageAt(query.at("service"));
    const auto question = readSigned(host, query, page.separator, page.playerPart);
    if (!question)
        return {403, "{}"};
    std::string answer;
    // The answer is sent only if `perform` reports success; otherwise the asker gets 503 and the
    // text is dropped.
    const bool isKept = host.perform(question->player, [&](Request& request) { answer = page.answer(request, question->parts).dump(); });
    return isKept ? WebReply{200, answer} : WebReply{503, "{}"};
}

void answerInGame(Request& request, const tutorial::ServicePB& question)
{
    const PlayerPage* const page = pageAt(question.path());
    if (!page)
        request.refuse(ErrDefine::Err_Fault);
    const auto parts = splitQuery(question.data(), page->separator);
    // `playerPart` counts from 0, so a page with 1 needs at least two parts.
    if (parts.size() <= page->playerPart)
        request.refuse(ErrDefine::Err_Fault);
    tutorial::ServicePB answer;
    answer.set_data(page->answer(request, parts).dump());
    request.reply(answer);
}

const Feature services{"", {{{CMD_EVENT_MODULE, CTS_ASK_SERVICE}, handle(answerInGame)}}};

} // namespace

PlayerPage::PlayerPage(std::string_view path, std::string_view separator, std::size_t playerPart, Answer answer)
    : Registry(this, path), path(path), separator(separator), playerPart(playerPart), answer(answer), overHttp_(path, answerSigned)
{}
