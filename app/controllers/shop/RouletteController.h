#pragma once

#include "app/controllers/shop/OffersController.h"
#include "app/views/WindowView/WindowBase.h"
#include "engine/base/Scheduler.h"
#include "proto/RoulettePB.pb.h"

#include <vector>

// A light runs round eighteen cells, fast at first, and rests on what the host has drawn. What was drawn and not taken is
// settled when the screen opens.
class RouletteController final : public SimpleControllerBase {
public:
    RouletteController();

    void viewDidLoad() override;
    void refreshViewdata() override;

private:
    void spreadCells();
    void spin(int kind);
    void initData(bool isRefused);
    void startRoulette();
    void nextPhase();
    void step();
    void setSelectItem(int index);
    void endRoulette();
    void halt();
    bool isRunning() const { return phase_ >= 0; }

    std::vector<Node*> cells_;
    int lit_ = 1;
    int phase_ = -1;      // none
    int steps_ = 0;       // made in it
    int stopAt_ = 0;      // the cell on which it may slow down; 0 while the host draws
    bool isFirst_ = true;
    Listener timer_;
    Label* lab_lucky_count = nullptr;
    Label* lab_gold_count = nullptr;
    Button* btn_lucky = nullptr;
    Button* btn_lucky_ten = nullptr;
    Button* btn_gold = nullptr;
};

// After a spin for gold: four cards lie face down, and whichever is turned has the prize.
class RouletteExRewardWin final : public WindowBase {
public:
    explicit RouletteExRewardWin(const tutorial::RoulettePB& spin);

private:
    void turn(std::size_t card);
    void showCard(std::size_t card, const tutorial::KeyValuePB& prize, bool isWon);

    tutorial::RoulettePB spin_;
    int rank_ = 0;
    std::vector<Node*> cards_;
    Listener others_;
};

// Packages of lucky coins.
class LuckyViewController final : public OffersController {
public:
    LuckyViewController();

    void viewDidLoad() override;

private:
    std::vector<Offer> offers() const override;
};
