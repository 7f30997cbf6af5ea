/*
 * Follows letters from sending to deletion: gifts that must be given once, reports that differ by
 * reader, and limits on age and number. Mailbox puts letters straight into the host and asks about
 * them as a client would. Battlefield builds on it with two more players and a battle that each
 * case completes before report sends it out. Most checks read the client's answers, since these
 * show what a player really gets to see. The case about a stopping host keeps its world in a file,
 * because it has to survive a restart.
 */
#include "TestCity.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/objectCateID.h"
#include "host/chat/Chat.h"
#include "host/core/Goods.h"
#include "host/mail/PostOffice.h"
#include "proto/AllianceMessageBoardPB.pb.h"
#include "tests/TemporaryFolder.h"

#include <filesystem>

namespace {

struct Mailbox : TestCity {
    // Returns the id of the letter, by which the client names it in later questions.
    std::int64_t gift(int gold)
    {
        return ask([&](Request& request) {
            tutorial::Mail letter;
            letter.set_title("For you");
            auto* const item = letter.add_item();
            item->set_key(objectCateID::GOLD);
            item->set_value(gold);
            return mail::send(request, player.id, MessageType::MAIL_ITEM, letter);
        });
    }
    double gold() { return owned(objectCateID::GOLD); }
    // Reads every answer as a list of letters. Questions that are answered with a single Mail go
    // through player.ask instead.
    template <class Wish>
    auto askMail(int question, const Wish& wish)
    {
        return player.ask<tutorial::MailList>(CMD_GAME_MAIL, question, wish);
    }
};

// The player has beaten Ben; Carla had no part in it, or a small one.
struct Battlefield : Mailbox {
    // The members are built after the base classes, so the city can already serve as their host
    // here.
    TestPlayer ben{*this, "ben"}, carla{*this, "carla"};
    tutorial::MailBattleResultPB battle;

    // Both sides stand in the battle twice, as its heads and in the lists of armies. Carla is in
    // neither list; a case that needs her adds her.
    Battlefield()
    {
        REQUIRE(ben.login() == 0);
        REQUIRE(carla.login() == 0);
        battle.set_win(true);
        battle.mutable_atkinfo()->set_id(player.id);
        battle.mutable_definfo()->set_id(ben.id);
        battle.mutable_definfo()->set_name("Ben");
        battle.add_atkarmylist()->set_id(player.id);
        battle.add_defarmylist()->set_id(ben.id);
    }
    // Sends the battle as it stands at this moment, so changes to it must come before the call.
    void report()
    {
        host->perform(player.id, [&](Request& request) { mail::reportBattle(request, MessageType::MAIL_BATTLE_RESULT, battle); });
    }
};

}

TEST_CASE("what a letter holds is given once, and the letter stays until then")
{
    Mailbox city;
    const std::int64_t id = city.gift(50);
    CHECK(city.askMail(CTS_MAIL_GET_NEW_MAIL_SIZE, tutorial::MailList{}).size() == 1);
    const double before = city.gold();

    tutorial::MailList wish;
    wish.add_mail()->set_mailid(id);
    // The answer lists the letters that were deleted. An empty list means that the letter was kept
    // because of its gift.
    CHECK(city.askMail(CTS_MAIL_DEL_MAIL, wish).mail_size() == 0);

    tutorial::Mail letter;
    letter.set_mailid(id);
    // A client that never got its answer asks again and must not see an error. The second call
    // succeeds as well, yet the gold below has grown by 50 and not by 100.
    for (int i = 0; i < 2; ++i)  // the second time as after a lost answer
        CHECK(city.player.ask<tutorial::Mail>(CMD_GAME_MAIL, CTS_MAIL_GET_ITEM_MAIL, letter).err() == 0);
    CHECK(city.gold() == before + 50);
    CHECK(city.askMail(CTS_MAIL_DEL_MAIL, wish).mail_size() == 1);
}

TEST_CASE("a kept letter outlives the one it was copied from, and gives nothing")
{
    Mailbox city;
    const std::int64_t id = city.gift(5);
    tutorial::Mail letter;
    letter.set_mailid(id);
    const auto kept = city.askMail(CTS_MAIL_COLLECT_MAIL, letter);
    REQUIRE(kept.mail_size() == 1);
    // The copy counts as already taken from the start, though the original still holds its gift.
    // Otherwise the same gold could be had twice.
    CHECK(kept.mail(0).attachmentstatus() == AttachmentStatus::PROCESSOR);
    // Empties the original first, as a box doesn't give up letters that still hold something.
    city.askMail(CTS_MAIL_GETITEM_ALL_MAIL, tutorial::MailList{});
    tutorial::MailList box;
    box.set_type(MailType::NOTICE_MAIL);
    CHECK(city.askMail(CTS_MAIL_DEL_ALL_MAIL, box).mail_size() >= 1);
    CHECK(city.askMail(CTS_MAIL_GET_COLLECT_MAIL_LIST, tutorial::MailList{}).mail_size() == 1);
}

TEST_CASE("players write to each other under their own name only")
{
    Mailbox city;
    TestPlayer friendly{city, "friend"};
    REQUIRE(friendly.login() == 0);
    tutorial::Mail letter;
    letter.set_title("Hello");
    letter.set_content("100% true");
    // The writer claims to be somebody else. The host must put in the id of the player who really
    // sends, which the notice is checked for below.
    letter.set_sender(friendly.id);
    letter.add_receiver(friendly.id);
    // Refers to the letter instead of copying it, so each call sends the title and receivers as
    // they are by then.
    const auto send = [&] { return city.player.ask<tutorial::Mail>(CMD_GAME_MAIL, CTS_MAIL_SEND_MAIL, letter).err(); };
    CHECK(send() == 0);
    friendly.waitFor(STC_NOTICE_NEW_MAIL);
    const auto news = friendly.all<tutorial::MailList>(STC_NOTICE_NEW_MAIL);
    CHECK(news.back().mail(0).sender() == city.player.id);

    // Whom one has blocked writes in vain, and doesn't learn of it.
    tutorial::AllianceMessageBoardPB stranger;
    stranger.set_playerid(city.player.id);
    friendly.ask<tutorial::AllianceMessageBoardPB>(CMD_COMMENTS_MODULE, CTS_ADD_COMMENTS_BLACKLIST, stranger);
    // Forgets the notice of the first letter, so that any found below would belong to the blocked
    // one.
    friendly.heard.clear();
    CHECK(send() == 0);
    city.turn();
    friendly.listen();
    CHECK(friendly.all<tutorial::MailList>(STC_NOTICE_NEW_MAIL).empty());
    // A title of nothing but blanks counts as empty.
    letter.set_title("  ");
    CHECK(send() == ErrDefine::Err_Text_Length);
    letter.set_title("Hello");
    // The friend is still among the receivers. One unknown receiver is enough to refuse the whole
    // letter.
    letter.add_receiver(77);
    CHECK(send() == ErrDefine::Err_Not_Found_Player);
}

TEST_CASE("each side reads of a battle from its own side, and others only what was shared")
{
    Battlefield city;
    // Carla now fights beside the player, and each of the two armies brings home 100 food.
    city.battle.add_atkarmylist()->set_id(city.carla.id);
    for (int i = 0; i < 2; ++i) {
        auto* const found = city.battle.mutable_atkarmylist(i)->add_foundlist();
        found->set_key(objectCateID::FOOD);
        found->set_value(100);
    }
    city.report();
    const auto reportOf = [&](TestPlayer& reader) {
        tutorial::MailList wish;
        return reader.ask<tutorial::MailList>(CMD_GAME_MAIL, CTS_MAIL_GET_MAIL_LIST, wish).mail(0);
    };
    const tutorial::Mail won = reportOf(city.player), lost = reportOf(city.ben);
    CHECK(won.battleresult().win());
    CHECK(won.battleresult().armycate() == 0);
    CHECK_FALSE(lost.battleresult().win());
    // The same battle is told twice: the attacker reads a victory with side 0, the defender a
    // defeat with side 1.
    CHECK(lost.battleresult().armycate() == 1);
    CHECK(lost.battleresult().definfo().has_pos());
    CHECK(won.battleresult().resourcelist(0).value() == 100);  // his own share
    // The loser reads what all attackers took together, 100 + 100, while the winner reads his own
    // 100.
    CHECK(lost.battleresult().resourcelist(0).value() == 200);

    tutorial::Mail wish;
    wish.set_mailid(won.mailid());
    // A shared report is named by its letter and by the player who owns that letter, here the
    // winner.
    wish.add_receiver(city.player.id);
    const auto readShared = [&] { return city.carla.ask<tutorial::Mail>(CMD_GAME_MAIL, CTS_READ_SHARE_BATTLE_MAIL, wish); };
    // Having fought in the battle doesn't entitle Carla to read another player's letter; it has to
    // be shared first.
    CHECK(readShared().err() == ErrDefine::Err_Report_Gone);

    const auto share = [&](const std::string& content, PlayerId receiver = 0) {
        tutorial::ChatDataPB line;
        line.set_content(content);
        line.set_chattype(receiver ? ChatType::PERSONAL_CHAT : ChatType::COUNTRY_CHAT);
        line.set_receiver(receiver);
        // Runs the check of the chat kind for battle reports. It may rewrite the line, which is
        // why the line itself comes back; an empty one means that the check refused it.
        return city.ask([&](Request& request) {
            for (const ChatKind* kind : ChatKind::all())
                if (kind->kind == ChatCate::Chat_SharePVPBattleRecord && kind->check(request, line))
                    return line;
            return tutorial::ChatDataPB{};
        });
    };
    CHECK(share(std::to_string(lost.mailid())).content().empty());  // somebody else's
    const std::string id = std::to_string(won.mailid());
    CHECK_FALSE(share(id, city.ben.id).content().empty());
    CHECK(readShared().err() == ErrDefine::Err_Report_Gone);  // it was told to Ben alone
    // The values behind the id are made up by the client. The check replaces them from the report,
    // so 0,1,4711 turns into 1,0 and Ben's id.
    const auto line = share(id + ",0,1,4711");
    CHECK(line.content() == id + ",1,0," + std::to_string(city.ben.id));
    CHECK(line.otherplayername() == "Ben");

    tutorial::MailList all;
    all.add_mail()->set_mailid(won.mailid());
    // The owner deletes his letter, but whoever was shown the report can still open it.
    city.askMail(CTS_MAIL_DEL_MAIL, all);
    CHECK(readShared().battleresult().definfo().id() == city.ben.id);
}

TEST_CASE("what a stormed city has lost stands in its lord's letter, not in those of his guests")
{
    Battlefield city;
    city.battle.add_defarmylist()->set_id(city.carla.id);
    // Stands for one building lost. Ben, as the city's lord, must find it in his letter; Carla
    // only has troops there.
    city.battle.add_buildlist()->set_value(1);
    city.report();
    const auto losses = [](TestPlayer& reader) {
        return reader.ask<tutorial::MailList>(CMD_GAME_MAIL, CTS_MAIL_GET_MAIL_LIST, tutorial::MailList{}).mail(0).battleresult().buildlist_size();
    };
    CHECK(losses(city.ben) == 1);
    CHECK(losses(city.carla) == 0);
}

TEST_CASE("a gift comes exactly once, wherever the host stops while it is taken")
{
    constexpr int mostTurns = 5;
    // Stops the host after 0 to 5 updates, so the break falls at different points between the
    // question's arrival and its answer.
    for (int turns = 0; turns <= mostTurns; ++turns) {
        // The world lies in a file, so the restarted host finds it again. The folder is declared
        // before the host and is therefore removed after it.
        const TemporaryFolder folder;
        TestHost host{folder.path / "world.db"};
        TestPlayer anna{host, "anna"};
        REQUIRE(anna.login() == 0);
        const auto gold = [&] { return host.owned(anna.id, objectCateID::GOLD); };
        tutorial::Mail wish;
        host.host->perform(anna.id, [&](Request& request) {
            tutorial::Mail letter;
            auto* const gift = letter.add_item();
            gift->set_key(objectCateID::GOLD);
            gift->set_value(50);
            wish.set_mailid(mail::send(request, anna.id, MessageType::MAIL_ITEM, letter));
        });
        const double before = gold();
        // Uses send because ask would go on until the answer came, and the loop is meant to decide
        // how far the host gets.
        anna.send(CMD_GAME_MAIL, CTS_MAIL_GET_ITEM_MAIL, wish);
        for (int i = 0; i < turns; ++i)
            host.host->update();
        host.restart();
        REQUIRE(anna.login() == 0);
        // Asks the same again without knowing whether the first question was carried out. In
        // either case it must succeed, and the gold must have grown by 50 exactly once.
        CHECK(anna.ask<tutorial::Mail>(CMD_GAME_MAIL, CTS_MAIL_GET_ITEM_MAIL, wish).err() == 0);
        CHECK(gold() == before + 50);
    }
}

TEST_CASE("letters that still hold something aren't thrown away, one by one or by the box")
{
    Mailbox city;
    const std::int64_t full = city.gift(50);
    tutorial::MailList wish;
    wish.add_mail()->set_mailid(full);
    CHECK(city.askMail(CTS_MAIL_DEL_MAIL, wish).mail().empty());
    // Clearing the whole box raises no error but passes over the letter that still holds its gift.
    wish.set_type(MailType::NOTICE_MAIL);
    CHECK(city.askMail(CTS_MAIL_DEL_ALL_MAIL, wish).mail().empty());
    city.askMail(CTS_MAIL_GETITEM_ALL_MAIL, tutorial::MailList{});
    CHECK(city.askMail(CTS_MAIL_DEL_ALL_MAIL, wish).mail_size() >= 1);
    // Looks for the letter itself, as the number deleted above may include others.
    CHECK_FALSE(std::ranges::any_of(city.askMail(CTS_MAIL_GET_MAIL_LIST, tutorial::MailList{}).mail(), [&](const auto& mail) {
        return mail.mailid() == full;
    }));
}

TEST_CASE("a letter waits until it is read, and goes when it has grown old")
{
    Mailbox city;
    // Two equal letters are written and the id of the second is kept. Only that one gets read, so
    // the pair differs in nothing else that matters here.
    const std::int64_t read = city.ask([&](Request& request) {
        tutorial::Mail letter;
        letter.set_sender(7);
        letter.set_title("Are you there?");
        mail::send(request, city.player.id, MessageType::MAIL_CHAT, letter);
        return mail::send(request, city.player.id, MessageType::MAIL_CHAT, letter);
    });
    tutorial::MailList wish;
    wish.add_mail()->set_mailid(read);
    city.askMail(CTS_MAIL_MAKE_MAIL_AS_READ, wish);
    // Makes all letters very old at once, instead of letting the time pass.
    city.host->db().run("UPDATE mail SET time = 0");
    tutorial::MailList firstPage;
    firstPage.set_start(1);
    const auto left = city.askMail(CTS_MAIL_GET_MAIL_LIST, firstPage);
    // Both had the same title, so a count of 1 means that the unread one is still there; the next
    // line shows that the read one has gone.
    CHECK(std::ranges::count(left.mail(), "Are you there?", &tutorial::Mail::title) == 1);
    CHECK(std::ranges::count(left.mail(), read, &tutorial::Mail::mailid) == 0);
}

TEST_CASE("no crowd of strangers writes away a friend's letters or the reports")
{
    Mailbox city;
    const auto send = [&](PlayerId writer, int kind, int count) {
        city.host->perform(city.player.id, [&](Request& request) {
            tutorial::Mail letter;
            letter.set_sender(writer);
            for (int i = 0; i < count; ++i)
                mail::send(request, city.player.id, kind, letter);
        });
    };
    send(7, MessageType::MAIL_CHAT, 50);
    send(0, MessageType::MAIL_BATTLE_RESULT, 3);
    // Twenty strangers write 200 letters each, 4,000 in all, far more than the friend's 50 and the
    // 3 reports.
    for (PlayerId stranger = 100; stranger < 120; ++stranger)
        send(stranger, MessageType::MAIL_CHAT, 200);
    city.host->perform(city.player.id, [&](Request& request) {
        const auto count = [&](PlayerId writer) {
            auto row = request.db().query("SELECT count(*) FROM mail WHERE player = ? AND writer = ?", request.player, writer);
            // The result has to be moved to its first row before a value can be read.
            row.step();
            return row.get<int>(0);
        };
        CHECK(count(7) == 50);
        // At least 3, since writer 0 may also stand for other letters from the host. The friend's
        // letters must all be left, while the first stranger's 200 have been cut down.
        CHECK(count(0) >= 3);
        CHECK(count(100) < 160);
    });

    // And one alone is held back long before.
    TestPlayer stranger{city, "stranger"};
    REQUIRE(stranger.login() == 0);
    tutorial::Mail letter;
    letter.set_title("You");
    letter.set_content(std::string(500, 'x'));
    letter.add_receiver(city.player.id);
    int sent = 0;
    // Writes until the first refusal. The bound of 2,000 ends the loop if none comes, and the
    // check for less than 1,000 then fails.
    while (sent < 2000 && stranger.ask<tutorial::Mail>(CMD_GAME_MAIL, CTS_MAIL_SEND_MAIL, letter).err() == 0)
        ++sent;
    // The limit must also leave room for ordinary writing, so it may not strike within the first
    // hundred letters.
    CHECK(sent > 100);
    CHECK(sent < 1000);
}
