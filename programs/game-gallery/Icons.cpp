/*
 * Lines up item icons by group and size, then badges, a running number and the special states of
 * an icon. The helper show makes a title and a row for each list of ids; the last row is filled by
 * hand, because its icons need further calls.
 */
#include "app/constant/objectCateID.h"
#include "app/views/widget/BadgeLayer.h"
#include "app/views/widget/ItemIcon.h"
#include "app/views/widget/NumJump.h"
#include "app/views/widget/TitleNewLayer.h"
#include "programs/game-gallery/GamePage.h"

static const Page icons("icons", [](Node& area) {
    Node& rows = column(area);
    const auto show = [&](const std::string& title, const std::vector<int>& ids, float side) {
        rows.add<TitleNewLayer>(TitleNewLayer::Param{.title = title});
        Node& line = row(rows, 8);
        for (const int id : ids)
            line.add<ItemIcon>(id, side);
    };
    show("Every quality", {40000, 42001, 43001, 10000, 45001}, 100);
    show("With an amount, and packages of one resource", {46000, 46001, 47000, 90004}, 96);
    show("Resources", {objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE, objectCateID::SILVER, objectCateID::GOLD}, 92);
    show("Troops, buildings, pieces, nothing", {80000, 20002, 56600, 58000, 58500, 0}, 92);
    show("Small", {40000, 42001, 10000, 80000, 46000, 47000, 58000}, 44);

    rows.add<TitleNewLayer>(TitleNewLayer::Param{.title = "Badges, numbers"});
    Node& line = row(rows, 24);
    for (const int count : {1, 5000})
        BadgeLayer::show(line.add<ItemIcon>(42001, 76.0f), count);
    line.add<NumJump>(1284506).refresh(1300000);
    line.add<ItemIcon>(42001, 76.0f).setGrey(true);
    // With id 0 there is no object to take a picture from, so it is chosen by name.
    auto& avatar = line.add<ItemIcon>(0, 76.0f);
    avatar.setIconName("10000");

    // This handler is shared by the whole program, so it is set just before the one icon that
    // needs it and cleared right after.
    whenPictureMissing([](const std::string&) { return &pictures().frame("indicator"); });
    line.add<ItemIcon>(0, 76.0f).setIconName("still on its way");
    whenPictureMissing({});
});
