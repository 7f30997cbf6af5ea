/*
 * Sets up the game's managers for the pages and builds the columns and rows they fill.
 */
#include "net/LNetCenter.h"  // before the engine's names are taken as they are: both have a Frame

#include "app/models/base/ModuleMgr.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "programs/game-gallery/GamePage.h"

void beGame()
{
    // The function that should supply a pipe returns an empty pointer, so nothing is ever
    // connected.
    static LNetCenter net{[](const std::string&, int) { return std::unique_ptr<Pipe>(); }, scheduler()};
    // A static is initialised once, so later calls skip init; net stands above because init needs
    // it.
    static const bool ready = (gModuleMgr.init(net), true);
    static_cast<void>(ready);
}

Node& column(Node& area, float gap)
{
    Node& layout = area.addChild(
        parseLayout(R"({"children": [{"style": "panel.ground"}, {"name": "column", "kind": "column", "left": 12, "right": 12, "top": 16}]})"));
    auto& rows = layout.get<Arrange>("column");
    rows.setGap(gap);
    return rows;
}

Node& row(Node& parent, float gap)
{
    auto& line = parent.add<Arrange>(Arrange::Kind::Row);
    line.setGap(gap);
    return line;
}
