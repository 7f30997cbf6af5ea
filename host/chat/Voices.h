#pragma once

#include "host/core/Request.h"
#include "proto/ChatDataPB.pb.h"

#include <optional>
#include <string>
#include <vector>

// Lords whom nobody plays say a line now and then, and fall silent where people talk. All they understand is that somebody
// has done or written something.
namespace voices {

// As L_PeopleLine has them.
enum class Occasion {
    Join = 1,
    Hello,
    Castle,
    Fame,
    Attacked,
    Rally,
    Home,
    Thanks,
    Throne,
    Evening,
    Away,
    Board,
    KingSpeaks,
    NewKing,
    EmptyThrone,
    Conqueror,
    Challenge,
    Repelled,
    Plundered
};

struct Cue {
    Occasion occasion;
    PlayerId lord = 0;  // nobody in particular
    int channel = 0;    // the occasion's own
    tutorial::WordPlacePB hero{};
};

// A moment later, if nothing speaks against it then, a lord says something about this request's player.
void speak(const Request& about, const Cue& cue);

// A player has written in a talk, and the first line of his day is answered.
void hear(const Request& writer, const tutorial::ChatDataPB& line);

// The kingdom's talk on an evening before this player came, if nobody has spoken since.
void recall(const Request& newcomer, HostTime evening);

struct Spoken {
    int line;
    std::int64_t talk = 0;
    PlayerId lord = 0, player = 0;
    HostTime time{};
};
struct Speech {
    int line;
    PlayerId lord;
};
// A speech for one of these lords of a kingdom that wasn't among the last lines.
std::optional<Speech> speechFor(const Request& request, Occasion occasion, const std::vector<PlayerId>& lords, const std::vector<Spoken>& spoken);
std::string keyOf(int line);  // of its text

inline constexpr HostTime memory = std::chrono::days{30};  // no line comes again before

// Whether so many play in a kingdom that they have enough of each other.
bool hasCompany(const Request& request, int kingdom);

}
