#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/EditBox.h"

#include <functional>
#include <string>

// A page to write a longer text on: what is there, how long it may become, and what saving does.
class TextPage : public WritingPage {
public:
    struct Param {
        std::string title;
        std::string text{};
        std::string placeholder{};
        std::string button{};      // in place of "Change"
        int limit = 150;
        bool countsBytes = false;  // else letters
        bool needsText = false;    // blanks are none
        std::function<void(const std::string&)> save;
    };
    explicit TextPage(Param param);

private:
    int length(const std::string& text) const;
    std::string fitting(std::string text) const;
    void showCount();
    void save();

    const Param param_;
    EditBox* field_describe = nullptr;
};

// The introduction that everybody reads.
class AllianceDescribeController final : public TextPage {
public:
    AllianceDescribeController();
};

// The words with which the herald calls for members.
class AllianceRecruitDescribeController final : public TextPage {
public:
    AllianceRecruitDescribeController();
};
