/*
 * Shows the player's current bonuses as a column of tables, with a block for commanders below
 * them. Changes in buffs, research or the VIP level lead to a redraw, which builds the whole
 * column again.
 */
#include "app/controllers/player/GainViewController.h"

#include "app/config/Text.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/technology/ResearchInstituteMgr.h"
#include "app/views/city/MoreInfoTables.h"
#include "app/views/player/GainCell.h"
#include "engine/layout/Layout.h"

namespace {
const ListedScreens gain{[](ScreenList& list) { list.add<GainViewController>("GainViewController"); }};
}

GainViewController::GainViewController()
{
    title = textOf("boost");
    addChild(loadLayout("gains"));
}

void GainViewController::viewDidLoad()
{
    redrawOn(buffMgr());
    redrawOn(researchInstituteMgr());
    keep(playerMgr().addObjectIDEventListener(objectCateID::VIP_LV, 0, [this] { redrawLater(); }));
    refreshViewdata();
}

void GainViewController::refreshViewdata()
{
    Node& blocks = get("blocks");
    // Old blocks must go first, or each redraw would add a second set below them.
    blocks.removeChildren();
    for (const auto& section : MoreInfoLogic::GetPlayerEconomyGainInfo())
        blocks.addChild(gainTable(section));
    // GainCell is added only when the current city has at least one hero in the Commander
    // position.
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (city && !city->GetHeroListByPosition(City_Position::Commander).empty())
        blocks.add<GainCell>();
}
