/*
 * Brings a test's account to a state in which the pages about heroes are filled, and returns the
 * id of its first leader. It works in turns: onHost changes the goods and heroes on the host's
 * side, a wait lets the client hear of it, and then the client itself asks for skills and trial
 * pieces as a player would. The leader's id comes from the client, so the first wait must be over
 * before the second change on the host can name him.
 */
#pragma once

#include "app/config/hero/HeroLT.h"
#include "app/constant/WholeDefineHero.h"
#include "app/models/equip/EquipCardMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "host/equip/Equipment.h"
#include "host/hero/Heroes.h"
#include "tests/game/TestScreen.h"

// Five heroes who have come some way, and the goods to go on: every page of theirs has something to show. The first leader
// has all his skills, purple pieces, and wears five pieces in the trials.
inline ObjectId gatherHeroes(TestScreen& game)
{
    using namespace std::chrono_literals;
    game.onHost([](Request& request) {
        Goods goods{request};
        for (const int kind : {10000, 10003, 10004, 10010, 10012})
            goods.change(kind, 1);
        // The amount grows with the id: hero 10000 gets 4 million, hero 10012 gets 16 million, so
        // they end up at different levels.
        for (const Hero& hero : heroes::all(request))
            heroes::teach(request, hero, 4e6 + 1e6 * (hero.id.ObjectID - 10000));
        // Read anew, because teach has changed the heroes and the copies from before would lack
        // that.
        for (Hero hero : heroes::all(request)) {
            hero.base().set_pvelv(38);
            // The remainder spreads colours and stars: 10000 gets blue and one star, 10003 three
            // steps above blue and four stars.
            hero.base().set_pvelayer(ObjectNewColor::NEW_BLUE + hero.id.ObjectID % 4);
            hero.base().set_pvestar(1 + hero.id.ObjectID % 4);
            heroes::update(request, hero);
        }
        for (int place = 0; place < 40; ++place) {
            goods.change(58000 + place, 30 + 9 * place);
            goods.change(58500 + place, 15);
        }
        for (int material = 70000; material < 70014; ++material)
            goods.change(material, 7);
        for (const int gem : {75000, 75001, 75002, 75003, 75500, 75501, 76000})
            goods.change(gem, 9);
    });
    game.wait(2s);
    auto& company = heroMgr();
    const ObjectId first = company.GetSelfHeroItemListByType(HeroLine::Leader).front()->id();
    game.onHost([first](Request& request) {
        const auto leader = heroes::find(request, first);
        for (const auto& slot : leader->data.pvpequipslot())
            if (auto piece = equipment::find(request, toObjectId(slot.object()))) {
                piece->set_layer(Colors::PURPLE);
                equipment::update(request, *piece);
            }
        Goods goods{request};
        goods.change(*HeroLT::GetHeroPieceIDbyObjectID(first.ObjectID), 3000);
        for (int slot = 1; slot <= 5; ++slot)
            goods.change(*HeroLT::GetHeroOriEquipId(first.ObjectID, slot), 1);
    });
    game.wait(1s);
    for (int slot = 1; slot <= 3; ++slot) {
        company.ReqUnlockSkill(first);
        // Each request gets a second for its answer before the next one builds on it.
        game.wait(1s);
    }
    for (int slot = 1; slot <= 5; ++slot) {
        equipCardMgr().WearPveEquip(first, *HeroLT::GetHeroOriEquipId(first.ObjectID, slot), slot);
        game.wait(1s);
    }
    // Heroes who have risen are celebrated first.
    for (int window = 0; window < 9 && game.shows("close_view"); ++window) {
        game.back();
        game.wait(1s);
    }
    return first;
}
