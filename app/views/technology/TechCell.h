#pragma once

#include "app/models/time/TimeInfo.h"
#include "engine/using.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"
#include "engine/widget/ProgressBar.h"

#include <functional>

class TechnologyItem;

// One technology, or one skill of a hero, on its place in a tree: how far it has come, whether it's locked, being
// researched or sealed.
class TechCell final : public Node {
public:
    struct Data {
        int ObjectID = 0;
        int lv = 0;
        int MaxLv = 1;
        bool isUnlocked = false;
        bool isSealed = false;
        bool mayBeLearnt = false;  // now
        TimeInfoPtr timeInfo{};  // of the research, or of the seal
    };
    static Data dataOf(const TechnologyItem& technology);

    explicit TechCell(std::function<void()> callback);
    void resetData(const Data& data);

    Button* btn_tech = nullptr;

private:
    void showTimes();
    void showLight();

    Data data_;
    Image* img_light = nullptr;
    Image* img_icon = nullptr;
    Image* img_frame = nullptr;
    Image* img_tech_lock = nullptr;
    Image* img_red = nullptr;
    Label* lab_tech_name = nullptr;
    Label* lab_tech_progress = nullptr;
    Label* lab_touch = nullptr;
    Label* lab_tip = nullptr;
    Label* lab_time = nullptr;
    Label* lab_clock = nullptr;
    ProgressBar* loadingbar_tech = nullptr;
    Listener countdown_;
};

// Opens a technology after a tap: its window, or the way to break its seal.
void openTechnology(int technology);
