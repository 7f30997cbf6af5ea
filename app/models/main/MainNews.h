#pragma once

#include "engine/base/Signal.h"
#include "proto/SingleDataPB.pb.h"

#include <cstdint>
#include <functional>
#include <optional>

// Parts of the main screen that show what a manager knows.
namespace main_part {
enum MainPart : int { Tasks, Trials, Mail, Alliance, Chat, Rewards, AllianceHelp, Head, Offer, CastleReward };
}
using main_part::MainPart;

// Where the player was when he left the main screen for a battle.
struct BattleReturn {
    bool isOnWorldMap = false;
    std::optional<tutorial::MapPointPB> tile{};
};

// News that wait for the player behind the buttons of the main screen.
class MainNews {
public:
    // Beside a manager's class, in its .cpp: how much waits for the player in one part. Several managers add up.
    //
    //     const MainNews::Count unread{MainPart::Mail, [] { return MailLogic::GetNewSize(MailType::ALL_MAIL); }};
    struct Count {
        Count(int part, std::function<int()> count);
    };
    static int count(int part);

    void refresh(int part) { changed.dispatch(part); }
    engine::Signal<int> changed;

    std::optional<BattleReturn> battleReturn;  // set on the way into a battle; the next main screen takes it
    bool isNewDay = false;  // until a main screen has asked for all that comes with it
    bool isWhole = false;   // a main screen has asked for everything since the login
};

MainNews& mainNews();
