#pragma once

#include "app/battleModule/battleDirector/HBaseBattle.h"
#include "proto/HeroData.pb.h"

#include <map>
#include <random>
#include <vector>

// Somebody new who plays the hero trials zone by zone, with whatever he has won on the way: he takes his five best, dresses
// them, raises whom he can, and fights a zone again that he won before when he loses.
class NewcomerStudy {
public:
    enum class Care { Full, OnlyLessons };  // of his heroes: the lessons put a helmet on one of them
    explicit NewcomerStudy(unsigned luck, Care care = Care::Full);

    bool playZone(int zone);  // with what he has won so far

    struct Chapter {
        int firstWins = 0;   // zones won at the first visit
        int extraFights = 0;  // until the others were won, too
        int idleWins = 0;    // zones that are won without casting at all
        double seconds = 0;  // of all first fights
    };
    Chapter playChapter(int chapter);

private:
    bool fight(int zone, bool casts = true);
    void win(int zone, bool isFirst);
    void grow();
    void dress(tutorial::HeroDetailPB& hero, int slots = 6);
    void teach(tutorial::HeroDetailPB& hero);
    bool raise(tutorial::HeroDetailPB& hero);
    bool raisePieces(tutorial::HeroDetailPB& hero);
    bool pay(const class PairList& price);
    std::vector<tutorial::HeroDetailPB> team() const;

    Care care_;
    HBaseBattlePVE battle_;
    std::mt19937 luck_;
    std::vector<tutorial::HeroDetailPB> heroes_;
    std::map<int, double> goods_;
    int skillPoints_ = 10;
    int castle_ = 1;
    int again_ = 0;  // the best zone that can be fought again
};
