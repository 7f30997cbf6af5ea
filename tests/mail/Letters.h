#pragma once

#include "tests/game/TestScreen.h"

#include "app/controllers/mail/ExampleLetters.h"
#include "host/mail/PostOffice.h"

// One letter of each kind, so that boxes and lists have something to show.
inline void writeLetters(TestScreen& game)
{
    const auto all = {exampleLetters::battle, exampleLetters::gift, exampleLetters::message, exampleLetters::scouted, exampleLetters::warning,
                      exampleLetters::help, exampleLetters::gathered, exampleLetters::fallen, exampleLetters::ranking};
    game.onHost([&](Request& request) {
        for (const auto& example : all) {
            tutorial::Mail letter = *example();
            mail::send(request, request.player, letter.messagetype(), letter);
        }
    });
    game.wait(std::chrono::seconds{1});
}
