/*
 * Answers a game's questions about its player and about others, and keeps names, pictures, login
 * days, the bonus calendar and push settings. An entry goes through arrive, which counts the day
 * and notes the player in Arriving; the property question that follows sends the entry notices
 * and, at most once per entry, tells the PlayerCame listeners. What players read of each other is
 * built by record and cityRecord and pushed by introduceAll, for crowds from copies kept some
 * seconds in the host's memory. Handlers that change something count on refuse not coming back:
 * the lines after it pay, write and answer.
 */
#include "host/player/Players.h"

#include "app/config/player/PlayerLT.h"
#include "app/config/vip/VIPLT.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/LoginBonus.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineShop.h"
#include "app/constant/WholeDefineTask.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/general/ItemLibClassify.h"
#include "app/logic/general/Letters.h"
#include "app/logic/general/TextRules.h"
#include "host/city/HostCity.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/core/Host.h"
#include "host/core/Pairs.h"
#include "host/core/Rows.h"
#include "host/player/People.h"
#include "host/troop/Troops.h"
#include "host/vip/Vip.h"
#include "host/world/World.h"
#include "proto/DailyPB.pb.h"
#include "proto/NamePB.pb.h"
#include "proto/PlayInfoPB.pb.h"
#include "proto/PushDataPB.pb.h"
#include "proto/SingleDataPB.pb.h"

#include <algorithm>
#include <array>
#include <map>
#include <set>

namespace {

constexpr int firstIcon = 1;
// Measured in decoded letters after the blanks are tidied, not in bytes: 24 letters of three bytes
// each make 72 bytes and still pass.
constexpr std::size_t longestName = 24;  // letters of any script

struct PlayerRow {
    std::string name, cityName, introduction;
    int zone = 0;
    HostTime lastLogin{};
};
// A player without a row gives the defaults, an empty name and zone 0, and no error. Whoever must
// tell the difference asks players::exists.
PlayerRow load(engine::Database& db, PlayerId player)
{
    auto row = db.query("SELECT name, cityName, introduction, zone, lastLogin FROM player WHERE id = ?", player);
    if (!row.step())
        return {};
    // The numbers follow the order of the columns in the SELECT above, so both change together.
    return {.name = row.get<std::string>(0),
            .cityName = row.get<std::string>(1),
            .introduction = row.get<std::string>(2),
            .zone = row.get<int>(3),
            .lastLogin = row.get<HostTime>(4)};
}

void tellEntry(Request& request)
{
    for (const EntryNotice* notice : EntryNotice::all())
        notice->tell(request);
}

// Who has entered, and hasn't asked for anything yet.
struct Arriving {
    std::set<PlayerId> players;
};

// The day is counted here, before property sends the notices, so tellLoginDays already reads the
// new number.
void arrive(Request& request)
{
    players::entered(request);
    request.host().memory<Arriving>().players.insert(request.player);
}

// A game's first question, which it asks again each midnight.
void property(Request& request)
{
    tutorial::PlayInfoPB answer;
    answer.set_name(load(request.db(), request.player).name);
    request.reply(answer);
    tellEntry(request);
    // erase says how many it took out: 1 for the first question after an entry, 0 when the same
    // game asks again, and then the listeners hear nothing.
    if (request.host().memory<Arriving>().players.erase(request.player) == 0)
        return;
    for (const PlayerCame* listener : PlayerCame::all())
        listener->tell(request);
}

int loginDaysOf(const Request& request)
{
    return request.db().value<int>("SELECT loginDays FROM player WHERE id = ?", request.player).value_or(0);
}

// Sends the player his own record and city as well, by introducing him to himself.
void tellLoginDays(Request& request)
{
    tutorial::SingleDataPB days;
    days.set_value(loginDaysOf(request));
    request.push(CMD_GAME_INIT, STC_LOGIN_DAYS, days);
    players::introduce(request, request.player);
}
const EntryNotice loginDays{tellLoginDays};

// Signs without a look of their own, which break lines, turn the text around or make two names look the same.
bool isInvisible(char32_t letter)
{
    // First and last sign of each range, both included; a single sign is a range with equal ends.
    // The line break 0x0A lies in the first one, which is why isReadable has to except it.
    static constexpr std::pair<char32_t, char32_t> ranges[]{
        {0x00, 0x1F},     {0x7F, 0x9F},     {0xAD, 0xAD},     {0x34F, 0x34F},   {0x61C, 0x61C},   {0x115F, 0x1160},
        {0x17B4, 0x17B5}, {0x180B, 0x180E}, {0x200B, 0x200F}, {0x2028, 0x202E}, {0x2060, 0x206F}, {0x2800, 0x2800},
        {0x3164, 0x3164}, {0xD800, 0xDFFF}, {0xFEFF, 0xFEFF}, {0xFFA0, 0xFFA0}, {0xFFF9, 0xFFFB}, {0xE0000, 0xE007F}};
    return std::any_of(std::begin(ranges), std::end(ranges), [letter](const auto& range) { return range.first <= letter && letter <= range.second; });
}

// Blanks that do take up room. A name may hold only the plain one, since the others look just like
// it.
bool isSpace(char32_t letter)
{
    return letter == U' ' || letter == 0xA0 || (0x2000 <= letter && letter <= 0x200A) || letter == 0x202F || letter == 0x205F || letter == 0x3000;
}

// Nobody sees how many there are, nor those at the ends: two names would look the same.
std::string withPlainBlanks(std::string name)
{
    // Runs of blanks shrink to one first, so at most one is left at each end and a single cut
    // there is enough: "  a   b " becomes " a b " and then "a b". Nothing but blanks ends up
    // empty.
    name.erase(std::unique(name.begin(), name.end(), [](char before, char letter) { return before == ' ' && letter == ' '; }), name.end());
    if (name.ends_with(' '))
        name.pop_back();
    return name.starts_with(' ') ? name.substr(1) : name;
}

// Newcomers are called by their numbers, and nobody else.
bool isAnothersNumber(const std::string& name, const std::string& kind, PlayerId player)
{
    // For player 12, "Player.12" is his own and "Player.13" is another's; so is "Player.012",
    // which has only digits but isn't his number as written. "Player." and "Player.1a" are plain
    // names.
    return name.starts_with(kind) && name.size() > kind.size() && name != kind + std::to_string(player) &&
           name.find_first_not_of("0123456789", kind.size()) == std::string::npos;
}

// Serves players and cities alike, and asks for both kinds of number each time: a city can't be
// called "Player.13" by somebody else either.
std::string checkedName(const Request& request, const tutorial::NamePB& wish)
{
    const std::string name = players::checkedName(wish.namestr());
    if (name.empty() || isAnothersNumber(name, "Player.", request.player) || isAnothersNumber(name, "City.", request.player))
        request.refuse(wish, ErrDefine::Err_Name_Length);
    return name;
}

// Letters and talks cross the borders of kingdoms, but lords whom nobody plays don't write any there.
bool isBorne(const Request& request, const std::string& name)
{
    // In his own zone everybody's name counts, elsewhere only that of players whose account is
    // neither empty nor his own. He himself is left out, so he may change "anna" to "Anna". NOCASE
    // treats only the letters A to Z alike in both cases.
    return request.db()
        .query("SELECT 1 FROM player JOIN player AS own ON own.id = ? WHERE player.name = ? COLLATE NOCASE AND player.id <> own.id "
               "AND (player.zone = own.zone OR player.account NOT IN ('', own.account))",
               request.player, name)
        .step();
}

void rename(Request& request, const tutorial::NamePB& wish)
{
    tutorial::NamePB answer = wish;
    answer.set_namestr(checkedName(request, wish));
    const bool isNew = answer.namestr() != players::name(request);  // the old one costs nothing
    // Asked before the payment, so a name that is taken doesn't use up the item.
    if (isNew && isBorne(request, answer.namestr()))
        request.refuse(answer, ErrDefine::Err_Name_Taken);
    if (isNew && !Goods{request}.pay(SpecialItem::PLAYER_CHANGE_NAME, 1))
        request.refuse(answer, ErrDefine::Err_ChangeName_Item);
    request.db().run("UPDATE player SET name = ? WHERE id = ?", answer.namestr(), request.player);
    request.replyFirst(answer);
    world::showCity(request);
}

// Works like rename, but never asks whether another city has the name: cities may share one.
void renameCity(Request& request, const tutorial::NamePB& wish)
{
    tutorial::NamePB answer = wish;
    answer.set_namestr(checkedName(request, wish));
    const bool isNew = answer.namestr() != load(request.db(), request.player).cityName;
    if (isNew && !Goods{request}.pay(SpecialItem::CITY_CHANGE_NAME, 1))
        request.refuse(answer, ErrDefine::Err_ChangeName_Item);
    request.db().run("UPDATE player SET cityName = ? WHERE id = ?", answer.namestr(), request.player);
    request.replyFirst(answer);
    world::showCity(request);
}

// Some pictures are everybody's, others are won.
bool mayShow(const Goods& goods, int picture)
{
    // Read from the table at the first call and kept as long as the program runs.
    static const auto free = PlayerLT::GetAllIcon({});
    // A won picture must be of the right category as well as owned, or the number of any other
    // object in his goods would pass for a picture.
    return std::any_of(free.begin(), free.end(), [&](const auto& icon) { return icon.Index == picture; }) ||
           (ItemLibClassify::GetCateIDOID(picture) == objectCateID::Special_ICON && goods.ownedCount(picture) > 0);
}

// The picture is kept as a count: so many of the object "icon" are owned.
void setIcon(Request& request, const tutorial::AvatarPB& wish)
{
    tutorial::AvatarPB answer;
    answer.set_avatarid(wish.avatarid());
    Goods goods{request};
    if (!mayShow(goods, wish.avatarid()))
        request.refuse(answer, ErrDefine::Err_Not_Enough);
    // change takes a difference, not a new value: from picture 5 to picture 8 it adds 3, and back
    // again it takes 3 away.
    goods.change(objectCateID::ICON, wish.avatarid() - goods.ownedCount(objectCateID::ICON));
    request.replyFirst(answer);
}

void lookUp(Request& request, const tutorial::PersonInfoPB& wish)
{
    tutorial::PersonInfoPB answer;
    answer.set_playerid(wish.playerid());
    // Comes before the question whether he exists, because a lord begins to live only when he is
    // looked at and might be refused otherwise.
    people::meet(request, wish.playerid());
    if (!players::exists(request.db(), wish.playerid()))
        request.refuse(answer, ErrDefine::Err_Not_Found_Player);
    // The record and the city travel as pushes; the answer itself carries only the number.
    players::introduce(request, wish.playerid());
    request.reply(answer);
}

// Every day in a row brings more points for VIP, without a word.
void giveVipPoints(const Request& request)
{
    // Beyond the table's last day the reward stays at that day's: with seven days in it, the ninth
    // day in a row brings what the seventh does. Reads loginDays, so entered must have written the
    // new number before.
    constexpr int cate = DailyLoginCate::DailyLogin_VIP;
    Goods{request}.gain(VIPLT::GetVIPReward(std::clamp(loginDaysOf(request), 1, VIPLT::GetVIPLoginMaxDay(cate)), cate));
}

// Puts two different counts into one form. The VIP one is the login days and always stands as
// checked, since entered gives its reward unasked; the other comes from daily_login and waits for
// checkIn.
tutorial::DailyLoginInfoPB calendar(const Request& request, int cate)
{
    tutorial::DailyLoginInfoPB record;
    record.set_id(cate);
    const bool isVip = cate == DailyLoginCate::DailyLogin_VIP;
    auto row = request.db().query("SELECT days, lastDay FROM daily_login WHERE player = ? AND cate = ?", request.player, cate);
    const bool known = row.step();
    // Only today's date matters here, not whether yesterday was missed: a gap doesn't set the
    // bonus calendar back, unlike the login days.
    const bool checked = isVip || (known && row.get<std::int64_t>(1) == players::dayOf(request.now));
    const int length = VIPLT::GetVIPLoginMaxDay(cate);
    int days = isVip ? loginDaysOf(request) : known ? row.get<int>(0) : 0;
    // With seven days, a full calendar still shows 7 on the day it was filled and 0 from the next
    // day on. The VIP count is always checked and so may run past the length.
    if (days >= length && !checked)
        days = 0;  // the calendar begins anew
    record.set_days(days);
    record.set_checked(checked);
    record.set_claimed(checked);
    for (int day = 1; day <= length; ++day)
        addPairs(*record.add_dailyrewardlist()->mutable_rewardlist(), VIPLT::GetVIPReward(day, cate));
    return record;
}

void calendars(Request& request)
{
    tutorial::DailyPB answer;
    for (const int cate : {DailyLoginCate::DailyLogin_VIP, DailyLoginCate::DailyLogin_Bonus})
        *answer.add_dailylogininfolist() = calendar(request, cate);
    request.reply(answer);
}

void checkIn(Request& request, const tutorial::DailyLoginInfoPB& wish)
{
    const int cate = wish.id();
    tutorial::DailyLoginInfoPB record = calendar(request, cate);
    // The VIP rewards can't be fetched here, or they would be given twice.
    if (cate != DailyLoginCate::DailyLogin_Bonus || record.checked())
        request.refuse(record, ErrDefine::Err_CanNot_Receive);
    // An unchecked calendar has already been set back to 0 when full, so this day never passes the
    // last one in the table.
    const int day = record.days() + 1;
    request.db().run("INSERT OR REPLACE INTO daily_login (player, cate, days, lastDay) VALUES (?, ?, ?, ?)", request.player, cate, day,
                     players::dayOf(request.now));
    Goods{request, SystemCate::QuestSys}.gain(VIPLT::GetVIPReward(day, cate));
    // The troop comes with the day LoginBonus names, and only to those who have none of it: a
    // later round of the calendar leaves a higher level as it is.
    if (day == LoginBonus::days && troops::level(request, LoginBonus::troop) == 0)
        troops::setLevel(request, LoginBonus::troop, 1);
    // Read again after the row is written, so that the answer shows the new day as checked.
    request.replyFirst(calendar(request, cate));
}

tutorial::PushDataList pushSettings(const Request& request)
{
    tutorial::PushDataList list;
    for (const auto& [type, state] : rows<int, bool>(request, "SELECT type, state FROM push_setting WHERE player = ?", request.player)) {
        auto* setting = list.add_pushdatalist();
        setting->set_pushtype(type);
        setting->set_state(state);
    }
    return list;
}

void setPushSetting(Request& request, const tutorial::PushDataPB& wish)
{
    // Each type takes one row, so this limits what a single player can store: types 0 to 4095 are
    // kept, others are refused with the settings as they stand.
    constexpr int kinds = 4096;  // more than any game will have, and little to keep
    if (wish.pushtype() < 0 || wish.pushtype() >= kinds)
        request.refuse(pushSettings(request), ErrDefine::Err_List_Full);
    request.db().run("INSERT OR REPLACE INTO push_setting (player, type, state) VALUES (?, ?, ?)", request.player, wish.pushtype(),
                     int{wish.state()});
    request.reply(pushSettings(request));
}

// Notices to sleeping phones are the business of a service that isn't here.
void ignore(Request&) {}

void welcome(Request& request)
{
    // The count is the picture's number, so adding this to none shows the first picture.
    Goods{request}.change(objectCateID::ICON, firstIcon);
    // Pays for the first new name, as rename takes one of these.
    Goods{request}.change(SpecialItem::PLAYER_CHANGE_NAME, 1);
}
const Gift welcomeGift{"welcome", welcome};

const BeforeEntry visit{arrive};
// Whoever is still there when the day changes makes no new entry, so his day is counted this way.
const DayBegins day{players::beginDay};

// The primary keys of both tables are what lets INSERT OR REPLACE overwrite a player's row instead
// of adding another.
const Feature playerFeature{
    R"(
    CREATE TABLE IF NOT EXISTS daily_login (
        player INTEGER NOT NULL,
        cate INTEGER NOT NULL,
        days INTEGER NOT NULL,
        lastDay INTEGER NOT NULL,
        PRIMARY KEY (player, cate)) WITHOUT ROWID;
    CREATE TABLE IF NOT EXISTS push_setting (
        player INTEGER NOT NULL,
        type INTEGER NOT NULL,
        state INTEGER NOT NULL,
        PRIMARY KEY (player, type)) WITHOUT ROWID;
)",
    {{{CMD_GAME_INIT, CTS_PLAYER_PROPERTY}, handle<tutorial::PlayInfoPB>(property)},
     {{CMD_GAME_INIT, CTS_PLAYER_NAME_CHANGE}, handle(rename)},
     {{CMD_CITY_MODULE, CTS_CHANGE_CITY_NAME}, handle(renameCity)},
     {{CMD_GAME_INIT, CTS_SET_PLAYER_ICON}, handle(setIcon)},
     {{CMD_GAME_INIT, CTS_GET_PLAYER_BYID}, handle(lookUp)},
     {{CMD_GAME_INIT, CTS_REQUEST_DAILY_LOGIN_INFO}, handle<tutorial::DailyPB>(calendars)},
     {{CMD_GAME_INIT, CTS_DAILY_LOGIN_CHECK_IN}, handle(checkIn)},
     {{CMD_GAME_INIT, CTS_SAVE_GAMETYPE}, handleSilently(ignore)},
     {{CMD_NOTITY_MODULE, CTS_GET_PUSHDATA}, handle(pushSettings)},
     {{CMD_NOTITY_MODULE, CTS_SET_PUSHDATA}, handle<tutorial::PushDataList>(setPushSetting)},
     {{CMD_NOTITY_MODULE, CTS_SAVE_TOKEN}, handleSilently(ignore)}}};

} // namespace

namespace players {

namespace {

tutorial::NotityCityPB cityRecord(const Request& request)
{
    const PlayerRow player = load(request.db(), request.player);
    tutorial::NotityCityPB record;
    record.set_playerid(request.player);
    setObjectId(record.mutable_cityid(), cityID);
    record.set_cityname(player.cityName);
    const HostCity city{request};
    record.set_citylv(city.castleLevel());
    record.mutable_point()->set_kingdom(player.zone);
    // The parts come last and find the basic fields already filled. They share one HostCity with
    // the lines above.
    for (const PlayerCityPart* part : PlayerCityPart::all())
        part->fill(request, city, record);
    return record;
}

// Both records of one player as they were at `time`, from which introduceCrowd reckons their age.
struct Introduction {
    explicit Introduction(const Request& other) : time(other.now), player(players::record(other)), city(cityRecord(other)) {}

    HostTime time;
    tutorial::NotityPlayerPB player;
    tutorial::NotityCityPB city;
};

constexpr std::chrono::seconds freshness{5};
// Looked at before a new record goes in, so the map may hold one more than this before it is
// emptied.
constexpr std::size_t mostKnown = 10'000;

// One copy serves every reader, so nothing in a record may depend on who is reading it.
struct KnownPeople {
    std::map<PlayerId, Introduction> people;
};
// Drops the copy of the player whose turn ends, so that what he changed himself shows at once and
// only the doings of others wait for the copy to grow old.
const TurnEnd changed{[](Request& request) { request.host().memory<KnownPeople>().people.erase(request.player); }};

// `meet` decides where an Introduction comes from: built anew by introduce, or taken from the kept
// ones by introduceCrowd. Players without a row are passed over, and if none is left nothing is
// pushed.
template <class Meet>
void introduceAll(Request& request, std::span<const PlayerId> others, Meet meet)
{
    tutorial::NotityPlayerListPB people;
    tutorial::NotityCityListPB cities;
    for (const PlayerId other : others) {
        if (!players::exists(request.db(), other))
            continue;
        // The reference keeps a newly built record alive, but one from the map only until the next
        // `meet`, which may empty the map. Hence both parts are copied at once.
        const Introduction& met = meet(request.about(other));
        *people.add_listdata() = met.player;
        *cities.add_listdata() = met.city;
    }
    if (people.listdata().empty())
        return;
    request.push(CMD_NOTITY_MODULE, STC_NOTITY_PLAYERDATA, people);
    request.push(CMD_NOTITY_MODULE, STC_NOTITY_CITYDATA, cities);
}

} // namespace

std::string checkedName(const std::string& wish)
{
    // The blanks are tidied after KillSign, so the length and all other tests see the name just as
    // it will be stored.
    const std::string name = withPlainBlanks(functionCommon::KillSign(wish));
    const auto letters = lettersOf(name);
    const auto isStrangeBlank = [](char32_t letter) { return letter != U' ' && isSpace(letter); };
    // `letters` must be tested first, as the tests after it look inside. isReadable lets line
    // breaks pass, so a name has to rule them out itself. Strange blanks make the name invalid;
    // they aren't replaced.
    const bool isFine = letters && !letters->empty() && letters->size() <= longestName && isReadable(name) && name.find('\n') == std::string::npos &&
                        std::ranges::none_of(*letters, isStrangeBlank) && !PlayerLT::CheckLeachKeyWord(name).found;
    return isFine ? name : std::string{};
}

bool isReadable(const std::string& text)
{
    const auto letters = lettersOf(text);
    return letters && std::none_of(letters->begin(), letters->end(), [](char32_t letter) { return letter != U'\n' && isInvisible(letter); });
}

bool exists(engine::Database& db, PlayerId player)
{
    return db.query("SELECT 1 FROM player WHERE id = ?", player).step();
}

std::string name(const Request& request)
{
    return load(request.db(), request.player).name;
}

void entered(Request& request)
{
    const auto today = dayOf(request.now);
    const auto lastDay = dayOf(load(request.db(), request.player).lastLogin);
    // Several entries on one day count once, and bring the VIP points once.
    if (lastDay != today) {
        // The difference is 1 only if the last visit was yesterday: from day 99 to day 100 the
        // count grows by one, from 99 to 102 it starts again at 1.
        request.db().run("UPDATE player SET loginDays = CASE WHEN ? = 1 THEN loginDays + 1 ELSE 1 END WHERE id = ?", today - lastDay, request.player);
        giveVipPoints(request);
    }
    // Written on every entry, but last: the comparison above needs the old time.
    request.db().run("UPDATE player SET lastLogin = ? WHERE id = ?", request.now.count(), request.player);
}

void beginDay(Request& request)
{
    // Must come before the notices, which tell the new number of login days.
    entered(request);
    tellEntry(request);
}

// Describes the request's own player; to describe somebody else, callers pass
// request.about(other).
tutorial::NotityPlayerPB record(const Request& request)
{
    const PlayerRow player = load(request.db(), request.player);
    const Goods goods{request};
    tutorial::NotityPlayerPB record;
    record.set_playerid(request.player);
    record.set_playername(player.name);
    record.set_icon(static_cast<int>(goods.ownedCount(objectCateID::ICON)));
    record.set_kingdom(player.zone);
    record.set_power(static_cast<std::int64_t>(goods.ownedCount(objectCateID::POWER)));
    record.set_viplv(vip::level(request));
    record.set_vipbuff(vip::isActive(request));
    record.set_introduction(player.introduction);
    record.set_logintime(due::info(request.now, player.lastLogin, player.lastLogin).endtime());
    for (const PlayerPart* part : PlayerPart::all())
        part->fill(request, record);
    return record;
}

void introduce(Request& request, std::span<const PlayerId> others)
{
    introduceAll(request, others, [](const Request& other) { return Introduction{other}; });
}

// Takes a copy younger than five seconds: one made at second 100 serves until just before 105. A
// copy from later than `now` doesn't count as fresh.
void introduceCrowd(Request& request, std::span<const PlayerId> others)
{
    introduceAll(request, others, [](const Request& other) -> const Introduction& {
        auto& known = other.host().memory<KnownPeople>().people;
        const auto entry = known.find(other.player);
        const bool isFresh = entry != known.end() && entry->second.time <= other.now && other.now < entry->second.time + freshness;
        // Players of the running turn are built anew even if their copy is fresh, because it is
        // dropped only when the turn ends.
        if (isFresh && !other.turn().players.contains(other.player))
            return entry->second;
        if (known.size() > mostKnown)
            known.clear();
        // Replaces an old copy or adds a new one. The reference stays good while other players are
        // added to the map.
        return known.insert_or_assign(other.player, Introduction{other}).first->second;
    });
}

void introduce(Request& request, PlayerId other)
{
    introduce(request, std::span{&other, 1});
}

}
