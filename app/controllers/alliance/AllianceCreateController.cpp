/*
 * Builds the three tabs for a player outside any alliance and swaps itself for the alliance's own
 * screen once he is in one. Pages are counted from zero in pages_, while the tab bar counts its
 * buttons from one, hence the added one wherever the bar is addressed. The constructor chooses the
 * first tab by the invitations known at that moment; viewDidLoad() then listens to the alliance
 * model, whose changes renew the number on the invitations tab.
 */
#include "app/controllers/alliance/AllianceCreateController.h"

#include "app/component/events/AllianceEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/views/alliance/AllianceListView.h"
#include "app/views/alliance/CreateAllianceView.h"
#include "app/views/alliance/NotJoinAllianceView.h"

namespace {

const ListedScreens allianceCreate{[](ScreenList& list) { list.add<AllianceCreateController>("AllianceCreateController"); }};

enum Tab { Join, Found, Invitations };

}

AllianceCreateController::AllianceCreateController() : tabs_(add<TabBarThreeBtnLayer>())
{
    title = textOf("alliance_title");
    setHorizon("place_council");
    tabs_.setTitle({textOf("alliance_join"), textOf("alliance_create"), textOf("alliance_invite")}, [this](int tab) { open(tab); });
    open(allianceBaseMgr().GetPlayerInviteList().empty() ? Join : Invitations);
}

void AllianceCreateController::viewDidLoad()
{
    redrawOn(allianceBaseMgr());
    // The way back is cleared before the alliance screen opens, so that leaving that one does not
    // lead here again.
    keep(gViewEvent.addEventListener<event_enter_alliance>([] {
        functionCommon::whenNobodyWrites([] {
            functionCommon::popToMain();
            functionCommon::openListed("AllianceViewController");
        });
    }));
    allianceBaseMgr().ReqOwnAlliance();
    NotJoinAllianceView::addToCurWindow();
    refreshViewdata();
}

void AllianceCreateController::refreshViewdata()
{
    tabs_.setNotice(Invitations + 1, static_cast<int>(allianceBaseMgr().GetPlayerInviteList().size()));
}

void AllianceCreateController::open(int tab)
{
    tabs_.selectBtn(tab + 1);
    // A reference to the slot, not a copy of the pointer: the assignment below has to reach
    // pages_, or the page would be made anew on the next visit.
    Node*& page = pages_[static_cast<std::size_t>(tab)];
    if (!page) {
        NodePtr<> made;
        if (tab == Join)
            made = std::make_unique<AllianceListView>();
        else if (tab == Found)
            made = std::make_unique<CreateAllianceView>();
        else
            made = std::make_unique<PlayerApplyAndInviteView>();
        made->setPlacement({.left = 0, .right = 0, .top = TabBar::below, .bottom = 0});
        page = &addChild(std::move(made));
    }
    // Tabs that have not been opened yet are still null here.
    for (Node* const other : pages_)
        if (other)
            other->setVisible(other == page);
}
