/*
 * Takes the place of the real screens while it lives: what the game asks to show lands in lists
 * and flags that a test can read. showTip() shares one object between the game and the list here,
 * so a tip closed by either side counts as closed for both.
 */
#pragma once

#include "app/component/Screens.h"
#include "app/config/Text.h"

#include <algorithm>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

// Remembers what the game wanted to show, and closes tips as a player would.
class SeenScreens final : public Screens {
public:
    SeenScreens() { useScreens(this); }
    ~SeenScreens() override { useScreens(nullptr); }

    std::shared_ptr<ShownTip> showTip(const TipWindow& tip) override
    {
        auto shown = std::make_shared<Shown>(tip);
        tips_.push_back(shown);
        return shown;
    }
    void showToast(const Toast& toast) override { toasts.push_back(toast); }
    void playSound(std::string_view key) override { sounds.emplace_back(key); }
    void startLoading(const std::string&, std::optional<int>) override { isLoading = true; }
    void stopLoading() override { isLoading = false; }
    void enterScene(const std::string& name) override
    {
        scenes.push_back(name);
        tips_.clear();  // whatever stood on the old scene goes with it
    }
    void chooseRole(const NCLogin::LoginPB& reply, std::function<void(const NCLogin::LoginRolePB&)> chosen) override
    {
        chooseRoleOf(reply, std::move(chosen));
    }

    // Compares only the beginning, so a tip that adds details after its text still counts. Closed
    // tips don't.
    bool isShown(const std::string& key) const
    {
        return std::any_of(tips_.begin(), tips_.end(), [&](const auto& tip) { return tip->isShown() && tip->tip.content.starts_with(textOf(key)); });
    }
    int shownTips() const
    {
        return static_cast<int>(std::count_if(tips_.begin(), tips_.end(), [](const auto& tip) { return tip->isShown(); }));
    }
    void pressButtons()
    {
        // Runs over a copy, because a callback may open a tip or enter a scene and so change
        // tips_. Tips opened on the way are left for the next call.
        for (const auto& tip : std::vector(tips_)) {
            if (!tip->isShown())
                continue;
            // Closed before its callback runs, so the callback already finds it gone.
            tip->close();
            if (tip->tip.callback)
                tip->tip.callback();
        }
    }

    std::vector<std::string> scenes;
    std::vector<Toast> toasts;
    std::vector<std::string> sounds;
    // A plain flag and no counter: one stopLoading() ends however many starts came before.
    bool isLoading = false;
    // Left as it is, it never answers, and the login goes on waiting for a role.
    std::function<void(const NCLogin::LoginPB&, std::function<void(const NCLogin::LoginRolePB&)>)> chooseRoleOf = [](const auto&, const auto&) {};

private:
    struct Shown final : ShownTip {
        explicit Shown(TipWindow window) : tip(std::move(window)) {}
        bool isShown() const override { return isOpen; }
        void close() override { isOpen = false; }

        TipWindow tip;
        bool isOpen = true;
    };
    std::vector<std::shared_ptr<Shown>> tips_;
};
