/*
 * Shows a window over a battle with switches for music and sound and two ways out, going on or
 * leaving. Only one of the two callbacks gets called, because leaving drops goOn_ first. The
 * window keeps no copy of the sound settings: each switch changes the global one, and refresh
 * draws it anew.
 */
#include "app/controllers/battle/BattlePauseWindow.h"

#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/util/Sounds.h"
#include "engine/layout/Layout.h"

#include <utility>

namespace {

std::string stateOf(std::string_view key, bool isOn)
{
    return valueText(textOf(key), textOf(isOn ? "lab_set_on" : "lab_set_off"));
}

const ListedScreens battlePause{[](ScreenList& list) {
    // Opened by its name, the window gets callbacks that do nothing, so it needs no battle behind
    // it.
    list.add<BattlePauseWindow>("TrialsBattleStopWindow", [] { return std::make_unique<BattlePauseWindow>([] {}, [] {}, textOf("battle_quit")); });
}};

}

BattlePauseWindow::BattlePauseWindow(std::function<void()> goOn, std::function<void()> leave, const std::string& leaveText)
    : WindowBase(textOf("title_stop")), goOn_(std::move(goOn))
{
    Node& layout = addToWindow(loadLayout("trials_battle_stop"));
    fitTo(layout.height());
    forbidEdgeClose();
    bindNodes(layout, {{"btn_music", btn_music}, {"btn_sound", btn_sound}});
    auto& btn_quit = layout.get<Button>("btn_quit");
    btn_quit.setTitle(leaveText);
    btn_quit.onTap([this, leave = std::move(leave)] {
        // Dropped before anything else, so that a closeWindow on the way out can't resume the
        // battle that is being left.
        goOn_ = nullptr;
        leave();
        remove();
    });
    layout.get<Button>("btn_continue").onTap([this] { closeWindow(); });
    btn_sound->onTap([this] {
        functionCommon::setSoundOn(!functionCommon::isSoundOn());
        refresh();
    });
    btn_music->onTap([this] {
        functionCommon::setMusicOn(!functionCommon::isMusicOn());
        refresh();
    });
    refresh();
}

void BattlePauseWindow::refresh()
{
    btn_music->setTitle(stateOf("setting_music_lab", functionCommon::isMusicOn()));
    btn_sound->setTitle(stateOf("setting_song_lab", functionCommon::isSoundOn()));
    get<Image>("img_music").setPicture(functionCommon::isMusicOn() ? "sign_music_note" : "sign_music_note_off");
    get<Image>("img_sound").setGrey(!functionCommon::isSoundOn());
}

void BattlePauseWindow::closeWindow()
{
    // The exchange empties goOn_ before the call, so closing twice, or closing again from within
    // goOn, resumes the battle once.
    if (const auto goOn = std::exchange(goOn_, nullptr))
        goOn();
    WindowBase::closeWindow();
}
