#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/models/trials/TroopTrialsMgr.h"
#include "app/views/WindowView/WindowBase.h"

class TrialsChapterSelectLayer;

// The troop trials: armies that wait on the road through a land, one chapter after the other.
class TrialsController final : public SimpleControllerBase {
public:
    TrialsController() : TrialsController(0) {}
    explicit TrialsController(int chapterNumber);  // from 1; 0: where the player has come to

    void viewDidLoad() override;
    void btnMoreInfoCallback() override;

protected:
    void onEnter() override;

private:
    void refresh();
    void refreshVitality();
    void showChapter();
    void addPlaces(const tutorial::ChapterPB& chapter);
    void enterZone(int zone);
    void openChest();

    int wanted_;       // that the player came for
    int chapter_ = 1;  // shown
    int highest_ = 0;  // that he has come to; 0 before the first look
    int shown_ = 0;
    TrialsChapterSelectLayer* map_ = nullptr;

    Node *panel_center, *btn_chest;
    Label* lab_live;
    Button *img_arraw_left, *img_arraw_right, *btn_next_zone;
};

void refuseZone();       // since it isn't open yet
void showTrialResult();  // once, however many pages have heard of it

// A zone that was won before: once more, or swept without looking.
class MonsterSpecialLayer final : public WindowBase {
public:
    explicit MonsterSpecialLayer(int zone);
};

// The chest at the end of a chapter.
class TrialsRewardWindow final : public WindowBase {
public:
    TrialsRewardWindow(int chapter, const tutorial::ChapterRewardPB& chest);
};
