/*
 * Keeps one row for each guide a player has finished and tells the client which they are. A
 * finished step is checked against the known range, stored and sent back; a player on a host that
 * doesn't teach gets the rows as a gift instead. A missing row means that the guide is still to
 * come.
 */
#include "app/constant/WholeDefineGuide.h"
#include "app/constant/globalcmd.h"
#include "host/core/Feature.h"
#include "host/core/Host.h"
#include "proto/StepStatePB.pb.h"

#include <string>

// Which of the tutorial's guides a player has been through.
namespace {

// The two ends come from different enums but are used as one run of numbers, and skipAll() fills
// in each number between them.
constexpr int firstGuide = guideID::op_UnlockBeiFeng;
constexpr int lastGuide = newGuideID::op_Tavern;

void add(const Request& request, int guide)
{
    // Finishing the same guide again changes nothing, thanks to the primary key.
    request.db().run("INSERT OR IGNORE INTO guide (player, guide) VALUES (?, ?)", request.player, guide);
}

void tell(Request& request)
{
    tutorial::StepStatePB answer;
    auto row = request.db().query("SELECT guide FROM guide WHERE player = ?", request.player);
    while (row.step()) {
        auto* step = answer.add_stepstate();
        step->set_step(row.get<int>(0));
        step->set_state(true);
    }
    request.reply(answer);
}

void finish(Request& request, const tutorial::StepStatePB& wish)
{
    tutorial::StepStatePB answer;
    for (const auto& step : wish.stepstate()) {
        // A step outside the range is dropped without an error, and the answer lists only those
        // that were stored.
        if (step.step() < firstGuide || step.step() > lastGuide)
            continue;
        add(request, step.step());
        auto* known = answer.add_stepstate();
        known->set_step(step.step());
        known->set_state(true);
    }
    request.reply(answer);
}

// Whoever isn't taught knows it all: again when lessons have been added. Among friends he is asked for a name all the same.
void skipAll(Request& request)
{
    if (request.host().teaches)
        return;
    for (int guide = firstGuide; guide <= lastGuide; ++guide)
        if (guide != guideID::op_Rename || !request.host().isShared)
            add(request, guide);
}
// The last number is part of the name, so a larger lastGuide makes this another gift.
const Gift skipped{"guides to " + std::to_string(lastGuide), skipAll};

const Feature guides{R"(
    CREATE TABLE IF NOT EXISTS guide (
        player INTEGER NOT NULL,
        guide INTEGER NOT NULL,
        PRIMARY KEY (player, guide)) WITHOUT ROWID;
)",
                     {{{CMD_GAME_GUILD, CTS_GUILD_UPDATE_STEP}, handle<tutorial::StepStatePB>(tell)},
                      {{CMD_GAME_GUILD, CTS_GUILD_FINISH_STEP}, handle(finish).answeredLike(CTS_GUILD_UPDATE_STEP)}}};

} // namespace
