#pragma once

#include "app/constant/WholeDefineGuide.h"
#include "engine/base/Clock.h"
#include "engine/using.h"

#include <string>

// A step that only a film's owner can show. He hears of it, and answers by GuideMovie::playeMovieNext().
struct MovieParam {
    std::string name;
    Duration time{};
    Vec2 pos{};
    int number = 0;
};
struct event_movie_callback {
    MovieParam param;
};

// One step of a film. Each type reads its own columns.
struct MovieStep {
    GuideStepType type;
    Duration time{};                // of a pause or a fade; words without one wait for a tap
    std::string language_packs{};   // the key of what is said
    int modelID = 10000;            // who says it
    bool isRight = false;           // where he stands
    int heroid = 0;                 // who is shown
    Duration forceEndTime{};        // after which he, or a long text, goes without a tap
    Duration scroll_time{1};        // in which a long text rolls to its end
    Duration start_time{};          // before it begins to; none: it stays
    std::string soundInfo{};        // with what is said; before a long text it silences all others
    bool nobackground = false;      // what is pointed at isn't lit
    std::string target{};           // the name of what is to be tapped
    MovieParam param{};             // of type_movie_callback
};
