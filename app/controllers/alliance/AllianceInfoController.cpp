/*
 * Shows an alliance on two pages: its description, with ways to its board, members, leader and
 * application, and its record in battle. Both take an id, where 0 stands for the player's own
 * alliance, and settle it in the constructor. viewDidLoad() then subscribes to the models, sends
 * its request and draws what is already there; the answer redraws the page through
 * refreshViewdata(). The first page can also be opened by an AllianceInfoWish, the second from the
 * alliance menu.
 */
#include "app/controllers/alliance/AllianceInfoController.h"

#include "app/config/Text.h"
#include "app/config/alliance/AllianceLT.h"
#include "app/controllers/alliance/AllianceMemberController.h"
#include "app/controllers/alliance/AllianceMenu.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/mail/MailSendController.h"
#include "app/logic/player/People.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/alliance/AllianceShield.h"
#include "app/views/alliance/AllianceTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/FactLines.h"
#include "app/views/widget/Sheet.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace {

const ListedScreens allianceInfo{[](ScreenList& list) {
    list.add<AllianceInfoController>("AllianceInfoController");
    list.add<AlianceStaAndPropertyController>("AlianceStaAndPropertyController");
}};
// Ties the wish to this page, so that callers can open it knowing just AllianceInfoWish.
const MakerOf<AllianceInfoWish, UIViewController> page{[](const AllianceInfoWish& wish) { return std::make_unique<AllianceInfoController>(wish); }};
const AllianceEntry record{{.place = 110, .name = "btn_record", .title = "alliance_statistic_property", .picture = "icon_trophy", .open = [] {
                                functionCommon::openListed("AlianceStaAndPropertyController");
                            }}};

}

// The id is fixed from here on, even if the player changes his alliance while the page is open. It
// stays 0 if none was named and he has none.
AllianceInfoController::AllianceInfoController(const AllianceInfoWish& wish) : aid_(wish.aid != 0 ? wish.aid : allianceBaseMgr().GetAllianceID())
{
    title = textOf("alliance_info");
    addChild(loadLayout("alliance_info"));
    get<Button>("btn_review").onTap([this] { functionCommon::openFor(AllianceBoardWish{aid_}); });
    get<Button>("btn_member").onTap([this] { gNavigationController->pushNew<AllianceMemberController>(aid_, MemberCellType::member_look); });
    get<Button>("btn_leader").onTap([this] {
        // Looked up on pressing rather than kept, as the pointer is null while the alliance is
        // unknown and the leader may change.
        if (const auto* const alliance = allianceBaseMgr().GetAllianceInfoByAID(aid_))
            gNavigationController->pushNew<MailSendController>(std::int64_t{alliance->info.presidentid()});
    });
    get<Button>("btn_property").onTap([this] { gNavigationController->pushNew<AlianceStaAndPropertyController>(aid_); });
    get<Button>("btn_apply").onTap([this] {
        WaitingView::startWaiting(&get<Button>("btn_apply"));
        allianceBaseMgr().ApplyAlliance(aid_);
    });
}

void AllianceInfoController::viewDidLoad()
{
    redrawOn(allianceBaseMgr());
    // The leader's name comes from otherMgr() and may arrive later than the alliance itself.
    redrawOn(otherMgr());
    // With 0 there is no alliance to ask about, and the content stays hidden.
    if (aid_ != 0)
        allianceBaseMgr().ReqAllianceInfoByAID(aid_);
    refreshViewdata();
}

void AllianceInfoController::refreshViewdata()
{
    const auto* const alliance = allianceBaseMgr().GetAllianceInfoByAID(aid_);
    get("content").setVisible(alliance != nullptr);
    // Nothing is known before the first answer; the redraw that follows it passes this point.
    if (!alliance)
        return;
    const tutorial::AllianceInfoPB& info = alliance->info;
    constexpr Size shield{96, 120};
    constexpr Vec2 foot{320, 844};
    leanShield(get<Place>("place"), info.topurl(), shield, foot);
    get<Label>("lab_name").setText(nameWithTag(info.sign(), info.name()));
    get<Label>("lab_leader_value").setText(otherMgr().GetPlayerData(info.presidentid()).player->playername());
    get<Label>("lab_power_value").setText(functionCommon::convertkDecimalStyle(std::int64_t{info.power()}));
    get<Label>("lab_members_value").setText(AllianceLogic::memberCount(info.headcount(), info.technologylv()));
    get<Label>("lab_language_value").setText(AllianceLogic::languageName(info.language()));
    get<Label>("lab_id_value").setText(std::to_string(info.aid()));
    const std::string words = AllianceBaseMgr::introduction(info);
    get<Label>("lab_introduction").setText(words.empty() ? textOf("AllianceInfo_tip") : words);
    // The leader himself gets no button to write to himself.
    get<Button>("btn_leader").setEnabled(info.presidentid() != playerMgr().GetPlayerid());
    showApply();
}

void AllianceInfoController::showApply()
{
    // The pointer is not tested here: refreshViewdata() calls this after its own test for null,
    // and any new caller has to do the same.
    const tutorial::AllianceInfoPB& info = allianceBaseMgr().GetAllianceInfoByAID(aid_)->info;
    const bool hasApplied = std::ranges::count(allianceBaseMgr().GetPlayerApplyList(), aid_) != 0;
    // The room for members depends on the alliance's technology level, so a full alliance can have
    // places again after a rise.
    const bool isFull = info.headcount() >= AllianceLT::HeadCount(info.technologylv());
    // Ids are dealt out in blocks to the servers, and the whole-number division yields the block.
    // If playersOfServer were 1000, id 3042 would belong to server 3.
    const bool isElsewhere = aid_ / people::playersOfServer != serverMgr().GetCurrentServerID();
    Button& button = get<Button>("btn_apply");
    get("panel_apply").setVisible(allianceBaseMgr().GetAllianceID() == 0);
    // The first reason that applies names the button: having applied goes before being full, and
    // that before joining at once. An alliance on another server changes no title, it merely
    // disables the button.
    button.setTitle(textOf(hasApplied ? "already_apply" : isFull ? "already_full" : info.isautojoin() ? "alliance_join" : "btn_title_apply"));
    button.setEnabled(!hasApplied && !isFull && !isElsewhere);
}

// The menu opens the page without naming an alliance, the info page passes its own id.
AlianceStaAndPropertyController::AlianceStaAndPropertyController(std::int64_t aid) : aid_(aid != 0 ? aid : allianceBaseMgr().GetAllianceID())
{
    title = textOf("alliance_statistic_property");
    setHorizon("place_council");
    addChild(loadLayout("alliance_record"));
}

void AlianceStaAndPropertyController::viewDidLoad()
{
    redrawOn(allianceBaseMgr());
    allianceBaseMgr().RequestAllianceBattleInfo(aid_);
    refreshViewdata();
}

void AlianceStaAndPropertyController::refreshViewdata()
{
    const tutorial::AllianceBattleInfoPB& facts = allianceBaseMgr().GetBattleInfoList(aid_);
    // Sign and name are views and must point to texts that outlive the call, as the literals below
    // do. The value is made on the spot by std::to_string and therefore has to be owned.
    struct Line {
        std::string_view sign, name;
        std::string value;
    };
    const auto show = [this](std::string_view name, const std::vector<Line>& lines) {
        Node& place = get(name);
        // Rows are built anew on each redraw; without this they would pile up below the old ones.
        place.removeChildren();
        for (std::size_t i = 0; i < lines.size(); ++i) {
            Node& line = place.addChild(loadLayout("alliance_record_row"));
            // The background is visible behind rows 0, 2, 4 and so on, which makes stripes.
            line.get("img_bk").setVisible(i % 2 == 0);
            line.get<Image>("img_icon").setPicture(lines[i].sign);
            line.get<Label>("lab_name").setText(textOf(lines[i].name));
            line.get<Label>("lab_power").setText(lines[i].value);
        }
    };
    // The ratio is written as two numbers, 12 won and 5 lost as "12:5", and not divided, so an
    // alliance without a lost battle needs no special case.
    show("deeds", {{"sign_swords", "alliance_sp_attack", std::to_string(facts.attack())},
                   {"sign_fire", "alliance_sp_citydestroy", std::to_string(facts.citydestroy())},
                   {"sign_trophy_variant", "alliance_sp_battlewin", std::to_string(facts.battlewin())},
                   {"sign_flag_variant", "alliance_sp_battlelost", std::to_string(facts.battlelost())},
                   {"sign_chart_bar", "alliance_sp_battleratio", std::to_string(facts.battlewin()) + ":" + std::to_string(facts.battlelost())}});
    show("ranks", {{"sign_star", "alliance_sp_power_rank", std::to_string(facts.powerrank())},
                   {"sign_sword", "alliance_sp_troopkilled_rank", std::to_string(facts.troopkilledrank())},
                   {"sign_fire", "alliance_sp_citydestroy_rank", std::to_string(facts.citydestroyrank())},
                   {"sign_swords", "alliance_sp_attack_rank", std::to_string(facts.attackrank())},
                   {"sign_trophy_variant", "alliance_sp_battlewin_rank", std::to_string(facts.battlewinrank())},
                   {"sign_chart_bar", "alliance_sp_ratio_rank", std::to_string(facts.ratiorank())}});
}
