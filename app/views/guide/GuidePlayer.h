#pragma once

#include "app/component/Guide.h"
#include "app/config/GuideSteps.h"
#include "app/models/guide/GuideMgr.h"
#include "app/views/guide/GuideMovie.h"
#include "app/views/guide/Lead.h"
#include "engine/base/Scheduler.h"

#include <map>
#include <optional>
#include <set>

// Leads the player: to the tasks that he taps, and through the lessons. The first lessons follow one another; every other one
// begins when the strip names its task, never two at once. It goes by the names of what is to be tapped, so a lesson survives
// whatever the player does in between, other scenes and lost lines. Beside them stand hints, which are in nobody's way.
class GuidePlayer final : public Node, public Guide {
public:
    static void start();   // by each main screen; the first one makes it
    static void finish();  // with the program

    GuidePlayer();
    ~GuidePlayer() override;

    void lead(Way way) override;
    void advised(int task) override;
    bool beginLesson(int task) override;
    bool GuideIsFinish(int guideID) const override;
    void doNextStepGuide() override;
    void SetGuidePlayerAction(int guideID, int step, std::function<void()> action) override;
    bool isTeaching() const override { return guide_ != 0; }
    bool isLeading() const override { return guide_ || lead_; }
    bool skipLesson() override { return overlay_.skip(); }

private:
    void tick();
    void takeTap(Vec2 point);
    bool isInterrupted() const;
    bool isInBattle() const;
    void idle();
    bool beginAdvised();
    void followTask();

    static int speaker(int hero);
    void hint();
    void findEnds();
    bool pointOut(int guide);  // false: nothing of this hint is before the player
    bool isDue(int hint) const;
    void heedHint();
    void noticeFound(Vec2 point);
    void acceptInvitation();

    void begin(int guide);
    void teach();
    void doNextStep();
    void speak(const GuideStep& step);
    void playAction(const GuideStep& step);
    void playFilm(const GuideStep& step);
    void teachTaps();
    void goTo(std::size_t step);
    void tellLeft(std::size_t until);
    void end();
    void leaveLesson();
    bool hasShownFirstWords() const;
    void skip();
    void holdFight(bool isHeld);
    std::size_t endOfTaps() const;
    const GuideStep& wordsFor(const GuideStep& step) const;
    std::size_t endOfMoment() const;

    GuideMgr& guideMgr_;
    GuideOverlay& overlay_;
    std::map<std::pair<int, int>, std::function<void()>> actions_;  // by lesson and step
    std::optional<Lead> lead_;
    int advised_ = 0;
    int named_ = 0;  // the same, kept when its lesson has begun
    Duration namedFor_{};

    int guide_ = 0;  // 0: no lesson
    std::size_t step_ = 0;
    std::size_t told_ = 0;  // steps of which the statistics know
    Duration inStep_{};
    bool isSpeaking_ = false;
    bool isFighting_ = false;
    std::set<std::size_t> answered_;  // places of the way that were tapped
    NodeRef<> heldField_;
    std::optional<Duration> leftAt_;  // the game lies behind another program
    bool hasForgotten_ = false;       // what was said before that
    int triesInVain_ = 0;  // taps at the same place of the way
    std::size_t triedPlace_ = 0;

    const GuideStep* hint_ = nullptr;  // what is pointed at beside the player's way
    Rect hinted_{};
    std::span<const GuideStep* const> followed_;  // the rest of a hint that the player has set out to follow
    std::map<int, Rect> ends_;           // where hints end that the player has before him
    std::map<int, std::size_t> heeded_;  // steps of a hint that he has followed since the login
    std::map<int, Duration> pointedOut_;     // since the login
    int pages_ = 0;         // that were open then
    Duration sinceHint_{};  // since somebody looked for one
    Duration invited_{};    // to an alliance, this login

    Duration waited_{};  // for a lesson that can't begin yet
    Listener ticks_;
    Listener taps_;
    Listener leaves_, returns_;
};
