/*
 * Shows what alliance ranks may do, as a table with a row per right and a column per rank, and as
 * a plain list of ranks that leads into that table. Both screens take their ranks from one fixed
 * array. The table gives the same rank list to its heading and its rows, which keeps each mark
 * under its head. A row finds its right by index in AllianceLogic::rights.
 */
#include "app/controllers/alliance/AlianceNewRightController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/logic/alliance/AllianceRights.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"
#include "engine/widget/ListView.h"

#include <array>

namespace {

const ListedScreens alianceNewRight{[](ScreenList& list) {
    list.add<AlianceNewRightController>("AlianceNewRightController");
    list.add<AlianceRightController>("AlianceRightController");
    // Under this name the same table opens for the elite rank alone, because the factory passes a
    // post instead of the default 0.
    list.add<AlianceNewRightController>("AllianceRightInfoController", [] {
        return std::make_unique<AlianceNewRightController>(PositionNum::AORG_APOS_ELITE);
    });
}};

// This order is the order of the table's columns; the list of ranks runs through it backwards.
constexpr std::array posts{
    PositionNum::AORG_APOS_PRESIDENT, PositionNum::AORG_APOS_VICEPRESIDENT, PositionNum::AORG_APOS_ELITE, PositionNum::AORG_APOS_MEMBER};

struct RightLine {
    // Index into AllianceLogic::rights. It doubles as the row id and drives the striping: rows 0,
    // 2, 4 show the background.
    std::size_t right;
    std::vector<int> posts;
};

class AllianceNewRightCell final : public engine::Row {
public:
    AllianceNewRightCell() : Row("alliance_right_row") {}
    static int rowId(const RightLine& line) { return static_cast<int>(line.right); }
    void setData(const RightLine& line)
    {
        const AllianceLogic::Right& right = AllianceLogic::rights[line.right];
        get<Label>("lab_name").setText(textOf("alliance_right_" + std::string{right.name}));
        get<Image>("img_icon").setPicture("right_" + std::string{right.name});
        get("img_bk").setVisible(line.right % 2 == 0);
        get("marks").removeChildren();
        // Marks are added in the order of the posts, after the old ones are removed, so filling a
        // row again doesn't pile them up.
        for (const int post : line.posts) {
            Image& mark = get("marks").addChild(loadLayout("alliance_right_mark")).get<Image>("img_mark");
            // Relies on a higher rank having a greater number: every post from the lowest allowed
            // one upwards gets the check, the others a faint minus.
            mark.setPicture(post >= right.lowest ? "sign_check_green" : "sign_minus_white");
            mark.setOpacity(post >= right.lowest ? 1.0f : 0.25f);
        }
    }
};

}

AlianceNewRightController::AlianceNewRightController(int post)
{
    title = textOf("alliance_right_3");
    setHorizon("place_council");
    addChild(loadLayout("alliance_rights"));
    // Post 0 stands for all ranks, any other value for a single column.
    const std::vector<int> shown = post != 0 ? std::vector{post} : std::vector<int>{posts.begin(), posts.end()};
    for (const int one : shown) {
        Node& head = get("heads").addChild(loadLayout("alliance_rank_head"));
        head.get<Image>("img_rank").setPicture(std::to_string(one));
        head.get<Label>("lab_rank").setText(DescriptionLT::GetName(one));
    }
    std::vector<RightLine> lines;
    for (std::size_t i = 0; i < AllianceLogic::rights.size(); ++i)
        lines.push_back({i, shown});
    get<ListView>("list").show<AllianceNewRightCell>(std::move(lines));
}

AlianceRightController::AlianceRightController()
{
    title = textOf("alliance_right_3");
    setHorizon("place_council");
    Node& column = addChild(loadLayout("alliance_ranks")).get("ranks");
    for (auto post = posts.rbegin(); post != posts.rend(); ++post) {
        Node& row = column.addChild(loadLayout("alliance_rank_line"));
        row.setName("row_" + std::to_string(*post));
        row.get<Image>("img_obj").setPicture(std::to_string(*post));
        row.get<Label>("lab_obj_name").setText(DescriptionLT::GetName(*post));
        // The post is copied into the handler, since the loop's iterator is gone by the time of a
        // tap.
        row.get("btn_detail").onTap([post = *post] { gNavigationController->pushNew<AlianceNewRightController>(post); });
    }
}
