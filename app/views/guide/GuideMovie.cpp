/*
 * Plays a film as a list of steps, one after another. playeMovie() stores the steps and starts the
 * first. begin() shows a step and, for most types, arranges what ends it: a tap, a timer, an event
 * or the end of a fade. These lead back to playeMovieNext(), which clears the old step away and
 * begins the next one. After the last step, or when somebody skips, endMovie() resets everything
 * and calls the owner's callback. Which film plays and which type of guide leads the player is
 * kept once for the whole program, so both ways out, endMovie() and onCleanup(), have to put the
 * type back.
 */
#include "app/views/guide/GuideMovie.h"

#include "app/component/gViewEvent.h"
#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/constant/DrawingOrder.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/guide/GuideMgr.h"
#include "app/util/Sounds.h"
#include "app/views/guide/MovieDialogues.h"
#include "engine/node/Action.h"
#include "engine/node/Input.h"
#include "engine/widget/ColorLayer.h"

#include <fmt/core.h>

using namespace std::chrono_literals;

namespace {

constexpr Placement everywhere{.left = 0, .right = 0, .top = 0, .bottom = 0};

// It may still refer to a film that has ended, so playing() also asks for moviePlaying_.
NodeRef<GuideMovie> playingFilm;
std::string_view currentType = guideType::nodeType;

// One step of each type. What an owner would show goes on by itself.
std::unique_ptr<GuideMovie> example()
{
    constexpr int hero = 10003;
    auto film = std::make_unique<GuideMovie>();
    // Plays the owner's part. begin() sets no timer for type_movie_callback, so without an answer
    // the film would stand still at the step named "delay".
    film->keep(gViewEvent.addEventListener<event_movie_callback>([film = film.get()](const auto&) { film->playeMovieNext(); }));
    film->whenEntered([film = film.get()] {
        film->playeMovie(
            guideID::op_Welcome,
            {{.type = GuideStepType::type_fadein_black_screen, .time = 1s},
             {.type = GuideStepType::type_fadein_screen, .time = 1s},
             {.type = GuideStepType::type_dialogue, .language_packs = "guide_dialogue_step_139_1"},
             {.type = GuideStepType::type_dialogue_movie, .time = 3s, .language_packs = "movie_guide_dialog_02", .modelID = 10004, .isRight = true},
             {.type = GuideStepType::type_delay, .time = 1s},
             {.type = GuideStepType::type_movie_callback, .param = {.name = "delay"}},
             {.type = GuideStepType::type_showhero, .heroid = hero},
             {.type = GuideStepType::type_showhero_armature, .heroid = hero, .forceEndTime = 20s},
             {.type = GuideStepType::type_dialogue_scroll,
              .language_packs = "movie_guide_chronicle",
              .forceEndTime = 20s,
              .scroll_time = 8s,
              .start_time = 3s},
             {.type = GuideStepType::type_shade, .target = "btn_items"},
             {.type = GuideStepType::type_sendCmd},
             {.type = GuideStepType::type_wait}},
            [film] { film->remove(); });
    });
    return film;
}

const ListedScreens films{[](ScreenList& list) { list.add<GuideMovie>("GuideMovie", example); }};

}

GuideMovie::GuideMovie() : words_(addChild(std::make_unique<GuideOverlay>(), SceneOrder::Order_Guide))
{
    setName("guide_movie");
    setPlacement(everywhere);
}

// A film that is cleaned up in mid-play doesn't run its callback, but the type must not stay at
// movieType: GuidePlayer hides its overlay as long as it does.
void GuideMovie::onCleanup()
{
    if (std::exchange(moviePlaying_, false))
        SetGuideType(guideType::nodeType);
}

GuideMovie* GuideMovie::playing()
{
    return playingFilm && playingFilm->moviePlaying_ ? playingFilm.get() : nullptr;
}

void GuideMovie::SetGuideType(std::string_view type)
{
    currentType = type;
}

std::string_view GuideMovie::getGuideType()
{
    return currentType;
}

void GuideMovie::playeMovie(int guide, std::vector<MovieStep> steps, std::function<void()> callback)
{
    // While a film plays, be it this one or another, the call is dropped along with its steps and
    // its callback.
    if (playing())
        return;
    playingFilm = *this;
    SetGuideType(guideType::movieType);
    movie_info_ = std::move(steps);
    movie_step_ = 0;
    movie_guideID_ = guide;
    movie_callback_ = std::move(callback);
    // Must be set before playeMovieNext(), which does nothing otherwise. With no steps at all the
    // film ends in that same call, callback included.
    moviePlaying_ = true;
    words_.showSkip([this] { endMovie(); });
    back_ = gViewEvent.addBackSecondEventView([this] { endMovie(); });
    playeMovieNext();
}

void GuideMovie::playeMovieNext()
{
    if (!moviePlaying_)
        return;
    if (global.gameStatus == gameStatusEnum::Disconnect) {  // the player is asked about the lost line
        timer_.stop();  // whoever taps meanwhile skips nothing
        // Asks again each second until the line is back. Meanwhile the step stays on the screen
        // and movie_step_ doesn't move.
        timer_ = run(sequence(delay(1s), call([this] { playeMovieNext(); })));
        return;
    }
    endStep();
    if (movie_step_ >= static_cast<int>(movie_info_.size()))
        return endMovie();
    const MovieStep step = movie_info_[static_cast<std::size_t>(movie_step_++)];  // the film may be over before the step is
    begin(step);
}

void GuideMovie::endMovie()
{
    // Clearing the flag first makes a second call do nothing, so the callback runs once per film
    // at most.
    if (!std::exchange(moviePlaying_, false))
        return;
    SetGuideType(guideType::nodeType);
    endStep();
    back_.end();
    words_.showSkip({});
    if (black_)
        black_->remove();
    movie_info_.clear();
    movie_step_ = 0;
    movie_guideID_ = 0;
    // Comes last, with the film already reset: the callback may remove the film, as in example(),
    // or start the next one, which playing() would otherwise refuse.
    if (const auto callback = std::exchange(movie_callback_, {}))
        callback();
}

// Leaves black_ alone, so a screen that has gone dark stays dark through the steps that follow,
// until the next fade or the end of the film.
void GuideMovie::endStep()
{
    timer_.stop();
    // Ends before lead_ is reset, because the listener uses lead_ without asking whether it is
    // there.
    taps_.end();
    finished_.end();
    lead_.reset();
    words_.clear();
    if (dialogue_)
        dialogue_->remove();
}

void GuideMovie::begin(const MovieStep& step)
{
    const auto next = [this] { playeMovieNext(); };
    // Without a time there is no timer, and the step waits for something else to end it.
    const auto goOnAfter = [&](Duration time) {
        if (time > 0s)
            timer_ = run(sequence(delay(time), call(next)));
    };
    // Without a text of its own, a step for hero 10003 reads "guide_hero_dialogue_10003".
    const auto wordsOf = [&step] {
        return textOf(step.language_packs.empty() ? fmt::format("guide_hero_dialogue_{}", step.heroid) : step.language_packs);
    };
    switch (step.type) {
    case GuideStepType::type_dialogue:
        // movie_step_ has already moved on, so the key counts from 1: the third step of guide 7
        // reads "guide_dialogue_step_7_3".
        words_.say(step.modelID, step.isRight,
                   step.language_packs.empty() ? fmt::format("guide_dialogue_step_{}_{}", movie_guideID_, movie_step_) : step.language_packs, next);
        break;
    case GuideStepType::type_dialogue_movie:
        words_.say(step.modelID, step.isRight, step.language_packs, next);
        // Has to follow say(), which builds the speaker anew and fills in a name of its own.
        words_.get<Label>("lab_name").setText(textOf("movie_dialogue_title_" + std::to_string(step.modelID)));
        functionCommon::playSoundDeffect(step.soundInfo);
        goOnAfter(step.time);
        break;
    case GuideStepType::type_shade: pointAt(step); break;
    case GuideStepType::type_delay:
        pause();
        // goOnAfter() ignores a time of zero, so a delay without one gets 100ms rather than
        // lasting until somebody skips.
        goOnAfter(step.time > 0s ? step.time : 100ms);
        break;
    case GuideStepType::type_wait:
        pause();
        // The guide is checked only when guideMgr() reports something, not when the step begins.
        finished_ = guideMgr().addModuleEventListener([this](const auto&) {
            if (guideMgr().GuideIsFinish(movie_guideID_))
                playeMovieNext();
        });
        break;
    case GuideStepType::type_sendCmd:
        guideMgr().FinishGuideStep({movie_guideID_});
        playeMovieNext();
        break;
    case GuideStepType::type_showhero:
        show(functionCommon::GetHeroDialogueLayer(wordsOf(), step.heroid, next));
        functionCommon::playSoundDeffect(fmt::format("{}{}", SoundFile::Hero_Voice, step.heroid));
        break;
    case GuideStepType::type_showhero_armature:
        show(functionCommon::GetHeroArmatureDialogueLayer(wordsOf(), step.heroid, next));
        functionCommon::playSoundDeffect(fmt::format("{}{}", SoundFile::Hero_Voice, step.heroid));
        goOnAfter(step.forceEndTime);
        break;
    case GuideStepType::type_dialogue_scroll:
        show(functionCommon::GetDialogueScrollLayer(textOf(step.language_packs), step.scroll_time, step.start_time, next));
        goOnAfter(step.forceEndTime);
        if (!step.soundInfo.empty()) {
            functionCommon::stopAllDeffect();
            functionCommon::playSoundDeffect(step.soundInfo);
        }
        break;
    case GuideStepType::type_movie_callback: gViewEvent.dispatchEvent(event_movie_callback{step.param}); break;
    case GuideStepType::type_fadein_black_screen: black_ = addBlack(*this, step.time, true); break;
    // Starts fully black, so it follows type_fadein_black_screen without a flash of the scene
    // between them.
    case GuideStepType::type_fadein_screen: black_ = addBlack(*this, step.time, false); break;
    default: break;  // it waits until somebody skips the film
    }
}

void GuideMovie::pause()
{
    auto shade = std::make_unique<ColorLayer>(Color::hex(0x000000, 150));
    shade->setPlacement(everywhere);
    show(std::move(shade));
}

// Below the words' layer, which holds the button that skips.
void GuideMovie::show(NodePtr<> dialogue)
{
    // The film owns the layer as its child. dialogue_ only finds it again for endStep(), which
    // must have removed the one before.
    dialogue_ = addChild(std::move(dialogue), SceneOrder::Order_Guide - 1);
}

void GuideMovie::pointAt(const MovieStep& step)
{
    lead_.emplace(Way{step.target}, words_);
    // A tap is only passed on to lead_. The next look notices that the way is over and goes on.
    taps_ = input().lifted().connect([this](Vec2 point) { lead_->tapped(point); });
    // Looks again and again, so hand and light follow a target that moves and vanish with one that
    // is gone. playeMovieNext() resets lead_, so nothing may use it after that call.
    const auto look = [this, isLit = !step.nobackground] {
        lead_->look(Lead::Kind::Lesson);
        if (lead_->isOver())
            playeMovieNext();
        else if (!lead_->target())
            words_.clear();
        else if (isLit)
            words_.light(*lead_->target(), 0, {});
        else
            words_.pointAt(*lead_->target());
    };
    timer_ = run(forever(sequence(delay(Lead::pace), call(look))));
}

void GuideMovie::FadeOutCusTomLayer(Node& layer, Duration time)
{
    // The result isn't kept in black_, so endMovie() leaves the other layer dark.
    addBlack(layer, time, true);
}

Node& GuideMovie::addBlack(Node& layer, Duration time, bool grows)
{
    // black_ is about to be replaced, and the old layer would stay on the screen with nothing left
    // to remove it.
    if (&layer == this && black_)
        black_->remove();
    Node& black = layer.addChild(std::make_unique<ColorLayer>(Color::hex(0x000000)), SceneOrder::Order_Waiting);
    black.setPlacement(everywhere);
    black.setOpacity(grows ? 0.0f : 1.0f);
    // The fade belongs to the black layer, which may outlive the film when it lies on another one,
    // hence the NodeRef.
    black.run(sequence(fadeTo(time, grows ? 1.0f : 0.0f), call([film = NodeRef<GuideMovie>{*this}] {
                           if (film)
                               film->playeMovieNext();
                       })));
    return black;
}
