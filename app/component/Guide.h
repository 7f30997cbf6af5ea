#pragma once

#include "app/constant/WholeDefineGuide.h"

#include <functional>
#include <string>
#include <vector>

// The names of what a player taps one after the other to get somewhere, as the layouts and their screens give them: "btn_x",
// "ring/btn_upgrade" for one below another, "field_357_*" for any of that name.
using Way = std::vector<std::string>;

// The guide leads the player by the hand, for tasks and lessons alike. Screens know nothing of it: he goes by their names.
// Until somebody leads, every lesson is finished.
class Guide {
public:
    virtual ~Guide() = default;

    // Puts the hand at the furthest of these that a finger can reach, until the last is tapped. An empty way ends it.
    virtual void lead(Way /*way*/) {}
    virtual void advised(int /*task*/) {}  // the strip names it
    // Whoever sets out for what the strip names before its lesson has begun is taught on the way; false: there is no lesson.
    virtual bool beginLesson(int /*task*/) { return false; }

    virtual bool GuideIsFinish(int /*guideID*/) const { return true; }
    virtual bool isTeaching() const { return false; }  // a lesson is under way
    virtual bool isLeading() const { return false; }   // a lesson, or a hand on its way
    virtual bool skipLesson() { return false; }        // as its button "Skip" does; false: there is none

    // A step that waits for a screen ends when the screen says so.
    virtual void doNextStepGuide() {}
    virtual void SetGuidePlayerAction(int /*guideID*/, int /*step*/, std::function<void()> /*action*/) {}  // what a step does there

    // Windows that open by themselves would be in the way of the first lessons.
    bool letsWindowsPopUp() const { return GuideIsFinish(guideID::op_Taskbar) && !isTeaching(); }
};

// Beside a feature: whether what a lesson or a hint leads to can be done this minute. Without one it always can.
//
//     const GuideCheck points{guideID::op_AddSkill, [] { return heroMgr().heroWithSkillPoints() != 0; }};
struct GuideCheck {
    using CanFollow = bool (*)();

    GuideCheck(int guideID, CanFollow canFollow);

    static bool canFollow(int guideID);
};

Guide& guide();
void useGuide(Guide* guide);  // nullptr: none any more
