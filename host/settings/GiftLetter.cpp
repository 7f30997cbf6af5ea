/*
 * Wraps the goods of a gift into one item letter to the player of the request, with `words` as its
 * text key.
 */
#include "host/settings/GiftLetter.h"

#include "app/constant/WholeDefineMail.h"
#include "host/core/Pairs.h"
#include "host/mail/PostOffice.h"

#include <cmath>

void sendGift(Request& request, std::string_view words, const PairList& goods)
{
    tutorial::Mail letter;
    letter.mutable_words()->set_key(std::string{words});
    addPairs(*letter.mutable_item(), goods);
    mail::send(request, request.player, MessageType::MAIL_ITEM, std::move(letter));
}
