/*
 * Fills a row with an alliance's record and the buttons that its line brings. The row keeps only
 * the line; setData() stores it and show() reads the record afresh from the manager. Events about
 * the alliance or its leader call show() again, so a row that was empty fills itself once its
 * record is there.
 */
#include "app/views/alliance/AllianceListCell.h"

#include "app/config/Text.h"
#include "app/controllers/base/AllianceWishes.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/alliance/AllianceTexts.h"
#include "engine/layout/Layout.h"

AllianceListCell::AllianceListCell() : Row("alliance_row")
{
    // The id is read at the tap, not when the row is built, so a row given another line opens the
    // right alliance.
    get<Button>("btn_info").onTap([this] { functionCommon::openFor(AllianceInfoWish{line_.aid}); });
    keep(allianceBaseMgr().addModuleEventListener([this](const AllianceEvent& event) {
        if (event.aid == line_.aid)
            show();
    }));
    keep(otherMgr().addModuleEventListener([this](const PlayerEvent& event) {
        // The leader is known only through the alliance's record, and without one there is no name
        // to renew.
        const auto* const alliance = allianceBaseMgr().GetAllianceInfoByAIDNoSend(line_.aid);
        if (alliance && alliance->info.presidentid() == event.PlayerID)
            show();
    }));
}

void AllianceListCell::setData(const AllianceLine& line)
{
    // The line must be stored first, since show() takes the id from it.
    line_ = line;
    showActs(get("acts"), line.acts);
    show();
}

void AllianceListCell::show()
{
    const auto* const alliance = allianceBaseMgr().GetAllianceInfoByAID(line_.aid);
    get("content").setVisible(alliance != nullptr);
    // Without a record the content stays hidden, and the event that brings the record shows it.
    if (!alliance)
        return;
    const tutorial::AllianceInfoPB& info = alliance->info;
    get<Image>("img_badge").setPicture(AllianceLogic::badgePicture(info.topurl()));
    get<Label>("lab_alliance_name").setText(nameWithTag(info.sign(), info.name()));
    get<Label>("lab_leader_name").setText(otherMgr().GetPlayerData(info.presidentid()).player->playername());
    get<Label>("lab_member_count").setText(AllianceLogic::memberCount(info.headcount(), info.technologylv()));
    get<Label>("lab_power").setText(functionCommon::convertkDecimalStyle(std::int64_t{info.power()}));
    get<Label>("lab_kills").setText(functionCommon::convertkDecimalStyle(std::int64_t{info.kills()}));
    get<Label>("lab_gift_level").setText(std::to_string(info.giftlevel()));
    get<Label>("lab_yuyan").setText(AllianceLogic::languageName(info.language()));
    get<Label>("lab_introduction").setText(AllianceBaseMgr::introduction(info));
    get<Image>("img_door").setPicture(info.isautojoin() ? "sign_home" : "sign_lock");
}
