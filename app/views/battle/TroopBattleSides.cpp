/*
 * Shows the two sides of a battle report, with picture, coloured names and winner, and builds
 * sample data. The report tells `win` from the player's side, and an armycate of 0 means that he
 * attacked; showNames() and winnerOf() both turn on this. exampleReport() and exampleRecord()
 * start from the same two armies and let RoundBattle fight them.
 */
#include "app/views/battle/TroopBattleSides.h"

#include "app/config/player/PlayerLT.h"
#include "app/models/player/OtherMgr.h"
#include "app/config/Text.h"
#include "app/logic/battle/RoundBattle.h"
#include "app/models/mail/MailTexts.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/widget/Label.h"

namespace {

std::vector<RoundBattle::Troops> exampleAttackers()
{
    return {{80000, 7, 3200}, {80001, 7, 2400}, {80002, 7, 1700}, {81000, 6, 2100}};
}

std::vector<RoundBattle::Troops> exampleDefenders()
{
    return {{83000, 4, 900}, {83001, 4, 800}, {83002, 4, 600}};
}

// Writes survivors and dead apart: 3200 troops with 200 lost give a count of 3000 and a death of
// 200.
void describe(tutorial::MailArmyPB& list, const std::vector<RoundBattle::Troops>& army)
{
    for (const auto& troops : army) {
        auto& row = *list.add_troopdetaillist();
        row.set_troopid(troops.troop);
        row.set_trooplv(troops.lv);
        row.set_count(troops.count - troops.lost);
        row.set_death(troops.lost);
    }
}

}

void showPicture(ItemIcon& icon, const tutorial::MailBattleSidePB& side)
{
    // The order decides: a leader's picture goes first, a side without a name is shown by its own
    // id, and only a named side without a leader needs the player's data.
    if (side.heroid().objectid() > 0)
        icon.setIconByOid(side.heroid().objectid());
    else if (side.name().empty())
        icon.setIconByOid(int(side.id()));
    else  // nobody led them
        icon.setIconName(PlayerLT::GetIcon(otherMgr().GetPlayerData(side.id()).player->icon()));
}

void showNames(engine::Label& attacker, engine::Label& defender, const tutorial::MailBattleResultPB& report)
{
    attacker.setText(nameOf(report.atkinfo()));
    defender.setText(nameOf(report.definfo()));
    if (report.armycate() == 0)
        return;
    // The labels must arrive with the colours of their layout, since this swaps whatever they have
    // now; a second call on the same pair would swap them back.
    const engine::Color own = attacker.color();
    attacker.setColor(defender.color());
    defender.setColor(own);
}

std::string winnerOf(const tutorial::MailBattleResultPB& report)
{
    // The attacker won if the player won as attacker or lost as defender: a `win` of false with an
    // armycate of 1 gives false == false, so true.
    const bool hasAttackerWon = report.win() == (report.armycate() == 0);
    return textOf("mail_winner", {{"name", nameOf(hasAttackerWon ? report.atkinfo() : report.definfo())}});
}

tutorial::MailBattleResultPB exampleReport(bool isWon)
{
    auto own = exampleAttackers(), theirs = exampleDefenders();
    RoundBattle::fight(own, theirs);
    tutorial::MailBattleResultPB report;
    report.set_win(isWon);
    report.mutable_atkinfo()->set_name("Anna");
    report.mutable_atkinfo()->set_power(12'400);
    // The defender gets an id but neither name nor leader, so showPicture() takes the picture from
    // the id.
    report.mutable_definfo()->set_id(300004);
    report.mutable_definfo()->set_power(9'800);
    describe(*report.add_atkarmylist(), own);
    describe(*report.add_defarmylist(), theirs);
    for (const auto& [object, count] : {std::pair{357, 4450}, {358, 4450}, {341, 2220}}) {
        auto& gain = *report.add_resourcelist();
        gain.set_key(object);
        gain.set_value(count);
    }
    return report;
}

tutorial::AllBattleRecordListPB exampleRecord()
{
    auto own = exampleAttackers(), theirs = exampleDefenders();
    tutorial::AllBattleRecordListPB battles;
    *battles.add_battlerecordlistpb() = RoundBattle::fight(own, theirs).record;
    return battles;
}
