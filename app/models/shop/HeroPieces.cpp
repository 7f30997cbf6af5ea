/*
 * Works out which pieces bring a hero, how many the player owns and needs and which shop entry
 * exchanges them; invite() then buys that entry once.
 */
#include "app/models/shop/HeroPieces.h"

#include "app/component/Screens.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/objectCateID.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/shop/ShopMgr.h"

// Leaders have tables of their own. A hero without an entry gets 0 for piece, needed and good, and
// with nothing needed isEnough() holds even for an empty stock.
HeroPieces piecesOf(int hero, HeroLine line)
{
    const bool isLeader = line == HeroLine::Leader;
    const auto medals = isLeader ? std::nullopt : HeroLT::GetPveHeroPieceByObjectID(hero);
    HeroPieces pieces{
        .piece = isLeader ? HeroLT::GetHeroPieceIDbyObjectID(hero).value_or(0)
                 : medals ? medals->key
                          : 0,
        .owned = 0,
        .needed = isLeader ? HeroLT::GetHeroPieceByObjectID(hero).value_or(0)
                  : medals ? medals->value
                           : 0,
        .good = (isLeader ? HeroLT::GetShopIndexByObjectID(hero) : HeroLT::GetPveShopIndexByObjectID(hero)).value_or(0)};
    // Counted last, since it needs the piece found above.
    pieces.owned = playerMgr().GetGoodsCount(pieces.piece);
    return pieces;
}

void invite(const HeroPieces& pieces)
{
    auto& shops = shopMgr();
    if (!shops.GetShopInfo(objectCateID::Shop_Hero_Exchange))
        shops.ReqShopInfo(objectCateID::Shop_Hero_Exchange);
    screens().startWaiting();
    shops.BuyInShop(objectCateID::Shop_Hero_Exchange, pieces.good, 1);
}
