/*
 * Keeps numbered pieces as rows that hold a serialized EquipPB, and tells of their changes through
 * Goods. Callers load a copy with find or all, change it and hand it back to update or replace;
 * until then nothing is stored. A piece is known by its number within a player and by its object
 * id, and find wants both to match. The trials' pieces and the leaders' share the table, and their
 * category decides into which library and which field of a message they go.
 */
#include "host/equip/Equipment.h"

#include "app/config/equip/EquipGemLT.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/objectCateID.h"
#include "app/logic/equip/EquipGemLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/hero/HeroPower.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Rows.h"

#include <algorithm>

namespace {

constexpr int gemSlots = 3;

bool isOfTrials(int piece)
{
    return ItemLibClassify::GetCateIDOID(piece) == objectCateID::PVE_EQUIPMENT;
}

// The count is a difference for tell: 1 for a piece gained, -1 for one removed.
tutorial::StoreHouseItemPB item(const tutorial::EquipPB& piece, int count)
{
    tutorial::StoreHouseItemPB item;
    *item.mutable_objectid() = piece.equipid();
    item.set_count(count);
    item.set_itemcate(ItemLibClassify::GetCateIDOID(piece.equipid().objectid()));
    *(isOfTrials(piece.equipid().objectid()) ? item.mutable_pveequipdata() : item.mutable_equipdata()) = piece;
    return item;
}

tutorial::EquipPB newPiece(int id, int lv)
{
    tutorial::EquipPB piece;
    // The number 0 means none yet. equipment::add puts the real one in before the row is written.
    setObjectId(piece.mutable_equipid(), {id, 0});
    piece.set_layer(EquipGemLogic::GetColor(id));
    piece.set_lv(lv);
    piece.mutable_belonglist();
    // The slots are numbered from 1 and are made even while empty, because a jewel can only be set
    // into a slot that is there.
    for (int slot = 1; slot <= gemSlots; ++slot) {
        auto* const gem = piece.add_gemslot();
        gem->set_index(slot);
        gem->set_gemid(0);
    }
    return piece;
}

void keep(const Request& request, const tutorial::EquipPB& piece)
{
    // The key is player and private, so a row with the same number is overwritten, whatever its id
    // was.
    request.db().run("INSERT OR REPLACE INTO equipment (player, private, id, data) VALUES (?, ?, ?, ?)", request.player, piece.equipid().privateid(),
                     piece.equipid().objectid(), piece.SerializeAsString());
}

// Crafted ones. Of the trials' pieces only those that somebody wears are more than a number.
void gain(Request& request, Goods&, ObjectId object, double count)
{
    // A broken count is cut, so 2.9 makes two pieces, and a count below 1 makes none. Each turn
    // adds a row with a number of its own.
    for (int i = 0; i < static_cast<int>(count); ++i)
        equipment::add(request, newPiece(object.ObjectID, EquipGemLT::GetEquipLV(object.ObjectID).value_or(1)));
}
const GoodsKind kind{objectCateID::EQUIPMENT, gain};

void fillPieces(Request& request, tutorial::StoreHouseMsg& library, bool ofTrials)
{
    for (const tutorial::EquipPB& piece : equipment::all(request))
        if (isOfTrials(piece.equipid().objectid()) == ofTrials)
            *library.add_item() = item(piece, 1);
}

void fillLeaderPieces(Request& request, tutorial::StoreHouseMsg& library)
{
    fillPieces(request, library, false);
}
const Library leaderPieces{1, fillLeaderPieces};

// Free and worn ones, and whatever else lies in this library.
void fillTrialPieces(Request& request, tutorial::StoreHouseMsg& library)
{
    for (const auto& [object, privateID, count] :
         rows<int, int, std::int64_t>(request, "SELECT object, private, count FROM item WHERE player = ?", request.player)) {
        // The item table holds goods of other libraries too, so only those that belong to the one
        // being filled go on.
        if (ItemLibClassify::GetLibraryOID(object) != library.cate())
            continue;
        auto* const item = library.add_item();
        setObjectId(item->mutable_objectid(), {object, privateID});
        item->set_count(count);
    }
    fillPieces(request, library, true);
}
const Library trialPieces{9, fillTrialPieces};

const Feature equipmentFeature{R"(
    CREATE TABLE IF NOT EXISTS equipment (
        player INTEGER NOT NULL,
        private INTEGER NOT NULL,
        id INTEGER NOT NULL,
        data BLOB NOT NULL,
        PRIMARY KEY (player, private)) WITHOUT ROWID;
)",
                               {}};

} // namespace

namespace equipment {

std::optional<tutorial::EquipPB> find(const Request& owner, ObjectId id)
{
    // The id is compared as well as the number. A piece that has risen keeps its number under a
    // new id, so its old id finds nothing.
    auto row = owner.db().query("SELECT data FROM equipment WHERE player = ? AND private = ? AND id = ?", owner.player, id.PrivateID, id.ObjectID);
    if (!row.step())
        return std::nullopt;
    tutorial::EquipPB piece;
    piece.ParseFromString(row.get<std::string>(0));
    return piece;
}

std::vector<tutorial::EquipPB> all(const Request& owner)
{
    std::vector<tutorial::EquipPB> pieces;
    auto row = owner.db().query("SELECT data FROM equipment WHERE player = ?", owner.player);
    while (row.step())
        pieces.emplace_back().ParseFromString(row.get<std::string>(0));
    return pieces;
}

ObjectId add(Request& request, tutorial::EquipPB piece)
{
    // The next number is the highest in use plus one: after 1, 2 and 5 comes 6. The first is 1,
    // which leaves 0 free to mean no piece. The number of a removed piece comes up again if it was
    // the highest.
    piece.mutable_equipid()->set_privateid(
        request.db().value<int>("SELECT ifnull(max(private), 0) + 1 FROM equipment WHERE player = ?", request.player).value());
    keep(request, piece);
    Goods{request}.tell(item(piece, 1));
    return toObjectId(piece.equipid());
}

void update(Request& request, const tutorial::EquipPB& piece)
{
    keep(request, piece);
    Goods{request}.tellUpdate(item(piece, isOfTrials(piece.equipid().objectid()) ? 0 : 1));
}

void replace(Request& request, ObjectId before, const tutorial::EquipPB& piece)
{
    // The old piece must go first. Once keep has overwritten the row, find would no longer match
    // the old id, and its loss would not be told.
    remove(request, before);
    keep(request, piece);
    Goods{request}.tell(item(piece, 1));
}

void remove(Request& request, ObjectId id)
{
    // Loaded before the row goes, because the news of the loss carries the whole piece. An unknown
    // id changes nothing and tells nothing.
    const auto piece = find(request, id);
    if (!piece)
        return;
    request.db().run("DELETE FROM equipment WHERE player = ? AND private = ?", request.player, id.PrivateID);
    Goods{request}.tell(item(*piece, -1));
}

void outfit(Request& request, Hero& hero)
{
    // Slots count from 1 in the tables and from 0 in the message, hence the slot - 1 below.
    for (int slot = 1; slot <= hero.data.pvpequipslot_size(); ++slot) {
        const std::vector<int>* const line = EquipGemLT::GetHeroSoltEquip(hero.id.ObjectID, slot);
        if (!line || line->empty())
            continue;
        tutorial::EquipPB piece = newPiece(line->front(), 1);
        // The wearer is entered before add, which stores the piece as it is handed over. The slot
        // then takes the id that add returns, as the number is known only by then.
        setObjectId(piece.mutable_belonglist()->add_belonglist()->mutable_belongid(), hero.id);
        setObjectId(hero.data.mutable_pvpequipslot(slot - 1)->mutable_object(), add(request, std::move(piece)));
    }
}

std::int64_t powerOf(const Request& owner, const Hero& hero)
{
    std::vector<HeroPower::LeaderPiece> worn;
    // An empty slot finds no piece and adds nothing to the power.
    for (const auto& slot : hero.data.pvpequipslot())
        if (const auto piece = find(owner, toObjectId(slot.object())))
            worn.push_back(HeroPower::leaderPiece(*piece));
    return HeroPower::equipmentPower(worn);
}

void describe(const Request& owner, const Hero& hero, tutorial::HeroDetailPB& detail)
{
    detail.set_playerid(owner.player);
    setObjectId(detail.mutable_heroid(), hero.id);
    detail.set_post(heroes::postOf(owner, hero.id));
    *detail.mutable_herodata() = hero.data;
    // The hero's slots hold only ids, so the pieces are sent along beside them, the leaders' and
    // the trials' in separate lists.
    for (const auto& slot : hero.data.pvpequipslot())
        if (const auto piece = find(owner, toObjectId(slot.object())))
            *detail.add_equipdata() = *piece;
    for (const auto& slot : hero.data.pveequipslot())
        if (const auto piece = find(owner, toObjectId(slot.object())))
            *detail.add_pveequipdata() = *piece;
}

}
