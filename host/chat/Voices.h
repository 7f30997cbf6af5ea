#pragma once

#include "host/core/Request.h"
#include "proto/ChatDataPB.pb.h"

// Lords whom nobody plays say a line now and then, and fall silent where people talk. All they understand is that somebody
// has done or written something.
namespace voices {

// As L_PeopleLine has them.
enum class Occasion { Join = 1, Hello, Castle, Fame, Attacked, Rally, Home, Thanks, Throne, Evening, Away, Board };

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

}
