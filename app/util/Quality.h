#pragma once

#include "app/constant/WholeDefineHero.h"
#include "engine/Geometry.h"

#include <optional>
#include <string>

// The quality of an object, as a colour, a frame and a word. An object outside of all ranges is white.
namespace functionCommon {

Colors GetPropertyColor(int objectID);

// Where both are given, the object counts.
std::string getQualityFrame(std::optional<int> objectID, Colors colour = Colors::WHITE);
std::string getQualityName(std::optional<int> objectID, Colors colour = Colors::WHITE);
// Of the hero trials. Here the colour counts.
std::string getPVEQualityFrame(std::optional<int> objectID, std::optional<Colors> colour = {});
engine::Color getQualityColor(int objectID);  // for its name
engine::Color getQualityColor(Colors colour);

}
