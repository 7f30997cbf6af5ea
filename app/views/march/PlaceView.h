#pragma once

#include "app/logic/world/Terrain.h"
#include "app/models/world/BlockData.h"
#include "engine/node/Node.h"

#include <string>

// The look of a tile of the map, for windows and rows.
struct PlaceLook {
    std::string picture{};   // a building or a field
    std::string figure{};    // or a company, with its leader in front
    std::string beside{};    // those who follow him, if they look different
    bool isForeign = false;  // the company wears red
    bool isStone = false;    // or no colour at all
    bool exercises = false;  // the company; in a list it would only distract
    Terrain::Land land = Terrain::Land::Grass;  // as the map shows it
    bool hasPalms = false;                      // in the sand, and in gardens there
};

int cityLevel(const BlockData& block);  // the own one as it is now, others' as the map was told
PlaceLook placeLook(const BlockData& block);
inline constexpr auto guardianFigure = "human_heavy_infantry_red";  // a knight of stone: shown grey
std::string_view groundOf(Terrain::Land land);
std::string fieldPicture(int block);  // of a kind of field, by what it holds

inline constexpr float largestGarden = 2.8f;  // in tiles
float gardenOf(const BlockData& block);       // how far around it the land is green; 0 where nobody waters it

// Fills a panel with a piece of land and whatever stands there.
void showPlace(engine::Node& panel, const PlaceLook& look, float scale = 1);
void standOn(engine::Node& panel, const PlaceLook& look, float scale = 1);  // without the land
