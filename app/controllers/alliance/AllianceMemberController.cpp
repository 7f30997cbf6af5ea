/*
 * Lists an alliance's members under their ranks, each rank with its count. refreshViewdata turns
 * the model's members into one flat list of lines, either a rank or a player, and MemberSource
 * gives the list view a fitting row for each. The screen asks for the members when it loads and
 * every minute after, and draws itself anew when the model changes. The tab decides whether player
 * rows show what was given, and kind_ whether their button leads to mail or to management.
 */
#include "app/controllers/alliance/AllianceMemberController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/controllers/alliance/AllianceMenu.h"
#include "app/controllers/alliance/AlianceNewRightController.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/mail/MailSendController.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/alliance/AllianceManagePopWin.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <array>
#include <variant>

namespace {

const ListedScreens allianceMember{[](ScreenList& list) { list.add<AllianceMemberController>("AllianceMemberController"); }};
const AllianceEntry membersEntry{{.place = 40, .name = "btn_members", .title = "alliance_member", .picture = "icon_helmet_shiny", .open = [] {
                                      gNavigationController->pushNew<AllianceMemberController>();
                                  }}};

// The order of the headings. A member whose post is not among these would get no line at all.
constexpr std::array postsByRank{
    PositionNum::AORG_APOS_PRESIDENT, PositionNum::AORG_APOS_VICEPRESIDENT, PositionNum::AORG_APOS_ELITE, PositionNum::AORG_APOS_MEMBER};

struct RankLine {
    int post;
    std::size_t count;
};

// Says a rank; a tap tells what it may do.
class AlliacneMemberTitleCell final : public engine::Row {
public:
    AlliacneMemberTitleCell() : Row("alliance_rank_row")
    {
        // post_ is read at the tap and not when the row is made, since setData may have given the
        // row another rank by then.
        get<Button>("btn_rights").onTap([this] { gNavigationController->pushNew<AlianceNewRightController>(post_); });
    }
    void setData(const RankLine& line)
    {
        post_ = line.post;
        get<Image>("img_rank").setPicture(std::to_string(line.post));
        get<Label>("lab_rank").setText(DescriptionLT::GetName(line.post));
        get<Label>("lab_count").setText(std::to_string(line.count));
    }

private:
    int post_ = 0;
};

using Line = std::variant<RankLine, PlayerLine>;

class MemberSource final : public engine::ListSource {
public:
    explicit MemberSource(std::vector<Line> lines) : lines_(std::move(lines)) {}
    void replace(std::vector<Line> lines) { lines_ = std::move(lines); }

    std::size_t count() const override { return lines_.size(); }
    // The kind is the place of the type in Line: 0 for a rank, 1 for a player. makeRow tests for
    // 0, so the order of the types in the variant must stay.
    int rowKind(std::size_t index) const override { return static_cast<int>(lines_[index].index()); }
    NodePtr<> makeRow(std::size_t index) override
    {
        if (rowKind(index) == 0)
            return std::make_unique<AlliacneMemberTitleCell>();
        return std::make_unique<PlayerRow>();
    }
    // The casts rely on the list handing over a row that makeRow built for the same kind of line.
    void fillRow(Node& row, std::size_t index, bool) override
    {
        if (const auto* const rank = std::get_if<RankLine>(&lines_[index]))
            static_cast<AlliacneMemberTitleCell&>(row).setData(*rank);
        else
            static_cast<PlayerRow&>(row).setData(std::get<PlayerLine>(lines_[index]));
    }
    std::string rowName(std::size_t index) const override
    {
        if (const auto* const rank = std::get_if<RankLine>(&lines_[index]))
            return "rank_" + std::to_string(rank->post);
        return "row_" + std::to_string(std::get<PlayerLine>(lines_[index]).player);
    }

private:
    std::vector<Line> lines_;
};

// Gives an empty text while either time is unknown, that is 0. A login 59 seconds ago still counts
// as online, as does one slightly ahead of the server's time; from 60 seconds on, the time gone by
// is told.
std::string seenBefore(std::int64_t loginTime)
{
    const std::int64_t now = activityMgr().serverTime();
    if (loginTime == 0 || now == 0)
        return {};
    // Whoever plays is there at this moment, and the list a little older.
    return now - loginTime < 60 ? textOf("alliance_member_online") : functionCommon::convertTimeToTimeBeforeString(now - loginTime);
}

}

// An aid of 0 stands for the player's own alliance, looked up once here; aid_ is const and does
// not follow a later change.
AllianceMemberController::AllianceMemberController(std::int64_t aid, MemberCellType kind)
    : aid_(aid != 0 ? aid : allianceBaseMgr().GetAllianceID()), kind_(kind), tabs_(add<TabBarTwoBtnLayer>())
{
    title = textOf("alliance_member_title");
    setHorizon("place_council");
    // list has to be bound before a tab can call refreshViewdata, which uses it without a test.
    bindNodes(addChild(loadLayout("alliance_members")), {{"list", list}});
    tabs_.setTitle({textOf("player_info_title_power"), textOf("alliance_technology_exp")}, [this](int tab) {
        showsGiven_ = tab != 0;
        refreshViewdata();
    });
}

void AllianceMemberController::viewDidLoad()
{
    redrawOn(allianceBaseMgr());
    allianceBaseMgr().ReqAllianceInfoByAID(aid_);
    keep(scheduler().every(std::chrono::minutes{1}, [aid = aid_] { allianceBaseMgr().ReqAllianceInfoByAID(aid); }));  // people come and go
    refreshViewdata();
}

void AllianceMemberController::refreshViewdata()
{
    const auto* const alliance = allianceBaseMgr().GetAllianceInfoByAID(aid_);
    std::vector<tutorial::AllianceMemberPB> members;
    // This is a copy, so sorting leaves the model's list as it is. With no members known, the four
    // headings still appear, each with 0.
    if (alliance && alliance->memberlist)
        members = *alliance->memberlist;
    // The latest login comes first, and equal times keep their order. The loop below picks rank by
    // rank from this one sorted list, so the order holds within each rank: elites A (login 300)
    // and C (400) and member B (500) sort to B, C, A and appear as C, A under the elites, then B
    // under the members.
    std::ranges::stable_sort(members, std::greater{}, &tutorial::AllianceMemberPB::logintime);
    std::vector<Line> lines;
    for (const int post : postsByRank) {
        lines.emplace_back(RankLine{post, static_cast<std::size_t>(std::ranges::count(members, post, &tutorial::AllianceMemberPB::post))});
        for (const auto& member : members)
            if (member.post() == post)
                lines.emplace_back(lineOf(member));
    }
    // Only the first call sets a source. Later ones exchange its lines and must then tell the
    // list, which cannot notice by itself. The cast holds because no other kind of source is set
    // here.
    if (auto* const source = static_cast<MemberSource*>(list->source())) {
        source->replace(std::move(lines));
        list->refresh();
    } else {
        list->setSource(std::make_unique<MemberSource>(std::move(lines)));
    }
}

PlayerLine AllianceMemberController::lineOf(const tutorial::AllianceMemberPB& member) const
{
    const bool isOwn = member.pid() == playerMgr().GetPlayerid();
    PlayerLine line{.player = member.pid(), .about = seenBefore(member.logintime())};
    if (showsGiven_) {
        line.picture = "sign_book_open_page_variant";
        line.number = functionCommon::convertkDecimalStyle(std::int64_t{member.donateexp()});
    }
    // The player's own row keeps its button, but switched off. For mail the id is enough; the
    // management window needs the whole member, which is copied because the vector it comes from
    // ends with refreshViewdata.
    if (kind_ == MemberCellType::member_look)
        line.acts.push_back({.title = textOf("player_info_btn_mail"),
                             .tap = [pid = member.pid()] { gNavigationController->pushNew<MailSendController>(pid); },
                             .isOn = !isOwn});
    else
        line.acts.push_back({.title = textOf("btn_title_manage"), .tap = [member] { openWindow<AllianceManagePopWin>(member); }, .isOn = !isOwn});
    return line;
}
