/*
 * Fills a test's mailbox and raises its scouting, both from the host's side, and then waits a
 * second so that the client has heard of it.
 */
#pragma once

#include "tests/game/TestScreen.h"

#include "app/constant/WholeDefine.h"
#include "app/views/mail/ExampleLetters.h"
#include "host/core/Goods.h"
#include "host/mail/PostOffice.h"
#include "host/technology/HostResearch.h"

// One letter of each kind, so that boxes and lists have something to show.
inline void writeLetters(TestScreen& game)
{
    const auto all = {exampleLetters::battle, exampleLetters::gift,     exampleLetters::message, exampleLetters::scouted, exampleLetters::warning,
                      exampleLetters::help,   exampleLetters::gathered, exampleLetters::fallen,  exampleLetters::ranking};
    game.onHost([&](Request& request) {
        for (const auto& example : all) {
            tutorial::Mail letter = *example();
            // The kind is taken from the letter itself, so the two can't disagree.
            mail::send(request, request.player, letter.messagetype(), letter);
        }
    });
    game.wait(std::chrono::seconds{1});
}

// So that scouts' reports say more.
inline void learnToScout(TestScreen& game, int level)
{
    game.onHost([level](Request& request) {
        // Replaces a row that is already there, so a test may call this again with another level.
        request.db().run("INSERT OR REPLACE INTO technology (player, id, lv, state, job) VALUES (?, ?, ?, 0, 0)", request.player,
                         WholeDefine::InvestigateTec, level);
        const HostResearch research{request};
        // Writing the table tells the client nothing, so the update is sent by hand, and only
        // after the write, since it is read back from there.
        Goods{request}.tellUpdate(research.message(*research.find(WholeDefine::InvestigateTec)));
    });
    game.wait(std::chrono::seconds{1});
}
