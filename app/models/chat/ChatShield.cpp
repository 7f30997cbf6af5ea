#include "app/models/chat/ChatMgr.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/globalcmd.h"
#include "app/models/base/CmdPB.h"

// The host's list of players whom this one doesn't want to hear.

void ChatMgr::ShieldSomebody(std::int64_t player, const std::string& name)
{
    CmdPB::sendcmdcallback(CMD_CHAT_MODULE, CTS_SHIELD_ONE_CHAT, [&](CommandMessage& message) {
        message.WriteInt(static_cast<std::int32_t>(player));
        message.WriteString(name);
    });
}

void ChatMgr::GetShieldList()
{
    CmdPB::sendpbtable(CMD_CHAT_MODULE, CTS_LOAD_SHIELD_LIST);
}

void ChatMgr::RelivevShield(std::int64_t player)
{
    CmdPB::sendcmdcallback(CMD_CHAT_MODULE, CTS_RELIEVE_SHIELD_CHAT,
                           [player](CommandMessage& message) { message.WriteInt(static_cast<std::int32_t>(player)); });
}

void ChatMgr::ShieldSomebodyRsp(CommandMessage& message)
{
    const bool isDone = message.ReadByte() == ActionBack::ACTION_BACK_SUCCESS;
    message.ReadByte();
    const std::int64_t player = message.ReadInt();
    if (isDone)
        shieldList_[player] = message.ReadString();
}

void ChatMgr::GetShieldListRsp(CommandMessage& message)
{
    if (message.ReadByte() != ActionBack::ACTION_BACK_SUCCESS)
        return;
    message.ReadByte();
    shieldList_.clear();
    for (int left = message.ReadInt(); left > 0; --left) {
        const std::int64_t player = message.ReadInt();
        shieldList_[player] = message.ReadString();
    }
}

void ChatMgr::RelivevShieldRsp(CommandMessage& message)
{
    const bool isDone = message.ReadByte() == ActionBack::ACTION_BACK_SUCCESS;
    message.ReadByte();
    if (isDone)
        shieldList_.erase(message.ReadInt());
}
