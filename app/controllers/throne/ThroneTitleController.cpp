/*
 * Draws two screens around a throne: one with the titles and whom they went to, and one with the
 * ranking of kills, which also serves as a chooser. Both set their listeners, send their request
 * and draw at once what is already known; later news redraws them through refreshViewdata. A grant
 * runs from a row's button through grant() and a question to the request, passing through the
 * ranking when no receiver is named. Nothing is marked as granted here beforehand: the rows change
 * when a new event_throne_Title arrives.
 */
#include "app/controllers/throne/ThroneTitleController.h"

#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/constant/WholeDefineMap.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ThroneWishes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/rank/RankingMgr.h"
#include "app/models/throne/ThroneMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/alliance/AllianceTexts.h"
#include "app/views/player/PlayerRow.h"
#include "app/views/widget/ItemIcon.h"
#include "app/views/world/TileWindow.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"

#include <algorithm>

namespace {

// A wish takes the own player for the king and brings the receiver along, so the grant buttons
// lead straight to the question instead of the ranking.
const MakerOf<ThroneTitleWish, UIViewController> titles{[](const ThroneTitleWish& wish) {
    return std::make_unique<ThroneTitleController>(ownID(), wish.receiver);
}};
const ListedScreens throneTitle{[](ScreenList& list) {
    list.add<ThroneTitleController>("ThroneTitleController", [] { return std::make_unique<ThroneTitleController>(ownID()); });
    list.add<ThroneLordsController>("ThroneLordsController");
}};

// The picture starts at level 1, so a level of 0 gives "v1" and not "v0". Whether the sign is seen
// depends on vipbuff alone.
void showVip(Image& sign, const tutorial::NotityPlayerPB& lord)
{
    sign.setVisible(lord.vipbuff() != 0);
    sign.setPicture("v" + std::to_string(std::max(lord.viplv(), 1)));
}

class ThroneTitleCell final : public engine::Row {
public:
    struct Entry {
        int title;
        std::int64_t holder;  // 0: free
        // Left empty unless the own player is the king. The button is shown only when this is
        // filled and the title is free.
        std::function<void()> grant;  // only for the king
    };
    ThroneTitleCell() : Row("throne_title_row")
    {
        get<ItemIcon>("icon").closeTip();
        // Set once, yet it reads entry_ at the tap, so it follows whatever setData has put in
        // last.
        get<Button>("btn_grant").onTap([this] { entry_.grant(); });
    }
    static int rowId(const Entry& entry) { return entry.title; }
    void setData(const Entry& entry)
    {
        entry_ = entry;
        get<ItemIcon>("icon").setIconByOid(entry.title);
        get<Label>("lab_titleName").setText(DescriptionLT::GetName(entry.title));
        get<Label>("lab_titleInfo").setText(DescriptionLT::GetDes(entry.title));
        get("lab_playerName").setVisible(entry.holder != 0);
        get("img_vipIcon").setVisible(false);
        if (entry.holder != 0) {
            const PlayerRecordPtr lord = otherMgr().GetPlayerData(entry.holder).player;
            get<Label>("lab_playerName").setText(lord->playername());
            showVip(get<Image>("img_vipIcon"), *lord);
        }
        get("btn_grant").setVisible(entry.holder == 0 && entry.grant);
    }

private:
    Entry entry_{};
};

std::string nameOf(std::int64_t player)
{
    return otherMgr().GetPlayerData(player).player->playername();
}

// The king has chosen: back to his titles.
void closeLords()
{
    // A grant to a fixed receiver opens no ranking, so without this check the title screen itself
    // would be popped.
    if (dynamic_cast<ThroneLordsController*>(gNavigationController->topViewController()))
        gNavigationController->popViewControllerAnimated();
}

// Nothing is sent until the left button is pressed. Player and title are captured by value because
// the question outlives this call.
void askToGrant(std::int64_t player, int title)
{
    ErrHandle::SureTip({.title = nameOf(player),
                        .content = textOf("throne_confer_titile_tip", {{"titleName", DescriptionLT::GetName(title)}}),
                        .lBtnCallback = [player, title] {
                            throneMgr().ReqConferThroneWarTitle(player, title);
                            closeLords();
                        }});
}

}

ThroneTitleController::ThroneTitleController(std::int64_t king, std::int64_t receiver) : king_(king), receiver_(receiver)
{
    title = textOf("throne_titles");
    setHorizon("idle_gate");
    addChild(loadLayout("throne_titles"));
    bindNodes(*this, {{"list", list}});
    get<ItemIcon>("icon").closeTip();
    auto& info = get<Button>("btn_info");
    // The same comparison decides in tax() what the button does, so text and action have to change
    // together.
    info.setTitle(textOf(king_ == ownID() ? "throne_tax" : "throne_rank_player_kill"));
    info.titleLabel().setShrinks(true);
    info.onTap([this] { tax(); });
}

void ThroneTitleController::viewDidLoad()
{
    redrawOn(otherMgr());
    // Listens before the request below goes out, so that the answer finds a listener. Each event
    // replaces the whole of titles_.
    keep(gViewEvent.addEventListener<event_throne_Title>([this](const event_throne_Title& now) {
        titles_ = now;
        refreshViewdata();
    }));
    throneMgr().ReqThroneWarTitleList();
    refreshViewdata();
}

void ThroneTitleController::refreshViewdata()
{
    const PlayerRecordPtr record = otherMgr().GetPlayerData(king_).player;  // nobody else may keep it
    const tutorial::NotityPlayerPB& king = *record;
    get<ItemIcon>("icon").setIconName(PlayerLT::GetIcon(king.icon()));
    get<Label>("lab_playerInfo").setText(ownerName(king));
    showVip(get<Image>("img_vipIcon"), king);
    get("img_banner_up").setVisible(king.aid() != 0);
    get<Image>("img_banner_up").setPicture(AllianceLogic::badgePicture(king.allheraldrytop()));
    get<Label>("lab_buffInfo").setText(DescriptionLT::GetDes(ThroneBuff::Kingdom));
    get<Label>("lab_taxNumber").setText(textOf("throne_tax_count", {{"number", titles_.TaxCount}}));
    std::vector<ThroneTitleCell::Entry> rows;
    for (const ThroneTitle& row : PlayerLT::getThroneTitleList()) {
        // Its text already stands in lab_buffInfo above, so it gets no row.
        if (row.TitleID == ThroneBuff::Kingdom)
            continue;
        // The pairs hold player and title and are searched by title. With {501, 7} in the list the
        // row for 7 gets holder 501, while a row for 8 finds nothing and gets 0, which means free.
        const auto held = std::ranges::find(titles_.TitleList, row.TitleID, &std::pair<std::int64_t, int>::second);
        ThroneTitleCell::Entry entry{row.TitleID, held == titles_.TitleList.end() ? 0 : held->first, {}};
        // The id is copied into the function, which runs long after this loop has ended.
        if (king_ == ownID())
            entry.grant = [this, id = row.TitleID] { grant(id); };
        rows.push_back(std::move(entry));
    }
    list->show<ThroneTitleCell>(std::move(rows));
}

void ThroneTitleController::grant(int title)
{
    // A receiver of 0 means that none was named; then the ranking lets the king choose one.
    if (receiver_ != 0)
        return askToGrant(receiver_, title);
    gNavigationController->pushNew<ThroneLordsController>(textOf("throne_grant"), [title](std::int64_t player) { askToGrant(player, title); });
}

void ThroneTitleController::tax()
{
    // Whoever is not the king gets the ranking without buttons, just to read.
    if (king_ != ownID()) {
        gNavigationController->pushNew<ThroneLordsController>();
        return;
    }
    gNavigationController->pushNew<ThroneLordsController>(textOf("throne_tax"), [](std::int64_t player) {
        const auto& others = otherMgr();
        const PlayerRecordPtr lord = others.GetPlayerDataEx(player);
        // The test comes at the tap and not when the rows are built, so a friend's row has its
        // button too but leads to a tip instead of a request.
        if (isFriend(lord.get()))
            return ErrHandle::PopupTip({.title = textOf("throne_tax"), .content = textOf("throne_tax_tip2")});
        ErrHandle::SureTip({.title = nameOf(player), .content = textOf("throne_tax_tip"), .lBtnCallback = [player] {
                                throneMgr().ReqThroneWarTax(player);
                                closeLords();
                            }});
    });
}

// Both arguments belong together: choose turns the ranking into a chooser, and act is the text on
// its buttons. Without choose, act is not shown.
ThroneLordsController::ThroneLordsController(std::string act, Choose choose) : act_(std::move(act)), choose_(std::move(choose))
{
    title = textOf("throne_rank_player_kill");
    setHorizon("idle_gate");
    addChild(loadLayout("throne_lords"));
    bindNodes(*this, {{"list", list}});
    if (choose_) {
        get("lab_hint").setVisible(true);
        list->setPlacement({.left = 12, .right = 12, .top = 196, .bottom = 12});
    }
}

void ThroneLordsController::viewDidLoad()
{
    auto& rankings = rankingMgr();
    redrawOn(rankings);
    // A line carries just the player's id and number, so what else is known of him comes from
    // elsewhere and may arrive after the ranking.
    redrawOn(otherMgr());
    rankings.ReqRankingList(RankingListType::RL_THRONE_WAR_KILLS_PID);
    refreshViewdata();
}

void ThroneLordsController::refreshViewdata()
{
    std::vector<PlayerLine> lines;
    // A ranking that has not arrived yet leaves lines empty and shows lab_none, just like one
    // without entries.
    if (const auto ranking = rankingMgr().GetRankList(RankingListType::RL_THRONE_WAR_KILLS_PID))
        for (const auto& lord : ranking->rankinglist()) {
            PlayerLine line{.player = lord.id(), .number = functionCommon::convertkDecimalStyle(std::int64_t(lord.score()))};
            // The own line gets no button, so the king can neither grant himself a title nor tax
            // himself from here.
            if (choose_ && lord.id() != ownID())
                line.acts = {{.title = act_, .tap = [this, player = lord.id()] { choose_(player); }}};
            lines.push_back(std::move(line));
        }
    get("lab_none").setVisible(lines.empty());
    list->show<PlayerRow>(std::move(lines));
}
