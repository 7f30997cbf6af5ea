#pragma once

#include "app/constant/WholeDefineAlliance.h"
#include "app/views/shop/TrialsTopWindow.h"
#include "app/views/WindowView/WindowBase.h"

#include <cstdint>
#include <optional>

class PairList;

// One research of the alliance: what it brings, two ways to give for it, and blessings for who wants more of it today.
class AllianceTechWindowController final : public WindowBase {
public:
    explicit AllianceTechWindowController(int technology);

private:
    void refresh();
    void refreshLevel();
    void refreshStars(int lv);
    void showLastWon(int lv);
    void refreshDonation();
    void refreshTime();
    void refreshBlessing(Node& row, ActiveBuffType kind);
    void showGain();
    void throwGifts();
    std::int64_t learntSoFar() const;  // all experience of all levels

    void give(DonateType kind);
    const PairList& priceOf(ActiveBuffType kind) const;
    void bless(ActiveBuffType kind);

    int id_;
    std::optional<std::int64_t> learnt_;
    std::optional<DonateType> given_;  // and not seen to arrive yet
    Node* donation_ = nullptr;
    Node* blessings_ = nullptr;
};

// Whether the rest between gifts is worth this much gold. The price stays as it was when the question came.
class AllianceRemoveCdWindow final : public TrialsTopWindow {
public:
    explicit AllianceRemoveCdWindow(std::int64_t seconds);
};
