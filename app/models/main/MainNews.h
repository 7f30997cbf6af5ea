#pragma once

#include "engine/base/Signal.h"
#include "proto/SingleDataPB.pb.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

// Parts of the main screen that show what a manager knows.
namespace main_part {
enum MainPart : int { Tasks, Trials, Mail, Alliance, Chat, Rewards, AllianceHelp, Head, Offer, CastleReward };
}
using main_part::MainPart;

// The limited offer on the header's gold button.
struct RechargeOffer {
    int activityID = 0;
    bool isFixed = false;  // sold at any time
    std::int64_t secondsLeft = 0;
};

// Where the player was when he left the main screen for a battle.
struct BattleReturn {
    bool isOnWorldMap = false;
    std::optional<tutorial::MapPointPB> tile{};
    std::function<void()> then{};  // opens the screens that he came from
};

// What the main screen asks of managers that it doesn't know. Each tells here what it has, and announces every change
// with refresh(). Until then the answers are those of an uneventful day.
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

    // Set by a manager in its constructor.
    std::function<int()> heroWithSkillPoints;  // the first one's object id, or 0; not set while there are no heroes
    std::function<bool()> forgetHeroUp = [] { return false; };    // the growth that was shown; was there one?
    std::function<void(bool isAnew)> offerTroopNews;  // event_open_troop_unlock_and_update answers
    // Whether the reward of this castle level still waits. Not set while there is no such shop; announced as CastleReward.
    std::function<bool(int level)> hasCastleReward;
    std::function<std::optional<RechargeOffer>()> offer = [] { return std::nullopt; };
    std::function<void()> refreshOffers = [] {};

    std::function<void()> requestAchievements = [] {};
    std::function<void()> recommendAlliance = [] {};  // answered by event_push_alliance

    std::optional<BattleReturn> battleReturn;  // set on the way into a battle; the next main screen takes it

    // The list of things to do.
    std::function<void()> refreshToDoList = [] {};
    std::function<void(bool isOn)> letRemind = [](bool) {};                          // may it speak up by itself?
    std::function<void(int cate, bool isDaily)> suggestRevenge = [](int, bool) {};  // if it may
};

MainNews& mainNews();
