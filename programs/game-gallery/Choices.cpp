/*
 * Shows the widgets by which a player chooses an amount, reads what he gains, reads a sheet or
 * looks through other players. All of them go into one column under titles, and the same widget is
 * repeated with different data so that its cases can be compared.
 */
#include "app/constant/objectCateID.h"
#include "app/views/player/PlayerRow.h"
#include "app/views/widget/CountChooser.h"
#include "app/views/widget/RewardLine.h"
#include "app/views/widget/Sheet.h"
#include "app/views/widget/TitleNewLayer.h"
#include "programs/game-gallery/GamePage.h"

static const Page choices("choices", [](Node& area) {
    beGame();
    Node& rows = column(area, 16);
    const auto title = [&](const char* text) { rows.add<TitleNewLayer>(TitleNewLayer::Param{.title = text}); };

    title("How many");
    // The pairs cover a count at its limit, one below it, and nothing to choose from. The limit is
    // set first, so 480,000 arrives when 1,250,000 is already known.
    for (const auto& [most, count] : {std::pair{860, 860}, std::pair{1'250'000, 480'000}, std::pair{0, 0}}) {
        auto& chooser = rows.add<CountChooser>();
        chooser.setMost(most);
        chooser.setCount(count);
    }

    title("What it brings");
    const std::vector<Gain> gains{{objectCateID::FOOD, 50'000}, {41004, 2}, {objectCateID::GOLD, 25}, {42001, 1}, {58500, 12}};
    rows.add<RewardLine>().show(gains);
    rows.add<RewardLine>(38.0f, 4).show(gains);

    title("Sheets");
    rows.add<Sheet>("All granaries are full, and the crown remembers who filled them. Take your share, and a barrel for the guard at the gate.",
                    "The harvest feast")
        .setPicture(10003);
    rows.add<Sheet>("A line without a title.");

    title("Players");
    const auto player = [&](const PlayerLine& line) {
        auto& row = rows.add<PlayerRow>();
        row.setWidth(616);
        row.setData(line);
    };
    player({.player = 1'000'001, .about = "14 seconds ago", .number = "73,526", .acts = {{.title = "Manage", .tap = {}}}});
    // The second player has no about text, but a picture and two buttons, one of them with its own
    // style.
    player({.player = 1'000'002,
            .about = "",
            .picture = "sign_heart",
            .number = "5",
            .acts = {{"Refuse", {}}, {.title = "Let in", .tap = {}, .style = "button.green.small"}}});
});
