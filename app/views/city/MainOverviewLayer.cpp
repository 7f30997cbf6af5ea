#include "app/views/city/MainOverviewLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/models/city/CityMgr.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"
#include "engine/widget/ListView.h"

#include <algorithm>
#include <string>
#include <vector>

namespace {

struct Line {
    std::string name;
    int lv = -1;  // below 0: the title of a group
};

class Lines final : public ListSource {
public:
    explicit Lines(std::vector<Line> lines) : lines_(std::move(lines)) {}

    std::size_t count() const override { return lines_.size(); }
    int rowKind(std::size_t index) const override { return lines_[index].lv < 0; }
    NodePtr<> makeRow(std::size_t index) override
    {
        return std::make_unique<Row>(lines_[index].lv < 0 ? "zhu_cheng_zonglan_huadong" : "zhu_chen_zonglan_huadong_1");
    }
    void fillRow(Node& row, std::size_t index, bool) override
    {
        const Line& line = lines_[index];
        row.get<Label>(line.lv < 0 ? "lab_title" : "lab_name").setText(line.name);
        if (line.lv >= 0)
            row.get<Label>("lab_level").setText(std::to_string(line.lv));
    }

private:
    std::vector<Line> lines_;
};

void addGroup(std::vector<Line>& lines, const CityItem& city, std::string_view title, bool isOutside)
{
    std::vector<const BuildingItem*> group = city.all();
    std::erase_if(group, [&](const BuildingItem* building) { return building->isOutside() != isOutside; });
    std::ranges::sort(group, {}, [](const BuildingItem* building) { return std::pair{building->GetObjectID(), -building->lv()}; });
    lines.push_back({textOf(title)});
    for (const BuildingItem* const building : group)
        lines.push_back({DescriptionLT::GetName(building->GetObjectID()), building->lv()});
}

} // namespace

MainOverviewLayer::MainOverviewLayer()
{
    auto& list = addChild(loadLayout("castle_page")).get<ListView>("list");
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (!city)
        return;
    std::vector<Line> lines;
    addGroup(lines, *city, "main_rurban_buildings", true);
    addGroup(lines, *city, "main_city_buildings", false);
    list.setSource(std::make_unique<Lines>(std::move(lines)));
}
