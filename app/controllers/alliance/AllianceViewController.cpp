#include "app/controllers/alliance/AllianceViewController.h"

#include "app/component/events/AllianceEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/Wishes.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/base/ModuleMgr.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/player/PlayerRow.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"
#include "engine/widget/Label.h"

#include <utility>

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
            alliances().ApplyAlliance(alliance_);
        });
    }
    static std::int64_t rowId(const tutorial::RankingDataPB& alliance) { return alliance.allianceid(); }
    void setData(const tutorial::RankingDataPB& alliance)
    {
        alliance_ = alliance.allianceid();
        get<Label>("lab_name").setText("(" + alliance.alliancetag() + ") " + alliance.alliancename());
        get<Label>("lab_count").setText(std::to_string(alliance.allianceheadcount()));
        const auto* const info = alliances().GetAllianceInfoByAID(alliance_);
        get<Label>("lab_about").setText(info ? AllianceBaseMgr::introduction(info->info) : std::string{});
    }

private:
    std::int64_t alliance_ = 0;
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
    redrawOn(alliances());
    keep(gViewEvent.addEventListener<event_push_alliance>([this] { refreshViewdata(); }));
    alliances().joinAlliance();
    refreshViewdata();
}

void AllianceViewController::refreshViewdata()
{
    const bool isMember = alliances().GetAllianceID() != 0;
    list->setVisible(!isMember);
    members->setVisible(isMember);
    get("panel_own").setVisible(isMember);
    if (!isMember)
        return list->show<AllianceRow>(alliances().recommended());
    const auto* const own = alliances().GetAllianceInfo();
    if (!own || !own->memberlist)
        return;
    get<Label>("lab_own").setText("(" + own->info.sign() + ") " + own->info.name());
    std::vector<PlayerLine> lines;
    for (const auto& member : *own->memberlist)
        lines.push_back({.player = member.pid(), .acts = {{.title = textOf("btn_title_data"), .tap = [player = member.pid()] {
                                                               functionCommon::openFor(PlayerInfoWish{player});
                                                           }}}});
    members->show<PlayerRow>(std::move(lines));
}

void AllianceViewController::leave()
{
    ErrHandle::SureTip({.content = textOf("alliance_exit_notity"), .rBtnCallback = [] { alliances().Quit(); }});
}
