#include "host/settings/GiftLetter.h"

#include "app/constant/WholeDefineMail.h"
#include "host/mail/PostOffice.h"

#include <cmath>

void sendGift(Request& request, std::string_view words, const PairList& goods)
{
    tutorial::Mail letter;
    letter.mutable_words()->set_key(std::string{words});
    for (const Pair& good : goods) {
        auto* const item = letter.add_item();
        item->set_key(good.key);
        item->set_value(std::llround(good.value));
    }
    mail::send(request, request.player, MessageType::MAIL_ITEM, std::move(letter));
}
