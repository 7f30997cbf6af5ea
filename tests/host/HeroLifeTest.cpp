/*
 * Plays heroes, their equipment, the tavern and the experience altar through a player's own
 * requests, and checks the error codes that come back and the state that is stored afterwards. A
 * typical case asks the game logic for the price of the next step, grants that price, sends the
 * request and reads the hero or piece anew. Direct writes through the host only set up what
 * requests would take too long to reach, and the host's clock is moved by hand. Each test case,
 * and each run of a subcase, builds its own city, so nothing carries over between them.
 */
#include "TestCity.h"

#include "app/config/DescriptionLT.h"
#include "app/config/city/BuildLT.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/config/hero/HeroLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefine.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/equip/EquipGemLogic.h"
#include "app/logic/hero/HeroMagic.h"
#include "app/logic/hero/HeroPower.h"
#include "host/city/HostCity.h"
#include "host/core/Additions.h"
#include "host/core/Chance.h"
#include "host/core/Due.h"
#include "host/equip/Equipment.h"
#include "host/hero/Heroes.h"
#include "host/hero/TrialPoints.h"
#include "proto/HeroTarven.pb.h"
#include "proto/MergeEquipPB.pb.h"

#include <doctest/doctest.h>

#include <cstdio>
#include <cstdlib>
#include <map>
#include <set>

using namespace std::chrono_literals;
using tutorial::HeroData;

namespace {

// A stock of goods held in a plain map, for logic that only needs to know what is owned. An object
// missing from the map counts as 0, so an empty map stands for a player who owns nothing.
struct GoodsOf final : GoodsView {
    explicit GoodsOf(std::map<int, double> goods) : goods(std::move(goods)) {}
    double ownedCount(ObjectId object) const override
    {
        const auto found = goods.find(object.ObjectID);
        return found == goods.end() ? 0 : found->second;
    }
    std::map<int, double> goods;
};

// The fixture of nearly all that follows: a city, plus one hero picked at the start whose id the
// helpers put into their requests. It keeps only that id. Hero data is fetched per call, so a copy
// taken before a request shows the old state.
struct Life : TestCity {
    // What it took: REALM_BILL=1 prints it.
    ~Life()
    {
        // Printing in the destructor gives the sum of everything afford was asked for during one
        // test run. Each rerun for a subcase has its own bill.
        if (std::getenv("REALM_BILL"))
            for (const auto& [object, count] : bill)
                std::printf("%s: %.0f\n", DescriptionLT::GetName(object).c_str(), count);
    }
    // Object id to the summed price. The full price is entered even when the player already owned
    // part of it, so this is what the steps cost, not what afford handed out.
    std::map<int, double> bill;

    // Returns a copy of the stored hero; find's result is dereferenced, so the hero has to exist.
    // Bind the copy to a name before keeping references or pointers into it, since an unnamed one
    // is gone at the end of the statement.
    Hero hero()
    {
        return ask([&](Request& request) { return *heroes::find(request, id); });
    }

    // Exactly what a step asks, and not a coin more.
    void afford(const PairList& cond)
    {
        // Keys for which isReached holds are conditions to be met, not goods to be spent. They are
        // neither billed nor granted here, so the test has to bring the hero to them by other
        // means.
        for (const Pair& pair : cond)
            if (!HeroLogic::Means::isReached(pair.key))
                bill[pair.key] += pair.value;
        host->perform(player.id, [&](Request& request) {
            Goods goods{request};
            for (const Pair& pair : cond) {
                // Skill points are in the bill, but they are not topped up: the hero has to have
                // them already.
                if (HeroLogic::Means::isReached(pair.key) || pair.key == objectCateID::SKILL_POINT)
                    continue;
                // Trial points have their own count, so ownedCount is not consulted for them. The
                // shortfall is still granted through the same goods.change below.
                const double owned =
                    pair.key == objectCateID::PVE_HERO_SKILL_POINT ? static_cast<double>(trialPoints::owned(request)) : goods.ownedCount(pair.key);
                // Grants only the shortfall, rounded up to whole units. A price of 10.5 with 3
                // owned grants 8; with 20 owned the difference is negative, and max turns it into
                // 0 so that nothing is taken away.
                goods.change(pair.key, std::max(0.0, std::ceil(pair.value - owned)));
            }
        });
    }

    // Edits the hero's stored base properties without any game request, for states that would
    // otherwise need long play. The edit is made on a copy, so the update at the end is what makes
    // it last.
    template <class Change>
    void change(Change change)
    {
        host->perform(player.id, [&](Request& request) {
            Hero changed = *heroes::find(request, id);
            change(changed.base());
            heroes::update(request, changed);
        });
    }

    // Sends one hero request and returns only its error code, 0 meaning success. The wish comes by
    // value because the hero's id is written into it; callers fill in just the skill or slot they
    // mean.
    int step(int question, HeroData wish = {})
    {
        setObjectId(wish.mutable_object(), id);
        return player.ask<HeroData>(CMD_HERO_MODULE, question, wish).err();
    }

    // Collects the figures that trial power is computed from. The hero's data names the worn
    // pieces only by id, so the callback looks up each one's layer; every id it is given must
    // belong to a stored piece.
    HeroPower::TrialHero figures()
    {
        return ask([&](Request& request) {
            return HeroPower::trialHero(heroes::find(request, id)->data, [&](const tutorial::ObjectID& piece) {
                return equipment::find(request, toObjectId(piece))->equiplayer();
            });
        });
    }

    // The first hero of the new city. The initialiser already sends a request, which works because
    // the TestCity base is complete before members are initialised.
    ObjectId id = ask([](Request& request) { return heroes::all(request).front().id; });
};

} // namespace

TEST_CASE("a hero of the trials rises to the top, each time by exactly what was asked and to the power that was promised")
{
    Life life;
    // Level is set to the top beforehand, since afford supplies goods but no levels, and the
    // climbs below are meant to end at the end of their tables.
    life.change([](auto& base) { base.set_pvelv(HeroLT::GetPveHeroMaxTopLevel()); });

    for (int slot = 1; slot <= 6; ++slot) {
        const int piece = *HeroLT::GetHeroOriEquipId(life.id.ObjectID, slot);
        tutorial::EquipCard wish;
        setObjectId(wish.mutable_rolecardid(), life.id);
        // The piece is named by its kind with 0 as second part, because it is not yet on the hero.
        // Once worn it has an id of its own, which is read back from the slot for the upgrades.
        setObjectId(wish.mutable_equipid(), {piece, 0});
        wish.set_index(slot);
        const auto wear = [&] { return life.player.ask<tutorial::EquipCard>(CMD_EQUIP_CARD, CTS_REQUEST_EQUIP_CARD, wish).err(); };
        CHECK(wear() == ErrDefine::Err_Not_Enough);
        life.give(piece, 1);
        auto promised = life.figures();
        // The promise is made before the request: the old figures plus this piece at layer 310,
        // the layer a newly worn piece is expected to have. The loop below starts from the same
        // number.
        promised.worn.push_back({piece, 310});
        CHECK(wear() == 0);
        CHECK(HeroPower::power(life.figures()) == doctest::Approx(HeroPower::power(promised)));
        *wish.mutable_equipid() = life.hero().data.pveequipslot(slot - 1).object();
        // Climbs until nextPieceLayer has no further price. With layer at 310 the first round pays
        // for the step to 311 and expects the power of 311. The counter is the test's own, so a
        // refused step cannot make the loop endless.
        for (int layer = 310; const auto cond = HeroLogic::nextPieceLayer(piece, layer); ++layer) {
            life.afford(*cond);
            promised.worn.back().layer = layer + 1;
            CHECK(life.player.ask<tutorial::EquipCard>(CMD_EQUIP_CARD, CTS_REQUEST_UPGRADE_PVEEQUIP_CARD, wish).err() == 0);
            CHECK(HeroPower::power(life.figures()) == doctest::Approx(HeroPower::power(promised)));
        }
    }

    // Climbs one ladder to its end and returns the number of steps. The ladder is given by three
    // things that must match: the function that prices the next step, the request that takes it,
    // and the figure it raises by one.
    const auto climb = [&](auto next, int question, int HeroPower::TrialHero::* figure) {
        int steps = 0;
        while (const auto cond = next(life.hero().data)) {
            auto promised = life.figures();
            promised.*figure += 1;
            life.afford(*cond);
            // REQUIRE, not CHECK: the loop condition reads the stored hero, so after a refused
            // step it would return the same price again and the loop would not end.
            REQUIRE(life.step(question) == 0);
            CHECK(HeroPower::power(life.figures()) == doctest::Approx(HeroPower::power(promised)));
            ++steps;
        }
        // With no price left the request itself must refuse too, so the server's end of the ladder
        // agrees with that of the price table.
        CHECK(life.step(question) == ErrDefine::Err_Hero_Level);
        return steps;
    };
    CHECK(climb(HeroLogic::nextLayer, CTS_UPGRADE_PVEHEROLAYER, &HeroPower::TrialHero::layer) == 12);
    CHECK(climb(HeroLogic::nextStar, CTS_UPGRADE_PVEHEROSTAR, &HeroPower::TrialHero::star) == 4);

    auto beyond = life.figures();
    beyond.layer = 1'000'000'000;  // as a damaged world may say
    // The hero stands on the top layer after the climb, so an absurdly high layer has to give the
    // same power as the top one. Before the climb the two sides would differ.
    CHECK(HeroPower::power(beyond) == HeroPower::power(life.figures()));

    // A named copy, because the loop keeps references into it while each step changes the stored
    // hero. Only the keys are used from it; the current skill level is read anew for every price.
    const tutorial::HeroSkillListPB skills = life.hero().data.pveskilllist();
    REQUIRE(skills.skilldata_size() == 4);
    for (const auto& skill : skills.skilldata()) {
        HeroData wish;
        wish.mutable_pveskilllist()->add_skilldata()->set_key(skill.key());
        while (const auto cond = HeroLogic::nextTrialSkill(life.hero().data, static_cast<int>(skill.key()))) {
            life.afford(*cond);
            REQUIRE(life.step(CTS_UPGRADE_PVEHEROSKILL, wish) == 0);
        }
    }
}

TEST_CASE("a steward who has learnt it all leaves the city's experience to the commander")
{
    Life life;
    life.give(10003, 1);
    const auto levelOfCommander = [&] {
        return life.ask([&](Request& request) { return heroes::find(request, HostCity{request}.heroesOn(City_Position::Commander).front())->lv(); });
    };
    life.host->perform(life.player.id, [&](Request& request) {
        // Makes the hero under test the steward and puts all others on the commander's post, so
        // that experience given to the city has just these two places to go. The commander read
        // above is the first on that post.
        for (const Hero& hero : heroes::all(request))
            heroes::appoint(request, hero.id, hero.id == life.id ? City_Position::Aediles : City_Position::Commander);
    });
    // The same amount is given twice. The first time the steward can still learn and the commander
    // stays at level 1; once the steward is at the highest level, the second gift has to raise the
    // commander.
    life.give(objectCateID::HERO_EXP, 1e5);
    CHECK(levelOfCommander() == 1);
    life.change([](auto& base) { base.set_lv(WholeDefine::HeroMaxLv); });
    life.give(objectCateID::HERO_EXP, 1e5);
    CHECK(levelOfCommander() > 1);
}

TEST_CASE("a leader learns all that his points allow, forgets it, and opens his slots one by one")
{
    Life life;
    life.give(objectCateID::HERO_EXP, 5e10);
    Hero leader = life.hero();
    // Experience given to the city goes to whichever hero its posts favour, so this one may have
    // received too little. He is then taught directly, with far more than the top level takes.
    if (leader.lv() < 70)
        life.host->perform(life.player.id, [&](Request& request) { heroes::teach(request, *heroes::find(request, life.id), 5e10); });
    leader = life.hero();
    CHECK(leader.lv() == 70);
    // What exceeds the highest level is dropped, not saved up.
    CHECK(leader.base().exp() == 0);
    REQUIRE(leader.data.liveskillsoltdatalist_size() == 1);
    const auto points = leader.data.skilllist().skillpoint();
    CHECK(points == 71);

    HeroData wish;
    wish.mutable_skilllist()->add_skilldata()->set_key(53040);
    CHECK(life.step(CTS_UPGRADE_SKILL_ONECLICK, wish) == 0);
    CHECK(HeroLogic::learned(life.hero().data.skilllist(), 53040) == HeroLT::GetHeroSkillMaxLv(53040));
    // Forgetting costs one piece of object 102000: refused without it, accepted with it.
    // Afterwards the full number of points is back, although the one-click request had spent some.
    CHECK(life.step(CTS_RESET_SKILL_POINT) == ErrDefine::Err_Not_Enough);
    life.give(102000, 1);
    CHECK(life.step(CTS_RESET_SKILL_POINT) == 0);
    CHECK(life.hero().data.skilllist().skillpoint() == points);

    CHECK(life.step(CTS_UNLOCK_SKILL_SLOT) == ErrDefine::Err_Not_Enough);
    // Each slot is priced from the hero as he is after the previous one opened, so the price has
    // to be asked inside the loop. After the third there is no next slot.
    for (int slot = 1; slot <= 3; ++slot) {
        life.afford(*HeroLogic::nextSlot(life.hero().data));
        CHECK(life.step(CTS_UNLOCK_SKILL_SLOT) == 0);
    }
    CHECK_FALSE(HeroLogic::nextSlot(life.hero().data));
    HeroData third;
    third.add_skillsoltdatalist()->set_index(3);
    double value = 0;
    // Raises the passive skill of slot 3 to its end. Every level must make the first buff strictly
    // stronger, so two levels with equal values in the table would fail here.
    while (const auto cond = HeroLogic::nextSlotSkill(life.hero().data, 3, HeroLogic::SlotKind::Passive)) {
        life.afford(*cond);
        REQUIRE(life.step(CTS_UP_SKILL, third) == 0);
        const double better = HeroLogic::slotOf(life.hero().data, 3, HeroLogic::SlotKind::Passive)->skilldata().battledata().bufflist(0).value();
        CHECK(better > value);
        value = better;
    }
    life.afford(*HeroLogic::reroll(life.id.ObjectID, 3, HeroLogic::SlotKind::Passive));
    CHECK(life.step(CTS_REFRESH_SKILL, third) == 0);
    // A reroll only lays the new skill beside the old one, and the replace request puts it in
    // force. The id is therefore noted in between. It is copied out at once because slotOf points
    // into a temporary hero.
    const int rolled = HeroLogic::slotOf(life.hero().data, 3, HeroLogic::SlotKind::Passive)->replaceskilldata().skillid();
    CHECK(life.step(CTS_REPLACE_SKILL, third) == 0);
    CHECK(HeroLogic::slotOf(life.hero().data, 3, HeroLogic::SlotKind::Passive)->skilldata().skillid() == rolled);
}

TEST_CASE("a live skill works, then rests, also while its player is away")
{
    Life life;
    life.host->perform(life.player.id, [&](Request& request) { heroes::teach(request, *heroes::find(request, life.id), 1e6); });
    HeroData wish;
    // Slots are counted from 1 in requests but from 0 in the hero's list, so index 1 here and
    // entry 0 below are the same skill.
    wish.add_liveskillsoltdatalist()->set_index(1);
    const auto activate = [&] { return life.step(CTS_ALIVE_SKILL, wish); };
    const auto skill = [&] { return life.hero().data.liveskillsoltdatalist(0).skilldata(); };
    CHECK(activate() == 0);
    CHECK(activate() == ErrDefine::Err_HeroIsNotIdle);
    CHECK(skill().alive());
    const auto* const row = HeroLT::GetSkillData(skill().skillid(), skill().lv());
    // The skill passes through two spans, first its working time and then its rest. One second
    // more than each span moves the clock clearly past the boundary; in between the skill is no
    // longer alive but still has time remaining.
    life.turn(row->AliveTime + 1s);
    CHECK_FALSE(skill().alive());
    CHECK(skill().timeinfo().remaining() > 0);
    life.turn(row->CdTime + 1s);
    CHECK(skill().timeinfo().remaining() == 0);
}

TEST_CASE("calling a live skill takes magic, which comes back every day and can be bought")
{
    Life life;
    life.host->perform(life.player.id, [&](Request& request) { heroes::teach(request, *heroes::find(request, life.id), 1e6); });
    HeroData wish;
    wish.add_liveskillsoltdatalist()->set_index(1);
    const auto activate = [&] { return life.step(CTS_ALIVE_SKILL, wish); };
    // The host's clock in seconds, not the machine's: after a turn the two differ, and magic is
    // reckoned by the day that the host believes in.
    const auto now = [&] { return life.ask([](Request& request) { return std::chrono::floor<std::chrono::seconds>(request.now).count(); }); };
    const std::int64_t cost = HeroMagic::costOf(life.hero().data.liveskillsoltdatalist(0).skilldata());
    REQUIRE(cost > 0);
    // Leaves the hero one short of the cost. The last time is set to now, since an older one would
    // bring in the daily refill and the call would succeed. The time is taken in the capture,
    // before the change's own request begins.
    life.change([&, today = now()](tutorial::HeroPropertyPB& hero) {
        hero.set_magic(cost - 1);
        hero.set_lasttime(today);
    });
    CHECK(activate() == ErrDefine::Err_Not_Enough);
    const double gold = life.owned(objectCateID::GOLD);
    // Brings gold to exactly 500 whatever the city started with: 120 owned adds 380, 800 owned
    // takes 300. Two purchases then leave nothing and the third has to fail.
    life.host->perform(life.player.id, [&](Request& request) { Goods{request}.change(objectCateID::GOLD, 500 - gold); });
    for (int i = 0; i < 2; ++i)
        CHECK(life.step(CTS_BUY_MAGIC) == 0);
    CHECK(life.owned(objectCateID::GOLD) == 0);  // 100, then 400
    CHECK(life.step(CTS_BUY_MAGIC) == ErrDefine::Err_Gold);
    CHECK(activate() == 0);
    // One short of the cost, plus two purchases, minus the cost. With a cost of 30 and 50 per
    // purchase that is 29 + 100 - 30 = 99, or 2 * 50 - 1; the cost cancels out.
    CHECK(HeroMagic::owned(life.hero().base(), now()) == 2 * HeroMagic::perPurchase - 1);
    // Emptied first, so that what is there a day later is the daily amount alone. The count of
    // purchases starts again with the new day as well.
    life.change([&](tutorial::HeroPropertyPB& hero) { hero.set_magic(0); });
    life.turn(24h);
    CHECK(HeroMagic::owned(life.hero().base(), now()) == HeroMagic::eachDay);
    CHECK(HeroMagic::bought(life.hero().base(), now()) == 0);
}

TEST_CASE("a leader's piece rises to the end of its line and to the last colour, and his power with it")
{
    Life life;
    life.host->perform(life.player.id, [&](Request& request) { heroes::teach(request, *heroes::find(request, life.id), 5e10); });
    life.give(objectCateID::GOLD, 1e7);
    // One request for both ways a piece can rise, along its line or in colour. The piece's id is
    // read from the slot each time, so the call follows whatever piece the hero wears now.
    const auto raise = [&](bool isLevel, bool isInstant) {
        tutorial::UpgradeEquipDataPB wish;
        setObjectId(wish.mutable_heroid(), life.id);
        *wish.mutable_equipid() = life.hero().data.pvpequipslot(0).object();
        wish.set_isinstant(isInstant);
        return life.player.ask<tutorial::UpgradeEquipDataPB>(CMD_EQUIP_CARD, isLevel ? CTS_UPGRADE_EQUIP_PVPLV : CTS_UPGRADE_EQUIP_PVPLAYER, wish)
            .err();
    };
    // The price of the next rise, looked up by the piece's kind and present colour. It must be
    // asked with the same isLevel as raise, or afford would pay for the other ladder.
    const auto next = [&](bool isLevel) {
        const ObjectId id = toObjectId(life.hero().data.pvpequipslot(0).object());
        const int colour = life.ask([&](Request& request) { return equipment::find(request, id)->layer(); });
        return isLevel ? HeroLogic::nextLeaderPiece(id.ObjectID, colour) : HeroLogic::nextLeaderColour(id.ObjectID, colour);
    };
    // First to the end of the line, then through the colours. The rises are instant, so no job is
    // left running that would block the next round.
    for (const bool isLevel : {true, false})
        while (const auto cond = next(isLevel)) {
            const auto power = life.hero().base().equipmentpow();
            const double wealth = life.owned(objectCateID::POWER);
            life.afford(*cond);
            REQUIRE(raise(isLevel, true) == 0);
            CHECK(life.hero().base().equipmentpow() > power);
            CHECK(life.owned(objectCateID::POWER) > wealth);
        }
    CHECK(raise(true, true) == ErrDefine::Err_Hero_Level);

    tutorial::RefineEquipmentData polish;
    *polish.mutable_refineequipid() = life.hero().data.pvpequipslot(0).object();
    const auto piece = [&] { return life.ask([&](Request& request) { return *equipment::find(request, toObjectId(polish.refineequipid())); }); };
    // Polishing takes two requests: the first draws new properties, the second confirms them. In
    // between another hero's piece is given to the smith, which must hold up the confirmation
    // until that job has run out.
    life.afford(*HeroLogic::polish(piece()));
    CHECK(life.player.ask<tutorial::RefineEquipmentData>(CMD_EQUIP_CARD, CTS_PVP_REFINE_EQUIP, polish).err() == 0);
    const auto take = [&] { return life.player.ask<tutorial::RefineEquipmentData>(CMD_EQUIP_CARD, CTS_PVP_CONFIRM_EQUIPPROP_CHANGE, polish).err(); };
    // Any hero but the one under test; the city must have a second one, as the search result is
    // used unchecked. The list has a name so that the iterator into it stays valid until the hero
    // is copied.
    const Hero other = life.ask([&](Request& request) {
        const auto all = heroes::all(request);
        return *std::ranges::find_if(all, [&](const Hero& hero) { return hero.id != life.id; });
    });
    tutorial::UpgradeEquipDataPB job;
    setObjectId(job.mutable_heroid(), other.id);
    *job.mutable_equipid() = other.data.pvpequipslot(0).object();
    life.afford(*HeroLogic::nextLeaderColour(job.equipid().objectid(), Colors::WHITE));
    REQUIRE(life.player.ask<tutorial::UpgradeEquipDataPB>(CMD_EQUIP_CARD, CTS_UPGRADE_EQUIP_PVPLAYER, job).err() == 0);
    CHECK_MESSAGE(take() == ErrDefine::Err_Building_Queue_Is_Full, "the smith works for somebody else");
    life.turn(24h);
    CHECK(take() == 0);
    // What is drawn stands beside what the piece has, or adds to it.
    const auto polished = piece();
    // The piece's properties added up, less what the table grants for its kind and colour. With 8
    // on the piece and 6 in the table, 2 were gained by polishing.
    double gained = 0;
    for (const auto& each : polished.pvpprop())
        gained += each.value();
    for (const Pair& each : EquipGemLT::GetHeroPVPLayerEquip(polished.equipid().objectid(), polished.layer())->Property)
        gained -= each.value;
    CHECK(gained > 0);
}

TEST_CASE("a piece takes its time, one for all heroes, and half of its price comes back")
{
    Life life;
    tutorial::UpgradeEquipDataPB wish;
    setObjectId(wish.mutable_heroid(), life.id);
    *wish.mutable_equipid() = life.hero().data.pvpequipslot(1).object();
    const auto raise = [&] { return life.player.ask<tutorial::UpgradeEquipDataPB>(CMD_EQUIP_CARD, CTS_UPGRADE_EQUIP_PVPLAYER, wish).err(); };
    const auto cond = *HeroLogic::nextLeaderColour(wish.equipid().objectid(), Colors::WHITE);
    CHECK(raise() == ErrDefine::Err_Not_Enough);
    life.afford(cond);
    CHECK(raise() == 0);
    // The same request again, with the first job still running: one queue serves the whole city,
    // so a second job is refused before it can start.
    CHECK(raise() == ErrDefine::Err_Building_Queue_Is_Full);
    const auto colour = [&] { return life.ask([&](Request& request) { return equipment::find(request, toObjectId(wish.equipid()))->layer(); }); };
    // The case runs once for each subcase from the top, so both find a white piece with its job
    // just begun.
    SUBCASE("until its end")
    {
        life.turn(24h);
        CHECK(colour() == Colors::GREEN);
    }
    SUBCASE("or it is cancelled")
    {
        tutorial::TimeInfoPB job;
        job.set_timeid(life.ask([](Request& request) { return due::findKind(request, QueueType::EquipLayerUpgradeProQue)->timeID; }));
        CHECK(life.player.ask<tutorial::TimeInfoPB>(CMD_TIMEUPDATE_MODULE, CTS_TIME_CANCEL, job).err() == 0);
        // Afford left exactly the price, and starting the job spent it, so what is owned now is
        // the refund alone. Half is rounded up: a price of 7 gives 4 back.
        CHECK(life.owned(cond.front().key) == std::ceil(cond.front().value / 2));
        // Waiting out the time that the job would have taken shows that the cancelled job does not
        // finish after all.
        life.turn(24h);
        CHECK(colour() == Colors::WHITE);
    }
}

TEST_CASE("forged pieces go from hand to hand, and a set works for who wears enough of it")
{
    Life life;
    const EquipmentSuitRow& suit = *EquipGemLT::SuitIDList().front();
    const std::vector<int>& set = suit.EquipID;
    constexpr int sword = 0, helmet = 1;
    // Slot numbers, counted from 1, in the order of the set's pieces: the sword, set[0], goes to
    // slot 4 and the helmet, set[1], to slot 1. The loops index this with the set's positions, so
    // a set may have at most six pieces.
    constexpr int places[] = {4, 1, 2, 3, 5, 6};  // of the set's pieces, on a leader
    for (const int piece : set)
        life.give(piece, 1);
    life.give(10010, 1);
    // Turns a kind into the id of the first stored piece of that kind. The piece must exist, since
    // the search result is dereferenced unchecked.
    const auto pieceOf = [&](int kind) {
        return life.ask([&](Request& request) {
            const auto all = equipment::all(request);
            return toObjectId(std::ranges::find(all, kind, [](const auto& piece) { return piece.equipid().objectid(); })->equipid());
        });
    };
    const auto ask = [&](int question, ObjectId hero, ObjectId piece, int slot) {
        tutorial::EquipCard wish;
        setObjectId(wish.mutable_rolecardid(), hero);
        setObjectId(wish.mutable_equipid(), piece);
        wish.set_index(slot);
        return life.player.ask<tutorial::EquipCard>(CMD_EQUIP_CARD, question, wish).err();
    };
    const auto wornBy = [&](ObjectId hero, int slot) {
        return life.ask([&](Request& request) { return toObjectId(heroes::find(request, hero)->data.pvpequipslot(slot - 1).object()); });
    };
    // The bonus that this one hero feels for an addition, his id being passed as a list of one.
    const auto felt = [&](int addition) { return life.ask([&](Request& request) { return additionPercentage(request, addition, {&life.id, 1}); }); };
    // A second hero to hand pieces to. With nobody else in the city the id stays empty, and the
    // REQUIRE ends the case.
    const ObjectId friendly = life.ask([&](Request& request) {
        for (const Hero& hero : heroes::all(request))
            if (hero.id != life.id)
                return hero.id;
        return ObjectId{};
    });
    REQUIRE(friendly);

    // Has to come before the teaching below, because the refusal rests on the hero's low level.
    // Afterwards a wrong slot and a slot beyond the sixth are refused for a different reason.
    CHECK(ask(CTS_REQUEST_EQUIP_CARD, life.id, pieceOf(set[sword]), places[sword]) == ErrDefine::Err_Hero_Level);
    for (const ObjectId hero : {life.id, friendly})
        life.host->perform(life.player.id, [&](Request& request) { heroes::teach(request, *heroes::find(request, hero), 1e6); });
    CHECK(ask(CTS_REQUEST_EQUIP_CARD, life.id, pieceOf(set[sword]), places[helmet]) == ErrDefine::Err_Not_Hero);
    CHECK(ask(CTS_REQUEST_EQUIP_CARD, life.id, pieceOf(set[sword]), 7) == ErrDefine::Err_Not_Hero);

    // One piece after the other: its own properties, and the set's from the second on.
    const Result first = suit.Property.front();
    // The piece that the forged sword will push out, noted before the loop replaces it. It must
    // end up belonging to nobody, and it is put on again at the end for the smith.
    const ObjectId own = wornBy(life.id, places[sword]);
    for (std::size_t place = 0; place < set.size(); ++place) {
        CAPTURE(place);
        REQUIRE(ask(CTS_REQUEST_EQUIP_CARD, life.id, pieceOf(set[place]), places[place]) == 0);
        CHECK(wornBy(life.id, places[place]) == pieceOf(set[place]));
    }
    double promised = 0;
    for (const int piece : set)
        promised += EquipGemLT::GetEquipProperty(piece)->value(static_cast<int>(first.value));
    const double whole = felt(static_cast<int>(first.value));
    // At least, not exactly: the hero may draw the same bonus from elsewhere too. Approx only
    // forgives rounding.
    CHECK(whole >= doctest::Approx(promised + first.rate));
    const auto isFree = [&](ObjectId piece) {
        return life.ask([&](Request& request) { return equipment::find(request, piece)->belonglist().belonglist().empty(); });
    };
    CHECK(isFree(own));

    // No rung leads on from a forged piece.
    for (const int question : {CTS_UPGRADE_EQUIP_PVPLV, CTS_UPGRADE_EQUIP_PVPLAYER}) {
        tutorial::UpgradeEquipDataPB wish;
        setObjectId(wish.mutable_heroid(), life.id);
        setObjectId(wish.mutable_equipid(), pieceOf(set[sword]));
        CHECK(life.player.ask<tutorial::UpgradeEquipDataPB>(CMD_EQUIP_CARD, question, wish).err() == ErrDefine::Err_Not_Hero);
    }

    // A friend takes the helmet: the first one's head is bare.
    REQUIRE(ask(CTS_REQUEST_EQUIP_CARD, friendly, pieceOf(set[helmet]), places[helmet]) == 0);
    CHECK_FALSE(wornBy(life.id, places[helmet]));
    CHECK(ask(CTS_REQUEST_DOWN_EQUIP_CARD, life.id, pieceOf(set[helmet]), places[helmet]) == ErrDefine::Err_Not_Hero);
    CHECK(ask(CTS_REQUEST_DOWN_EQUIP_CARD, friendly, pieceOf(set[helmet]), places[helmet]) == 0);
    CHECK(isFree(pieceOf(set[helmet])));

    // All but one gone: so is the set's bonus.
    for (std::size_t place = 2; place < set.size(); ++place)
        CHECK(ask(CTS_REQUEST_DOWN_EQUIP_CARD, life.id, pieceOf(set[place]), places[place]) == 0);
    // At most, since the removed pieces take their own properties away along with the set's bonus.
    CHECK(felt(static_cast<int>(first.value)) <= doctest::Approx(whole - first.rate));

    // What the smith works on stays where it is.
    REQUIRE(ask(CTS_REQUEST_EQUIP_CARD, life.id, own, places[sword]) == 0);
    life.afford(*HeroLogic::nextLeaderColour(own.ObjectID, Colors::WHITE));
    tutorial::UpgradeEquipDataPB job;
    setObjectId(job.mutable_heroid(), life.id);
    setObjectId(job.mutable_equipid(), own);
    REQUIRE(life.player.ask<tutorial::UpgradeEquipDataPB>(CMD_EQUIP_CARD, CTS_UPGRADE_EQUIP_PVPLAYER, job).err() == 0);
    CHECK(ask(CTS_REQUEST_DOWN_EQUIP_CARD, life.id, own, places[sword]) == ErrDefine::Err_Building_Queue_Is_Full);
    CHECK(ask(CTS_REQUEST_EQUIP_CARD, life.id, pieceOf(set[sword]), places[sword]) == ErrDefine::Err_Building_Queue_Is_Full);
}

TEST_CASE("the smith forges a piece from its materials, and melts it down again")
{
    Life life;
    const int recipe = EquipGemLT::MergeEquip().front().Index;
    // The materials chosen for somebody who owns nothing. They must lead back to the same recipe
    // and give a white piece with certainty, which the odds show as a single entry of 1.
    const auto needed = EquipGemLogic::best(recipe, GoodsOf{{}});
    CHECK(EquipGemLogic::recipeOf(needed) == recipe);
    CHECK(EquipGemLogic::odds(needed) == std::map<int, double>{{Colors::WHITE, 1}});
    tutorial::MergeEquipPB wish;
    wish.set_reelid(recipe);
    for (const int material : needed) {
        auto* const item = wish.add_item();
        item->set_key(material);
        item->set_value(1);
    }
    const auto craft = [&] { return life.player.ask<tutorial::MergeEquipPB>(CMD_EQUIP_CARD, CTS_MERGE_EQUIP, wish).err(); };
    // The stored pieces of the forged kind; the recipe's index serves as the kind of what it
    // makes. Other pieces in the city are dropped from the copy, not from the store.
    const auto forged = [&] {
        return life.ask([&](Request& request) {
            std::vector<tutorial::EquipPB> pieces = equipment::all(request);
            std::erase_if(pieces, [&](const auto& piece) { return piece.equipid().objectid() != recipe; });
            return pieces;
        });
    };
    CHECK(craft() == ErrDefine::Err_Not_Enough);
    for (const int material : needed)
        life.give(material, 1);
    life.give(objectCateID::SILVER, 1e6);
    CHECK(craft() == 0);
    // Both subcases start with the materials spent and the job running. Cancelling returns the
    // material and yields no piece; waiting yields the piece, and melting it returns the material.
    SUBCASE("it is cancelled")
    {
        tutorial::TimeInfoPB job;
        job.set_timeid(life.ask([](Request& request) { return due::findKind(request, QueueType::EquipMergeProQue)->timeID; }));
        CHECK(life.player.ask<tutorial::TimeInfoPB>(CMD_TIMEUPDATE_MODULE, CTS_TIME_CANCEL, job).err() == 0);
        CHECK(life.owned(needed.front()) == 1);
        CHECK(forged().empty());
    }
    SUBCASE("it is made")
    {
        CHECK(forged().empty());
        life.turn(1h);
        REQUIRE(forged().size() == 1);
        tutorial::BreakEquipData melt;
        *melt.mutable_equipid() = forged().front().equipid();
        CHECK(life.player.ask<tutorial::BreakEquipData>(CMD_EQUIP_CARD, CTS_BREAK_EQUIP, melt).err() == 0);
        CHECK(forged().empty());
        CHECK(life.owned(needed.front()) == 1);
        *melt.mutable_equipid() = life.hero().data.pvpequipslot(0).object();
        CHECK(life.player.ask<tutorial::BreakEquipData>(CMD_EQUIP_CARD, CTS_BREAK_EQUIP, melt).err() != 0);
    }
}

TEST_CASE("melting many pieces leaves alone those with jewels")
{
    Life life;
    const MergeEquipRow& recipe = EquipGemLT::MergeEquip().front();
    constexpr int jewel = 4711;
    life.ask([&](Request& request) {
        // Three pieces of one kind that differ only in the gem slot, where 0 is no gem. The one
        // with a jewel stands in the middle, so removing its neighbours on either side must not
        // touch it.
        for (const int held : {0, jewel, 0}) {
            tutorial::EquipPB piece;
            piece.mutable_equipid()->set_objectid(recipe.Index);
            piece.add_gemslot()->set_gemid(held);
            equipment::add(request, piece);
        }
        return 0;
    });
    tutorial::BreakEquipLargeData wish;
    // Every colour from white to orange, and a level limit set high, so that the jewel is the only
    // thing left that can spare a piece.
    for (int colour = Colors::WHITE; colour <= Colors::ORANGE; ++colour)
        wish.add_color(colour);
    wish.add_position(10011 + recipe.Type);
    wish.add_lv()->set_value(1000);
    CHECK(life.player.ask<tutorial::BreakEquipLargeData>(CMD_EQUIP_CARD, CTS_BREAK_EQUIP_LARGE, wish).err() == 0);
    const auto left = life.ask([&](Request& request) {
        std::vector<tutorial::EquipPB> pieces = equipment::all(request);
        std::erase_if(pieces, [&](const auto& piece) { return piece.equipid().objectid() != recipe.Index; });
        return pieces;
    });
    REQUIRE(left.size() == 1);
    CHECK(left.front().gemslot(0).gemid() == jewel);
}

TEST_CASE("a free round in the tavern is free or refused, never paid for")
{
    Life life;
    // Plenty of every resource, so the refusal of the second free round cannot come from a lack of
    // means: a free wish must not turn into a paid one.
    for (const int good : {objectCateID::SILVER, objectCateID::FOOD, objectCateID::WOOD, objectCateID::STONE, objectCateID::ORE})
        life.give(good, 1e7);
    tutorial::RecruitOnce wish;
    wish.set_type(RecruitType::Recruit_Resource);
    wish.set_free(true);
    const auto recruit = [&] { return life.player.ask<tutorial::RecruitOnce>(CMD_HERO_TARVEN_MODULE, CTS_HERO_TARVEN_RECRUIT_ONCE, wish).err(); };
    const auto rounds = [&] {
        return life.player.ask<tutorial::HeroTarvenInfo>(CMD_HERO_TARVEN_MODULE, CTS_HERO_TARVEN_RECRUIT_INFO, tutorial::HeroTarvenInfo{})
            .oncecount();
    };
    // The count of paid rounds left, taken before anything is drawn. The free round and the
    // refused one leave it alone; the first paid round lowers it by one.
    const auto paid = rounds();
    CHECK(recruit() == 0);
    CHECK(recruit() == ErrDefine::Err_CanNot_Receive);
    CHECK(rounds() == paid);
    wish.set_free(false);
    CHECK(recruit() == 0);
    CHECK(rounds() == paid - 1);
}

TEST_CASE("whoever asks often enough in the tavern meets its heroes, each of them once")
{
    Life life;
    chance::repeat(7);
    life.give(objectCateID::GOLD, 1e7);
    tutorial::RecruitContinuous wish;
    wish.set_type(RecruitType::Recruit_Gold);
    for (int i = 0; i < 300; ++i)
        REQUIRE(life.player.ask<tutorial::RecruitContinuous>(CMD_HERO_TARVEN_MODULE, CTS_HERO_TARVEN_RECRUIT_CONTINUOUS, wish).err() == 0);
    // A multiset, so that a hero who was received twice would show up as a count of 2 instead of
    // vanishing.
    std::multiset<int> kinds;
    for (const Hero& hero : life.ask([](Request& request) { return heroes::all(request); }))
        kinds.insert(hero.id.ObjectID);
    CHECK(kinds.size() > 12);
    // The others leave seals, for which the exchange brings them.
    const auto& draws = HeroLT::TarvenDraws();
    for (const auto& entry : HeroLT::GetHeroList()) {
        const int kind = entry.first;
        CAPTURE(kind);
        // Checks the tables, not the luck of this run: each listed hero must be drawable himself
        // or through his pieces, and must have a place in the exchange.
        CHECK(std::ranges::any_of(draws, [&](const auto& draw) {
            return draw.Object == kind || draw.Object == HeroLT::GetHeroPieceIDbyObjectID(kind);
        }));
        CHECK(HeroLT::GetShopIndexByObjectID(kind));
    }
    for (const int kind : kinds)
        CHECK(kinds.count(kind) == 1);
}

TEST_CASE("others read what a hero is like, not where he is")
{
    Life life;
    // The hero is made to look busy, so that an Idle state in the answer shows that the real one
    // was withheld.
    life.change([](tutorial::HeroPropertyPB& hero) { hero.set_state(HeroState::Expore); });
    tutorial::HeroDetailListPB wish;
    wish.set_playerid(life.player.id);
    const auto answer = life.player.ask<tutorial::HeroDetailListPB>(CMD_HERO_MODULE, CTS_OTHER_HEORLIST_DATA, wish);
    REQUIRE(answer.herolist_size() > 0);
    const auto ask = [&](const tutorial::ObjectID& hero) {
        tutorial::HeroDetailPB one;
        one.set_playerid(life.player.id);
        *one.mutable_heroid() = hero;
        return life.player.ask<tutorial::HeroDetailPB>(CMD_HERO_MODULE, CTS_OTHER_HEOR_DATA, one);
    };
    for (const auto& hero : answer.herolist()) {
        CHECK(hero.herodata().baseproperty().state() == HeroState::Idle);
        CHECK(hero.equipdata_size() > 0);
        // Asking for one hero must give byte for byte what the list contains for him, so the two
        // requests cannot drift apart in what they reveal.
        CHECK(ask(hero.heroid()).SerializeAsString() == hero.SerializeAsString());
    }
    CHECK(ask(tutorial::ObjectID{}).err() == ErrDefine::Err_Not_Hero);
}

TEST_CASE("an adventure brings one thing, and nothing to whoever calls his hero back")
{
    Life life;
    tutorial::ExploreHero wish;
    setObjectId(wish.mutable_heroid(), life.id);
    // Counts the player's letters of kind 37 straight from the database, the kind in which the
    // adventure's yield is expected.
    const auto letters = [&] {
        return life.ask([](Request& request) {
            auto row = request.db().query("SELECT count(*) FROM mail WHERE player = ? AND kind = 37", request.player);
            row.step();
            return row.get<int>(0);
        });
    };
    const auto go = [&] { return life.player.ask<tutorial::ExploreHero>(CMD_HERO_TARVEN_MODULE, CTS_HERO_TARVEN_HERO_EXPLORE, wish).err(); };
    CHECK(go() == 0);
    CHECK(go() == ErrDefine::Err_HeroIsNotIdle);
    SUBCASE("in time")
    {
        life.turn(48h);
        CHECK(letters() == 1);
    }
    SUBCASE("called back")
    {
        tutorial::TimeInfoPB adventure;
        // The running adventure is known by the id in the hero's own data, which has to be read
        // while he is still away.
        adventure.set_timeid(life.hero().base().exploretime().timeid());
        CHECK(life.player.ask<tutorial::TimeInfoPB>(CMD_TIMEUPDATE_MODULE, CTS_TIME_CANCEL, adventure).err() == 0);
        life.turn(48h);
        CHECK(letters() == 0);
    }
    CHECK(life.hero().state() == HeroState::Idle);
}

// Of all heroes, as leaders.
std::int64_t learnt(Life& life)
{
    // Experience gathered since the beginning: what the present level stands for plus what has
    // been collected within it, so a rise in level does not make the sum drop. All heroes are
    // counted because any of them may receive the lesson.
    return life.ask([](Request& request) {
        std::int64_t sum = 0;
        for (const Hero& hero : heroes::all(request))
            sum += HeroLT::GetHeroExpByLv(hero.lv()) + hero.base().exp();
        return sum;
    });
}

TEST_CASE("the Altar of Deeds teaches a hero every ten minutes, also while his player is away")
{
    Life life;
    // One lesson as the altar's level yields it, raised by the player's experience bonus: a yield
    // of 1000 with a bonus of 0.2 gives 1200.
    const double lesson = life.ask([](Request& request) {
        const int lv = BuildingLogic::GetBuildingPrivateID(HostCity{request}, Build_Cate::Build_HeroExpAltar).lv;
        return BuildLT::GetProductReward(Build_Cate::Build_HeroExpAltar, lv)->value(objectCateID::HERO_EXP) *
               (1 + additionPercentage(request, PropertyAdditionID::HeroExpAdd));
    });
    REQUIRE(lesson > 0);
    const auto before = learnt(life);
    life.turn(9min);
    life.give(objectCateID::SILVER, 1);  // something happens to him
    CHECK(learnt(life) == before);
    // Nine minutes and fifty make 59, which holds five full lessons of ten minutes; the sixth is a
    // minute short. The tolerance of one percent covers fractions lost when experience is stored.
    life.turn(50min);
    life.give(objectCateID::SILVER, 1);
    CHECK(learnt(life) - before == doctest::Approx(5 * lesson).epsilon(0.01));
}

TEST_CASE("whoever plays hears of a lesson when it is over, not with the next thing that happens to him")
{
    Life life;
    life.give(objectCateID::SILVER, 1);
    life.turn(10min);
    life.give(objectCateID::SILVER, 1);
    // Measured just after a lesson, so the next is ten minutes off. Five minutes bring nothing and
    // five more bring it, this time without a gift in between to set things in motion.
    const auto before = learnt(life);
    life.turn(5min);
    CHECK(learnt(life) == before);
    life.turn(5min);
    CHECK(learnt(life) > before);
}
