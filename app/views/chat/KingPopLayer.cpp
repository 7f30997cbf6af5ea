/*
 * Shows a banner with the king's name over the current window and takes it away again by itself.
 * Kingenter() decides whether this player is told and puts the layer up; the constructor fills it
 * and starts the one chain of actions that ends with its removal.
 */
#include "app/views/chat/KingPopLayer.h"

#include "app/component/Guide.h"
#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/general/TextRules.h"
#include "app/models/chat/ChatMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Windows.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Label.h"

using namespace std::chrono_literals;

namespace {

const ListedScreens kingPop{[](ScreenList& list) {
    list.add<KingPopLayer>("KingPopLayer", [] { return std::make_unique<KingPopLayer>("Marla Finch"); });
}};

}

void KingPopLayer::Kingenter(const event_king_enter& event)
{
    const tutorial::ChatDataPB& line = event.msg->line;
    // The name is put through KillSign before it stands in the banner. While the guide lets no
    // windows pop up the news is dropped, not kept for later.
    if (line.playerid() != playerMgr().GetPlayerid() && guide().letsWindowsPopUp())
        functionCommon::addWidgetToCurWindow(std::make_unique<KingPopLayer>(functionCommon::KillSign(line.name())), SceneOrder::Order_Popup);
}

KingPopLayer::KingPopLayer(const std::string& king)
{
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    // The layer is as wide and high as its parent, so it must not take the touches meant for what
    // lies below.
    setTouchable(false);
    addChild(loadLayout("king_pop"));
    get<Label>("lab_content").setText(textOf("lab_king_pop_content", {{"name", king}}));
    Node& banner = get("king_pop_bk");
    // Starts from nothing, or the banner would stand there in full size before it grows.
    banner.setScale(0);
    // It grows for 300 ms, stands for 2 s and shrinks for 300 ms, 2.6 s in all. The removal has to
    // be the last step, since it takes away the banner that runs these actions.
    banner.run(engine::sequence(engine::scaleTo(300ms, 1), engine::delay(2s), engine::scaleTo(300ms, 0.1f), engine::call([this] { remove(); })));
}
