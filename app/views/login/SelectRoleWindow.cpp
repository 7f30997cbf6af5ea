/*
 * Lists the roles in a login reply and shows the one of last time once more above the list. Roles
 * count from 1 here and in what is remembered, while the reply's own list counts from 0, hence
 * each "- 1". A tap on either cell ends in choose(), which stores the choice and hands the role to
 * the callback.
 */
#include "app/views/login/SelectRoleWindow.h"

#include "app/config/Text.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/login/PlayerRecord.h"
#include "app/models/player/RoleMemory.h"
#include "app/views/login/SelectServerWindow.h"
#include "engine/layout/Layout.h"

#include <fmt/format.h>

SelectRoleWindow::SelectRoleWindow(const NCLogin::LoginPB& reply, Chosen chosen)
    : WindowBase(textOf("select_role"), "Full"), reply_(reply), chosen_(std::move(chosen))
{
    HideCloseBtn();
    forbidEdgeClose();
    Node& layout = addToWindow(loadLayout("select_role"));
    layout.get<Label>("lab_selected_explain").setText(textOf("server_history"));
    layout.get<Label>("lab_serverlist_explain").setText(textOf("select_role_des"));

    const int remembered = rememberedRole(reply);
    // The remembered number may not fit this reply, such as 4 where there are three roles; then
    // the first is proposed.
    const int last = remembered >= 1 && remembered <= reply.rsprolelist_size() ? remembered : 1;
    std::vector<ServerCellView::Choice> roles;
    for (int role = 1; role <= reply.rsprolelist_size(); ++role) {
        const auto& entry = reply.rsprolelist(role - 1);
        roles.push_back({.server = nullptr,
                         .name = fmt::format("{} {}", entry.roleid(), ServerMgr::readKingdom(entry.svrzonename())),
                         .isMarked = role == last,
                         .choose = [this, role] { choose(role); },
                         .id = role});
    }
    auto& chosenLast = layout.get("panel_default").add<ServerCellView>();
    chosenLast.setPlacement({.left = 0, .right = 0, .top = 0});
    // The reply must hold at least one role, as this reads an entry in any case.
    chosenLast.setData(roles[static_cast<std::size_t>(last) - 1]);
    constexpr float besideList = 156;
    constexpr float rowHeight = 76;
    // The size is needed here, so the roles are moved into the list only afterwards. Three make
    // 156 + 3 * 76 = 384.
    fitTo(besideList + static_cast<float>(roles.size()) * rowHeight);
    layout.get<ListView>("listview").show<ServerCellView>(std::move(roles));
}

void SelectRoleWindow::choose(int role)
{
    rememberRole(reply_, role);
    gModuleMgr.getObject<PlayerRecord>().markRoleIsSelected();
    const Chosen chosen = std::move(chosen_);
    closeWindow();
    chosen(reply_.rsprolelist(role - 1));
}
