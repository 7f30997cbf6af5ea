/*
 * These tests play the alliance rules through a running host: logged-in players send requests, and
 * the tests compare the result codes, the rows in the database and the notices that reach the
 * players. Each test builds its own Kingdom, so no state passes from one test to the next.
 * Situations that would take long to play are written straight into the tables, and waiting is
 * done by letting the host's time pass. Notices pile up per player until they are read, so a test
 * that counts them first empties what earlier steps have left.
 */
#include "tests/host/TestHost.h"

#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/objectCateID.h"
#include "app/logic/alliance/AllianceRights.h"
#include "host/alliance/Alliances.h"
#include "host/city/HostCity.h"
#include "host/core/Goods.h"
#include "host/player/Players.h"
#include "proto/AllianceLogic.pb.h"
#include "proto/AllianceNotifyPB.pb.h"
#include "proto/MailPB.pb.h"
#include "proto/PlayInfoPB.pb.h"
#include "proto/RoulettePB.pb.h"

#include <array>
#include <deque>

using namespace std::chrono_literals;

namespace {

// Rising order matters: the rights test compares these numbers with >= and <, and the last one,
// 2512, is the post a founder holds.
constexpr std::array ranks{2509, 2510, 2511, 2512};

// Some players, and what they say to each other's alliances.
struct Kingdom {
    explicit Kingdom(int count)
    {
        // A failed login ends the test at once through REQUIRE, as nothing after it would mean
        // anything. The names alliance0, alliance1 and so on keep the players of one host apart.
        for (int i = 0; i < count; ++i) {
            players.emplace_back(host, "alliance" + std::to_string(i));
            REQUIRE(players.back().login() == 0);
        }
    }

    TestPlayer& operator[](std::size_t i) { return players[i]; }

    // The answer is awaited under the action's number plus one, so this fits only actions that
    // follow that pairing and use AllianceBasePB both ways. Other message types go through
    // player.ask directly.
    tutorial::AllianceBasePB ask(TestPlayer& player, int action, const tutorial::AllianceBasePB& wish = {}, int group = CMD_GAME_ALLIANCE)
    {
        return player.ask<tutorial::AllianceBasePB>(group, action, wish, action + 1);
    }
    // For actions that need no more than a player or an alliance. Zero stands for the one that
    // isn't used, and a result of 0 means the order was carried out.
    int order(TestPlayer& player, int action, PlayerId pid = 0, std::int64_t aid = 0)
    {
        tutorial::AllianceBasePB wish;
        wish.set_pid(pid);
        wish.set_aid(aid);
        return ask(player, action, wish).result();
    }
    // Gives back the whole answer, since some tests want the error and others the new alliance's
    // id. The founder pays in gold, so he must own enough of it.
    tutorial::AllianceBasePB found(TestPlayer& player, const std::string& name, const std::string& sign)
    {
        tutorial::AllianceBasePB wish;
        wish.set_name(name);
        wish.set_sign(sign);
        wish.set_topurl(2050);
        return ask(player, CTS_ALLIANCE_CREATE, wish);
    }
    // Past all rules, as the test wants it.
    void place(TestPlayer& player, std::int64_t aid, int post)
    {
        // An aid of 0 means no alliance, so the row goes. Otherwise OR REPLACE lets the same
        // player be placed again with another post. Only the member row is touched: no gift is
        // paid and no right is asked, so gold and notices stay as they were.
        if (aid == 0)
            host.host->db().run("DELETE FROM alliance_member WHERE player = ?", player.id);
        else
            host.host->db().run("INSERT OR REPLACE INTO alliance_member (player, aid, post) VALUES (?, ?, ?)", player.id, aid, post);
    }
    int post(TestPlayer& player) { return alliances::post(host.host->db(), player.id); }
    std::int64_t of(TestPlayer& player) { return alliances::of(host.host->db(), player.id); }
    double owned(TestPlayer& player, int object) { return host.owned(player.id, object); }
    void give(TestPlayer& player, int object, double count)
    {
        host.host->perform(player.id, [&](Request& request) { Goods{request}.change(object, count); });
    }
    // Turns the host first, so that what is waiting there goes out, then listens and gathers the
    // ids. Everything heard is cleared afterwards, not the notices alone, so each call reports
    // only what came since the last one. A call whose result is dropped serves to empty the ear.
    std::vector<int> notices(TestPlayer& player)
    {
        host.turn();
        player.listen();
        std::vector<int> ids;
        for (const auto& notice : player.all<tutorial::NotifyPB>(STC_ALLIANCE_NOTIFY))
            ids.push_back(notice.id());
        player.heard.clear();
        return ids;
    }
    // Exactly one counts: a notice sent twice fails as much as a missing one. It also empties what
    // the player heard, so two different notices of the same moment can't be checked by two calls
    // in a row.
    bool hears(TestPlayer& player, int notice) { return std::ranges::count(notices(player), notice) == 1; }

    // Must stay above the players, who are built with a reference to it: members are built in this
    // order and destroyed in reverse, so the host outlives them.
    TestHost host;
    // A deque keeps its elements in place when more are added at the end, so references taken
    // through operator[] stay good.
    std::deque<TestPlayer> players;
};

}

TEST_CASE("each rank may do what the table of rights says, and no more")
{
    // Whom the action is aimed at. A Member sits in the actor's alliance and his rank counts too;
    // a Stranger is in none. For Nobody the wish still carries the member's id, but his rank must
    // make no difference.
    enum Target { Nobody, Member, Stranger };
    struct Case {
        int action;
        int lowest;
        Target target;
        int group = CMD_GAME_ALLIANCE;
    };
    constexpr std::array cases{
        Case{CTS_ALLIANCE_INVITE_PLAYER, 2510, Stranger},
        Case{CTS_ALLIANCE_CANCEL_INVITE, 2510, Stranger},
        Case{CTS_ALLIANCE_REJECT_APPLICATION, 2511, Stranger},
        Case{CTS_ALLIANCE_AGREE_APPLICATION, 2511, Stranger},
        Case{CTS_ALLIANCE_DEMISE, 2512, Member},
        Case{CTS_ALLIANCE_APPOINT_VICEPRESIDENT, 2512, Member},
        Case{CTS_ALLIANCE_APPOINT_ELITE, 2511, Member},
        Case{CTS_ALLIANCE_APPOINT_MEMBER, 2511, Member},
        Case{CTS_ALLIANCE_REMOVE_MEMBER, 2511, Member},
        Case{CTS_ALLIANCE_EDIT_NAME_AND_SIGN, 2512, Nobody},
        Case{CTS_ALLIANCE_EDIT_INTRODUCTION, 2511, Nobody},
        Case{CTS_SET_ALLIANCE_LANGUAGE, 2511, Nobody},
        Case{CTS_ALLIANCE_ADD_TO_BLACKLIST, 2511, Member},
        Case{CTS_ALLIANCE_REMOVE_FROM_BLACKLIST, 2511, Member},
        Case{CTS_ALLIANCE_SET_AUTO_JOIN, 2512, Nobody},
        Case{CTS_SET_ALLIANCE_BADGE, 2512, Nobody, CMD_ALLIANCE_MODULE},
        Case{CTS_ALLIANCE_DISMISS, 2512, Nobody},
    };
    Kingdom kingdom{3};
    TestPlayer &actor = kingdom[0], &member = kingdom[1], &stranger = kingdom[2];
    const std::int64_t aid = kingdom.found(actor, "Rights", "RGT").aid();
    // Sets the whole scene anew for each try, because an allowed action changes it: a demise
    // shifts the ranks, an agreed application brings the stranger in, a dismissal removes the
    // alliance.
    const auto result = [&](const Case& one, int rank, int targetRank) {
        engine::Database& db = kingdom.host.host->db();
        // Brings the alliance back under its old id if the last try dissolved it; if it still
        // stands, IGNORE leaves it alone.
        db.run("INSERT OR IGNORE INTO alliance (aid, zone, name, sign, badge, flag, language) VALUES (?, 1, 'Rights', 'RGT', 2050, 1000, 0)", aid);
        db.run("DELETE FROM alliance_wish");
        db.run("DELETE FROM alliance_barred");
        // Without a waiting application even an entitled officer would get Err_Wish_Gone, which
        // the check below doesn't accept.
        if (one.action == CTS_ALLIANCE_AGREE_APPLICATION)
            db.run("INSERT INTO alliance_wish (player, aid, isInvited) VALUES (?, ?, 0)", stranger.id, aid);
        kingdom.give(actor, GoodsID::AllianceRename, 1);
        kingdom.place(stranger, 0, 0);
        kingdom.place(actor, aid, rank);
        kingdom.place(member, aid, targetRank);
        tutorial::AllianceBasePB wish;
        wish.set_pid(one.target == Stranger ? stranger.id : member.id);
        wish.set_name("Rights");
        wish.set_sign("RGT");
        wish.set_topurl(2051);
        wish.set_bottomurl(1000);
        return kingdom.ask(actor, one.action, wish, one.group).result();
    };
    for (const Case& one : cases)
        for (const int rank : ranks)
            for (const int targetRank : ranks) {
                CAPTURE(one.action);
                CAPTURE(rank);
                CAPTURE(targetRank);
                // The actor needs the lowest rank, and against a member he must also stand
                // strictly higher. Removing a member asks for 2511: a 2511 may remove a 2510 but
                // not another 2511, and a 2510 may remove nobody.
                const bool isAllowed = rank >= one.lowest && (one.target != Member || targetRank < rank);
                const int error = result(one, rank, targetRank);
                // Works both ways: a forbidden try must fail with just this error, and an allowed
                // one must not. The next check then rules out that an allowed try failed for some
                // other reason.
                CHECK((error != ErrDefine::Err_Alliance_Right) == isAllowed);
                if (isAllowed)
                    CHECK((error == 0 || error == ErrDefine::Err_Asked_Already));  // he has that rank already
            }
    // Without a row he has no rank to be judged by, so the answer must be that he is no member,
    // not that he lacks the right.
    kingdom.place(actor, 0, 0);
    CHECK(kingdom.order(actor, CTS_ALLIANCE_REMOVE_MEMBER, member.id) == ErrDefine::Err_Not_Member);
}

TEST_CASE("an alliance is founded, fills, is ranked, handed over and dissolved, and everybody hears what concerns him")
{
    Kingdom kingdom{3};
    TestPlayer &first = kingdom[0], &second = kingdom[1], &third = kingdom[2];
    const double gold = kingdom.owned(first, objectCateID::GOLD);
    const auto founded = kingdom.found(first, "LastLantern", "LUX");
    REQUIRE(founded.result() == 0);
    const std::int64_t aid = founded.allianceinfo().aid();
    // The founder counts as somebody who joins for the first time, so the gift comes back to him
    // on top of the price he paid.
    CHECK(kingdom.owned(first, objectCateID::GOLD) == gold - AllianceLogic::foundingPrice + AllianceLogic::firstJoiningGift);
    CHECK(kingdom.post(first) == 2512);

    const double before = kingdom.owned(second, objectCateID::GOLD);
    CHECK(kingdom.order(second, CTS_ALLIANCE_APPLY, 0, aid) == 0);
    // Asking alone doesn't bring him in, as this alliance hasn't been set to admit by itself; an
    // officer has to agree first.
    CHECK(kingdom.of(second) == 0);
    CHECK(kingdom.hears(first, AllianceNotifyEnum::Notify_BeApply));
    const auto applied = kingdom.ask(first, CTS_ALLIANCE_GET_APPLYLIST);
    REQUIRE(applied.applylist_size() == 1);
    CHECK(applied.applylist(0).pid() == second.id);
    CHECK(kingdom.ask(third, CTS_ALLIANCE_GET_APPLYLIST).applylist_size() == 0);
    CHECK(kingdom.order(first, CTS_ALLIANCE_AGREE_APPLICATION, second.id) == 0);
    CHECK(kingdom.of(second) == aid);
    CHECK(kingdom.hears(second, AllianceNotifyEnum::Notify_Join));
    CHECK(kingdom.owned(second, objectCateID::GOLD) == before + 500);

    CHECK(kingdom.order(first, CTS_ALLIANCE_INVITE_PLAYER, third.id) == 0);
    CHECK(kingdom.order(first, CTS_ALLIANCE_INVITE_PLAYER, third.id) == ErrDefine::Err_Asked_Already);
    // Since exactly one notice is expected, this also shows that the refused second invitation was
    // not announced.
    CHECK(kingdom.hears(third, AllianceNotifyEnum::Notify_Invited));
    CHECK(kingdom.order(third, CTS_ALLIANCE_AGREE_INVITATION, 0, aid) == 0);
    CHECK(kingdom.ask(third, CTS_ALLIANCE_GET_MEMBERLIST).memberlist_size() == 3);

    CHECK(kingdom.order(first, CTS_ALLIANCE_APPOINT_VICEPRESIDENT, second.id) == 0);
    CHECK(kingdom.hears(third, AllianceNotifyEnum::Notify_AppointVice));
    CHECK(kingdom.order(second, CTS_ALLIANCE_REMOVE_MEMBER, first.id) == ErrDefine::Err_Alliance_Right);
    // The leader can't simply go; he must hand over first. The demise then drops him to 2509, the
    // lowest rank, and from there he may quit.
    CHECK(kingdom.order(first, CTS_ALLIANCE_QUIT) == ErrDefine::Err_Leader_Leaves);
    CHECK(kingdom.order(first, CTS_ALLIANCE_DEMISE, second.id) == 0);
    CHECK(kingdom.post(first) == 2509);
    CHECK(kingdom.post(second) == 2512);

    kingdom.notices(second);
    CHECK(kingdom.order(first, CTS_ALLIANCE_QUIT) == 0);
    CHECK(kingdom.hears(second, AllianceNotifyEnum::Notify_PlayerQuit));
    kingdom.notices(third);
    CHECK(kingdom.order(second, CTS_ALLIANCE_DISMISS) == 0);
    CHECK(kingdom.hears(third, AllianceNotifyEnum::Notify_Dismiss));
    CHECK(kingdom.of(third) == 0);
    // Small letters on purpose, as names are compared without regard to capitals. The dissolved
    // alliance must no longer be found, and its name and tag must be free again for a new one with
    // another id.
    tutorial::AllianceBasePB name;
    name.set_name("lastlantern");
    CHECK(kingdom.ask(first, CTS_ALLIANCE_GET_ALLIANCEINFO_BY_ANAME, name).result() == ErrDefine::Err_No_Alliance);
    CHECK(kingdom.found(first, "LastLantern", "LUX").aid() != aid);
}

TEST_CASE("who knocks and takes it back all day is heard now and then")
{
    Kingdom kingdom{2};
    TestPlayer &first = kingdom[0], &stranger = kingdom[1];
    const std::int64_t aid = kingdom.found(first, "LastLantern", "LUX").aid();
    kingdom.notices(first);
    // Each round is an application and its withdrawal, two notices for the leader. Both orders
    // must succeed every time, even when the notices are held back.
    const auto knock = [&](int times) {
        for (int i = 0; i < times; ++i) {
            REQUIRE(kingdom.order(stranger, CTS_ALLIANCE_APPLY, 0, aid) == 0);
            REQUIRE(kingdom.order(stranger, CTS_ALLIANCE_CANCEL_APPLY, 0, aid) == 0);
        }
        return kingdom.notices(first).size();
    };
    // Three rounds are few enough to be told in full, 3 × 2 = 6. A hundred would make 200, of
    // which fewer than ten may arrive.
    CHECK(knock(3) == 6);
    CHECK(knock(100) < 10);
    // Only the notices are thinned out, not the applications: this one must still stand in the
    // list.
    REQUIRE(kingdom.order(stranger, CTS_ALLIANCE_APPLY, 0, aid) == 0);
    CHECK(kingdom.ask(first, CTS_ALLIANCE_GET_APPLYLIST).applylist_size() == 1);
}

TEST_CASE("whoever has made his choice waits for nobody else, and those who waited for him hear of it")
{
    Kingdom kingdom{4};
    TestPlayer &first = kingdom[0], &second = kingdom[1], &seeker = kingdom[2], &wanted = kingdom[3];
    const std::int64_t lantern = kingdom.found(first, "LastLantern", "LUX").aid(), raven = kingdom.found(second, "Ravenhall", "RVH").aid();
    // The seeker asks at both doors. When one lets him in, his application at the other lapses,
    // and the leader there is told.
    for (const std::int64_t aid : {lantern, raven})
        REQUIRE(kingdom.order(seeker, CTS_ALLIANCE_APPLY, 0, aid) == 0);
    REQUIRE(kingdom.order(first, CTS_ALLIANCE_INVITE_PLAYER, wanted.id) == 0);
    REQUIRE(kingdom.order(second, CTS_ALLIANCE_AGREE_APPLICATION, seeker.id) == 0);
    CHECK(kingdom.hears(first, AllianceNotifyEnum::Notify_CancelApply));

    kingdom.notices(wanted);
    // Dissolving also ends the invitations still open, and the player who held one hears of it.
    REQUIRE(kingdom.order(first, CTS_ALLIANCE_DISMISS) == 0);
    CHECK(kingdom.hears(wanted, AllianceNotifyEnum::Notify_CancelInvite));

    // Of what there never was nobody hears.
    kingdom.notices(second);
    // All four orders concern wishes that don't exist. They succeed with 0, but neither side may
    // get a notice.
    REQUIRE(kingdom.order(wanted, CTS_ALLIANCE_CANCEL_APPLY, 0, raven) == 0);
    REQUIRE(kingdom.order(wanted, CTS_ALLIANCE_REJECT_INVITATION, 0, raven) == 0);
    CHECK(kingdom.notices(second).empty());
    REQUIRE(kingdom.order(second, CTS_ALLIANCE_REJECT_APPLICATION, wanted.id) == 0);
    REQUIRE(kingdom.order(second, CTS_ALLIANCE_CANCEL_INVITE, wanted.id) == 0);
    CHECK(kingdom.notices(wanted).empty());
}

TEST_CASE("who is wanted and wants to join is in, whoever said so first, and whoever agrees to it once more is told nothing else")
{
    Kingdom kingdom{4};
    TestPlayer &leader = kingdom[0], &seeker = kingdom[1], &wanted = kingdom[2];
    const std::int64_t aid = kingdom.found(leader, "LastLantern", "LUX").aid();
    // The seeker asks before he is invited, the other is invited before he asks. In both orders
    // the second wish meets the first, and he is in without anybody agreeing.
    REQUIRE(kingdom.order(seeker, CTS_ALLIANCE_APPLY, 0, aid) == 0);
    REQUIRE(kingdom.order(leader, CTS_ALLIANCE_INVITE_PLAYER, seeker.id) == 0);
    REQUIRE(kingdom.order(leader, CTS_ALLIANCE_INVITE_PLAYER, wanted.id) == 0);
    REQUIRE(kingdom.order(wanted, CTS_ALLIANCE_APPLY, 0, aid) == 0);
    for (TestPlayer* const member : {&seeker, &wanted}) {
        CHECK(kingdom.of(*member) == aid);
        // The wish is used up by now, but he is already in this very alliance, so agreeing again
        // answers 0. Somebody outside gets Err_Wish_Gone for the same order, as shown below.
        CHECK(kingdom.order(leader, CTS_ALLIANCE_AGREE_APPLICATION, member->id) == 0);
        CHECK(kingdom.order(*member, CTS_ALLIANCE_AGREE_INVITATION, 0, aid) == 0);
    }

    // What has been taken back meanwhile lets nobody in, and says no nonsense.
    TestPlayer& fickle = kingdom[3];
    CHECK(kingdom.order(leader, CTS_ALLIANCE_AGREE_APPLICATION, fickle.id) == ErrDefine::Err_Wish_Gone);
    CHECK(kingdom.order(fickle, CTS_ALLIANCE_AGREE_INVITATION, 0, aid) == ErrDefine::Err_Wish_Gone);
    CHECK(kingdom.of(fickle) == 0);
}

TEST_CASE("names and tags are texts that nobody else has, whatever their capitals")
{
    struct Case {
        std::string name, sign;
        int error;
    };
    // The first two cases run into an alliance the test never founds, so it must be there from the
    // start. Err_Name_Length covers more than length: a space, a percent sign and broken UTF-8 get
    // it too. The split literal keeps the letter a from being read as part of the hex escape; that
    // tag is three bytes but two letters. The last name has two characters in six bytes and passes
    // where "Fr" fails. As the only success it stands last, so each refusal meets a player without
    // an alliance.
    const std::array cases{
        Case{"hearthandhome", "ABC", ErrDefine::Err_Alliance_Name},
        Case{"Fresh", "hah", ErrDefine::Err_Alliance_Tag},
        Case{"Fr", "ABC", ErrDefine::Err_Name_Length},
        Case{"FifteenLetters!", "ABC", ErrDefine::Err_Name_Length},
        Case{"Two words", "ABC", ErrDefine::Err_Name_Length},
        Case{"Per%cent", "ABC", ErrDefine::Err_Name_Length},
        Case{"Bad\xff\xff", "ABC", ErrDefine::Err_Name_Length},
        Case{"Fresh", "AB", ErrDefine::Err_Tag_Letters},
        Case{"Fresh", "A-C", ErrDefine::Err_Tag_Letters},
        Case{"Fresh",
             "\xc3\xa9"
             "a",
             ErrDefine::Err_Tag_Letters},
        Case{"Idiot", "ABC", ErrDefine::Err_Name_Length},
        Case{"\xe7\x81\xaf\xe7\x81\xaf", "A1c", 0},
    };
    Kingdom kingdom{1};
    for (const Case& one : cases) {
        CAPTURE(one.name);
        CAPTURE(one.sign);
        CHECK(kingdom.found(kingdom[0], one.name, one.sign).result() == one.error);
    }
}

TEST_CASE("whoever leaves and comes back finds his purses as they were, but no second welcome and no rank")
{
    Kingdom kingdom{2};
    TestPlayer &leader = kingdom[0], &member = kingdom[1];
    const std::int64_t aid = kingdom.found(leader, "ComeBack", "CMB").aid();
    // With the door open an application is enough to get in, so both joinings below need no
    // officer.
    tutorial::AllianceBasePB open;
    open.set_isautojoin(1);
    REQUIRE(kingdom.ask(leader, CTS_ALLIANCE_SET_AUTO_JOIN, open).result() == 0);
    REQUIRE(kingdom.order(member, CTS_ALLIANCE_APPLY, 0, aid) == 0);
    REQUIRE(kingdom.order(leader, CTS_ALLIANCE_APPOINT_ELITE, member.id) == 0);
    kingdom.give(member, objectCateID::LOYAL_POINT, 70);
    // Read after the first joining, so the welcome gift is already in it. If coming back paid once
    // more, the sum at the end would be higher.
    const double gold = kingdom.owned(member, objectCateID::GOLD);
    CHECK(kingdom.order(member, CTS_ALLIANCE_QUIT) == 0);
    CHECK(kingdom.order(member, CTS_ALLIANCE_APPLY, 0, aid) == 0);
    CHECK(kingdom.post(member) == 2509);
    CHECK(kingdom.owned(member, objectCateID::LOYAL_POINT) == 70);
    CHECK(kingdom.owned(member, objectCateID::GOLD) == gold);
}

TEST_CASE("lords whom nobody plays answer: officers admit, and one without an alliance takes an invitation")
{
    Kingdom kingdom{2};
    TestPlayer &player = kingdom[0], &leader = kingdom[1];
    // An alliance that none of the players here founded. It doesn't take the applicant in at once;
    // he is admitted only after some time has passed.
    constexpr std::int64_t closed = 1'900'002;
    CHECK(kingdom.order(player, CTS_ALLIANCE_APPLY, 0, closed) == 0);
    CHECK(kingdom.of(player) == 0);
    kingdom.host.pass(40s);
    CHECK(kingdom.of(player) == closed);

    const std::int64_t aid = kingdom.found(leader, "Newcomers", "NEW").aid();
    const auto near = leader.ask<tutorial::PersonListPB>(CMD_GAME_ALLIANCE, CTS_GET_NEIGHBOR, tutorial::PersonListPB{});
    REQUIRE(near.playerlistid_size() > 0);
    // He is no TestPlayer, so his alliance is later read from the database by his id.
    const PlayerId lord = near.playerlistid(0);
    CHECK(kingdom.order(leader, CTS_ALLIANCE_INVITE_PLAYER, lord) == 0);
    kingdom.host.pass(40s);
    CHECK(alliances::of(kingdom.host.host->db(), lord) == aid);
}

TEST_CASE("whoever is promoted or sent away gets a letter, whether he is there or not; who leaves by himself needs none")
{
    Kingdom kingdom{3};
    TestPlayer& leader = kingdom[0];
    const std::int64_t aid = kingdom.found(leader, "Letters", "LTR").aid();
    kingdom.place(kingdom[1], aid, 2509);
    kingdom.place(kingdom[2], aid, 2509);
    PlayerId away = 0;
    {
        // Lives only inside this block; afterwards his id is all that is left, and the orders
        // below concern somebody who is not there.
        TestPlayer member{kingdom.host, "away"};
        REQUIRE(member.login() == 0);
        away = member.id;
        kingdom.place(member, aid, 2509);
    }
    kingdom.host.pass(2min);
    // Counts the stored letters rather than what a player hears, which works for the absent one as
    // well.
    const auto letters = [&](PlayerId player) {
        auto row = kingdom.host.host->db().query("SELECT count(*) FROM mail WHERE player = ?", player);
        REQUIRE(row.step());
        return row.get<int>(0);
    };
    for (const PlayerId member : {kingdom[1].id, away}) {
        // Counted anew for each, since they may have got other letters before. The promotion and
        // the removal bring one each, hence two more.
        const int before = letters(member);
        CHECK(kingdom.order(leader, CTS_ALLIANCE_APPOINT_ELITE, member) == 0);
        CHECK(kingdom.order(leader, CTS_ALLIANCE_REMOVE_MEMBER, member) == 0);
        CHECK(alliances::of(kingdom.host.host->db(), member) == 0);
        CHECK(letters(member) == before + 2);
    }
    const int before = letters(kingdom[2].id);
    CHECK(kingdom.order(kingdom[2], CTS_ALLIANCE_QUIT) == 0);
    CHECK(letters(kingdom[2].id) == before);
}

TEST_CASE("who was sent away isn't invited back")
{
    Kingdom kingdom{2};
    const std::int64_t aid = kingdom.found(kingdom[0], "OpenDoor", "DOR").aid();
    // The list must hold something in any case, so a missing alliance means it was left out, not
    // that nothing was offered.
    const auto isOffered = [&] {
        const auto offers = kingdom[1].ask<tutorial::RankingListPB>(CMD_GAME_ALLIANCE, CTS_GET_JOIN_ALLIANCE_LIST, tutorial::RankingListPB{});
        CHECK(offers.rankinglist_size() > 0);
        return std::ranges::count(offers.rankinglist(), aid, &tutorial::RankingDataPB::allianceid) == 1;
    };
    CHECK(isOffered());
    // He is put in only to be thrown out again. Both times he asks he has no alliance, so the
    // removal is what makes the difference.
    kingdom.place(kingdom[1], aid, 2509);
    REQUIRE(kingdom.order(kingdom[0], CTS_ALLIANCE_REMOVE_MEMBER, kingdom[1].id) == 0);
    CHECK_FALSE(isOffered());
}

TEST_CASE("an alliance has room for fifty, and for five deputies")
{
    Kingdom kingdom{2};
    TestPlayer &leader = kingdom[0], &late = kingdom[1];
    const std::int64_t aid = kingdom.found(leader, "FullHouse", "FUL").aid();
    engine::Database& db = kingdom.host.host->db();
    // He asks while there is still room. The application has to outlast the refusal further down,
    // because it is agreed to a second time without being made again.
    CHECK(kingdom.order(late, CTS_ALLIANCE_APPLY, 0, aid) == 0);
    constexpr PlayerId stranger = 1'500'000;
    // Forty-nine rows and the leader make fifty. There are no logged-in players behind these ids;
    // the member rows are enough for the count.
    for (int i = 1; i < 50; ++i)
        db.run("INSERT INTO alliance_member (player, aid, post) VALUES (?, ?, 2509)", stranger + i, aid);
    // The first five become deputies and the sixth is refused, though he is a member like the
    // others.
    for (int i = 1; i <= 6; ++i)
        CHECK(kingdom.order(leader, CTS_ALLIANCE_APPOINT_VICEPRESIDENT, stranger + i) == (i <= 5 ? 0 : ErrDefine::Err_Rank_Full));
    CHECK(kingdom.order(leader, CTS_ALLIANCE_AGREE_APPLICATION, late.id) == ErrDefine::Err_Alliance_Full);
    // Number 49 was never promoted, so this frees a seat and no deputy's post. One seat is enough
    // for the same order to succeed.
    db.run("DELETE FROM alliance_member WHERE player = ?", stranger + 49);
    CHECK(kingdom.order(leader, CTS_ALLIANCE_AGREE_APPLICATION, late.id) == 0);
    CHECK(kingdom.of(late) == aid);
}

TEST_CASE("the herald calls once an hour, and new words don't wake him earlier")
{
    Kingdom kingdom{1};
    TestPlayer& leader = kingdom[0];
    kingdom.found(leader, "Heralds", "HER");
    const auto call = [&](int action, const std::string& words) {
        tutorial::AllianceRecruitPB wish;
        wish.set_content(words);
        return leader.ask<tutorial::AllianceRecruitPB>(CMD_ALLIANCE_MODULE, action, wish, action + 1);
    };
    CHECK(call(CTS_ALLIANCE_RECRUIT_SEND, "Room at the table").time() == 3600);
    CHECK(call(CTS_ALLIANCE_RECRUIT_SEND, "Room at the table").err() == ErrDefine::Err_Too_Early);
    // Ten of the sixty minutes are gone, so at most 3600 - 600 = 3000 seconds may be left. A
    // change of words that started the hour again would show more.
    kingdom.host.pass(10min);
    CHECK(call(CTS_ALLIANCE_RECRUIT_CHANGE_CONTENT, "Two chairs left").time() <= 3000);
    CHECK(call(CTS_ALLIANCE_RECRUIT_CHANGE_CONTENT, std::string(151, 'a')).err() == ErrDefine::Err_Text_Length);
    // Now 10 + 51 = 61 minutes have passed since the first call, but only 51 since the words were
    // changed. The last call therefore succeeds only if the change didn't restart the hour. The
    // content read before it shows that the text refused for its length replaced nothing.
    kingdom.host.pass(51min);
    CHECK(call(CTS_ALLIANCE_RECRUIT_DATA, "").content() == "Two chairs left");
    CHECK(call(CTS_ALLIANCE_RECRUIT_SEND, "Two chairs left").err() == 0);
}

TEST_CASE("a castle that has grown tall is worth gold to the alliance, once and at nobody's cost")
{
    Kingdom kingdom{3};
    kingdom.give(kingdom[0], objectCateID::GOLD, 1000);
    REQUIRE(kingdom.found(kingdom[0], "Feast", "FST").result() == 0);
    // Placed directly, so he joins without a gift and his gold rises below through the bag alone.
    kingdom.place(kingdom[1], kingdom.of(kingdom[0]), ranks[3]);
    const double gold = kingdom.owned(kingdom[0], objectCateID::GOLD);
    // Tells the listeners of a risen castle without building one. Three reports, with 15 given
    // twice, must leave a single bag.
    for (const int lv : {14, 15, 15})
        kingdom.host.host->perform(kingdom[0].id, [lv](Request& request) {
            for (const BuildingRisen* const listener : BuildingRisen::all())
                listener->tell(request, {Build_Cate::Build_Castle, 1}, lv);
        });
    // A count without groups gives a row even when the table is empty, so step() proves nothing
    // yet. Only the count of 1 makes sure that the bag's id beside it is real.
    auto bags = kingdom.host.host->db().query("SELECT bag, count(*) FROM red_bag_feast");
    REQUIRE(bags.step());
    REQUIRE(bags.get<int>(1) == 1);
    tutorial::RedPackRobPB wish;
    wish.set_id(bags.get<std::int64_t>(0));
    const auto rob = [&](TestPlayer& player) { return player.ask<tutorial::RedPackRobPB>(CMD_ROULETTE_MODULE, CTS_ROB_RED_PACK, wish).err(); };
    const double had = kingdom.owned(kingdom[1], objectCateID::GOLD);
    CHECK(rob(kingdom[1]) == 0);
    CHECK(kingdom.owned(kingdom[1], objectCateID::GOLD) > had);
    CHECK(rob(kingdom[2]) == ErrDefine::Err_Not_Member);
    // Compared with his gold before the castle rose: the bag was not filled out of his own purse.
    CHECK(kingdom.owned(kingdom[0], objectCateID::GOLD) == gold);
}
