#pragma once

#include "app/views/guide/GuideOverlay.h"
#include "app/views/guide/Lead.h"
#include "app/views/guide/MovieStep.h"

#include <optional>
#include <string_view>
#include <vector>

// Kinds of guide that lead the player just now.
namespace guideType {
inline constexpr std::string_view nodeType = "NONETYPE", mainType = "MAINGUIDE", movieType = "MOVIE";
}

// Plays a film over whatever it stands on: words, fades and pauses by itself, all else through its owner.
//
//     film.playeMovie(guideID::op_Welcome, {{.type = GuideStepType::type_dialogue_movie, .language_packs = "movie_guide_dialog_01"}},
//                     [] { app::enterScene("MainScene"); });
//
// Only one plays at a time. Whoever skips it comes to its end at once.
class GuideMovie final : public Node {
public:
    GuideMovie();

    void playeMovie(int guide, std::vector<MovieStep> steps, std::function<void()> callback);
    void playeMovieNext();  // nothing once it is over
    void endMovie();

    int getCurrentMovieStep() const { return movie_step_; }  // from 1 on; 0: none
    bool GetIsMoviePlaying() const { return moviePlaying_; }
    static GuideMovie* playing();

    static void SetGuideType(std::string_view type);
    static std::string_view getGuideType();

    // Another layer grows dark, and stays so. Then the film goes on.
    void FadeOutCusTomLayer(Node& layer, Duration time);

private:
    void onCleanup() override;
    void endStep();
    void begin(const MovieStep& step);
    void pause();
    void show(NodePtr<> dialogue);
    void pointAt(const MovieStep& step);
    Node& addBlack(Node& layer, Duration time, bool grows);

    std::vector<MovieStep> movie_info_;
    int movie_step_ = 0;
    int movie_guideID_ = 0;
    bool moviePlaying_ = false;
    std::function<void()> movie_callback_;

    GuideOverlay& words_;
    NodeRef<> dialogue_;
    NodeRef<> black_;
    std::optional<Lead> lead_;
    ActionHandle timer_;  // of the step
    Listener taps_;
    Listener finished_;
    Listener back_;
};
