/*
 * Builds the menu for one alliance member and turns a tap into a chat, a player page, the recharge
 * screen, a change of rank or a removal. The constructor lays out the buttons, and showActs
 * decides which of the rank and removal buttons can be tapped. Their taps run changeRank and
 * sendAway, which pass the member's id on to allianceBaseMgr. The window keeps its own copy of the
 * member, so the ranks it offers are those of the moment it was opened. Every action ends by
 * closing the window, so nothing has to be drawn again afterwards.
 */
#include "app/views/alliance/AllianceManagePopWin.h"

#include "app/component/Screens.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefineChat.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/Wishes.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/recharge/RechargeMgr.h"
#include "app/views/player/LordPortrait.h"
#include "app/views/player/PlayerRow.h"
#include "engine/layout/Layout.h"

namespace {

using AllianceLogic::Operation;

const ListedScreens allianceManagePop{[](ScreenList& list) {
    list.add<AllianceManagePopWin>("AllianceManagePopWin", [] {
        tutorial::AllianceMemberPB member;
        member.set_post(PositionNum::AORG_APOS_ELITE);
        return std::make_unique<AllianceManagePopWin>(member);
    });
}};

// Takes the rank that the member would get, not the one he has, and gives the right needed to
// appoint him to it. Any rank but vice president and elite counts as plain member, just as in
// changeRank, so a new rank has to be added in both.
Operation rightTo(int post)
{
    return post == PositionNum::AORG_APOS_VICEPRESIDENT ? Operation::AppointManager
           : post == PositionNum::AORG_APOS_ELITE
               ? Operation::AppointElite
               : Operation::AppointMember;
}

}

AllianceManagePopWin::AllianceManagePopWin(const tutorial::AllianceMemberPB& member) : WindowBase(textOf("btn_title_manage")), member_(member)
{
    setSpeaker(portraitOf(int(otherMgr().GetPlayerData(member.pid()).player->icon())));
    Node& layout = addToWindow(loadLayout("alliance_manage_member"));
    layout.get("player").add<PlayerRow>().setData({.player = member.pid(), .about = DescriptionLT::GetName(member.post())});
    layout.get<Button>("btn_message").onTap([this] {
        functionCommon::popToMain();
        functionCommon::openFor(TalkWish{ChatType::PERSONAL_CHAT, member_.pid()});
        closeWindow();
    });
    layout.get<Button>("btn_info").onTap([this] {
        functionCommon::openFor(PlayerInfoWish{member_.pid()});
        closeWindow();
    });
    layout.get<Button>("btn_gift").onTap([this] {
        // With the recharge closed or its list empty no screen opens, but the window still closes.
        if (!rechargeMgr().isClosed())
            if (!rechargeMgr().GetRechargeList().empty())  // there may be nothing to give
                screens().openRecharge();
        closeWindow();
    });
    layout.get<Button>("btn_outof").onTap([this] { sendAway(); });
    showActs();
    fitTo(344);
}

// The new rank stands on the button.
void AllianceManagePopWin::showActs()
{
    const auto show = [this](std::string_view name, std::string_view title, int post, bool exists) {
        Button& button = get<Button>(name);
        button.setTitle(exists ? valueText(textOf(title), DescriptionLT::GetName(post)) : textOf(title));
        // The right alone isn't enough: the new rank must also be lower than the player's own. A
        // vice president therefore can't raise anyone to vice president, as his own rank isn't
        // greater than that one.
        button.setEnabled(exists && allianceBaseMgr().CheckPositionAuthority(rightTo(post), member_.pid()) &&
                          allianceBaseMgr().GetPlayerPos() > post);
        button.onTap([this, post] { changeRank(post); });
    };
    // The steps end at vice president and at member. At either end the button shows its bare
    // title, stays grey and names no rank beyond the range.
    show("btn_up", "btn_title_rankup", member_.post() + 1, member_.post() < PositionNum::AORG_APOS_VICEPRESIDENT);
    show("btn_down", "btn_title_rankdown", member_.post() - 1, member_.post() > PositionNum::AORG_APOS_MEMBER);
    get<Button>("btn_outof").setEnabled(allianceBaseMgr().CheckPositionAuthority(Operation::Remove, member_.pid()));
}

void AllianceManagePopWin::changeRank(int post)
{
    if (post == PositionNum::AORG_APOS_VICEPRESIDENT)
        allianceBaseMgr().AppointVice(member_.pid());
    else if (post == PositionNum::AORG_APOS_ELITE)
        allianceBaseMgr().AppointElite(member_.pid());
    else
        allianceBaseMgr().AppointMember(member_.pid());
    closeWindow();
}

void AllianceManagePopWin::sendAway()
{
    const std::string name = otherMgr().GetPlayerData(member_.pid()).player->playername();
    // This window is closed before the player answers, so the callback holds the member's id by
    // value and doesn't touch the window.
    ErrHandle::SureTip({.title = textOf("btn_title_outof"),
                        .content = textOf("alliance_outof_message", {{"name", name}}),
                        .lBtnCallback = [pid = member_.pid()] { allianceBaseMgr().RemoveMember(pid); }});
    closeWindow();
}
