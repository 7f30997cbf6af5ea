#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/views/TabBar/TabBar.h"
#include "app/views/widget/CountChooser.h"
#include "engine/widget/Button.h"
#include "engine/widget/EditBox.h"
#include "engine/widget/ListView.h"
#include "proto/RoulettePB.pb.h"

// Gold for whoever is quick: how much, for how many, and where it is called out. It may also be bought as a coupon.
class RedbagControllers final : public SimpleControllerBase {
public:
    RedbagControllers();

    void viewDidLoad() override;
    void refreshViewdata() override;
    bool stepBack() override;

private:
    void showTab(int tab, int product = 0);
    void take(int product);  // 0: the player's own gold
    void limitGold();
    void showForm();
    void showCoupons();
    void chooseChannel(int channel);
    void send();
    void giveOut();
    void openRecords();

    int coupon() const;         // of the product
    std::int64_t gold() const;  // in the bag

    TabBarTwoBtnLayer& tabs_;
    int product_ = 0;  // bought for money, it brings a coupon
    int channel_;
    bool asksRecords_ = false;
    Listener gains_;
    Node* panel_form = nullptr;
    ListView* coupons = nullptr;
    CountChooser* count_gold = nullptr;
    CountChooser* count_people = nullptr;
    EditBox* edit_words = nullptr;
    Button* btn_world = nullptr;
    Button* btn_alliance = nullptr;
    Button* btn_send = nullptr;
};

// The outcome of reaching into somebody's bag.
class RedBagGetLayer final : public Node {
public:
    explicit RedBagGetLayer(const tutorial::RedPackRobPB& outcome);
};

// Records of a bag: who was quick, and who got most.
void openRedBagInfo(const tutorial::RedPackDataPB& bag);
