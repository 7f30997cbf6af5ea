/*
 * Shows the servers to choose from, with the proposed one in a cell of its own above the list.
 * refresh() builds everything from what ServerMgr knows at that moment, once on opening and again
 * whenever a new list has arrived. A tap only sends event_select_server; the window hears this
 * itself and closes, while others act on the choice. The cell also serves for roles, which have no
 * server.
 */
#include "app/views/login/SelectServerWindow.h"

#include "app/component/events/LoginEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefineSystem.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace {

constexpr float fullHeight = 864;
constexpr float rowHeight = 76;
constexpr float besideList = 208;

} // namespace

ServerCellView::ServerCellView() : Row("xuan_zhe_fu_wu_qi_huadong")
{
    bindNodes(*this, {{"btn_server", btn_server}, {"img_server_state", img_server_state}, {"lab_server_name", lab_server_name}});
    btn_server->onTap([this] {
        // A cell may have nothing to do, like the one for the player's own server when moving.
        if (choose_)
            choose_();
    });
}

void ServerCellView::setData(const Choice& choice)
{
    choose_ = choice.choose;
    lab_server_name->setText(choice.name);
    applyStyle(*lab_server_name, choice.isMarked ? "label.enough" : "label");
    img_server_state->setVisible(choice.server != nullptr);
    // A role ends here: it has no state to read, so the mark stays hidden and the name takes the
    // whole width.
    if (!choice.server)
        return lab_server_name->setPlacement({.left = 20, .right = 20, .middleY = true});
    img_server_state->setPicture(ServerMgr::GetServerStatusImage(choice.server->Status));
    // A server under maintenance stays in the list but can't be tapped.
    btn_server->setEnabled(choice.server->Status != svStatus::maintain);
}

SelectServerWindow::SelectServerWindow(Purpose purpose) : WindowBase(textOf("server_list"), "Full"), purpose_(purpose)
{
    Node& layout = addToWindow(loadLayout("xuan_zhe_fu_wu_qi"));
    bindNodes(layout, {{"panel_default", panel_default}, {"lab_selected_explain", lab_selected_explain}, {"listview", listview}});
    layout.get<Label>("lab_serverlist_explain").setText(textOf("server_list_all"));
    layout.get<Label>("lab_new").setText(textOf("servers_new_type"));
    layout.get<Label>("lab_normal").setText(textOf("servers_normal_type"));
    layout.get<Label>("lab_crowd").setText(textOf("servers_crowd_type"));
    layout.get<Label>("lab_disable").setText(textOf("servers_disable_type"));

    keep(gViewEvent.addEventListener<event_request_serverlist_success>([this] { refresh(); }));
    keep(gViewEvent.addEventListener<event_select_server>([this] { closeWindow(); }));
    refresh();
}

void SelectServerWindow::refresh()
{
    const auto& servers = serverMgr();
    const ServerPtr last = servers.GetDefaultServer();
    const auto choice = [&](const ServerPtr& server) {
        // The tap comes long after refresh() has returned, so choose holds the server by value;
        // the outer lambda may refer to locals because it is used only in here.
        return ServerCellView::Choice{
            .server = server,
            .name = ServerMgr::nameOf(*server),
            .isMarked = last && server->ID == last->ID,
            .choose = [server] { gViewEvent.dispatchEvent(event_select_server{server}); },
            .id = server->ID};
    };
    if (last) {
        const bool isKnown = last->LoginHistory != 0;  // else it is where newcomers go
        lab_selected_explain->setText(textOf(purpose_ == Purpose::Move ? "move_sever_own" : isKnown ? "server_history" : "server_suggested"));
        // refresh() runs more than once: the cell is made the first time and later only gets new
        // data.
        if (!default_) {
            default_ = &panel_default->add<ServerCellView>();
            default_->setPlacement({.left = 0, .right = 0, .top = 0});
        }
        ServerCellView::Choice shown = choice(last);
        if (purpose_ == Purpose::Move)
            shown.choose = {};  // where the player is already
        default_->setData(shown);
    }
    std::vector<ServerCellView::Choice> choices;
    const bool isMove = purpose_ == Purpose::Move;
    for (const ServerPtr& server : isMove ? servers.GetServerListWithoutOwn() : servers.GetServerList())
        choices.push_back(choice(server));
    // Eight servers need 208 + 8 * 76 = 816 and fit; nine would need 892, so the window stays at
    // 864. It must be sized before the choices are moved away below.
    fitTo(std::min(fullHeight, besideList + static_cast<float>(choices.size()) * rowHeight));
    listview->show<ServerCellView>(std::move(choices));
}
