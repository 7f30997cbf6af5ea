/*
 * Lists players with a button for each, taken from whatever people() of the subclass returns.
 * viewDidLoad subscribes to the alliance's model, asks it for fresh data and draws what is already
 * known; each redraw then calls people() again and hands the lines to the list. One subclass
 * offers the members who can take over the leadership, the other the players on the blacklist who
 * can be taken off it.
 */
#include "app/controllers/alliance/PeopleController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/layout/Layout.h"

namespace {

const ListedScreens peopleScreen{[](ScreenList& list) {
    list.add<AllianceDemiseController>("AllianceDemiseController");
    list.add<AllianceShieldController>("AllianceShieldController");
}};

void askAndHandOver(std::int64_t member)
{
    // The id is captured by value because the callback runs after this function has returned. The
    // screens are left only if Demise reports success; otherwise the player stays at the list.
    ErrHandle::SureTip({.title = textOf("btn_title_demise"),
                        .content = textOf("alliance_demise_notity", {{"name", otherMgr().GetPlayerData(member).player->playername()}}),
                        .lBtnCallback = [member] {
                            if (allianceBaseMgr().Demise(member))
                                functionCommon::popToMain();
                        }});
}

}

// people() must not be called from here, since the subclass is not constructed yet and the
// function is pure virtual at this point. Its first call comes from viewDidLoad.
PeopleController::PeopleController(const Texts& texts)
{
    title = texts.title;
    setHorizon("place_council");
    addChild(loadLayout("alliance_people"));
    bindNodes(*this, {{"list", list}});
    get<Label>("lab_about").setText(texts.about);
    get<Label>("lab_empty").setText(texts.empty);
}

void PeopleController::viewDidLoad()
{
    redrawOn(allianceBaseMgr());
    allianceBaseMgr().ReqOwnAlliance();
    refreshViewdata();
}

void PeopleController::refreshViewdata()
{
    // The lines are moved into the list at the end, so whether they are empty has to be checked
    // before that.
    std::vector<PlayerLine> lines = people();
    get("lab_empty").setVisible(lines.empty());
    list->show<PlayerRow>(std::move(lines));
}

AllianceDemiseController::AllianceDemiseController() : PeopleController({textOf("alliance_right_9"), textOf("alliance_demise_tips")}) {}

std::vector<PlayerLine> AllianceDemiseController::people() const
{
    std::vector<PlayerLine> lines;
    const auto* const own = allianceBaseMgr().GetAllianceInfo();
    // With no alliance or no member list yet, the result is simply empty. The player himself is
    // left out, as he cannot hand over to himself.
    if (own && own->memberlist)
        for (const auto& member : *own->memberlist)
            if (member.pid() != playerMgr().GetPlayerid())
                lines.push_back({.player = member.pid(),
                                 .about = DescriptionLT::GetName(member.post()),
                                 .acts = {{.title = textOf("btn_title_demise"), .tap = [pid = member.pid()] { askAndHandOver(pid); }}}});
    return lines;
}

AllianceShieldController::AllianceShieldController() : PeopleController({textOf("alliance_right_2"), "", textOf("alliance_none_barred")}) {}

std::vector<PlayerLine> AllianceShieldController::people() const
{
    std::vector<PlayerLine> lines;
    const auto* const own = allianceBaseMgr().GetAllianceInfo();
    // A list that has not arrived looks the same as an empty one here, and both show the text for
    // nobody barred.
    if (own && own->blacklist)
        for (const std::int64_t player : *own->blacklist)
            lines.push_back(
                {.player = player,
                 .tellsKills = true,
                 .acts = {{.title = textOf("btn_title_revoke"), .tap = [player] { allianceBaseMgr().RemoveFromBlackList(player); }, .waits = true}}});
    return lines;
}
