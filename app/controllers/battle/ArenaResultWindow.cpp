#include "app/controllers/battle/ArenaResultWindow.h"

#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/arena/ArenaMgr.h"
#include "app/models/player/FirstNames.h"
#include "app/util/NumberTexts.h"
#include "app/views/widget/PveEquipCell.h"
#include "engine/layout/Layout.h"

namespace {

tutorial::PVEBattleRecordPB exampleResult()
{
    tutorial::PVEBattleRecordPB record;
    for (auto* const side : {record.mutable_atkdata(), record.mutable_defdata()}) {
        side->set_playername(side == record.mutable_atkdata() ? "Anna" : "Roderic Vane");
        for (int id = 10000; id < 10005; ++id) {
            auto& hero = *side->add_pveherodata();
            hero.mutable_heroid()->set_objectid(id);
            hero.set_pvelv(12);
            hero.set_pvelayer(312);
            hero.set_pvestar(2);
        }
    }
    return record;
}

const ListedScreens arenaResult{[](ScreenList& list) {
    list.add<ArenaResultWindow>("ArenaResultWindow", [] { return std::make_unique<ArenaResultWindow>([] {}, [] {}, exampleResult(), false); });
}};

std::string titleOf(const tutorial::PVEBattleRecordPB& record, bool isRecord)
{
    return textOf(isRecord ? "arena_result_title" : record.resultcate() == 0 ? "battle_victory" : "battle_defeat");
}

}

ArenaResultWindow::ArenaResultWindow(std::function<void()> leave, std::function<void()> replay, const tutorial::PVEBattleRecordPB& record,
                                     bool isRecord)
    : BattleEndPage(titleOf(record, isRecord), isRecord || record.resultcate() == 0)
{
    const bool isWon = record.resultcate() == 0;
    Node& layout = page().addChild(loadLayout("arena_result"));
    const auto& change = arenaMgr().getHistoryRankChange();
    if (!isRecord && isWon && change.prerank() > change.rank())
        layout.get<Label>("lab_risen").setText(textOf("arena_result_tip", {{"rank", functionCommon::convertkDecimalStyle(change.rank())}}));
    showSide(layout.get("attacker"), record.atkdata(), isWon);
    showSide(layout.get("defender"), record.defdata(), !isWon);
    addButton(
        "btn_replay", textOf("arena_result_left_btn"),
        [this, replay = std::move(replay)] {
            replay();
            remove();
        },
        Way::Aside);
    addButton("btn_out", textOf("arena_result_right_btn"), std::move(leave));
}

void ArenaResultWindow::showSide(Node& panel, const tutorial::ArenaSideData& side, bool isWinner)
{
    panel.get<Label>("lab_name").setText(firstNames::read(side.playername()));
    auto& result = panel.get<Label>("lab_result");
    result.setText(textOf(isWinner ? "battle_victory" : "battle_defeat"));
    applyStyle(result, isWinner ? "word.enough" : "word.missing");
    for (const auto& hero : side.pveherodata()) {
        auto& cell = panel.get("row_heroes")
                         .add<PveEquipCell>(
                             PveEquipCell::Cell{
                                 .objectID = toObjectId(hero.heroid()), .layer = hero.pvelayer(), .lv = hero.pvelv(), .pveStar = hero.pvestar()},
                             100.f);
        cell.showStarPanel();
    }
}
