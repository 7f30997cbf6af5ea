#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

// A chapter of the troop trials as a map of its own. The number is the one that players read; without it the id tells.
class TrialsChapterController final : public SimpleControllerBase {
public:
    explicit TrialsChapterController(int chapterID = 310000, int chapterNum = 0);

    void viewDidLoad() override;
    void btnMoreInfoCallback() override;
    void popConfirmExitWin(std::function<void()> goOn) override;

private:
    void refreshVitality();

    NodeRef<> exitWindow_;
};
