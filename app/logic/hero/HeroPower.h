#pragma once

#include "proto/EquipPB.pb.h"
#include "proto/HeroData.pb.h"

#include <cstdint>
#include <functional>
#include <set>
#include <vector>

// How strong a hero is, in the trials and as a leader. Client and host reckon alike, and a preview is the same sum for the
// hero as he will be: what is promised is what comes.
namespace HeroPower {

struct Piece {
    int id;
    int layer;
};
struct TrialHero {
    int id;
    int lv = 1;
    int layer = 310;
    int star = 1;
    std::vector<Piece> worn;
};
// With the layer of every piece that he wears.
TrialHero trialHero(const tutorial::HeroData& hero, const std::function<int(const tutorial::ObjectID& piece)>& layerOf);

double property(const TrialHero& hero, int property);  // HeroProperty
double power(const TrialHero& hero);
double pieceProperty(Piece piece, int property);
double piecePower(Piece piece);
std::set<int> propertiesOf(Piece piece);  // that it adds to

struct LeaderPiece {
    int id;
    int colour;
    std::vector<int> gems;
};
LeaderPiece leaderPiece(const tutorial::EquipPB& piece);
std::int64_t equipmentPower(const std::vector<LeaderPiece>& worn);
std::int64_t leaderPower(std::int64_t equipmentPower, int lv);  // his part of the player's power

}
