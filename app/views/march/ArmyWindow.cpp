/*
 * Lists the troops of an army in a window, with a leader beside those that have one. troopTable
 * builds the window and showTroopTable also puts it on the current one, so a caller can choose to
 * place it himself.
 */
#include "app/views/march/ArmyWindow.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/util/NumberTexts.h"
#include "app/util/Windows.h"
#include "app/views/widget/PveEquipCell.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"
#include "engine/widget/ListView.h"

namespace {

class ArmyRow final : public engine::Row {
public:
    // The two cells are made once and filled again by setData, which therefore has to set
    // everything that an earlier troop may have left behind.
    ArmyRow() : Row("army_row"), troop_(get("panel_icon").add<PveEquipCell>(76.0f)), leader_(get("panel_leader").add<PveEquipCell>(76.0f))
    {
        for (PveEquipCell* const cell : {&troop_, &leader_})
            cell->setPlacement({.middleX = true, .middleY = true});
    }

    // The troop id stands for the row, which supposes that a list names each kind of troop once.
    static int rowId(const tutorial::ArmyTroopPB& troop) { return troop.troopid(); }

    void setData(const tutorial::ArmyTroopPB& troop)
    {
        setName("troop_" + std::to_string(troop.troopid()));
        troop_.refreshData({.objectID = {troop.troopid(), 0}, .lv = troop.lv(), .isTopTip = true});
        get<Label>("lab_name").setText(DescriptionLT::GetName(troop.troopid()));
        get<Label>("lab_count").setText("x" + functionCommon::convertkDecimalStyle(troop.count()));
        // Without a hero the panel is hidden and the name emptied, while the leader's cell keeps
        // its old picture out of sight.
        const ObjectId hero = toObjectId(troop.heroid());
        get("panel_leader").setVisible(bool(hero));
        get<Label>("lab_leader").setText(hero ? DescriptionLT::GetName(hero.ObjectID) : std::string{});
        if (hero)
            leader_.refreshData({.objectID = {hero.ObjectID, 0}, .lv = troop.herolevel()});
    }

private:
    PveEquipCell& troop_;
    PveEquipCell& leader_;
};

}

std::unique_ptr<WindowBase> troopTable(const std::vector<tutorial::ArmyTroopPB>& troops)
{
    auto window = std::make_unique<WindowBase>(textOf("title_troop_detail"), "Large");
    window->addToWindow(loadLayout("troop_table")).get<engine::ListView>("list").show<ArmyRow>(troops);
    return window;
}

void showTroopTable(const std::vector<tutorial::ArmyTroopPB>& troops)
{
    functionCommon::addWidgetToCurWindow(troopTable(troops));
}
