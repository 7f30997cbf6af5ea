#include "app/controllers/alliance/AllianceViewController.h"

#include "app/config/Text.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/Wishes.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/player/PlayerRow.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"
#include "engine/widget/Label.h"

#include <algorithm>

namespace {

const ListedScreens listed{[](ScreenList& list) {
    list.add<AllianceViewController>("AllianceViewController");
    list.add<AllianceViewController>("AllianceCreateController");
}};

AllianceBaseMgr& alliances()
{
    return gModuleMgr.sharedMgr<AllianceBaseMgr>();
}

class AllianceRow final : public engine::Row {
public:
    AllianceRow() : Row("alliance_row")
    {
        get<Button>("btn_join").onTap([this] {
            WaitingView::startWaiting(&get<Button>("btn_join"));
            alliances().join(alliance_.aid);
        });
    }
    static std::int64_t rowId(const AllianceBaseMgr::Alliance& alliance) { return alliance.aid; }
    void setData(const AllianceBaseMgr::Alliance& alliance)
    {
        alliance_ = alliance;
        get<Label>("lab_name").setText("(" + alliance.sign + ") " + alliance.name);
        get<Label>("lab_count").setText(std::to_string(alliance.members.size()));
        get<Label>("lab_about").setText(textOf("push_alliance_des_" + std::to_string(alliance.introduction)));
    }

private:
    AllianceBaseMgr::Alliance alliance_{};
};

}

AllianceViewController::AllianceViewController()
{
    title = textOf("alliance_house_title");
    addChild(loadLayout("alliance_page"));
    bindNodes(*this, {{"list", list}, {"members", members}});
    get<Button>("btn_quit").onTap([this] { leave(); });
}

void AllianceViewController::viewDidLoad()
{
    keep(gModuleMgr.sharedMgr<OtherMgr>().addModuleEventListener([this](const PlayerEvent& event) {
        if (event.PlayerID == gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid())
            refresh();
    }));
    refresh();
}

void AllianceViewController::refresh()
{
    const auto all = alliances().alliances();
    const auto own = std::ranges::find(all, alliances().GetAllianceID(), &AllianceBaseMgr::Alliance::aid);
    const bool isMember = own != all.end();
    list->setVisible(!isMember);
    members->setVisible(isMember);
    get("panel_own").setVisible(isMember);
    if (!isMember)
        return list->show<AllianceRow>(all);
    get<Label>("lab_own").setText("(" + own->sign + ") " + own->name);
    std::vector<PlayerLine> lines;
    for (const std::int64_t member : own->members)
        lines.push_back({.player = member,
                         .acts = {{.title = textOf("btn_title_data"), .tap = [member] { functionCommon::openFor(PlayerInfoWish{member}); }}}});
    members->show<PlayerRow>(std::move(lines));
}

void AllianceViewController::leave()
{
    ErrHandle::SureTip({.content = textOf("alliance_exit_notity"), .rBtnCallback = [] { alliances().quit(); }});
}
