/*
 * Implements Screens with the game's real views. An object registers itself for as long as it
 * lives, so that code which knows only Screens reaches it through screens().
 */
#pragma once

#include "app/component/Screens.h"
#include "app/views/Toast/BottomPopControl.h"
#include "engine/base/Signal.h"

// Shows what the game below the screens asks for.
class GameScreens final : public Screens {
public:
    GameScreens() { useScreens(this); }
    // Takes the pointer back, so that none to a dead object remains.
    ~GameScreens() override { useScreens(nullptr); }

    std::shared_ptr<ShownTip> showTip(const TipWindow& tip) override;
    void showToast(const Toast& toast) override;
    void stopToasts() override { toasts_.stopBottomPop(); }
    void startLoading(const std::string& text, std::optional<int> percent) override;
    void stopLoading() override;
    void startWaiting() override;
    void showClouds() override;
    void hideClouds() override;
    void enterScene(const std::string& name) override;
    void popToRootViewController() override;
    void openRecharge() override;
    void chooseRole(const NCLogin::LoginPB& reply, std::function<void(const NCLogin::LoginRolePB&)> chosen) override;
    void loadStartTextures(std::function<void()> done, Progress progress) override;
    void stopLoadingTextures() override;
    void playSound(std::string_view key) override;

private:
    BottomPopControl toasts_;
    // The repeated look for the main scene while a TimeOver sound waits. Its callback uses this
    // object, so it is held here.
    engine::Listener bell_;
};
