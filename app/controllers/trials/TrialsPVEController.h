#pragma once

#include "app/constant/WholeDefineTrials.h"
#include "app/controllers/base/SimpleControllerBase.h"

#include <optional>

class TrialsChapterSelectLayer;
namespace engine {
class Button;
}

// The hero trials, chapter by chapter: the way through a land, what has been won there, and where to go next.
class TrialsPVEController final : public SimpleControllerBase {
public:
    struct Param {
        std::optional<int> chapterID{};
        std::optional<int> zoneID{};  // that the player came for
    };
    TrialsPVEController();
    explicit TrialsPVEController(Param param);

    void viewDidLoad() override;
    void enterZone(int zone);

protected:
    void onEnter() override;

private:
    void refresh();
    void refreshVitality();
    void updateHeroState();
    void showChapter();
    void showKind(PVEZoneType kind);
    void showNeighbour(int step);
    void addPlaces();

    Param param_;
    PVEZoneType kind_ = PVEZoneType::PVENormalZone;
    int chapter_ = 0;
    int shownChapter_ = 0;
    TrialsChapterSelectLayer* map_ = nullptr;

    Node *panel_center, *img_live_banner, *img_ready;
    Label *lab_live, *lab_time, *lab_stars;
    Button *img_normal, *img_elite, *img_arraw_left, *img_arraw_right, *btn_next_zone, *btn_heroes;
};
