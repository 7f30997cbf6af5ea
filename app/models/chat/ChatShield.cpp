/*
 * Asks the host to add, list or remove blocked players and mirrors its answers in shieldList_. The
 * map changes only after the host has reported success, never when the request is sent. No
 * listeners are told, so whoever shows the list has to read it again.
 */
#include "app/models/chat/ChatMgr.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/CmdPB.h"

// The host's list of players whom this one doesn't want to hear.

void ChatMgr::ShieldSomebody(std::int64_t player, const std::string& name)
{
    const auto write = [&](CommandMessage& message) {
        message.WriteInt(static_cast<std::int32_t>(player));
        message.WriteString(name);
    };
    CmdPB::ask(CMD_CHAT_MODULE, CTS_SHIELD_ONE_CHAT, write, [this](CommandMessage& answer) {
        const bool isDone = answer.ReadByte() == ActionBack::ACTION_BACK_SUCCESS;
        answer.ReadByte();
        // Number and name are taken from the answer. The number is read in a statement of its own
        // because it comes before the name, and an assignment would evaluate its right side first.
        const std::int64_t blocked = answer.ReadInt();
        if (isDone)
            shieldList_[blocked] = answer.ReadString();
    });
}

void ChatMgr::GetShieldList()
{
    CmdPB::ask(
        CMD_CHAT_MODULE, CTS_LOAD_SHIELD_LIST, [](CommandMessage&) {},
        [this](CommandMessage& answer) {
            if (answer.ReadByte() != ActionBack::ACTION_BACK_SUCCESS)
                return;
            answer.ReadByte();
            // Cleared only after a success, so a refused request leaves the old list standing.
            shieldList_.clear();
            for (int left = answer.ReadInt(); left > 0; --left) {
                const std::int64_t player = answer.ReadInt();
                shieldList_[player] = answer.ReadString();
            }
        });
}

void ChatMgr::RelivevShield(std::int64_t player)
{
    const auto write = [player](CommandMessage& message) { message.WriteInt(static_cast<std::int32_t>(player)); };
    CmdPB::ask(CMD_CHAT_MODULE, CTS_RELIEVE_SHIELD_CHAT, write, [this](CommandMessage& answer) {
        // On a refusal the entry stays.
        const bool isDone = answer.ReadByte() == ActionBack::ACTION_BACK_SUCCESS;
        answer.ReadByte();
        if (isDone)
            shieldList_.erase(answer.ReadInt());
    });
}
