#pragma once

#include "app/views/WindowView/WindowBase.h"

#include <string>
#include <vector>

// Everything there is to know about a building, a technology, an army: descriptions and tables on one page that scrolls.
// Its line with the present level stands out.
class MoreInformation : public WindowBase {
public:
    struct Column {
        std::string text{};
        float scale = 1;  // its share of the width
        Align align = Align::Middle;
        std::string img{};  // beside the text
    };
    struct Section {
        std::string desc{};
        std::string subTitle{};
        std::vector<Column> tbHead{};
        std::vector<std::vector<std::string>> tbData{};  // numbers are written with separators
        std::vector<int> things{};  // whose icon stands before each line
        int currLv = -1;
    };

    MoreInformation(const std::string& title, const std::vector<Section>& info);
};
