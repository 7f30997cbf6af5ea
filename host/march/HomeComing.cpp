/*
 * Brings armies back into their player's city. Marches home end in comeHome, and enterCity can
 * also be called directly for an army that has no way to go. It pays out the load, frees soldiers
 * and leaders, and then deletes the army, so the army's id is of no use afterwards.
 */
#include "host/march/Marches.h"

#include "app/constant/WholeDefineMail.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/globalcmd.h"
#include "host/core/Goods.h"
#include "host/hero/Heroes.h"
#include "host/mail/PostOffice.h"
#include "host/task/Deeds.h"

namespace {

void tellOfLoad(Request& owner, const Army& army, const Tile& from)
{
    double sum = 0;
    for (const auto& [object, count] : army.load)
        sum += static_cast<double>(count);
    // A letter is written only for a load from a field. Plunder without a field is paid out
    // without one.
    if (sum == 0 || army.field == 0)
        return;
    tutorial::Mail letter;
    auto& gathered = *letter.mutable_gatherdata();
    gathered.set_blockid(army.field);
    *gathered.mutable_pos() = from.point();
    for (const auto& [object, count] : army.load) {
        auto* const entry = gathered.add_resource();
        entry->set_key(object);
        entry->set_value(count);
    }
    mail::send(owner, owner.player, MessageType::MAIL_GATHER, letter);
}

// The whole band goes in, each army into the city of its own player.
void comeHome(Request& request, Band& band, const March& march)
{
    for (const Army& army : band)
        marches::enterCity(request, army, march.out);
}
const MarchKind home{BattleQueue_Cate::BattleQueue_BackCity, comeHome};
const MarchKind helpersHome{BattleQueue_Cate::BattleQueue_HelpBack, comeHome};

} // namespace

void marches::enterCity(Request& request, const Army& army, const Tile& from)
{
    // The army may belong to someone other than the request's player, so all is booked on its
    // owner.
    Request owner = request.as(army.player);
    Goods goods{owner};
    for (const auto& [object, count] : army.load) {
        goods.carry(object, static_cast<double>(count));
        if (army.hasPlundered)
            deeds::count(owner, TaskClass::GRAB_RES, static_cast<double>(count), object);
    }
    tellOfLoad(owner, army, from);
    troops::comeHome(owner, army.id);
    for (const Leader& leader : army.leaders)
        if (auto hero = heroes::find(owner, leader.hero); hero && hero->state() == HeroState::InMarch) {
            hero->base().set_state(HeroState::Idle);
            heroes::update(owner, *hero);
        }
    // Leaders and load are rows of their own and would stay behind without the army.
    for (const char* table : {"DELETE FROM army WHERE id = ?", "DELETE FROM army_leader WHERE army = ?", "DELETE FROM army_load WHERE army = ?"})
        owner.db().run(table, army.id);
    tutorial::ArmyInfoPB gone;
    gone.set_armyid(army.id);
    owner.push(CMD_ARMY_MODULE, STC_BACK_CITY_ARMY, gone);
}
