/*
 * Shows the arena's recorded battles with the player's wins and current streak. The window draws
 * once from what arenaMgr() already holds and again on each Log event, while a Record event closes
 * it. Each row keeps a copy of its entry, from which its two buttons take the key of the battle to
 * share or watch.
 */
#include "app/controllers/arena/ArenaBattleLog.h"

#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/arena/ArenaMgr.h"
#include "app/models/base/ErrHandle.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace {

const ListedScreens arenaBattleLog{[](ScreenList& list) { list.add<ArenaBattleLog>("ArenaBattleLog"); }};

class ArenaDetailCell final : public Row {
public:
    ArenaDetailCell() : Row("arena_log_row")
    {
        // The handlers are attached once and read entry_ only when tapped, so a row that is given
        // another battle by setData acts on the new one.
        get<Button>("btn_share").onTap([this] {
            // Sharing needs an alliance to share with; without one the hint is shown and no
            // request is sent.
            if (ownAlliance::id() == 0)
                return ErrHandle::PopupTip({.content = textOf("alliance_share_fail")});
            arenaMgr().ReqArenaShareBattle(entry_.battlekey());
            ErrHandle::PopupTip({.content = textOf("alliance_share_ing")});
        });
        get<Button>("btn_watch").onTap([this] { arenaMgr().watch(entry_.battlekey()); });
    }

    void setData(const tutorial::ArenaLogEntry& entry)
    {
        entry_ = entry;
        // armycate is the player's own side, 0 for the attacker, and wincate the side that won.
        // With armycate 1, a wincate of 1 is a defence that held and a wincate of 0 a defeat.
        const bool hasAttacked = entry.armycate() == 0, isWon = entry.wincate() == entry.armycate();
        // The opponent is on the other side from the player. His data may be null, and the row
        // then shows an empty name and the icon for 0.
        const auto* const other = arenaMgr().getOtherPlayerDataEx(hasAttacked ? entry.defid() : entry.atkid());
        get<Label>("lab_name").setText(other ? other->playername() : "");
        get<ItemIcon>("icon").setIconName(PlayerLT::GetIcon(other ? int(other->icon()) : 0));
        const std::string when = functionCommon::convertTimeStringToTimeBeforeStringByServerTime(entry.battletime());
        get<Label>("lab_time").setText(textOf(hasAttacked ? "arena_attacked" : "arena_defended") + " · " + when);
        auto& result = get<Label>("lab_result");
        result.setText(textOf(isWon ? "battle_victory" : "battle_defeat"));
        applyStyle(result, isWon ? "label.enough" : "label.missing");
        const int change = entry.changerank();
        auto& moved = get<Label>("lab_change");
        // The arrow carries the sign, so the number is shown without it: -3 becomes "▼ 3", and 0 a
        // dash.
        moved.setText(change > 0   ? "▲ " + functionCommon::convertkDecimalStyle(change)
                      : change < 0 ? "▼ " + functionCommon::convertkDecimalStyle(-change)
                                   : "–");
        applyStyle(moved, change > 0 ? "word.enough" : change < 0 ? "word.missing" : "word.secondary");
    }

private:
    tutorial::ArenaLogEntry entry_;
};

}

ArenaBattleLog::ArenaBattleLog() : WindowBase(textOf("arena_battles"))
{
    setSpeaker(WhoSpeaks::officer);
    addToWindow(loadLayout("arena_battle_log"));
    keep(arenaMgr().addModuleEventListener([this](const ArenaEvent& event) {
        if (event.kind == ArenaEvent::Log)
            refresh();
        if (event.kind == ArenaEvent::Record)
            closeWindow();
    }));
    refresh();
}

void ArenaBattleLog::refresh()
{
    const auto* const own = arenaMgr().ownEntry();
    get<Label>("lab_win").setText(textOf("arena_win", {{"time", own ? own->victorynum() : 0}}));
    get<Label>("lab_row").setText(textOf("arena_win_continue", {{"time", own ? own->winningstreak() : 0}}));
    // The text for no battles waits until the log has arrived, so that a log still on its way is
    // not taken for an empty one.
    const auto entries = arenaMgr().battlerecordList();
    get("lab_none").setVisible(arenaMgr().hasLog() && entries.empty());
    constexpr float aboveList = 40, row = 112, whenEmpty = 280;
    constexpr std::size_t mostRows = 6;
    // The window grows with its rows up to six: 4 battles give 40 + 4 * 112 = 488, and 9 give 40 +
    // 6 * 112 = 712. An empty one gets 40 + 280 = 320.
    fitTo(aboveList + (entries.empty() ? whenEmpty : row * float(std::min(entries.size(), mostRows))));
    get<ListView>("list").show<ArenaDetailCell>(entries);
}
