#include "app/views/main/ChatLineView.h"

#include "app/config/Text.h"
#include "app/constant/WholeDefineMap.h"
#include "app/logic/general/TextRules.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"

#include <algorithm>
#include <array>
#include <charconv>
#include <vector>

using namespace std::chrono_literals;

namespace {

constexpr int expressions = 47;

std::vector<std::string> split(const std::string& text)
{
    std::vector<std::string> parts(1);
    for (const char letter : text) {
        if (letter == ',')
            parts.emplace_back();
        else
            parts.back() += letter;
    }
    return parts;
}

std::string throneSite(int object)
{
    switch (object) {
    case Thorne::EastBarrack: return textOf("throne_barrack_east_title");
    case Thorne::WestBarrack: return textOf("throne_barrack_west_title");
    case Thorne::SouthBarrack: return textOf("throne_barrack_south_title");
    case Thorne::NorthBarrack: return textOf("throne_barrack_north_title");
    case Thorne::Throne: return textOf("throne_title");
    case Thorne::SouthGuardian:
    case Thorne::NorthGuardian:
    case Thorne::EastGuardian:
    case Thorne::WestGuardian: return textOf("lab_guardian_title");
    default: return {};
    }
}

// A shared battle travels as "record,result,side,target".
std::string sharedBattle(const ChatLine& line)
{
    const std::vector<std::string> fields = split(line.text);
    if (fields.size() < 3)
        return {};
    static constexpr std::string_view keys[2][2] = {{"chat_share_war_tip3", "chat_share_war_tip1"},
                                                    {"chat_share_war_tip4", "chat_share_war_tip2"}};  // by result and side
    const std::string& result = fields[1];
    const std::string& side = fields[2];
    const auto isFlag = [](const std::string& text) { return text == "0" || text == "1"; };
    if (!isFlag(result) || !isFlag(side))
        return {};
    int target = 0;
    if (fields.size() > 3)
        std::from_chars(fields[3].data(), fields[3].data() + fields[3].size(), target);
    std::string name = throneSite(target);
    if (name.empty())
        name = (line.alliance.empty() ? std::string() : "(" + line.alliance + ")") + line.sender;
    return textOf(keys[result[0] - '0'][side[0] - '0'], {{"name", name}});
}

bool isAllianceNotice(int kind)
{
    static constexpr std::array notices{ChatCate::Chat_Alliance_BeAttack, ChatCate::Chat_Alliance_Donate_Gold, ChatCate::Chat_AppointElite,
                                        ChatCate::Chat_AppointVice, ChatCate::Chat_Add_ResourceHelp, ChatCate::Chat_Quit,
                                        ChatCate::Chat_Out, ChatCate::Chat_Demise, ChatCate::Chat_RedPack_System};
    return std::ranges::find(notices, kind) != notices.end();
}

} // namespace

std::string ChatLineText::content(const ChatLine& line)
{
    switch (line.kind) {
    case ChatCate::Chat_Recruit_Send: return functionCommon::filterEmoji(line.alliance + " :" + line.text);
    case ChatCate::Chat_RedPack:
    case ChatCate::Chat_RedPack_System: return textOf("redbag_chat_tip");
    case ChatCate::Chat_SharePVPBattleRecord: return functionCommon::filterEmoji(sharedBattle(line));
    default: return functionCommon::filterEmoji(line.text);
    }
}

std::string ChatLineText::sender(const ChatLine& line)
{
    if (isAllianceNotice(line.kind))
        return textOf("alliance_message");
    return line.isFromSystem ? textOf("chat_system") : functionCommon::KillSign(line.sender);
}

int ChatLineText::expression(const std::string& content)
{
    if (!content.starts_with('#'))
        return 0;
    int number = 0;
    const char* const end = content.data() + content.size();
    const auto read = std::from_chars(content.data() + 1, end, number);
    return read.ec == std::errc{} && read.ptr == end && number <= expressions ? std::max(number, 0) : 0;
}

void ChatLineView::bind(Node& bar)
{
    bindNodes(bar, {{"img_chat", img_chat}, {"img_vip", img_vip}, {"lab_player_name", lab_player_name}, {"lab_content", lab_content},
                    {"lab_chat_change", lab_chat_change}, {"img_face", img_face}});
}

void ChatLineView::refresh()
{
    const auto line = mainNews().lastChat();
    for (Node* const part : std::initializer_list<Node*>{lab_player_name, lab_content})
        part->setVisible(line.has_value());
    lab_chat_change->setVisible(!line);
    img_vip->setVisible(line && line->vipLevel > 0);
    if (!line) {
        img_face->setVisible(false);
        return;
    }
    if (line->vipLevel > 0)
        img_vip->setPicture("v" + std::to_string(line->vipLevel));
    const std::string content = ChatLineText::content(*line);
    const int face = ChatLineText::expression(content);
    lab_player_name->setText(ChatLineText::sender(*line) + ":");
    lab_content->setText(face ? std::string() : content);
    img_face->setVisible(face > 0);
    if (face)
        img_face->setPicture("icon_gif" + std::to_string(face));
}

void ChatLineView::waitForChat(bool isWaiting)
{
    img_chat->setTouchable(!isWaiting);
    if (!isWaiting && wheel_)
        wheel_->remove();
    if (isWaiting && !wheel_) {
        Image& wheel = img_chat->add<Image>("indicator");
        wheel.setPlacement({.right = 8, .middleY = true});
        wheel.setSize({24, 24});
        wheel.run(forever(rotateBy(1s, 300)));
        wheel_ = wheel;
    }
}
