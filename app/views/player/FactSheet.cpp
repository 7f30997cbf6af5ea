/*
 * Builds a titled sheet with one loaded line per pair, in the order given; without pairs the title
 * stands alone.
 */
#include "app/views/player/FactSheet.h"

#include "engine/layout/Layout.h"

std::unique_ptr<Sheet> factSheet(const std::string& title, const Facts& facts)
{
    auto sheet = std::make_unique<Sheet>("", title);
    sheet->setGap(4);
    for (const auto& [name, value] : facts) {
        Node& row = sheet->addChild(loadLayout("fact_line"));
        row.get<Label>("lab_name").setText(name);
        row.get<Label>("lab_value").setText(value);
    }
    return sheet;
}
