#include "TestCity.h"

#include "app/constant/ErrDefine.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/objectCateID.h"
#include "host/core/Goods.h"
#include "host/mail/PostOffice.h"

namespace {

struct Mailbox : TestCity {
    std::int64_t gift(int gold)
    {
        std::int64_t id = 0;
        host->perform(player.id, [&](Request& request) {
            tutorial::Mail letter;
            letter.set_title("For you");
            auto* const item = letter.add_item();
            item->set_key(objectCateID::GOLD);
            item->set_value(gold);
            id = mail::send(request, player.id, MessageType::MAIL_ITEM, letter);
        });
        return id;
    }
    double gold()
    {
        double count = 0;
        host->perform(player.id, [&](Request& request) { count = Goods{request}.ownedCount(objectCateID::GOLD); });
        return count;
    }
    template <class Wish>
    auto askMail(int question, const Wish& wish, int answer)
    {
        return player.ask<tutorial::MailList>(CMD_GAME_MAIL, question, wish, answer);
    }
};

}

TEST_CASE("what a letter holds is given once, and the letter stays until then")
{
    Mailbox city;
    const std::int64_t id = city.gift(50);
    const double before = city.gold();

    tutorial::MailList wish;
    wish.add_mail()->set_mailid(id);
    CHECK(city.askMail(CTS_MAIL_DEL_MAIL, wish, STC_MAIL_DEL_MAIL_BACK).mail_size() == 0);

    tutorial::Mail letter;
    letter.set_mailid(id);
    for (int i = 0; i < 2; ++i)  // the second time as after a lost answer
        CHECK(city.player.ask<tutorial::Mail>(CMD_GAME_MAIL, CTS_MAIL_GET_ITEM_MAIL, letter, STC_MAIL_GET_ITEM_MAIL_BACK).err() == 0);
    CHECK(city.gold() == before + 50);
    CHECK(city.askMail(CTS_MAIL_DEL_MAIL, wish, STC_MAIL_DEL_MAIL_BACK).mail_size() == 1);
}

TEST_CASE("a kept letter outlives the one it was copied from, and gives nothing")
{
    Mailbox city;
    const std::int64_t id = city.gift(5);
    tutorial::Mail letter;
    letter.set_mailid(id);
    const auto kept = city.askMail(CTS_MAIL_COLLECT_MAIL, letter, STC_MAIL_COLLECT_MAIL_BACK);
    REQUIRE(kept.mail_size() == 1);
    CHECK(kept.mail(0).attachmentstatus() == AttachmentStatus::PROCESSOR);
    city.askMail(CTS_MAIL_GETITEM_ALL_MAIL, tutorial::MailList{}, STC_MAIL_GETITEM_ALL_MAIL_BACK);
    tutorial::MailList box;
    box.set_type(MailType::NOTICE_MAIL);
    CHECK(city.askMail(CTS_MAIL_DEL_ALL_MAIL, box, STC_MAIL_DEL_ALL_MAIL_BACK).mail_size() >= 1);
    CHECK(city.askMail(CTS_MAIL_GET_COLLECT_MAIL_LIST, tutorial::MailList{}, STC_MAIL_GET_COLLECT_MAIL_LIST_BACK).mail_size() == 1);
}

TEST_CASE("players write to each other under their own name only")
{
    Mailbox city;
    TestPlayer friendly{city, "friend"};
    REQUIRE(friendly.login() == 0);
    tutorial::Mail letter;
    letter.set_title("Hello");
    letter.set_content("100% true");
    letter.set_sender(friendly.id);
    letter.add_receiver(friendly.id);
    const auto send = [&] { return city.player.ask<tutorial::Mail>(CMD_GAME_MAIL, CTS_MAIL_SEND_MAIL, letter, STC_MAIL_SEND_MAIL_BACK).err(); };
    CHECK(send() == 0);
    friendly.waitFor(STC_NOTICE_NEW_MAIL);
    const auto news = friendly.all<tutorial::MailList>(STC_NOTICE_NEW_MAIL);
    CHECK(news.back().mail(0).sender() == city.player.id);
    letter.set_title("  ");
    CHECK(send() == ErrDefine::Err_Text_Length);
    letter.set_title("Hello");
    letter.add_receiver(77);
    CHECK(send() == ErrDefine::Err_Not_Found_Player);
}
