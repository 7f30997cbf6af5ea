#pragma once

#include "app/component/Screens.h"
#include "engine/using.h"
#include "engine/widget/Arrange.h"

#include <cstdint>
#include <string>
#include <vector>

// The report in a letter, in sections below each other: a heading, then things, lines, gifts or armies.
//
//     report->heading(textOf("mail_getitem"));
//     report->things({{357, "148.2k"}, {358, "96,400"}});
class Report final : public Arrange {
public:
    Report();

    void heading(const std::string& title, const std::string& right = {});
    void note(const std::string& text);  // in the middle, for what can't be told

    struct Thing {
        int object;
        std::string amount{};
        std::string name{};  // in place of the object's own
        bool isLost = false;
    };
    void things(const std::vector<Thing>& things);  // two in a row

    struct Line {
        int object;
        std::string name{};  // likewise
        std::string middle{};
        std::string value{};
        std::string picture{};  // in place of the object's
    };
    void lines(const std::vector<Line>& lines);

    void gifts(const std::vector<Gain>& gains);  // large, with their names

    std::string_view kind() const override { return "report"; }
};
