#pragma once

#include "app/controllers/base/Wishes.h"
#include "app/models/city/OfflineResources.h"
#include "engine/using.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"

#include <string>
#include <vector>

// Rewards that the player has won, one after the other, out of what they lay in. The window opens by itself for real surprises
// (see ItemCenter::isShowItemSource); all else is told by a toast. The first tap shows everything at once, the next one closes.
//
//     RewardWindow::comesFrom("item_chest_open");  // before the goods arrive
//     gains_ = itemCenter().holdGains();  // until the wheel rests
class RewardWindow final : public GainedItemsView {
public:
    explicit RewardWindow(std::vector<Gain> gains);
    // Several spins: each by itself and in their order. One of them may have counted double.
    RewardWindow(std::vector<Gain> spins, std::int64_t doubled);

    // A picture, for the next window alone.
    static void comesFrom(std::string picture);

    void UpdateData(const std::vector<Gain>& gains) override;  // more of it

protected:
    void onCleanup() override;

private:
    RewardWindow();
    void closeCallBack();
    void add(const std::vector<Gain>& gains);
    void turnTo(int page);
    void showPage();
    void shake();  // what is still closed
    void open();
    void reveal(int cell);
    int pages() const;

    std::vector<Gain> gains_;
    std::int64_t doubled_ = -1;
    std::vector<Node*> cells_;   // of the page shown
    std::vector<bool> isSeen_;   // by page
    int page_ = 0;
    ActionHandle revealing_;
    std::string opened_;  // how the chest looks then; empty once it is open
    Image* img_source = nullptr;
    Node* rows = nullptr;
    Node* paging = nullptr;
    Label* lab_page = nullptr;
    Button* btn_before = nullptr;
    Button* btn_next = nullptr;
};

// The same for what the city has made while the player was away: one line a resource, and which stores are full.
class OfflineGainsWindow final : public Node {
public:
    explicit OfflineGainsWindow(const std::vector<functionCommon::OfflineGain>& gains);
};
