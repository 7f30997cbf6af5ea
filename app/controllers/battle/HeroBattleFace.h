#pragma once

#include "app/battleModule/hero/HeroField.h"
#include "proto/SingleDataPB.pb.h"

#include <functional>
#include <string>
#include <vector>

namespace engine {
class Button;
class ProgressBar;
}
class ItemIcon;
class HeroBattleCard;

// The face of a hero battle, around its field: both sides, the heroes with their readiness, the finds and the buttons. It
// serves the fights of the trials, their records and the film alike, and decides nothing: who plays it is told of each wish.
class HeroBattleFace final : public Node {
public:
    struct Side {
        std::string name;
        int picture = 0;  // an object's
    };
    HeroBattleFace(const Side& own, std::string_view land);

    HeroField& field() { return *field_; }
    // The battle's part of a frame, after pause, speed and slow motion.
    double pass(double seconds);
    void hold(bool isHeld) { isHeld_ = isHeld; }

    void beginWave(int wave, int waves);
    void showFoe(const Side& foe);
    void setWaiting(std::vector<int> uids);  // whose great skill was asked for and couldn't begin yet
    void askForNext(std::function<void()> next);  // an arrow at the edge

    // Finds lie in boxes that the fallen leave behind.
    void setFinds(std::vector<tutorial::KeyValuePB> finds, int foes);
    void openBoxes();

    bool isAuto() const { return isAuto_; }
    void forbidAuto(std::function<void()> explain);  // a tap on it says why
    void showAsRecord();  // nobody can cast
    void showAsFilm();    // nothing but the field

    std::function<void(int uid)> wantsCast;
    std::function<void()> wantsPause;
    std::function<void()> autoChanged;

private:
    void refresh();
    void refreshButtons();
    void showCast(const HeroField::Fighter& caster, int skill);
    void showBand(const std::string& above, const std::string& title, std::string_view portrait);
    void somebodyFell(const HeroField::Fighter& fighter);
    void dropBox(Vec2 place, const tutorial::KeyValuePB& find);

    HeroField* field_;
    ItemIcon *icon_own, *icon_foe;
    Label *lab_own, *lab_foe, *lab_own_life, *lab_foe_life, *lab_wave, *lab_boxes, *lab_caster, *lab_skill;
    ProgressBar *bar_own, *bar_foe;
    Node *panel_field, *panel_head, *panel_foot, *panel_boxes, *panel_band, *panel_cards;
    Image* img_portrait;
    Button *btn_stop, *btn_speed, *btn_auto, *btn_next;
    std::function<void()> whyNotAuto_;
    std::vector<HeroBattleCard*> cards_;
    std::vector<int> waiting_;

    std::vector<tutorial::KeyValuePB> finds_;
    std::vector<NodeRef<>> boxes_;
    int foes_ = 0, fallen_ = 0, dropped_ = 0, opened_ = 0;

    int speed_ = 1;
    bool isHeld_ = false;
    bool isAuto_ = false;
    bool isFilm_ = false;
    struct Slow {
        float pace;
        double seconds;
    };
    std::vector<Slow> slow_;  // the slowest counts
};
