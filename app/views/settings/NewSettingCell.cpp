/*
 * A row with a switch for one Setting, which is a name with a function to read it and one to write
 * it. The row keeps no on or off of its own: a tap writes the opposite of what isOn answers, then
 * refresh asks isOn again and draws that. So a write that changes nothing yet leaves the switch
 * where it was.
 */
#include "app/views/settings/NewSettingCell.h"

#include "app/component/events/PlayerEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Sounds.h"
#include "engine/widget/Button.h"

Setting pushSetting(int kind, std::string name)
{
    return {std::move(name), [kind] { return playerMgr().GetPushState(kind); }, [kind](bool on) { playerMgr().SetPushData(kind, on); }};
}

Setting musicSetting()
{
    return {textOf("setting_music_lab"), functionCommon::isMusicOn, functionCommon::setMusicOn};
}

Setting soundSetting()
{
    return {textOf("setting_song_lab"), functionCommon::isSoundOn, functionCommon::setSoundOn};
}

NewSettingCell::NewSettingCell() : Row("xuan_xiang_new")
{
    get<Button>("btn_switch").onTap([this] {
        setting_.set(!setting_.isOn());
        refresh();
    });
    // An answer that comes after the tap is drawn by this event.
    keep(gViewEvent.addEventListener<event_push_set_back>([this] { refresh(); }));
}

NewSettingCell::NewSettingCell(Setting setting) : NewSettingCell()
{
    setData(std::move(setting));
}

void NewSettingCell::setData(Setting setting)
{
    setting_ = std::move(setting);
    get<Label>("lab_des").setText(setting_.name);
    refresh();
}

void NewSettingCell::refresh()
{
    // Without data isOn is empty, and calling it would throw; such a row is drawn as off.
    const bool isOn = setting_.isOn && setting_.isOn();
    get("img_on").setVisible(isOn);
    get("lab_on").setVisible(isOn);
    get("lab_off").setVisible(!isOn);
    get("img_thumb").setPlacement(isOn ? Placement{.right = 3, .middleY = true} : Placement{.left = 3, .middleY = true});
}
