/*
 * Declares the header as a node that reads the models itself and opens screens through the main
 * layer it was given. Outsiders get nothing from it but the gold picture, which serves as the
 * target for gold that is gained.
 */
#pragma once

#include "app/models/time/TimeInfo.h"
#include "app/views/widget/NumJump.h"
#include "engine/base/Scheduler.h"
#include "engine/using.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"

#include <deque>
#include <string_view>

class MainLayer;

// The upper edge of the city: the player's head, name and power, the VIP level, the rankings, and gold with its offers.
class MainHeaderLayer final : public Node {
public:
    explicit MainHeaderLayer(MainLayer& mainLayer);

    Node* getGoldImg() const { return img_gold; }

private:
    // The power on both sides of one gain, kept as it was when the gain happened, since power_ may
    // have moved on before its turn comes.
    struct PowerGain {
        std::int64_t before;
        std::int64_t now;
    };

    void bindButtons();
    void btnHeadCallback();
    void btnPlayerCallback();
    void btnRechargeCallback();
    void btnOfferCallback();

    void refreshHead();
    void refreshCounts();
    void showPowerChange(std::int64_t before, std::int64_t now);
    void showNextPowerGain();
    void reportPower(std::int64_t power);
    void showVipLevel(std::int64_t level);
    void refreshVip();
    void refreshOffer();
    void addOfferAnimation();
    void bumpGold();
    void onCleanup() override;

    MainLayer& mainLayer_;
    // The nodes from here to lab_gold belong to the loaded layout; the constructor binds them
    // before anything uses them.
    Button* btn_avatar = nullptr;
    Button* btn_power = nullptr;
    Button* btn_gold = nullptr;
    Button* btn_recharge = nullptr;
    Button* btn_vip = nullptr;
    Button* btn_rank = nullptr;
    Label* lab_name = nullptr;
    Label* lab_activitytime = nullptr;
    Label* lab_vip_time = nullptr;
    Node* img_vip_time_back = nullptr;
    Image* img_head = nullptr;
    Image* img_gold = nullptr;
    Image* img_vip_num = nullptr;
    NumJump* lab_power_value = nullptr;
    NumJump* lab_gold = nullptr;

    std::int64_t power_;
    std::deque<PowerGain> powerGains_;  // each is celebrated in its turn
    // While it is set, gains are being shown and new ones just join the queue.
    Listener powerTimer_;
    Listener vipTimer_;
    Listener offerTimer_;
    // Stays true once set, because the animation runs for as long as the button does.
    bool hasOfferAnimation_ = false;
};
