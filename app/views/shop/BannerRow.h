#pragma once

#include "engine/using.h"
#include "engine/widget/CheckBox.h"
#include "engine/widget/Image.h"
#include "engine/widget/ListView.h"
#include "engine/widget/ProgressBar.h"

#include <cstdint>
#include <functional>
#include <optional>
#include <string>

// A banner for what is on: an event, an offer, a game. A landscape with its name, what it brings, and how long it stays.
struct Banner {
    struct Progress {
        std::int64_t now, all;
    };
    struct Reminder {
        bool isOn;
        std::function<void(bool isOn)> set;
    };

    int id;
    std::string picture{};
    std::string title{};
    std::string about{};
    std::function<std::string()> time{};  // asked every second; nothing is shown for an empty one
    std::optional<Progress> progress{};
    std::optional<Reminder> reminder{};   // a switch: may it remind the player by itself
    int badge = 0;
    bool isOpen = true;
    std::function<void()> open{};
};

// list->show<BannerRow>(banners)
class BannerRow final : public engine::Row {
public:
    BannerRow();

    static int rowId(const Banner& banner) { return banner.id; }
    void setData(const Banner& banner);

private:
    void showTime();

    Banner banner_{};
    Listener tick_;
    Node* panel = nullptr;
    Image* img_banner = nullptr;
    Label* lab_title = nullptr;
    Label* lab_about = nullptr;
    Node* panel_time = nullptr;
    Label* lab_time = nullptr;
    ProgressBar* bar = nullptr;
    CheckBox* check_remind = nullptr;
    Node* img_to = nullptr;
};
