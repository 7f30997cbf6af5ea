/*
 * Manages the private talks: pins them, ticks them and deletes the ticked ones. The ticks live in
 * the screen's ticked_ and not in the cells, which ask isTicked() and report to tick(), so they
 * survive when the list is filled again. Pins and talks belong to ChatMgr, whose notices lead to
 * refreshViewdata().
 */
#include "app/controllers/chat/ChatManageLayer.h"

#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/chat/ChatMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/util/Translation.h"
#include "app/views/chat/ChatControlCell.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"
#include "engine/widget/CheckBox.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>

namespace {

const ListedScreens chatManage{[](ScreenList& list) { list.add<ChatManageLayer>("ChatManageLayer"); }};

// The kingdom's and the alliance's talks are left out. Both tickAll() and the redraw start from
// this list, so their counts agree.
std::vector<ChatRow> partners()
{
    std::vector<ChatRow> talks = chatMgr().getCreatChatCellList();
    std::erase_if(talks, [](const ChatRow& talk) { return talk.chatType != ChatType::PERSONAL_CHAT; });
    return talks;
}

// Gives a cell the way back to the screen that holds the ticks. The pointer doesn't own it.
struct ManagedTalk {
    ChatRow talk;
    ChatManageLayer* screen;
};

class ChatManageCell final : public engine::Row {
public:
    ChatManageCell() : Row("talks_manage_row")
    {
        get<ItemIcon>("icon").closeTip();
        auto& check = get<CheckBox>("btn_check_back");
        // The box reports its own new state, while a tap on the row flips the stored one and then
        // has to draw the box itself. Setting the same state twice does no harm, as the keys are a
        // set.
        keep(check.changed().connect([this](bool isOn) { entry_.screen->tick(entry_.talk.key, isOn); }));
        onTap([this] {
            entry_.screen->tick(entry_.talk.key, !entry_.screen->isTicked(entry_.talk.key));
            showTick();
        });
        get<Button>("btn_up").onTap([this] {
            const std::int64_t key = entry_.talk.key;
            // The manager is asked and not entry_, which holds the state of the last redraw.
            if (chatMgr().getChatIsTop(key))
                chatMgr().cancerChatTopList(key);
            else
                chatMgr().setChatTopList(key);
        });
    }

    static std::int64_t rowId(const ManagedTalk& entry) { return entry.talk.key; }
    void setData(const ManagedTalk& entry)
    {
        // Stored first, because showTick() reads it.
        entry_ = entry;
        showTalk(*this, entry.talk);
        showTick();
        get<Image>("img_up").setPicture(entry.talk.isTop ? "sign_pin" : "sign_pin_off");
        get<Label>("lab_up").setText(textOf(entry.talk.isTop ? "chat_pinned" : "chat_set_top"));
    }

private:
    void showTick() { get<CheckBox>("btn_check_back").setChecked(entry_.screen->isTicked(entry_.talk.key)); }

    ManagedTalk entry_{};
};

}

ChatManageLayer::ChatManageLayer()
{
    title = textOf("chat_option_management");
    setHorizon("place_talk");
    addChild(loadLayout("talks_manage"));
    bindNodes(*this, {{"list", list}});
}

void ChatManageLayer::viewDidLoad()
{
    redrawOn(chatMgr());
    redrawOn(otherMgr());
    // The manager gets a copy of the keys. ticked_ isn't cleared here: the redraw drops the keys
    // whose talks are gone.
    get<Button>("btn_delete").onTap([this] { chatMgr().deleteChatListFromUserDefaultTable({ticked_.begin(), ticked_.end()}); });
    get<Button>("btn_deleteall").onTap([this] { tickAll(); });
    get("panel_translate").setVisible(translation::isOffered());
    auto& automatic = get<CheckBox>("CheckBox");
    automatic.setChecked(translation::isAutomatic());
    keep(automatic.changed().connect([](bool isOn) { translation::setAutomatic(isOn); }));
    refreshViewdata();
}

void ChatManageLayer::tick(std::int64_t key, bool isOn)
{
    if (isOn)
        ticked_.insert(key);
    else
        ticked_.erase(key);
    // The bar is enough here; the cell already shows its own tick.
    showBar();
}

void ChatManageLayer::tickAll()
{
    const std::vector<ChatRow> talks = partners();
    // Comparing sizes suffices because the redraw keeps only keys of present talks. With 3 of 5
    // ticked all 5 become ticked, with 5 of 5 none.
    const bool isAll = ticked_.size() == talks.size();
    ticked_.clear();
    if (!isAll)
        for (const ChatRow& talk : talks)
            ticked_.insert(talk.key);
    refreshViewdata();
}

void ChatManageLayer::refreshViewdata()
{
    const std::vector<ChatRow> talks = partners();
    // Without this a vanished talk would still count on the delete button: with 7 and 9 ticked and
    // 9 gone, it must say 1.
    std::erase_if(ticked_, [&](std::int64_t key) { return std::ranges::find(talks, key, &ChatRow::key) == talks.end(); });
    std::vector<ManagedTalk> entries;
    for (const ChatRow& talk : talks)
        entries.push_back({talk, this});
    list->show<ChatManageCell>(std::move(entries));
    get("lab_none").setVisible(talks.empty());
    showBar();
}

void ChatManageLayer::showBar()
{
    // Runs after each change of ticked_, so the button is never enabled with nothing to delete.
    get<Button>("btn_delete").setEnabled(!ticked_.empty());
    get<Button>("btn_delete").setTitle(textOf("mail_delete", {{"count", static_cast<int>(ticked_.size())}}));
}
