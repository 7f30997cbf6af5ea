/*
 * Keeps each player's technologies in a table and carries them through research, sealing and
 * release. A row is written with its state and the id of its due job; when the job ends, its
 * handler writes the row back to idle and tells the player. HostResearch is a snapshot of these
 * rows joined with their jobs, so it has to be built anew after a save. Each level gained goes
 * through learned, which also opens whatever the new level allows and informs the listeners.
 * Levels is a lighter view, for looking up levels and adding up bonuses.
 */
#include "host/technology/HostResearch.h"

#include "app/config/technology/TechnologyLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "host/city/HostCity.h"
#include "host/core/Additions.h"
#include "host/core/Chance.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Rows.h"
#include "proto/TechnologyPB.pb.h"

#include <algorithm>
#include <cmath>
#include <map>

namespace {

using tutorial::TechnologyPB;

// Replaces the whole row, so callers pass the level even when only the state changes. A job of 0
// means that nothing is running.
void save(const Request& request, int id, int lv, int state, std::int64_t job)
{
    request.db().run("INSERT OR REPLACE INTO technology (player, id, lv, state, job) VALUES (?, ?, ?, ?, ?)", request.player, id, lv, state, job);
}

void tell(Request& request, int id)
{
    // Reads the rows anew, so save has to come first. The row must exist, as the result of find is
    // used without a check.
    const HostResearch research{request};
    Goods{request}.tellUpdate(research.message(*research.find(id)));
}

// Takes the level before the step and stores the next: 4 becomes 5. Both finished research and
// research paid with gold end here. Opening comes after the save because the new level may be what
// another technology was waiting for.
void learned(Request& request, int id, int lv)
{
    save(request, id, lv + 1, TechnologyState::TechIdle, 0);
    tell(request, id);
    technology::open(request);
    for (const TechnologyLearned* listener : TechnologyLearned::all())
        listener->tell(request, id);
}

void researched(Request& request, const Due& due)
{
    const int id = static_cast<int>(due.subject);
    // The row keeps the old level during research, so learned can add the one step itself.
    learned(request, id, technology::level(request, id));
}

void changed(Request& request, const Due& due)
{
    tell(request, static_cast<int>(due.subject));
}

// Gives back half of the price and returns the row to idle at the level it had.
void cancelled(Request& request, const Due& due)
{
    const int id = static_cast<int>(due.subject);
    const int lv = technology::level(request, id);
    Goods goods{request};
    // The row still holds the old level, so the price paid was that of lv + 1. Each resource is
    // halved and rounded down on its own: 25 gives back 12.
    if (const PairList* cost = TechnologyLT::GetResearchCond(TechnologyLogic::GetTechnologyCate(id), id, lv + 1))
        for (const Pair& pair : *cost)
            goods.change(pair.key, std::floor(pair.value / 2));
    save(request, id, lv, TechnologyState::TechIdle, 0);
    tell(request, id);
}
// The handlers stand in this order: the job is done, it was changed, it was cancelled.
const DueKind research{QueueType::TechProQue, researched, changed, cancelled};

void unsealed(Request& request, const Due& due)
{
    const int id = static_cast<int>(due.subject);
    // The level was kept through the seal and counts again as soon as the state is idle.
    save(request, id, technology::level(request, id), TechnologyState::TechIdle, 0);
    tell(request, id);
}
const DueKind seal{QueueType::TechSealProQue, unsealed};

// Checks everything first, then takes payment, and only then raises the level or starts the job. A
// refusal therefore comes before any resource is taken.
void begin(Request& request, const TechnologyPB& wish)
{
    using enum ProductionMode;
    TechnologyPB answer;
    *answer.mutable_technologyid() = wish.technologyid();
    // The code below relies on this not returning: after a refusal for an unknown technology, the
    // pointer would be null.
    const auto refuse = [&](int err) { request.refuse(answer, err); };

    const int id = wish.technologyid().objectid();
    const HostCity city{request};
    if (BuildingLogic::GetOpenLevel(city, BuildingLogic::GetBuildtoRebuild(city, Build_Cate::Build_Institute)) == 0)
        refuse(ErrDefine::Err_Building_Lock);
    if (BuildingLogic::isOutOfOrder(city, Build_Cate::Build_Institute))
        refuse(ErrDefine::Err_Building_Paralysis);
    const HostResearch known{request};
    const Technology* technology = known.find(id);
    // A technology under research or sealed is turned away here, so a row never has to hold two
    // jobs.
    if (!technology || technology->state != TechnologyState::TechIdle || technology->lv >= TechnologyLT::GetTechnologyMaxLevel(id))
        refuse(ErrDefine::Err_Technology_level);
    // Both ways are paid with gold and finish at once, so a lack of resources or a full queue does
    // not stop them. Missing preconditions still do.
    const bool withGold = wish.researchway() == PM_Instant || wish.researchway() == PM_Replace;
    const auto check = TechnologyLogic::IsCanResearchTechnology(city, known, id);
    if (check.state == OperateState::PrepositionLack)
        refuse(ErrDefine::Err_Technology_level);
    if (check.state == OperateState::ResourceLack && !withGold)
        refuse(ErrDefine::Err_Resource);
    if (check.state == OperateState::QueueFull && !withGold)
        refuse(ErrDefine::Err_Building_Queue_Is_Full);

    Goods goods{request};
    // Without a price in gold this way is refused, just as when the player cannot pay it.
    if (withGold && (!check.InstantCraft || !goods.pay(objectCateID::GOLD, static_cast<double>(*check.InstantCraft))))
        refuse(ErrDefine::Err_Gold);
    // Takes no more than is there, which matters when gold makes up for a lack: at a price of 500
    // with 300 owned, 300 are taken.
    if (const PairList* cost = TechnologyLT::GetResearchCond(TechnologyLogic::GetTechnologyCate(id), id, technology->lv + 1))
        for (const Pair& pair : *cost)
            goods.change(pair.key, -std::min(pair.value, goods.ownedCount(pair.key)));

    const int lv = technology->lv;
    request.replyFirst(answer);
    // Research that takes no time needs no job and is learned directly, even without gold.
    if (withGold || check.RealTime.count() == 0)
        return learned(request, id, lv);
    // The job begins before the row is written, because its id goes into the row. That id is how
    // HostResearch finds the job later.
    save(request, id, lv, TechnologyState::Researching, due::begin(request, QueueType::TechProQue, check.RealTime, id));
    tell(request, id);
}

// Ends a seal early for a price. The row is not written here; that is left to unsealed, the
// handler of the seal's job.
void relieve(Request& request, const TechnologyPB& wish)
{
    TechnologyPB answer;
    *answer.mutable_technologyid() = wish.technologyid();
    const HostResearch known{request};
    const Technology* technology = known.find(wish.technologyid().objectid());
    if (!technology || technology->state != TechnologyState::Sealed || !technology->job)
        request.refuse(answer, ErrDefine::Err_Not_Found_TimeID);
    const PairList* price = TechnologyLT::GetSealCond(TechnologyLogic::GetTechnologyCate(technology->id), technology->id, technology->lv);
    // A technology with no price listed for its level is released for free.
    if (price && !Goods{request}.pay(*price))
        request.refuse(answer, ErrDefine::Err_Resource);
    request.replyFirst(answer);
    due::finish(request, *technology->job);
}

void fill(Request& request, tutorial::StoreHouseMsg& library)
{
    const HostResearch known{request};
    for (const Technology& technology : known.all())
        *library.add_item() = known.message(technology);
}
const Library technologies{7, fill};

struct Levels {
    explicit Levels(const Request& request)
    {
        // Reads only the rows and looks up no jobs, as neither levels nor bonuses need them.
        for (const auto& [id, level, state] : rows<int, int, int>(request, "SELECT id, lv, state FROM technology WHERE player = ?", request.player))
            all[id] = {level, state == int{TechnologyState::Sealed}};
    }

    struct Level {
        int lv = 0;
        bool isSealed = false;
    };
    std::map<int, Level> all;
};

// Adds up what the learned technologies give to one bonus. Sealed ones give nothing, while one
// under research still counts with the level it has.
double share(const Request& request, int addid, std::span<const ObjectId>)
{
    double total = 0;
    const auto levels = request.known<Levels>();
    for (const auto& [technology, level] : levels->all)
        if (level.lv > 0 && !level.isSealed)
            total += TechnologyLogic::shareOf(technology, level.lv, addid);
    return total;
}
const AdditionShare researchShare{AdditionSource::Research, share};

// A higher building may meet a condition, so each rise checks the closed technologies again. The
// same check runs at entry.
const BuildingRisen afterBuilding{[](Request& request, ObjectId, int) { technology::open(request); }};
const EntryNotice atEntry{technology::open};

const Feature hostResearch{R"(
    CREATE TABLE IF NOT EXISTS technology (
        player INTEGER NOT NULL,
        id INTEGER NOT NULL,
        lv INTEGER NOT NULL,
        state INTEGER NOT NULL,
        job INTEGER NOT NULL,
        PRIMARY KEY (player, id)) WITHOUT ROWID;
)",
                           {{{CMD_TECHNOLOGY, CTS_RESEARCH_TECHNOLOGY}, handle(begin)}, {{CMD_TECHNOLOGY, CTS_RECOVER_TECHNOLOGY}, handle(relieve)}}};

} // namespace

HostResearch::HostResearch(const Request& request) : request_(request)
{
    std::vector<std::int64_t> jobs;
    for (const auto& [id, level, state, job] :
         rows<int, int, int, std::int64_t>(request, "SELECT id, lv, state, job FROM technology WHERE player = ?", request.player)) {
        technologies_.push_back({.id = id, .lv = level, .state = state});
        jobs.push_back(job);
    }
    // Jobs are looked up only after the rows have been read to the end. If an id leads to no job,
    // both job and jobEnd stay empty.
    for (std::size_t i = 0; i < jobs.size(); ++i)
        if (jobs[i] != 0 && (technologies_[i].job = due::find(request, jobs[i])))
            technologies_[i].jobEnd = technologies_[i].job->info(request.now).endtime();
}

// Null when the player has no row for it. The pointer leads into this object and must not outlive
// it.
const Technology* HostResearch::find(int id) const
{
    const auto found = std::find_if(technologies_.begin(), technologies_.end(), [&](const Technology& t) { return t.id == id; });
    return found == technologies_.end() ? nullptr : &*found;
}

std::vector<TechnologyView> HostResearch::technologies() const
{
    std::vector<TechnologyView> views;
    for (const Technology& technology : technologies_) {
        std::int64_t remaining = 0;
        // Rounded up, so a job with 1.2 seconds to go shows 2, and one that still runs does not
        // show 0.
        if (technology.job)
            remaining = std::chrono::ceil<std::chrono::seconds>(technology.job->end - request_.now).count();
        views.push_back({technology.id, technology.lv, technology.state, true, remaining, technology.jobEnd});
    }
    return views;
}

int HostResearch::highestHeroLevel() const
{
    // Stays 0 when nobody has registered to tell of heroes.
    int highest = 0;
    for (const HeroLevel* heroes : HeroLevel::all())
        highest = std::max(highest, heroes->highest(request_));
    return highest;
}

tutorial::StoreHouseItemPB HostResearch::message(const Technology& technology) const
{
    tutorial::StoreHouseItemPB item;
    setObjectId(item.mutable_objectid(), {technology.id, 0});
    item.set_count(1);
    auto* data = item.mutable_technologydata();
    setObjectId(data->mutable_technologyid(), {technology.id, 0});
    data->set_lv(technology.lv);
    data->set_state(technology.state);
    *data->mutable_timeinfo() =
        technology.job ? technology.job->info(request_.now) : due::info(request_.now, request_.now, request_.now, 0, QueueType::TechProQue);
    return item;
}

namespace technology {

void open(Request& request)
{
    const HostCity city{request};
    // Read once before the loop, so a technology opened in this pass is not yet known when later
    // ones are checked.
    const HostResearch known{request};
    for (const int id : TechnologyLT::TechnologyIDList()) {
        // A row means it is open already; writing it again would reset its level to 0.
        if (known.find(id))
            continue;
        const PairList* cond = TechnologyLT::GetUnlockCond(TechnologyLogic::GetTechnologyCate(id), id, 0);
        if (TechnologyLogic::checkUnlockCond(city, known, cond).state != OperateState::NotCond)
            continue;
        save(request, id, 0, TechnologyState::TechIdle, 0);
        // The snapshot from before the loop lacks the new row, so the message needs a fresh one.
        const HostResearch opened{request};
        Goods{request}.tell(opened.message(*opened.find(id)));
    }
}

// Gives 0 both for a technology that is not open and for one that is open but not yet learned.
int level(const Request& request, int id)
{
    const auto levels = request.known<Levels>();
    const auto found = levels->all.find(id);
    return found == levels->all.end() ? 0 : found->second.lv;
}

int sealOne(Request& request, HostTime length)
{
    const HostResearch research{request};
    std::vector<Technology> known = research.all();
    // One under research is spared, since the seal would overwrite the id of its running job in
    // the row.
    std::erase_if(known, [](const Technology& technology) { return technology.lv == 0 || technology.state != TechnologyState::TechIdle; });
    if (known.empty())
        return 0;
    // Both bounds are included: with three candidates the index is 0, 1 or 2.
    const Technology& chosen = known[static_cast<std::size_t>(chance::between(0, static_cast<int>(known.size()) - 1))];
    // The job's id is stored with the seal, as relieve needs it to end the seal early.
    save(request, chosen.id, chosen.lv, TechnologyState::Sealed, due::begin(request, QueueType::TechSealProQue, length, chosen.id));
    tell(request, chosen.id);
    return chosen.id;
}

}
