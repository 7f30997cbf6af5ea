#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/models/alliance/OwnAlliance.h"
#include "engine/widget/EditBox.h"

#include <cstdint>
#include <functional>
#include <string>

// A page to write a longer text on: what is there, how long it may become, and what saving does.
class TextPage : public SimpleControllerBase {
public:
    struct Param {
        std::string title;
        std::string text{};
        std::string placeholder{};
        std::string button{};      // in place of "Change"
        int limit = 150;
        bool countsBytes = false;  // else letters
        bool needsText = false;    // blanks are none
        std::int64_t alliance = ownAlliance::id();  // that it is about
        bool isAnswered = false;  // the text is kept until isTaken()
        std::function<void(const std::string&)> save;
    };
    explicit TextPage(Param param);

    bool isWriting() const override { return field_describe->isWritten(); }

protected:
    void isTaken();

private:
    int length(const std::string& text) const;
    std::string fitting(std::string text) const;
    void showCount();
    void save();

    const Param param_;
    const std::string about_;  // as a draft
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
