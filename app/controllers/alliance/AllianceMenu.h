#pragma once

#include "app/constant/WholeDefineAlliance.h"

#include <functional>
#include <string>
#include <vector>

// A large button on the alliance's own page, beside the screen that it opens:
//
//     const AllianceEntry research{{.place = 20, .name = "btn_research", .title = "alliance_tech", .picture = "technology_icon",
//                                   .open = [] { functionCommon::openListed("AllianceTechController"); }}};
//
// Places so far: help 10, research 20, war 30, members 40, shop 50, activity 60, reinforcements 70, goods 80, board 90, letter to
// all 100, record 110, call for members 120, applicants 130, management 140. Management and the
// gifts, place 0, have the small buttons above.
struct AllianceEntry {
    struct Button {
        int place;
        std::string name;     // of its node
        std::string title;    // a text's key
        std::string picture;
        std::function<void()> open;
        std::function<int()> count{};  // what waits behind it; MainNews::refresh(MainPart::Alliance) shows it anew
        int lowest = PositionNum::AORG_APOS_MEMBER;  // the rank that sees it
    };
    explicit AllianceEntry(Button button);
    static const std::vector<Button>& all();  // by their places
};
