/*
 * Shows another lord's name, power and alliance with a button for each act that may be offered for
 * him. The constructor loads the layout and listens to the managers on which these depend;
 * whatever changes, refresh() reads it all again and builds the buttons anew. What a button does
 * and when it is shown comes from PlayerAct, so this window knows no single act.
 */
#include "app/views/player/PlayerInfoWindow.h"

#include "app/component/events/PlayerEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/Wishes.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/event/ActivityMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/player/LordPortrait.h"
#include "app/views/player/PlayerActs.h"
#include "engine/layout/Layout.h"

namespace {

const MakerOf<PlayerInfoWish> met{[](const PlayerInfoWish& wish) { return std::make_unique<PlayerInfoWindow>(wish.player); }};
const ListedScreens playerInfo{[](ScreenList& list) {
    // One's own id plus one gives somebody else, so the acts meant for others can be seen.
    list.add<PlayerInfoWindow>("PlayerInfoWindow", [] { return std::make_unique<PlayerInfoWindow>(playerMgr().GetPlayerid() + 1); });
}};

}

PlayerInfoWindow::PlayerInfoWindow(std::int64_t player, std::string abroad) : player_(player), abroad_(std::move(abroad))
{
    // The layout has to be there before refresh(), which looks up its labels.
    addToWindow(loadLayout("player_acts"));
    keep(otherMgr().addModuleEventListener([this](const PlayerEvent& event) {
        // News of other players is passed over, as it can't change what is shown here.
        if (event.PlayerID == player_)
            refresh();
    }));
    keep(gViewEvent.addEventListener<event_other_city_data_receive>([this] { refresh(); }));  // where he lives
    keep(allianceBaseMgr().addModuleEventListener([this] { refresh(); }));
    keep(activityMgr().addModuleEventListener([this] { refresh(); }));  // to which some acts belong
    refresh();
}

void PlayerInfoWindow::refresh()
{
    // Kept in a variable of its own because lord refers to what it points to.
    const PlayerRecordPtr record = otherMgr().GetPlayerData(player_).player;
    const tutorial::NotityPlayerPB& lord = *record;
    setWindowTitle(lord.playername());
    setSpeaker(portraitOf(int(lord.icon())));
    const std::string alliance = lord.alliancename().empty() ? textOf("rank_no_alliance") : nameWithTag(lord.alliancetay(), lord.alliancename());
    get<Label>("lab_alliance").setText(abroad_.empty() ? alliance : abroad_ + "  " + alliance);
    get<Label>("lab_power").setText(functionCommon::convertkDecimalStyle(lord.power()));
    Node& acts = get("acts");
    // Without this each refresh would add a second set of buttons below the first.
    acts.removeChildren();
    for (const PlayerAct::Param& act : PlayerAct::all()) {
        const PlayerAct::State state = act.state(player_);
        if (!act.inWindow || state == PlayerAct::State::Hidden)
            continue;
        // The cast isn't checked: the root of this layout must be a Button.
        auto& button = static_cast<Button&>(acts.addChild(loadLayout("player_act")));
        button.setName(std::string{act.name});
        button.setTitle(textOf(act.title));
        // Off shows the button but disables it. For a player abroad even acts that are On are
        // disabled.
        button.setEnabled(state == PlayerAct::State::On && abroad_.empty());
        button.onTap([this, act] {
            // Copied before the window closes, as player_ belongs to the window. Closing comes
            // first, so that whatever the act opens isn't opened over this one.
            const std::int64_t player = player_;
            closeWindow();
            act.act(player);
        });
    }
    // The number of buttons varies from player to player, so the height is fitted after they have
    // been added.
    fitTo(get("panel").height());
}
