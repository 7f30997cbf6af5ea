/*
 * Shows one fact about a building as a name and a value, with help for upkeep and a hint when the
 * city's state lowers a yield. The taps are set once in the constructor; setData() then decides
 * for each line whether they can be reached.
 */
#include "app/views/city/BuildingFactRow.h"

#include "app/config/Text.h"
#include "app/constant/objectCateID.h"
#include "app/util/Windows.h"
#include "app/views/GameTip/GameTipController.h"
#include "app/views/WindowView/WindowWithALabel.h"
#include "app/views/city/CityDefence.h"
#include "engine/layout/Layout.h"

void tellOfUpKeep()
{
    openWindow<WindowWithALabel>(textOf("farm_help_title"), textOf("farm_help_desc"));
}

BuildingFactRow::BuildingFactRow() : Row("building_fact")
{
    bindNodes(*this, {{"lab_name", lab_name}, {"lab_value", lab_value}, {"btn_help", btn_help}});
    btn_help->onTap(tellOfUpKeep);
    // Works only while setData() has made the value touchable, which is when a part of the yield
    // is taken.
    lab_value->onTap([this] { GameTipController::show(lab_value->worldBox().middle(), objectCateID::CITY_BOOM); });
}

void BuildingFactRow::setData(const BuildingFacts::Line& line)
{
    const functionCommon::CityBoom boom = functionCommon::getBoomImgAndPer();
    // The state of the city touches yields alone; a capacity or an upkeep is shown without it.
    const bool isReduced = line.isYield && boom.down;
    lab_name->setText(line.name);
    applyStyle(*lab_name, line.isLack ? "label.missing" : "label");
    // The loss is only written behind the value, which isn't recalculated: \"1200\" with a penalty
    // of 20 becomes \"1200(-20%)\".
    lab_value->setText(isReduced ? line.now + "(-" + std::to_string(boom.penalty) + "%)" : line.now);
    applyStyle(*lab_value, isReduced || line.isUpKeep ? "label.missing" : "label.enough");
    // Set for both cases, as is the help button below, because a row that is used again would keep
    // what the last line needed.
    lab_value->setTouchable(isReduced);
    btn_help->setVisible(line.isUpKeep);
}
