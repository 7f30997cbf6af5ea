/*
 * Shows bonuses as tables and lets the player leaf through the heroes who give them. The
 * constructor settles the list of heroes; turn() moves the index around it, and refresh() fills
 * the head and builds the tables anew. A troop of 0 stands for the whole army, any other value for
 * one kind of troops, and this choice selects both the heroes and the source of the tables.
 */
#include "app/views/player/GainCell.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefineHero.h"
#include "app/models/city/CityMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/views/city/MoreInfoTables.h"
#include "app/views/widget/ItemIcon.h"
#include "app/views/widget/Sheet.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"

namespace {

void addTables(Node& place, const std::vector<MoreInformation::Section>& sections)
{
    for (const auto& section : sections)
        place.addChild(gainTable(section));
}

}

NodePtr<> gainTable(const MoreInformation::Section& section)
{
    auto sheet = std::make_unique<Sheet>("", section.subTitle);
    sheet->setGap(4);
    // Used for the head and for the data, so their columns line up. It returns the row so that a
    // data line can be given its picture.
    const auto addLine = [&](const std::vector<std::string>& texts, bool isHead) -> Node& {
        Node& row = sheet->addChild(loadLayout("gain_line"));
        for (const std::size_t i : {0u, 1u, 2u}) {
            Label& label = row.get<Label>("lab_" + std::to_string(i + 1));
            // Missing texts are blanked, so a label doesn't keep what the layout wrote in it.
            label.setText(i < texts.size() ? texts[i] : "");
            if (isHead)
                applyStyle(label, "label.fact.head");
        }
        row.get("img_slot").setVisible(!isHead);
        // Without a third column the second one stands at the edge.
        if (texts.size() < 3)
            row.get("lab_2").setPlacement({.right = 0, .middleY = true});
        return row;
    };
    std::vector<std::string> titles;
    for (const auto& column : section.tbHead)
        titles.push_back(column.text);
    addLine(titles, true);
    for (std::size_t i = 0; i < section.tbData.size(); ++i)
        addLine(section.tbData[i], false).get<Image>("img_icon").setPicture(DescriptionLT::GetIcon(section.things.at(i)));
    return sheet;
}

GainCell::GainCell(int troop) : Arrange(Kind::Column), troop_(troop)
{
    setGap(6);
    setStretch(true);
    if (const CityItem* const city = cityMgr().GetCurrentCityItem())
        heroes_ = troop_ != 0 ? city->GetHeroList() : city->GetHeroListByPosition(City_Position::Commander);
    // Without heroes there is nothing to leaf through. A kind of troops still gets its tables
    // without a leader, while for the whole army the cell stays empty. head and table remain null,
    // so refresh() mustn't be called then.
    if (heroes_.empty()) {
        if (troop_ != 0)
            addTables(*this, MoreInfoLogic::GetTroopAdditionInfo(troop_, {}));
        return;
    }
    head = &addChild(loadLayout("gain_hero"));
    head->get("btn_left").onTap([this] { turn(1); });
    head->get("btn_right").onTap([this] { turn(-1); });
    table = &add<Arrange>(Kind::Column);
    table->setStretch(true);
    refresh();
}

void GainCell::turn(int step)
{
    // The size is added first so that a step back from 0 doesn't fall below zero. With three
    // heroes, index 0 and step -1 give (0 + 3 - 1) % 3 = 2; index 2 and step 1 give 6 % 3 = 0.
    index_ = (index_ + heroes_.size() + std::size_t(step)) % heroes_.size();
    refresh();
}

void GainCell::refresh()
{
    const ObjectId id = heroes_[index_];
    const HeroItem* const hero = heroMgr().GetHeroItemByID(id);
    // A hero who can't be found leaves the former one's head and tables standing, though the index
    // has moved.
    if (!hero)
        return;
    head->get<ItemIcon>("icon").setIconByOid(id.ObjectID);
    head->get<Label>("lab_name").setText(hero->name());
    head->get<Label>("lab_level").setText(textOf("prison_lv", {{"lv", hero->lv(HeroLine::Leader)}}));
    for (const std::string_view arrow : {"btn_left", "btn_right"})
        head->get(arrow).setVisible(heroes_.size() > 1);
    table->removeChildren();
    addTables(*table, troop_ != 0 ? MoreInfoLogic::GetTroopAdditionInfo(troop_, id) : MoreInfoLogic::GetPlayerArmyGainInfo(id));
}
