/*
 * Keeps captured heroes, from the battle that brings them in to the day they leave. catchLeader
 * picks the hardest hit hero of the losing side, and capture writes a prisoner row for the captor
 * and a sentence, which is a due, for the owner. Release, execution, ransom, the end of the
 * sentence and the storming of a city go through letGo, which removes both and tells the captor.
 * The hero's own record carries his state, captor and ransom, so row, due and hero must change
 * together. An execution can also set the altar to work, and fromAltar feeds its bonus into the
 * additions.
 */
#include "host/city/Prison.h"

#include "app/config/Certain.h"
#include "app/config/city/BuildLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingKinds.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/hero/HeroFates.h"
#include "app/logic/mail/MailRules.h"
#include "app/logic/player/People.h"
#include "host/chat/Voices.h"
#include "host/city/HostCity.h"
#include "host/core/Additions.h"
#include "host/core/DueKinds.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Orders.h"
#include "host/hero/Heroes.h"
#include "host/mail/PostOffice.h"
#include "host/player/People.h"
#include "host/player/Players.h"
#include "host/shop/Shops.h"
#include "proto/PrisonPB.pb.h"

#include <algorithm>
#include <set>

// Captured heroes: they go free by themselves after a day, are bought free by their owner, or die on the altar.
namespace {

using namespace std::chrono_literals;

// Exactly half is enough, as catchLeader turns away only shares below it.
constexpr double badlyStruck = 0.5;
constexpr int ransomAsked = 0;  // status of a letter; MailRules has the other

using prison::Prisoner;

std::vector<Prisoner> prisonersOf(const Request& request)
{
    std::vector<Prisoner> prisoners;
    // The list is a copy, read to its end, so callers may let prisoners go while they loop over
    // it.
    auto row = request.db().query("SELECT number, owner, hero, private, lv, since FROM prisoner WHERE captor = ? ORDER BY number", request.player);
    while (row.step())
        prisoners.push_back({.index = row.get<int>(0),
                             .owner = row.get<PlayerId>(1),
                             .hero = {row.get<int>(2), row.get<int>(3)},
                             .lv = row.get<int>(4),
                             .since = row.get<HostTime>(5)});
    return prisoners;
}

int nextNumber(const Request& request)
{
    // Numbers are not used again: if 3 was the last and leaves, the next is still 4, and an old
    // index cannot hit a newcomer. The first insert starts above whoever is there already, so
    // prisoners 2 and 5 give 6. From then on the conflict branch adds 1.
    return request.db()
        .value<int>("INSERT INTO prison (player, last) VALUES (?, 1 + (SELECT ifnull(max(number), 0) FROM prisoner WHERE captor = ?)) "
                    "ON CONFLICT DO UPDATE SET last = last + 1 RETURNING last",
                    request.player, request.player)
        .value();
}

int levelOfPrison(const Request& request)
{
    return BuildingLogic::GetOpenLevel(HostCity{request}, Build_Cate::Build_Prison);
}

std::chrono::seconds untilExecution(const Request& request)
{
    // Taken from the prison's level at the time of asking and not stored with the prisoner, so a
    // change of level also counts for those already inside.
    return std::chrono::seconds{BuildLT::GetExecutedReduction(Build_Cate::Build_Prison, levelOfPrison(request))};
}

// The sentence is the hero's: his owner sees when he comes home.
std::optional<Due> sentenceOf(const Request& request, const Prisoner& prisoner)
{
    // The due stands under the owner, with the hero's PrivateID as its subject, so it must be
    // sought in the owner's name and not the captor's.
    const Request owner = request.about(prisoner.owner);
    auto row = request.db().query(
        "SELECT timeID FROM due WHERE player = ? AND kind = ? AND subject = ?", owner.player, HostDueKind::SentenceEnds, prisoner.hero.PrivateID);
    return row.step() ? due::find(owner, row.get<std::int64_t>(0)) : std::nullopt;
}

void fillPrison(Request& request, tutorial::CityDataPB& city)
{
    auto* prison = city.mutable_prisondata();
    // The altar's time travels with the prison, so one push by tell covers a change of either.
    if (const auto bonus = due::findKind(request, HostDueKind::AltarWorks))
        *prison->mutable_timeinfo() = bonus->info(request.now);
    for (const Prisoner& prisoner : prisonersOf(request)) {
        auto* record = prison->add_prisondata();
        record->set_index(prisoner.index);
        record->set_playerid(prisoner.owner);
        setObjectId(record->mutable_heroid(), prisoner.hero);
        // The level he had when he was captured, which also sets his ransom.
        record->set_herolv(prisoner.lv);
        *record->mutable_executedtime() = due::info(request.now, prisoner.since, prisoner.since + untilExecution(request));
        // Two clocks run side by side: from the end of executedtime the captor may execute him,
        // and at the end of releasetime he goes free.
        if (const auto sentence = sentenceOf(request, prisoner))
            *record->mutable_releasetime() = sentence->info(request.now);
    }
}
const CityPart prisonOfCity{fillPrison};

void tell(Request& request)
{
    tutorial::CityDataPB push;
    setObjectId(push.mutable_cityid(), cityID);
    // Nothing but the prison is filled in, so the push carries no buildings or posts.
    fillPrison(request, push);
    request.push(CMD_CITY_MODULE, STC_UPDATE_PRISON_DATA, push);
}

void nameHero(tutorial::WordsPB& words, const tutorial::NamePB& given, ObjectId hero)
{
    auto* const name = words.add_places();
    name->set_name("hero");
    name->set_text(given.namestr());
    // With the flag set the object is 0, and the text alone names him.
    name->set_object(given.flag() ? 0 : hero.ObjectID);
}

// About a hero, after what has become of him. `player` did it to `other`. `words` take the place of the kind's own.
void write(Request& to, int kind, PlayerId player, PlayerId other, const Request& owner, ObjectId hero, std::string_view words = {})
{
    // Goods changed so far are sent ahead of the letter.
    to.sendGoods();
    tutorial::Mail letter;
    auto& news = *letter.mutable_herorelease();
    news.set_playerid(player);
    news.set_beplayerid(other);
    setObjectId(news.mutable_heroid(), hero);
    // Read through the owner, as the reader may be the captor. If the hero is not found, the
    // letter still has his id but no name.
    if (const auto found = heroes::find(owner, hero); found && found->data.has_heroname())
        *news.mutable_heroname() = found->data.heroname();
    // The words name the other side: a reader who is `player` gets the name of `other`, and the
    // reverse. In escape the captor thus reads the owner's name, and the owner the captor's.
    if (!words.empty()) {
        *letter.mutable_words() = mail::words(words, players::name(to.about(to.player == player ? other : player)));
        nameHero(*letter.mutable_words(), news.heroname(), hero);
    }
    mail::send(to, to.player, kind, std::move(letter));
}

void writeOfRansom(Request& to, PlayerId player, std::int64_t gold, int status, const Hero* hero = nullptr)
{
    to.sendGoods();
    tutorial::Mail letter;
    auto& ransom = *letter.mutable_ransom();
    ransom.set_playerid(player);
    ransom.set_status(status);
    auto* price = ransom.add_item();
    price->set_key(objectCateID::GOLD);
    price->set_value(gold);
    // Only the demand passes a hero. The letter about a payment goes without words, with just its
    // status and gold.
    if (hero) {
        *letter.mutable_words() = mail::words("text_email_ransom", players::name(to.about(player)));
        nameHero(*letter.mutable_words(), hero->data.heroname(), hero->id);
    }
    mail::send(to, to.player, MessageType::MAIL_RANSOM, std::move(letter));
}

// He leaves the prison, alive or not.
void letGo(Request& captor, const Prisoner& prisoner, HeroState state)
{
    Request owner = captor.as(prisoner.owner);
    // A sentence left behind would still run out. sentenceServed searches by owner and hero alone,
    // so it would free him too early from the next prison that held him.
    if (const auto sentence = sentenceOf(captor, prisoner))
        due::drop(captor, sentence->timeID);
    captor.db().run("DELETE FROM prisoner WHERE captor = ? AND number = ?", captor.player, prisoner.index);
    if (auto hero = heroes::find(owner, prisoner.hero)) {
        auto& base = hero->base();
        // askRansom makes a demand only while this sum is 0, so if it stayed, the next captor
        // could ask for nothing. revivetime held the end of the sentence, set by capture.
        base.clear_blackmailmoney();
        base.clear_revivetime();
        // States other than Dead are not told apart here: he is handed to heroes::free.
        if (state == HeroState::Dead) {
            heroes::bury(owner, *hero);  // his page names who killed him, and where
        } else {
            heroes::free(*hero);
            heroes::update(owner, *hero);
            tutorial::WordsPB words;
            nameHero(words, hero->data.heroname(), hero->id);
            voices::speak(owner, {.occasion = voices::Occasion::Home, .hero = words.places(0)});
        }
    }
    // Must follow the DELETE, or the captor's list would still show him.
    tell(captor);
}

enum class Escape { ByHimself, CityStormed };

void escape(Request& captor, const Prisoner& prisoner, Escape way = Escape::ByHimself)
{
    const bool isStormed = way == Escape::CityStormed;
    Request owner = captor.as(prisoner.owner);
    letGo(captor, prisoner, HeroState::Idle);
    // Empty words leave the text to the kind of letter, while a stormed city brings words of its
    // own.
    write(captor, MessageType::MAIL_HERO_FLEE, prisoner.owner, captor.player, owner, prisoner.hero, isStormed ? "text_email_prisoner_stormed" : "");
    write(owner, MessageType::MAIL_HERO_RESCUE, captor.player, prisoner.owner, owner, prisoner.hero, isStormed ? "text_email_hero_stormed" : "");
}

void sentenceServed(Request& owner, const Due& due)
{
    // The due knows just the hero, so his prison is found by owner and PrivateID. One row is
    // enough, because capture refuses a hero who is already BeCaptured.
    auto row = owner.db().query("SELECT captor, number FROM prisoner WHERE owner = ? AND private = ?", owner.player, due.subject);
    // He has left by another way, and nothing remains to be done.
    if (!row.step())
        return;
    Request captor = owner.as(row.get<PlayerId>(0));
    const int number = row.get<int>(1);
    for (const Prisoner& prisoner : prisonersOf(captor))
        if (prisoner.index == number)
            escape(captor, prisoner);
}
const DueKind sentenceEnds{HostDueKind::SentenceEnds, sentenceServed};
// fromAltar looks for the due itself, so the bonus stops with it and the player just needs a fresh
// message.
const DueKind bonus{HostDueKind::AltarWorks, [](Request& request, const Due&) { tell(request); }};

template <class Wish>
Prisoner asked(const Request& request, const Wish& wish)
{
    // Sought in the asking player's own prison, so an index cannot reach into another's. The
    // result is dereferenced below, which relies on refuse not returning.
    const auto prisoner = prison::find(request, wish.index());
    if (!prisoner)
        request.refuse(wish, ErrDefine::Err_Not_Hero);
    return *prisoner;
}

void release(Request& request, const tutorial::PrisonRequestPB& wish)
{
    const Prisoner prisoner = asked(request, wish);
    Request owner = request.as(prisoner.owner);
    letGo(request, prisoner, HeroState::Idle);
    // Only the owner gets a letter, as the captor has the reply and the push from letGo.
    write(owner, MessageType::MAIL_HERO_RELEASE, request.player, prisoner.owner, owner, prisoner.hero);
    request.reply(wish);
}

void execute(Request& request, const tutorial::PrisonRequestPB& wish)
{
    const Prisoner prisoner = asked(request, wish);
    const HostCity city{request};
    if (BuildingLogic::isOutOfOrder(city, Build_Cate::Build_Prison))
        request.refuse(wish, ErrDefine::Err_Building_Paralysis);
    // One second of grace: with a wait of 3600 seconds, the order is taken from second 3599 on.
    if (city.castleLevel() < CastleLevel::executes || request.now + std::chrono::seconds{1} < prisoner.since + untilExecution(request))
        request.refuse(wish, ErrDefine::Err_Building_State);
    // Without an open altar, or with one that has no bonus time, the execution goes ahead and
    // starts no bonus.
    const int altar = BuildingLogic::GetOpenLevel(city, Build_Cate::Build_Altar);
    if (const std::chrono::seconds time{BuildLT::GetBuffTime(Build_Cate::Build_Altar, altar)}; altar > 0 && time.count() > 0) {
        // A running bonus is replaced and not lengthened: with half an hour left, a new one of an
        // hour ends an hour from now. This has to come before letGo, whose push shows the bonus
        // time.
        due::dropAll(request, HostDueKind::AltarWorks);
        due::begin(request, HostDueKind::AltarWorks, time);
    }
    Request owner = request.as(prisoner.owner);
    letGo(request, prisoner, HeroState::Dead);
    write(owner, MessageType::MAIL_HERO_DEATH, request.player, prisoner.owner, owner, prisoner.hero);
    shops::openRevenge(owner, objectCateID::HERO_DEATH_SHOP_ITEM);
    request.reply(wish);
}

// Asking again changes nothing, and his owner hears of it once.
void askRansom(Request& request, const tutorial::BlackailHeroPB& wish)
{
    const Prisoner prisoner = asked(request, wish);
    Request owner = request.as(prisoner.owner);
    // A sum on the hero means that a demand already stands. The request is then answered with
    // nothing changed.
    if (auto hero = heroes::find(owner, prisoner.hero); hero && hero->base().blackmailmoney() == 0) {
        const std::int64_t price = HeroFates::ransom(prisoner.lv);
        hero->base().set_blackmailmoney(price);
        heroes::update(owner, *hero);
        owner.sendGoods();
        tutorial::BlackailHeroPB notice;
        notice.set_playerid(request.player);
        setObjectId(notice.mutable_heroid(), prisoner.hero);
        notice.set_money(price);
        owner.push(CMD_HERO_MODULE, STC_BE_BLACKMAILED, notice);
        writeOfRansom(owner, request.player, price, ransomAsked, &*hero);
        // A made-up lord answers through a due an hour later. Its subject tells lordPays which
        // hero is meant.
        if (people::isMadeUp(owner.player))
            due::begin(owner, HostDueKind::LordPaysRansom, 1h, prisoner.hero.PrivateID);
    }
    request.reply(wish);
}

// Lords whom nobody plays want their heroes back, too. They earn no gold, but have some put by for this.
void lordPays(Request& lord, const Due& due)
{
    const auto captives = heroes::all(lord);
    const auto hero = std::ranges::find(captives, due.subject, [](const auto& each) { return each.id.PrivateID; });
    // Much can happen within the hour, so the hero must still be his and still captured when the
    // due comes up.
    if (hero == captives.end() || hero->state() != HeroState::BeCaptured || !people::paysRansom(lord))
        return;
    tutorial::BlackailHeroPB wish;
    // Captor and price are read from the hero as he is now, since payRansom compares the sum with
    // that same record.
    wish.set_playerid(hero->base().capturedplayerid());
    setObjectId(wish.mutable_heroid(), hero->id);
    wish.set_money(hero->base().blackmailmoney());
    // The gold must be there before the order is given, because payRansom lays it out as for any
    // other player.
    Goods{lord}.change(objectCateID::GOLD, static_cast<double>(wish.money()));
    orders::give(lord, CMD_HERO_MODULE, CTS_PAYRANSOM, wish);
}
const DueKind ransomOfLords{HostDueKind::LordPaysRansom, lordPays};

// A captor earns one ransom a week by the same lord, or second accounts would pay him all their gold.
bool hasEarnedOf(const Request& captor, PlayerId payer)
{
    constexpr HostTime week = 7 * 24h;
    auto row = captor.db().query("SELECT time FROM ransom WHERE player = ? AND payer = ?", captor.player, payer);
    // A payment that earns nothing does not move the time: after a ransom on day 0, one on day 5
    // brings nothing and one on day 7 earns again.
    if (row.step() && captor.now - row.get<HostTime>(0) < week)
        return true;
    // More than a question: answering no also starts a new week. Ask once for each payment, or the
    // second answer would be yes.
    captor.db().run("INSERT OR REPLACE INTO ransom (player, payer, time) VALUES (?, ?, ?)", captor.player, payer, captor.now.count());
    return false;
}

// The player pays what he has seen, or nothing.
void payRansom(Request& request, const tutorial::BlackailHeroPB& wish)
{
    const auto refuse = [&](int err) { request.refuse(wish, err); };
    const auto hero = heroes::find(request, toObjectId(wish.heroid()));
    // The hero is sought among the payer's own, and a sum of 0 means that nobody has asked for a
    // ransom.
    if (!hero || hero->state() != HeroState::BeCaptured || hero->base().blackmailmoney() <= 0 || wish.money() != hero->base().blackmailmoney())
        refuse(ErrDefine::Err_Not_Hero);
    // Kept aside, because letGo wipes the sum from the hero's record.
    const std::int64_t ransom = hero->base().blackmailmoney();
    if (!Goods{request}.layOutGold(static_cast<double>(ransom)))
        refuse(ErrDefine::Err_Not_Enough);
    Request captor = request.as(hero->base().capturedplayerid());
    // The hero's record names the captor, and the captor's rows give the prisoner. Owner and hero
    // must both match, as other lords' heroes sit there too.
    for (const Prisoner& prisoner : prisonersOf(captor))
        if (prisoner.owner == request.player && prisoner.hero == hero->id) {
            letGo(captor, prisoner, HeroState::Idle);
            // The payer has laid out the full sum either way. Within the week the captor gets 0,
            // and his letter says so.
            const std::int64_t earned = hasEarnedOf(captor, request.player) ? 0 : ransom;
            Goods{captor}.change(objectCateID::GOLD, static_cast<double>(earned));
            writeOfRansom(captor, request.player, earned, MailRules::ransomPaid);
            write(request, MessageType::MAIL_HERORASOM, captor.player, request.player, request, hero->id);
        }
    request.reply(wish);
}

// Most additions are asked in vain.
bool mayAltarRaise(int addid)
{
    // Collected once over the altar's levels, so fromAltar can turn down other additions before it
    // looks for a due or makes a city.
    static const std::set<int> raised = [] {
        std::set<int> all;
        for (int lv = 1; lv <= BuildLT::GetBuildingMaxLevel(Build_Cate::Build_Altar); ++lv)
            for (const Pair& addition : BuildLT::GetExecuteBuff(Build_Cate::Build_Altar, lv))
                all.insert(addition.key);
        return all;
    }();
    return raised.contains(addid);
}

double fromAltar(const Request& request, int addid, std::span<const ObjectId>)
{
    if (!mayAltarRaise(addid) || !due::findKind(request, HostDueKind::AltarWorks))
        return 0;
    const HostCity city{request};
    const auto altar = BuildingLogic::GetBuildingPrivateID(city, Build_Cate::Build_Altar);
    // An altar that is paralysed or locked while the bonus runs gives nothing, though the time
    // goes on.
    if (altar.lv == 0 || altar.blockState == BlockState::Paralysis || altar.blockState == BlockState::BuildingLock)
        return 0;
    // The altar's present level counts, not the one it had at the execution.
    return BuildLT::GetExecuteBuff(Build_Cate::Build_Altar, altar.lv).value(addid);
}
const AdditionShare altarShare{AdditionSource::Altar, fromAltar};

// ransom keeps one row for each captor and payer, with the time of the last payment that earned.
// The row in prison must stay when the last prisoner leaves, or numbers would be used again.
const Feature prisonFeature{
    R"(
    CREATE TABLE IF NOT EXISTS prisoner (
        captor INTEGER NOT NULL,
        number INTEGER NOT NULL,
        owner INTEGER NOT NULL,
        hero INTEGER NOT NULL,
        private INTEGER NOT NULL,
        lv INTEGER NOT NULL,
        since INTEGER NOT NULL,
        PRIMARY KEY (captor, number)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS ransom (
        player INTEGER NOT NULL,
        payer INTEGER NOT NULL,
        time INTEGER NOT NULL,
        PRIMARY KEY (player, payer)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS prison (
        player INTEGER PRIMARY KEY,
        last INTEGER NOT NULL);
)",
    {{{CMD_CITY_MODULE, CTS_RELEASE_HERO}, handle(release)},
     {{CMD_CITY_MODULE, CTS_EXECUTED_HERO}, handle(execute)},
     {{CMD_HERO_MODULE, CTS_BLACKMAIL_HERO}, handle(askRansom)},
     {{CMD_HERO_MODULE, CTS_PAYRANSOM}, handle(payRansom)}}};

// Sentences belonged to the captors once.
const WorldChange sentences{"2026-12-31 sentences belong to the heroes", R"(
    UPDATE due SET player = prisoner.owner, subject = prisoner.private FROM prisoner
        WHERE due.kind = 1002 AND due.player = prisoner.captor AND due.subject = prisoner.number;
)"};

// The defaults stand for nobody: a share of 0 lies below badlyStruck, so catchLeader stops there.
struct Beaten {
    PlayerId owner = 0;
    ObjectId hero{};
    double struck = 0;  // the share of his men
};

Beaten worstStruck(const google::protobuf::RepeatedPtrField<tutorial::MailArmyPB>& armies)
{
    Beaten worst;
    for (const auto& army : armies)
        for (const auto& troop : army.troopdetaillist()) {
            // count is added to the fallen to get the whole: 30 dead, 20 wounded and a count of 50
            // make 50 / 100 = 0.5.
            const std::int64_t fallen = troop.death() + troop.wounded();
            // A troop without a hero has nobody to catch, and the last test keeps the division
            // below from dividing by zero.
            if (!troop.has_heroid() || army.id() == 0 || troop.count() + fallen <= 0)
                continue;
            const double struck = static_cast<double>(fallen) / static_cast<double>(troop.count() + fallen);
            // Strictly greater, so among equal shares the first one listed stays.
            if (struck > worst.struck)
                worst = {army.id(), toObjectId(troop.heroid()), struck};
        }
    return worst;
}

// A prison holds one hero of each lord, and none who is too strong for its level.
bool hasRoomFor(const Request& captor, PlayerId owner, const Hero& hero)
{
    const int lv = levelOfPrison(captor);
    const auto prisoners = prisonersOf(captor);
    // Tested before the newcomer is in: a prison for 3 takes him while 2 are there, but not when
    // there are 3.
    return static_cast<int>(prisoners.size()) < BuildLT::GetCapturedCount(Build_Cate::Build_Prison, lv) &&
           std::ranges::find(prisoners, owner, &Prisoner::owner) == prisoners.end() &&
           hero.lv() <= BuildLT::GetCapturedMaxLv(Build_Cate::Build_Prison, lv);
}

} // namespace

namespace prison {

std::optional<Prisoner> find(const Request& captor, int index)
{
    const auto prisoners = prisonersOf(captor);
    const auto found = std::ranges::find(prisoners, index, &Prisoner::index);
    return found == prisoners.end() ? std::nullopt : std::optional{*found};
}

bool capture(Request& captor, PlayerId owner, ObjectId heroID)
{
    Request loser = captor.as(owner);
    auto hero = heroes::find(loser, heroID);
    // The test for BeCaptured keeps a hero out of two prisons at once. The castle level asked for
    // is the loser's, so it shields the small lord and not the captor.
    if (!hero || hero->state() == HeroState::BeCaptured || hero->state() == HeroState::Dead || !hasRoomFor(captor, owner, *hero) ||
        HostCity{loser}.castleLevel() < CastleLevel::losesHeroes)
        return false;
    captor.db().run("INSERT INTO prisoner (captor, number, owner, hero, private, lv, since) VALUES (?, ?, ?, ?, ?, ?, ?)", captor.player,
                    nextNumber(captor), owner, heroID.ObjectID, heroID.PrivateID, hero->lv(), captor.now.count());
    // Fixed now by the level of the prison, unlike the wait for an execution, which is reckoned
    // anew each time it is asked.
    const std::chrono::seconds term{BuildLT::GetCapturedTime(Build_Cate::Build_Prison, levelOfPrison(captor))};
    // Begun for the loser under the hero's PrivateID, just as sentenceOf and sentenceServed search
    // for it.
    const auto sentence = due::begin(loser, HostDueKind::SentenceEnds, term, heroID.PrivateID);
    *hero->base().mutable_revivetime() = certain(due::find(loser, sentence)).info(loser.now);
    hero->base().set_state(HeroState::BeCaptured);
    heroes::nameOfficer(loser, *hero);
    // payRansom finds the captor through this id, so it must name the player who holds the
    // prisoner row.
    hero->base().set_capturedplayerid(captor.player);
    setObjectId(hero->base().mutable_capturedcityid(), cityID);
    heroes::update(loser, *hero);
    players::introduce(captor, owner);
    tell(captor);
    // Both letters name the same two sides in the same order, and their kind tells the reader
    // which one he is.
    write(captor, MessageType::MAIL_HERO_CAPTURED, captor.player, owner, loser, heroID);
    write(loser, MessageType::MAIL_HERO_BECAPTURED, captor.player, owner, loser, heroID);
    return true;
}

void catchLeader(Request& request, const tutorial::MailBattleResultPB& battle)
{
    // win means that the attackers won. The beaten are then the defenders, and otherwise the
    // attackers, with the victor chosen the other way round.
    const Beaten beaten = worstStruck(battle.win() ? battle.defarmylist() : battle.atkarmylist());
    const PlayerId victor = battle.win() ? battle.atkinfo().id() : battle.definfo().id();
    if (battle.isnpc() || beaten.struck < badlyStruck || !players::exists(request.db(), victor))
        return;
    Request captor = request.as(victor);
    // The answer is not needed: when capture refuses, for instance because the prison is full, the
    // hero stays as he was.
    capture(captor, beaten.owner, beaten.hero);
}

void rescue(Request& captor, PlayerId owner)
{
    // Heroes of other lords stay where they are. hasRoomFor admits one hero of each lord, so this
    // frees one at most.
    for (const Prisoner& prisoner : prisonersOf(captor))
        if (prisoner.owner == owner)
            escape(captor, prisoner, Escape::CityStormed);
}

void empty(Request& captor)
{
    // They leave with the same letters as after a served sentence, and letGo drops the dues that
    // still run.
    for (const Prisoner& prisoner : prisonersOf(captor))
        escape(captor, prisoner);
}

}
