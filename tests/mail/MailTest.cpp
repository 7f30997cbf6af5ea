/*
 * Follows letters and guest books from the host to the screen and back. Most cases write on the
 * host through onHost(), wait for the client to hear of it, then tap through the windows or ask
 * MailLogic and mailMgr() for the result. Rows that are written or deleted by plain SQL bypass the
 * messages to the client, so it learns of them only when it asks again, and several cases rely on
 * just that.
 */
#include "tests/game/TestScreen.h"

#include "app/component/global.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/chat/PlayerReviewController.h"
#include "app/controllers/mail/MailDetailController.h"
#include "app/controllers/mail/MailSendController.h"
#include "app/models/chat/CommentMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/mail/MailMgr.h"
#include "app/models/mail/MailTexts.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Windows.h"
#include "app/views/battle/TroopBattleSides.h"
#include "app/views/mail/ExampleLetters.h"
#include "app/views/mail/MailArmyLayer.h"
#include "engine/widget/ListView.h"
#include "host/core/Goods.h"
#include "host/mail/PostOffice.h"
#include "launcher/Launcher.h"

using namespace std::chrono_literals;

TEST_CASE("a gift arrives, is read and taken, and can be thrown away afterwards")
{
    TestScreen game;
    // Asks the host and not the client, so the gift counts only once it has really been booked.
    const auto goldOf = [&] { return game.onHost([](Request& request) { return Goods{request}.ownedCount(objectCateID::GOLD); }); };
    const double before = goldOf();
    game.host().perform(playerMgr().GetPlayerid(), [&](Request& request) {
        tutorial::Mail letter;
        letter.set_title("The harvest feast");
        letter.set_content("Take your share.");
        auto* const gold = letter.add_item();
        gold->set_key(objectCateID::GOLD);
        gold->set_value(250);
        mail::send(request, request.player, MessageType::MAIL_ITEM, letter);
    });
    game.wait(1s);
    // One new letter before it is opened and none afterwards: reading clears the mark, while the
    // letter stays until it is thrown away.
    CHECK(MailLogic::GetNewSize(MailType::NOTICE_MAIL) == 1);

    game.tap("btn_mail");
    game.wait(1s);
    game.tap("row_" + std::to_string(int(MailType::NOTICE_MAIL)));
    game.wait(1s);
    CHECK(game.text("lab_subtitle") == "The harvest feast");
    game.tap("mail_row");
    game.wait(1s);
    CHECK(MailLogic::GetNewSize(MailType::NOTICE_MAIL) == 0);
    game.tap("btn_take");
    game.wait(1s);
    // Compared with the amount from before, since a new player may already own gold.
    CHECK(goldOf() == before + 250);
    game.tap("btn_delect");
    game.wait(1s);
    CHECK(MailLogic::GetMailList(MailType::NOTICE_MAIL).empty());
}

TEST_CASE("whoever is consoled reads which attack has failed, and looks at that one")
{
    TestScreen game;
    // Bert stands for the player. His id goes to the army on the side he fights on: for "Dora"
    // against "Bert" that is the defender's, and the example report is made for that side, too.
    const auto fight = [&](int kind, const std::string& attacker, const std::string& defender) {
        game.onHost([&](Request& request) {
            const bool isOwn = attacker == "Bert";
            tutorial::MailBattleResultPB battle = exampleReport(!isOwn);
            battle.mutable_atkinfo()->set_name(attacker);
            battle.mutable_definfo()->set_name(defender);
            (isOwn ? battle.mutable_atkarmylist(0) : battle.mutable_defarmylist(0))->set_id(request.player);
            mail::reportBattle(request, kind, battle);
        });
    };
    fight(MessageType::MAIL_BATTLE_RESULT, "Bert", "Cleo");
    fight(MessageType::MAIL_BATTLE_MONSTER, "Bert", "Marsh Poachers");
    // This one comes last but is no attack of his. The layer must therefore pass over it, and over
    // the older fight with Cleo, and name the Marsh Poachers.
    fight(MessageType::MAIL_BATTLE_RESULT, "Dora", "Bert");
    game.wait(1s);
    game.open("LoseRewardLayer");
    CHECK(game.text("lab_battle").starts_with("Bert attacked Marsh Poachers"));
    game.tap("lose_reward/btn_get");
    game.wait(2s);
    CHECK(game.tree().find("Marsh Poachers") != std::string::npos);
}

TEST_CASE("what came last lies beside the boxes, and what nobody has read before the rest")
{
    TestScreen game;
    for (const char* const title : {"The first", "The second"})
        game.onHost([title](Request& request) {
            tutorial::Mail letter;
            letter.set_title(title);
            mail::send(request, request.player, MessageType::MAIL_ITEM, letter);
        });
    game.wait(1s);
    game.open("MailNewController");
    // Newest first while both are unread. Opening this one leaves only the older letter unread,
    // and that then moves ahead of it.
    REQUIRE(game.text("letter_0/lab_subtitle") == "The second");
    game.tap("letter_0/btn_letter");
    game.wait(1s);
    CHECK(MailLogic::GetNewSize(MailType::NOTICE_MAIL) == 1);
    game.back();
    game.wait(1s);
    CHECK(game.text("letter_0/lab_subtitle") == "The first");
    CHECK(game.text("letter_1/lab_subtitle") == "The second");
}

TEST_CASE("a box of 5,000 letters makes no more rows than one of ten")
{
    TestScreen game;
    constexpr int many = 5000;
    game.onHost([](Request& request) {
        tutorial::Mail letter;
        letter.set_title("The harvest feast");
        // One letter is sent the regular way and then copied 4,999 times in the table, which is
        // quicker than sending each and gives 5,000 in all.
        const std::int64_t first = mail::send(request, request.player, MessageType::MAIL_ITEM, letter);
        for (int i = 1; i < many; ++i)
            request.db().run("INSERT INTO mail (player, kind, time, letter) SELECT player, kind, time, letter FROM mail WHERE id = ?", first);
    });
    // The copies were never announced, so the client has to ask for them.
    mailMgr().requestFirstPages();
    game.wait(5s);
    REQUIRE(MailLogic::GetNewSize(MailType::NOTICE_MAIL) == many);

    game.open("MailController");
    auto& list = dynamic_cast<engine::ListView&>(game.find("list"));
    CHECK(list.count() == many);
    // The list counts all letters but keeps nodes only for the rows near the visible part, so
    // their number must not grow with the box.
    CHECK(list.rows().size() < 20);
    list.scrollToEnd();
    game.wait(1s);
    // The last letter has the index 4,999 and gets its row only when the list is scrolled there.
    CHECK(list.row(many - 1));
    CHECK(list.rows().size() < 20);
}

TEST_CASE("players write to each other, and whoever wrote into a guest book is read there")
{
    TestScreen game;
    // The second player exists only as a row on the host, with no client of her own.
    const std::int64_t own = playerMgr().GetPlayerid(), other = own + 1;
    game.onHost([other](Request& request) {
        request.db().run("INSERT INTO player (id, account, zone, name, cityName) VALUES (?, 'maren', 1, 'Lady Maren', 'Marenhold')", other);
    });
    gNavigationController->pushNew<MailSendController>(other);
    game.wait(1s);
    CHECK(game.text("lab_receive") == "Lady Maren");
    game.type("edit_title", "Bread");
    // The percent sign doesn't survive the input, which is why the text is expected without it
    // from here on.
    game.type("edit_content", "100% for the wolves");
    game.back();
    CHECK_FALSE(game.shows("btn_send"));
    gNavigationController->pushNew<MailSendController>(playerMgr().GetPlayerid());
    CHECK(game.text("edit_content").empty());  // what was begun is for another
    game.back();
    gNavigationController->pushNew<MailSendController>(other);
    // A draft is kept for its receiver: it was absent in the window for the other id and is back
    // in this one.
    CHECK(game.text("edit_content") == "100 for the wolves");
    game.wait(500ms);
    game.tap("btn_send");
    game.wait(1s);
    game.back();  // what is on its way is told
    CHECK_FALSE(game.shows("btn_send"));
    // Read from the host's table, because nobody is logged in as Maren to open the letter.
    game.onHost([other](Request& request) {
        auto row = request.db().query("SELECT letter FROM mail WHERE player = ?", other);
        REQUIRE(row.step());
        tutorial::Mail letter;
        letter.ParseFromString(row.get<std::string>(0));
        CHECK(letter.sender() == request.player);
        // Only the beginning is compared, so whatever may follow the typed text doesn't matter.
        CHECK(letter.content().starts_with("100 for the wolves"));
    });

    gNavigationController->pushNew<PlayerReviewController>(other);
    game.wait(1s);
    game.type("edit", "A fine gate!");
    game.wait(1s);
    CHECK(game.text("lab_content") == "A fine gate!");
}

TEST_CASE("a captured hero bears the name that his lord gave him")
{
    TestScreen game;
    const HeroItem& own = *heroMgr().GetSelfHeroItemListByType(HeroLine::Leader).front();
    tutorial::Mail letter;
    letter.set_messagetype(MessageType::MAIL_HERO_CAPTURED);
    auto& captured = *letter.mutable_herorelease();
    // The captured hero gets the very id of one that the player owns. A look-up by id alone would
    // find his own hero, so the name has to come from the letter.
    captured.mutable_heroid()->set_objectid(own.id().ObjectID);  // every lord's first hero has the same number
    captured.mutable_heroid()->set_privateid(own.id().PrivateID);
    captured.mutable_heroname()->set_flag(true);
    captured.mutable_heroname()->set_namestr("Brunhild");
    CHECK(textsOf(letter).content.find("Brunhild") != std::string::npos);
}

TEST_CASE("who taps a hero in a report reads the name that his lord gave him")
{
    TestScreen game;
    const ObjectId hero = heroMgr().GetSelfHeroItemListByType(HeroLine::Leader).front()->id();
    // Renaming uses up an item, so the player needs one before he can call NameHero().
    game.give(GoodsID::RenameHero, 1);
    game.wait(1s);
    heroMgr().NameHero(hero, "Brunhild");
    game.wait(1s);
    tutorial::MailArmyPB army = exampleLetters::battle()->battleresult().atkarmylist(0);
    // Player and hero are both put into the example army, so that the tapped icon stands for the
    // hero just renamed.
    army.set_id(playerMgr().GetPlayerid());
    setObjectId(army.mutable_troopdetaillist(0)->mutable_heroid(), hero);
    openWindow<MailArmyDetailsWin>(army);
    game.wait(1s);
    game.tap("icon_hero");
    CHECK(game.text("battlefield_tip/lab_name") == "Brunhild");
}

TEST_CASE("letters that the host has thrown away are gone here, too")
{
    TestScreen game;
    game.onHost([](Request& request) {
        tutorial::Mail letter;
        letter.set_title("The harvest feast");
        for (int i = 0; i < 30; ++i)
            mail::send(request, request.player, MessageType::MAIL_ITEM, letter);
    });
    game.wait(1s);
    auto& letters = mailMgr();
    REQUIRE(letters.letters(MailType::NOTICE_MAIL).size() == 30);
    // Deletes the oldest letters in the host's table without a word to the client.
    const auto forget = [&](int count) {
        game.onHost([count](Request& request) {
            request.db().run("DELETE FROM mail WHERE id IN (SELECT id FROM mail WHERE player = ? ORDER BY id LIMIT ?)", request.player, count);
        });
    };
    forget(1);
    // The list ends with the oldest letter, the very one that the host has just lost. Deleting it
    // must still remove it here: 30 - 1 = 29.
    letters.DeleteMail(MailType::NOTICE_MAIL, {letters.letters(MailType::NOTICE_MAIL).back()->mailid()});
    game.wait(1s);
    CHECK(letters.letters(MailType::NOTICE_MAIL).size() == 29);
    forget(20);
    letters.requestFirstPages();  // as at each midnight
    game.wait(1s);
    // Of 30 letters the host has lost 1 and then 20, so 9 are left, and the client must drop the
    // other 20 by itself.
    CHECK(letters.letters(MailType::NOTICE_MAIL).size() == 9);
    CHECK(MailLogic::GetNewSize(MailType::NOTICE_MAIL) == 9);
}

TEST_CASE("an insult can be taken out of one's own guest book, and only there")
{
    TestScreen game;
    game.onHost([](Request& request) {
        // The same writer leaves one comment in the player's book and one in his neighbour's,
        // numbered 1 and 2 in a table that was empty.
        for (const PlayerId owner : {request.player, request.player + 1})
            request.db().run("INSERT INTO comment (player, writer, time, text) VALUES (?, ?, 0, 'Your wall is crooked.')", owner, request.player + 2);
    });
    const auto left = [&] { return game.host().db().value<int>("SELECT count(*) FROM comment"); };
    game.open("PlayerReviewController");
    game.tap("btn_remove");
    game.wait(1s);
    game.tap("btn_sure");
    game.wait(1s);
    CHECK_FALSE(game.shows("guest_book_row"));
    CHECK(left() == 1);
    // Sent past the window, which offers no such button: comment 2 is in the neighbour's book, so
    // the host must refuse, and the count stays at 1.
    commentMgr().DelComment(2);
    game.wait(1s);
    CHECK(left() == 1);
}

TEST_CASE("a mailbox reports how it loads, for accounts that the settings name")
{
    std::vector<std::string> reports;
    TestGame game;
    HttpCmd::useService([&](const std::string& address) {
        // Catches the reports on their way out. They are cleared before each load, so load()
        // returns only those of its own round.
        reports.push_back(address);
        return HttpCmd::Reply{200, ""};
    });
    auto& letters = mailMgr();
    const auto load = [&] {
        reports.clear();
        letters.requestFirstPages();
        game.advance(1s);
        return reports.size();
    };
    global.openid = "anna";
    CHECK(load() == 0);
    // Accounts are separated by commas; the player's own stands second here, so the whole list has
    // to be searched.
    Launcher::setSetting("mailReports", "berta,anna");
    CHECK(load() == 2);  // and the letters that are kept
    Launcher::setSetting("mailReports", "");
}

TEST_CASE("a letter that the host throws away closes while somebody reads it")
{
    TestScreen game;
    game.onHost([](Request& request) {
        tutorial::Mail letter;
        letter.set_title("The harvest feast");
        mail::send(request, request.player, MessageType::MAIL_ITEM, letter);
    });
    game.wait(1s);
    auto& letters = mailMgr();
    // The window holds the letter itself, not a place in the list, and has to notice on its own
    // when that letter is gone.
    gNavigationController->pushNew<MailDetailController>(letters.letters(MailType::NOTICE_MAIL).front());
    game.wait(1s);
    CHECK(game.shows("btn_colect"));
    game.onHost([](Request& request) { request.db().run("DELETE FROM mail WHERE player = ?", request.player); });
    letters.requestFirstPages();  // as at each midnight
    game.wait(1s);
    CHECK_FALSE(game.shows("btn_colect"));
}
