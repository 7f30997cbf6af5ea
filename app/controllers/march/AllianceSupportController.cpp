/*
 * Lists the alliance's members by distance from the player's own city and offers to visit or
 * reinforce them. viewDidLoad subscribes to the managers and then asks for the list; each redraw
 * turns the known cities into Member records, sorts them and makes a PlayerLine of each. A tap on
 * the help button runs through helpFor to askToReinforce, and from there to sendReinforcement,
 * directly or after a window.
 */
#include "app/controllers/march/AllianceSupportController.h"

#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/world/Tile.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/march/EmbassyMgr.h"
#include "app/models/march/WarMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/CrossServerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "app/views/march/Reinforcing.h"
#include "app/views/march/WarViews.h"
#include "app/views/player/PlayerRow.h"
#include "app/views/world/TileWindow.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <cmath>

namespace {

const ListedScreens allianceSupport{[](ScreenList& list) { list.add<AllianceSupportController>("AllianceSupportController"); }};

// How full the member's embassy is, before anybody is chosen.
void askToReinforce(std::int64_t lord, const CityRecordPtr& city)
{
    // Without room, without a place on the map or without an embassy of one's own there is nothing
    // to confirm, so the window is skipped.
    if (city->embassycapacity() <= 0 || city->point().x() < 0 || !hasEmbassy())
        return sendReinforcement(lord, *city);  // says why not
    // The coordinate line reads taken / whole: a march size of 5000 with a capacity of 1200 left
    // gives 3800 of 5000.
    openWindow<SimpleWindow>(
        {.title = textOf("alliance_reinfoce"),
         .content = textOf("alliance_reinfoce_message1") + "\n" + textOf("alliance_reinfoce_message2"),
         .coordinate = functionCommon::convertkDecimalStyle(city->embassymarchsize() - city->embassycapacity()) + " / " +
                       functionCommon::convertkDecimalStyle(city->embassymarchsize()),
         .lBtnCallback = [lord, city] { sendReinforcement(lord, *city); }});
}

PlayerLine::Act helpAct(std::int64_t lord, const CityRecordPtr& city)
{
    HelpForFriend help = helpFor(lord, [lord, city] { askToReinforce(lord, city); });
    return {.title = help.title, .tap = help.act, .isOn = help.isOn, .style = help.isThere ? "button.slate.small" : "button.green.small"};
}

void goTo(const CityRecordPtr& city)
{
    // A negative x marks a city that stands nowhere on the map, so there is nothing to jump to.
    if (city->point().x() < 0)
        return ErrHandle::PopupTip({.title = textOf("tip_default_title"), .content = textOf("exile_err")});
    jumpTo(city->point());
}

struct Member {
    std::int64_t player;
    CityRecordPtr city;
    double distance;
};

// The nearest first.
std::vector<Member> membersAround()
{
    auto& others = otherMgr();
    const auto home = others.getCityPoint(playerMgr().GetPlayerid());
    std::vector<Member> members;
    // Members whose city record is not known yet are left out, and without the own city's point
    // the list stays empty. The distance is the straight line rounded down: from (10, 10) to (13,
    // 15) it is 5.83, so 5.
    for (const auto& [player, city] : warMgr().GetAllMemberCityList())
        if (const CityRecordPtr record = others.GetCityData(player, city); record && home)
            members.push_back({player, record, std::floor(std::hypot(record->point().x() - home->point.x(), record->point().y() - home->point.y()))});
    // Rounding makes equal distances common; the stable sort leaves such members in the order they
    // came, so rows do not swap at a redraw.
    std::ranges::stable_sort(members, {}, &Member::distance);
    return members;
}

PlayerLine lineOf(const Member& member)
{
    PlayerLine line{.player = member.player, .about = positionText(member.city->point())};
    // An attack outranks a missing city: its text replaces the position, and the style for missing
    // ones is then not applied.
    if (warMgr().isTarget(member.player))
        line.about = textOf("support_attacked");
    else if (member.city->point().x() < 0)
        line.aboutStyle = "label.small.missing";
    const auto& own = playerMgr();
    // The player himself and members in another kingdom get no buttons. refreshViewdata relies on
    // this to find out that nobody can be helped.
    if (member.player != own.GetPlayerid() && member.city->point().kingdom() == own.GetKingdom())
        line.acts = {{.title = textOf("btn_title_goto"), .tap = [city = member.city] { goTo(city); }}, helpAct(member.player, member.city)};
    return line;
}

}

AllianceSupportController::AllianceSupportController()
{
    title = textOf("alliance_reinfoce");
    setHorizon("place_20001");
    addChild(loadLayout("support_list"));
    bindNodes(*this, {{"list", list}});
}

void AllianceSupportController::viewDidLoad()
{
    auto& wars = warMgr();
    redrawOn(wars);
    redrawOn(otherMgr());
    redrawOn(embassyMgr());
    keep(allianceBaseMgr().addModuleEventListener([&wars] { wars.AllianceSupportList(); }));  // members come and go
    wars.AllianceSupportList();
    refreshViewdata();
}

void AllianceSupportController::refreshViewdata()
{
    std::vector<PlayerLine> lines;
    for (const Member& member : membersAround())
        lines.push_back(lineOf(member));
    // Names that nobody can be sent to are no help.
    const bool isAbroad = crossServerMgr().isGuest() && std::ranges::all_of(lines, [](const PlayerLine& line) { return line.acts.empty(); });
    // The test also holds for an empty list, so a guest for whom no member is known reads the same
    // text.
    if (isAbroad)
        lines.clear();
    get("lab_none").setVisible(isAbroad || ownAlliance::id() == 0);
    get<Label>("lab_none").setText(textOf(isAbroad ? "friends_abroad" : "tip_no_alliance_join"));
    list->show<PlayerRow>(std::move(lines));
}
