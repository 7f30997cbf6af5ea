/*
 * Follows a player through life with alliances: founding, invitations, applications, offices,
 * dismissal, and the board where members write. He acts by taps and typing on the client, while
 * other lords act through orders or changes made on the host, most of them in the name of hedda,
 * who leads hearthAndHome. News from the host arrives later, so a wait stands between an action
 * and its check. AllianceScreen starts him on the page for those without an alliance; cases that
 * have no use for that page start from a plain TestScreen.
 */
#include "tests/game/TestScreen.h"

#include "app/constant/BuildCate.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/AllianceWishes.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/mail/MailSendController.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/alliance/AllianceBoardMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "host/alliance/Alliances.h"
#include "host/city/Construction.h"
#include "host/core/Goods.h"
#include "host/core/Orders.h"

using namespace std::chrono_literals;

namespace {

constexpr PlayerId hedda = 1'910'001;  // leads an alliance that takes everybody
constexpr std::int64_t hearthAndHome = 1'900'001;

PlayerId player()
{
    return playerMgr().GetPlayerid();
}

struct AllianceScreen : TestScreen {
    AllianceScreen()
    {
        open("AllianceCreateController");
        tap("btn_start");  // what an alliance brings
        wait(1s);
    }
    // Gives an alliance order in the name of lord, concerning pid. The host has to accept it,
    // which is the result 0, and the second afterwards lets the news reach the client.
    void order(PlayerId lord, int action, PlayerId pid)
    {
        host().perform(lord, [&](Request& request) {
            tutorial::AllianceBasePB wish;
            wish.set_pid(pid);
            CHECK(orders::give(request, CMD_GAME_ALLIANCE, action, wish) == 0);
        });
        wait(1s);
    }
};

}

TEST_CASE("a player founds an alliance as soon as name and tag can be had, invites a neighbour and makes him his successor")
{
    AllianceScreen game;
    game.tap("btn_2");
    game.wait(1s);
    game.type("edit_name", "HearthAndHome");
    game.type("edit_sign", "LUX");
    game.wait(1s);
    // The name is already in use, so the page refuses before anything is ordered; a different name
    // alone sets the button free.
    CHECK_FALSE(game.reachable("btn_create"));
    CHECK(game.text("lab_name_notice") == textOf("alliance_name_repeat"));
    game.type("edit_name", "LastLantern");
    game.wait(1s);
    CHECK(game.reachable("btn_create"));
    game.tap("btn_create");
    game.wait(6s);
    CHECK(game.text("alliance_page/lab_name") == "(LUX) LastLantern");
    CHECK(allianceBaseMgr().GetPlayerPos() == PositionNum::AORG_APOS_PRESIDENT);
    CHECK(otherMgr().GetPlayerData().player->alliancetay() == "LUX");

    game.tap("btn_manage");
    game.wait(1s);
    const auto isOpen = [] { return allianceBaseMgr().GetAllianceInfo()->info.isautojoin() != 0; };
    // Both values are taken before the first tap, so the switch is tried there and back: if it was
    // open, the first tap has to close it and the second to open it, and the alliance ends as it
    // began.
    for (const bool before : {isOpen(), !isOpen()}) {
        game.tap("entry_7/check_open");
        game.wait(1s);
        CHECK(isOpen() != before);
    }
    game.tap("entry_1");
    game.wait(1s);
    game.tap("btn_act_1");
    // The invited neighbour takes his time to answer, hence the long wait.
    game.wait(40s);
    REQUIRE(allianceBaseMgr().GetAllianceInfo()->memberlist->size() == 2);
    const auto& members = *allianceBaseMgr().GetAllianceInfo()->memberlist;
    // The list promises no order, so the lord is whichever of the two isn't the player. His number
    // is copied, since later pages may bring a new list.
    const PlayerId lord = members[0].pid() == player() ? members[1].pid() : members[0].pid();

    game.open("AllianceMemberController");
    game.tap("row_" + std::to_string(lord) + "/btn_act_1");
    game.wait(1s);
    game.tap("btn_up");
    game.wait(1s);
    CHECK(allianceBaseMgr().GetPlayerInfo(lord)->post() == PositionNum::AORG_APOS_ELITE);
    game.open("AllianceDemiseController");
    game.tap("row_" + std::to_string(lord) + "/btn_act_1");
    game.wait(1s);
    game.tap("btn_sure");
    game.wait(1s);
    // Handing over makes the founder a plain member; he doesn't keep an office beside his
    // successor.
    CHECK(allianceBaseMgr().GetPlayerPos() == PositionNum::AORG_APOS_MEMBER);
    CHECK(allianceBaseMgr().GetAllianceInfo()->info.presidentid() == lord);
}

TEST_CASE("whoever is sent away is told so, and finds the way to other alliances")
{
    AllianceScreen game;
    game.tap("row_1900001/btn_act_1");
    game.wait(6s);
    REQUIRE(allianceBaseMgr().GetAllianceID() == hearthAndHome);
    CHECK(game.shows("btn_members"));
    CHECK_FALSE(game.shows("btn_applications"));
    game.order(hedda, CTS_ALLIANCE_APPOINT_VICEPRESIDENT, player());
    // The page was open when he was promoted, and has to show the new entry without being opened
    // again.
    CHECK(game.shows("btn_applications"));
    const auto fund = [] { return playerMgr().GetGoodsCount(objectCateID::ALLIANCE_FUND); };
    CHECK(fund() > 0);
    game.order(hedda, CTS_ALLIANCE_REMOVE_MEMBER, player());
    CHECK(allianceBaseMgr().GetAllianceID() == 0);
    // The fund belongs to membership and is taken from the client's goods together with the
    // alliance.
    CHECK(fund() == 0);
    CHECK(otherMgr().GetPlayerData().player->aid() == 0);
    game.tap("btn_sure");
    game.wait(1s);
    CHECK_FALSE(game.shows("btn_members"));
}

TEST_CASE("whoever is sent away reads so on whatever page of his friends he stands, and once")
{
    AllianceScreen game;
    // Dismisses him on whatever page is open. The message must be there, and a single tap must end
    // it: a second one would still show its button.
    const auto sendAway = [&] {
        game.order(hedda, CTS_ALLIANCE_REMOVE_MEMBER, player());
        CHECK(game.tree().find(textOf("alliance_beremove_notify")) != std::string::npos);
        game.tap("btn_sure");
        game.wait(1s);
        CHECK_FALSE(game.shows("btn_sure"));
    };
    // Goes back to the main screen first, so that each round starts without leftovers, and lets
    // him in on the host without any application.
    const auto join = [&] {
        functionCommon::popToMain();
        game.onHost([](Request& request) { alliances::admit(request, request.player, hearthAndHome); });
        game.wait(2s);
    };
    game.onHost([](Request& request) { city::place(request, Build_Cate::Build_WarHalls, 9, 901); });
    join();
    game.open("AllianceViewController");
    game.open("PalaceOfWarController");
    sendAway();
    // Here the page was reached from that of the alliance, and both have to go.
    CHECK(gNavigationController->GetLayerLength() == 0);
    join();
    game.open("PalaceOfWarController");
    sendAway();
    // Opened by itself, the same page may stay, and offers the way to an alliance instead.
    CHECK(game.shows("btn_alliance"));
    join();
    functionCommon::openFor(TalkWish{ChatType::UNION_CHAT});
    game.wait(1s);
    sendAway();
    CHECK(game.shows("btn_start"));  // what an alliance brings
    game.tap("btn_start");
    join();
    game.open("AllianceShopController");
    // Leaves the window of an article open, so that a dismissal finds more than a page to close.
    game.tap("row_121000");
    REQUIRE(game.shows("btn_buy"));
    sendAway();
    CHECK_FALSE(game.shows("btn_buy"));  // nor does a window stay behind
}

TEST_CASE("whoever writes a letter ends it before his alliance begins or ends on the display")
{
    AllianceScreen game;
    // Opens a letter to hedda and begins it; the text serves as proof that the page hasn't been
    // built anew.
    const auto write = [&] {
        gNavigationController->pushNew<MailSendController>(hedda);
        game.wait(1s);
        game.type("edit_content", "Dear Hedda");
    };
    write();
    game.onHost([](Request& request) { CHECK(alliances::admit(request, request.player, hearthAndHome) == 0); });
    game.wait(2s);
    REQUIRE(allianceBaseMgr().GetAllianceID() == hearthAndHome);
    // The alliance has already begun for the client, but the letter stays as it is. Only on his
    // return does the page beneath show it.
    CHECK(game.text("edit_content") == "Dear Hedda");
    game.back();
    game.wait(1s);
    CHECK(game.shows("btn_members"));

    write();
    game.order(hedda, CTS_ALLIANCE_REMOVE_MEMBER, player());
    game.tap("btn_sure");
    game.wait(1s);
    // The end of an alliance has to be just as patient: he confirms the message, and his words are
    // still there.
    CHECK(game.text("edit_content") == "Dear Hedda");
    game.back();
    game.wait(1s);
    CHECK_FALSE(game.shows("btn_members"));
}

TEST_CASE("who is invited hears of it wherever he is, and who decides it hears who wants in")
{
    AllianceScreen game;
    // Leaves the page of alliances, so the invitation has to find him elsewhere.
    game.back();
    game.order(hedda, CTS_ALLIANCE_INVITE_PLAYER, player());
    CHECK(game.text("panel_toast/lab_desc") == textOf("alliance_news_invited"));
    game.tap("panel_toast");
    game.wait(1s);
    game.tap("btn_start");  // what an alliance brings
    game.wait(1s);
    const std::string invitation = "row_" + std::to_string(hearthAndHome);
    CHECK(game.shows(invitation + "/btn_act_1"));
    const std::string before = game.text(invitation + "/lab_member_count");
    game.back();

    // Somebody else leaves while the page is closed. Opened again, it must ask for the number of
    // members and not repeat the old one.
    game.onHost([](Request& request) { alliances::leave(request, hedda + 1); });
    game.open("AllianceCreateController");
    game.tap("btn_start");
    game.wait(1s);
    CHECK(game.text(invitation + "/lab_member_count") != before);
    game.back();

    game.onHost([](Request& request) {
        CHECK(alliances::admit(request, request.player, hearthAndHome) == 0);
        // Applications are the business of officers, so he needs an office before he can hear of
        // one.
        alliances::promote(request, request.player, PositionNum::AORG_APOS_VICEPRESIDENT);
    });
    // Gives the toasts of his own admission time to pass; otherwise one of them could be taken for
    // the news of an applicant.
    game.wait(20s);
    REQUIRE_FALSE(game.shows("panel_toast"));
    game.onHost([](Request& request) {
        request.db().run("INSERT INTO alliance_wish (player, aid, isInvited) VALUES (?, ?, 0)", hedda + 54, hearthAndHome);
        // A row written straight into the table tells nobody, so the officers are notified by
        // hand.
        alliances::notify(request, hearthAndHome, AllianceNotifyEnum::Notify_BeApply, hedda + 54);
    });
    game.wait(1s);
    CHECK(game.text("panel_toast/lab_desc") == textOf("alliance_news_applied"));
    CHECK(game.text("panel_toast/lab_title") == otherMgr().GetPlayerData(hedda + 54).player->playername());
    game.tap("panel_toast");
    game.wait(1s);
    CHECK(game.shows("row_" + std::to_string(hedda + 54) + "/btn_act_2"));  // "Accept"
}

TEST_CASE("however often something is new at the alliance, its member keeps his own time")
{
    AllianceScreen game;
    game.onHost([](Request& request) { CHECK(alliances::admit(request, request.player, hearthAndHome) == 0); });
    // Lets the questions that follow from joining run out before counting begins.
    game.wait(20s);
    int asked = 0;
    // Counts how often the client asks for the applicants; the function stands in for the host's
    // own answer.
    game.host().answerInstead(CTS_ALLIANCE_GET_APPLYLIST, [&](Request&, CommandMessage&) { ++asked; });
    // A hundred pieces of news in ten seconds may lead to six to nine questions, so the client has
    // to gather them instead of asking for each.
    for (int i = 0; i < 100; ++i) {
        game.onHost([](Request& request) { alliances::notify(request, hearthAndHome, AllianceNotifyEnum::Notify_BeApply, hedda + 54); });
        game.wait(100ms);
    }
    CHECK(asked > 5);
    CHECK(asked < 10);
    // The last news isn't lost.
    const int before = asked;
    // News that came during a pause is still owed a question, which has to follow without another
    // notice.
    game.wait(5s);
    CHECK(asked > before);
}

TEST_CASE("an alliance is found by the beginning of its name")
{
    AllianceScreen game;
    game.type("edit_name", "raven");
    game.tap("btn_search");
    game.wait(1s);
    CHECK(game.shows("row_1900007"));
    CHECK_FALSE(game.shows("row_1900001"));
}

TEST_CASE("an application waits for an officer and can be taken back")
{
    AllianceScreen game;
    // The tag leads to the same alliance that "raven" finds above.
    game.type("edit_name", "RVN");
    game.tap("btn_search");
    game.wait(1s);
    game.tap("row_1900007/btn_act_1");
    game.wait(5s);
    game.tap("btn_3");
    game.wait(1s);
    CHECK(allianceBaseMgr().GetPlayerApplyList().size() == 1);
    game.tap("row_1900007/btn_act_2");
    // As long as an invited neighbour was given to come, so an officer who was still going to
    // accept would have done it by now. Taking back has to hold.
    game.wait(40s);
    CHECK(allianceBaseMgr().GetPlayerApplyList().empty());
    CHECK(allianceBaseMgr().GetAllianceID() == 0);
}

TEST_CASE("a new name costs an item, a new badge nothing")
{
    AllianceScreen game;
    // Founds the alliance by a direct call with badge 2050, so that one step to the left must give
    // 2049.
    allianceBaseMgr().CreateAlliance("LastLantern", "LUX", 2050, 1000, 0);
    game.wait(6s);
    game.open("AllianceRenameController");
    game.tap("btn_left");
    game.tap("btn_create");
    // A short wait, because the tip is to be read while it is still on the display.
    game.wait(300ms);
    CHECK(game.tree().find(textOf("tip_change_success")) != std::string::npos);
    game.wait(1s);
    CHECK(allianceBaseMgr().GetAllianceInfo()->info.topurl() == 2049);
    // Exactly one item is given, so a count of zero at the end shows that the name was paid for,
    // and paid once.
    game.host().perform(player(), [](Request& request) { Goods{request}.change(GoodsID::AllianceRename, 1); });
    game.wait(5s);
    game.type("edit_name", "FirstLantern");
    game.wait(1s);
    game.tap("btn_create");
    game.wait(1s);
    game.tap("btn_use");
    game.wait(1s);
    CHECK(allianceBaseMgr().GetAllianceInfo()->info.name() == "FirstLantern");
    CHECK_FALSE(game.shows("btn_create"));  // the page closes, and nobody pays twice for one name
    CHECK(playerMgr().GetGoodsCount({GoodsID::AllianceRename, 0}) == 0);
    // What others read about him comes from different data than the alliance page, and has to
    // follow the new name too.
    CHECK(otherMgr().GetPlayerData().player->alliancename() == "FirstLantern");
}

TEST_CASE("one of the alliances with open doors is recommended to whoever has none")
{
    TestScreen game;
    allianceBaseMgr().joinAlliance();
    game.wait(2s);
    REQUIRE(game.shows("alliance_recommendation"));
    game.tap("alliance_recommendation/btn_join");
    game.wait(5s);
    CHECK(allianceBaseMgr().GetAllianceID() != 0);
}

TEST_CASE("whoever closes the window of an alliance isn't asked again in the same visit")
{
    TestScreen game;
    allianceBaseMgr().joinAlliance();
    game.wait(2s);
    REQUIRE(game.shows("alliance_recommendation"));
    game.back();
    // The same call that brought the window a moment ago has to remain without effect now.
    allianceBaseMgr().joinAlliance();
    game.wait(2s);
    CHECK_FALSE(game.shows("alliance_recommendation"));
}

TEST_CASE("whoever is refused by an alliance hears of it")
{
    AllianceScreen game;
    game.back();
    game.onHost([](Request& request) {
        // The application is put straight into the table, so that hedda's order finds something to
        // refuse.
        request.db().run("INSERT INTO alliance_wish (player, aid, isInvited) VALUES (?, ?, 0)", request.player, hearthAndHome);
    });
    game.order(hedda, CTS_ALLIANCE_REJECT_APPLICATION, player());
    CHECK(game.text("panel_toast/lab_desc") == textOf("alliance_news_refused"));
}

TEST_CASE("whoever has been barred from a board reads so before he writes")
{
    TestScreen game;
    functionCommon::openFor(AllianceBoardWish{hearthAndHome});
    game.wait(1s);
    game.tap("btn_send");
    game.wait(1s);
    CHECK(game.shows("btn_check"));
    game.back();
    // He is barred while the board is still open, so the button can't rely on what it was allowed
    // before.
    game.onHost([](Request& request) { request.db().run("INSERT INTO alliance_barred (aid, player) VALUES (?, ?)", hearthAndHome, request.player); });
    game.tap("btn_send");
    game.wait(1s);
    CHECK_FALSE(game.shows("btn_check"));
    CHECK(game.tree().find(textOf("tip_error_be_screened")) != std::string::npos);
}

TEST_CASE("of anybody one can learn in which alliance he is, and who else is there")
{
    TestScreen game;
    auto& alliances = allianceBaseMgr();
    // The first question about a stranger returns nothing, because it only sets off the request;
    // the answer can be read after the wait.
    CHECK_FALSE(alliances.GetAllianceInfo(hedda));  // it asks
    game.wait(1s);
    REQUIRE(alliances.GetAllianceInfo(hedda));
    CHECK(alliances.GetAllianceID(hedda) == hearthAndHome);
    // The members don't come with the alliance itself and have to be asked for separately.
    alliances.ReqAllianceMemberList(hedda);
    game.wait(1s);
    CHECK(alliances.GetAllianceInfo(hedda)->memberlist->size() > 3);
    CHECK_FALSE(alliances.GetAllianceInfo(player()));
    CHECK(alliances.GetAllianceID(player()) == 0);
    alliances.Refresh();  // somebody else logs in
    CHECK_FALSE(alliances.GetAllianceID(hedda));
}

TEST_CASE("whoever comes back to a board finds all that was posted meanwhile")
{
    AllianceScreen game;
    game.onHost([](Request& request) { CHECK(alliances::admit(request, request.player, hearthAndHome) == 0); });
    // Posts in the name of hedda through the host's orders, as another player's client would.
    const auto post = [&](int count) {
        for (int i = 0; i < count; ++i)
            game.host().perform(hedda, [&](Request& request) {
                tutorial::AllianceMessageBoardPB wish;
                wish.set_allianceid(hearthAndHome);
                wish.set_content("News");
                CHECK(orders::give(request, CMD_ALLIANCE_MODULE, CTS_LEAVE_A_ALLIANCE_MESSAGE, wish) == 0);
            });
    };
    auto& boards = allianceBoardMgr();
    // Loads four times and waits after each, so that posts spread over several pages are counted
    // together.
    const auto readAll = [&] {
        for (int page = 0; page < 4; ++page) {
            boards.LoadAllianceMessageBoard(hearthAndHome, true);
            game.wait(300ms);
        }
        return boards.AllianceMessageList(hearthAndHome).size();
    };
    post(3);
    game.open("AllianceReviewController");
    CHECK(readAll() == 3);
    post(14);
    game.wait(21s);  // it is still open, and a whole page is new
    // 3 + 14 = 17: the new posts mustn't push out the old ones, nor leave a gap between the pages.
    CHECK(readAll() == 17);
    const auto ages = [&] {
        const auto& posts = boards.AllianceMessageList(hearthAndHome);
        return std::pair{posts.front().interval(), posts.back().interval()};
    };
    const auto [newest, oldest] = ages();
    game.wait(10min);
    // Ten minutes are 600 seconds, so both ages must have grown by at least 500.
    CHECK(ages().first >= newest + 500);
    // The oldest post has to grow older as well, or its age would be stuck at the moment it was
    // loaded.
    CHECK(ages().second >= oldest + 500);  // though only the newest page has come again
}
