/*
 * Turns materials into pieces over time or at once, and melts pieces back into materials. craft
 * checks the wish, takes the price, and then either makes the piece or begins a due and keeps the
 * wish in the forge table under the due's id. When the due ends, finish or cancel reads that row,
 * gives out the piece or the refund, and deletes the row. Melting needs no due and ends with the
 * piece's removal.
 */
#include "app/config/Certain.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/equip/EquipGemLogic.h"
#include "app/logic/general/ItemLibClassify.h"
#include "host/chat/Chat.h"
#include "host/city/HostCity.h"
#include "host/core/Chance.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/equip/Equipment.h"
#include "host/task/Deeds.h"
#include "proto/MergeEquipPB.pb.h"

#include <algorithm>
#include <cmath>

// Pieces that are made of materials, and what is left of them in the fire.
namespace {

using tutorial::EquipPB;
using tutorial::MergeEquipPB;

constexpr std::size_t mostMaterials = 4;

struct Work {
    int recipe = 0;
    EquipGemLogic::Materials materials;
};

// Reads back the wish that craft stored, of which only the recipe and the keys of the materials
// matter. Without a row there is no work.
std::optional<Work> find(const Request& request, std::int64_t timeID)
{
    auto row = request.db().query("SELECT data FROM forge WHERE id = ?", timeID);
    if (!row.step())
        return std::nullopt;
    MergeEquipPB kept;
    kept.ParseFromString(row.get<std::string>(0));
    Work work{.recipe = kept.reelid(), .materials = {}};
    for (const auto& material : kept.item())
        work.materials.push_back(static_cast<int>(material.key()));
    return work;
}

// Lists one work at most, since craft doesn't begin a second while one is waiting. With no work
// the list is empty, which is an answer too.
tutorial::MergeEquipListPB running(const Request& request)
{
    tutorial::MergeEquipListPB list;
    if (const auto due = due::findKind(request, QueueType::EquipMergeProQue))
        if (const auto work = find(request, due->timeID)) {
            auto* const entry = list.add_mergelist();
            entry->set_timeid(due->timeID);
            *entry->mutable_timeinfo() = due->info(request.now);
            entry->set_reelid(work->recipe);
            for (const int material : work->materials) {
                auto* const item = entry->add_item();
                item->set_key(material);
                // Materials are kept one by one, so one that was used twice shows up as two
                // entries of 1.
                item->set_value(1);
            }
        }
    return list;
}

void tellWorks(Request& request)
{
    request.push(CMD_EQUIP_CARD, answerOf(CTS_MERGE_EQUIP_LIST), running(request));
}

// Luck decides at the end, the better the materials were.
void make(Request& request, const Work& work)
{
    // Colours and chances are filled side by side, so the index that is drawn fits both. With
    // colours 2 and 3 at chances 0.7 and 0.3, a drawn index of 1 means colour 3.
    const std::map<int, double> odds = EquipGemLogic::odds(work.materials);
    std::vector<int> colours;
    std::vector<double> chances;
    for (const auto& [colour, chance] : odds) {
        colours.push_back(colour);
        chances.push_back(chance);
    }
    const PairList& results = certain(EquipGemLT::GetMergeResult(work.recipe));
    const int colour = colours[chance::drawn(chances)];
    // A colour for which the recipe has no result gives its first result instead.
    const int piece = static_cast<int>(results.value(colour, results.front().value));
    Goods{request}.change(piece, 1);
    deeds::count(request, CountedDeed::equipmentCrafted);
    chat::praise(request, ChatCate::MergeEquipment, piece);
}

void craft(Request& request, const MergeEquipPB& wish)
{
    // The code after a refusal counts on never being reached, here and in the other handlers.
    const auto refuse = [&](int err) { request.refuse(wish, err); };
    const HostCity city{request};
    if (BuildingLogic::GetBuildingLevel(city, Build_Cate::Build_Smithy) == 0)
        refuse(ErrDefine::Err_Not_Found_Building);
    if (BuildingLogic::isOutOfOrder(city, Build_Cate::Build_Smithy))
        refuse(ErrDefine::Err_Building_Paralysis);
    Work work{.recipe = wish.reelid(), .materials = {}};
    for (const auto& material : wish.item())
        work.materials.push_back(static_cast<int>(material.key()));
    // The recipe is worked out from the materials and must agree with the one in the wish. The
    // number of materials is tested first, so a longer list never gets to recipeOf.
    if (work.materials.size() > mostMaterials || EquipGemLogic::recipeOf(work.materials) != work.recipe)
        refuse(ErrDefine::Err_Not_Enough);
    // Only work that has to wait needs the free place. An instant wish goes through beside a
    // running one.
    if (!wish.isinstant() && due::findKind(request, QueueType::EquipMergeProQue))
        refuse(ErrDefine::Err_Building_Queue_Is_Full);
    PairList price;
    // A material that is named twice is also paid for twice.
    for (const int material : work.materials)
        price.add(material, 1);
    for (const Pair& pair : EquipGemLogic::others(work.recipe)) {
        // A hero's level is a condition and can't be paid, so it stays out of the price. One hero
        // who has reached it is enough.
        if (pair.key != objectCateID::HERO_LV)
            price.add(pair.key, pair.value);
        else if (std::ranges::none_of(heroes::all(request), [&](const Hero& hero) { return hero.lv() >= pair.value; }))
            refuse(ErrDefine::Err_Hero_Level);
    }
    const auto seconds = EquipGemLogic::seconds(work.recipe, city.additionPercentage(PropertyAdditionID::MergeEquipSpeed));
    // The gold is reckoned from the time that is left after the city's bonus, so a faster smithy
    // also makes the instant way cheaper.
    if (wish.isinstant())
        price.add(objectCateID::GOLD, static_cast<double>(GeneralLogic::GetMinGlod(seconds).value_or(0)));
    // Materials, the recipe's other costs and the gold go into one payment, and nothing is made or
    // begun before it has gone through.
    if (!Goods{request}.pay(price))
        refuse(ErrDefine::Err_Not_Enough);
    if (wish.isinstant()) {
        make(request, work);
    } else {
        const std::int64_t timeID = due::begin(request, QueueType::EquipMergeProQue, std::chrono::seconds{seconds}, work.recipe);
        // The row shares the due's id. That is how finish, cancel and running get from the due to
        // the recipe and its materials.
        request.db().run("INSERT INTO forge (id, data) VALUES (?, ?)", timeID, wish.SerializeAsString());
        Goods{request}.tellAfterwards(tellWorks);
    }
    request.reply(wish);
}

void finish(Request& request, const Due& due)
{
    if (const auto work = find(request, due.timeID))
        make(request, *work);
    // The row goes even if no work could be read from it, so that nothing stays behind under an id
    // that is done.
    request.db().run("DELETE FROM forge WHERE id = ?", due.timeID);
    Goods{request}.tellAfterwards(tellWorks);
}

void change(Request& request, const Due&)
{
    tellWorks(request);
}

// All materials come back, and half of the silver.
void cancel(Request& request, const Due& due)
{
    if (const auto work = find(request, due.timeID)) {
        for (const int material : work->materials)
            Goods{request}.change(material, 1);
        // Silver is rounded down: of 101 come back 50. A recipe without silver gives 0, and its
        // other costs are not given back.
        Goods{request}.change(objectCateID::SILVER, std::floor(EquipGemLogic::others(work->recipe).value(objectCateID::SILVER, 0) / 2));
    }
    request.db().run("DELETE FROM forge WHERE id = ?", due.timeID);
    Goods{request}.tellAfterwards(tellWorks);
}
// cancel fills the last two places, so the refund is the same in both cases.
const DueKind works{QueueType::EquipMergeProQue, finish, change, cancel, cancel};

// Each material comes back in a colour that hangs on the piece's. Its jewels are whole.
void melt(Request& request, const EquipPB& piece, const MergeEquipRow& recipe)
{
    tutorial::BreakEquipData news;
    *news.mutable_equipid() = piece.equipid();
    request.push(CMD_EQUIP_CARD, STC_BREAK_DATA_BACK, news);
    const int colour = EquipGemLogic::GetColor(piece.equipid().objectid());
    // Rates are looked up for purple at most. For a better piece the purple rates are used, and
    // the difference is added to the drawn colour: one step above purple, a draw of blue gives the
    // purple material.
    const int known = std::min<int>(colour, Colors::PURPLE);
    const PairList& rates = certain(EquipGemLT::GetBreakRate(known));
    std::vector<double> chances;
    for (const Pair& rate : rates)
        chances.push_back(rate.value);
    Goods goods{request};
    for (const Pair& pair : recipe.Cond) {
        const ReplaceMaterialRow* const row = EquipGemLT::GetReplaceMaterial(pair.key);
        if (!row)
            continue;
        // Drawn anew for each material, so two materials of one piece may come back in different
        // colours, but the whole amount of one shares its colour.
        const int found = std::next(rates.begin(), static_cast<std::ptrdiff_t>(chance::drawn(chances)))->key + colour - known;
        // The order must follow that of Colors from WHITE on, since the drawn colour less WHITE is
        // the index.
        const int colours[]{row->White, row->Green, row->Blue, row->Purple, row->Orange};
        goods.change(colours[found - Colors::WHITE], pair.value);
    }
    // A slot with gemid 0 is empty and has nothing to give back.
    for (const auto& hole : piece.gemslot())
        if (hole.gemid() != 0)
            goods.change(hole.gemid(), 1);
    equipment::remove(request, toObjectId(piece.equipid()));
}

bool isFree(const EquipPB& piece)
{
    return piece.belonglist().belonglist().empty();
}

void meltOne(Request& request, const tutorial::BreakEquipData& wish)
{
    const auto piece = equipment::find(request, toObjectId(wish.equipid()));
    // Without a piece there is no recipe either, so the test for the recipe also covers a missing
    // piece, and isFree is asked only when there is one.
    const MergeEquipRow* const recipe = piece ? EquipGemLogic::recipeFor(piece->equipid().objectid()) : nullptr;
    if (!recipe || !isFree(*piece))
        request.refuse(wish, ErrDefine::Err_Not_Enough);
    melt(request, *piece, *recipe);
    request.reply(wish);
}

void meltMany(Request& request, const tutorial::BreakEquipLargeData& wish)
{
    bool hasMelted = false;
    // The list is a copy that was read in full, so melt can delete rows while the loop goes on.
    for (const EquipPB& piece : equipment::all(request)) {
        if (!EquipGemLogic::isChosen(piece, wish))
            continue;
        melt(request, piece, *EquipGemLogic::recipeFor(piece.equipid().objectid()));
        hasMelted = true;
    }
    // The wish is refused only if not a single piece was chosen.
    if (!hasMelted)
        request.refuse(wish, ErrDefine::Err_Not_Enough);
    request.reply(wish);
}

const Feature forge{"CREATE TABLE IF NOT EXISTS forge (id INTEGER PRIMARY KEY, data BLOB NOT NULL);",
                    {{{CMD_EQUIP_CARD, CTS_MERGE_EQUIP}, handle(craft)},
                     {{CMD_EQUIP_CARD, CTS_MERGE_EQUIP_LIST}, handle(running)},
                     {{CMD_EQUIP_CARD, CTS_BREAK_EQUIP}, handle(meltOne)},
                     {{CMD_EQUIP_CARD, CTS_BREAK_EQUIP_LARGE}, handle(meltMany)}}};

} // namespace
