/*
 * Fills the chats of a test game with lines in several channels, so that screens which show talk
 * have something to show. Everything is said on the host within one request, through the same
 * chat::say for the player and the lords. The wait at the end is part of the work: whoever calls
 * this gets a game that is 45 seconds older.
 */
#pragma once

#include "tests/game/TestScreen.h"

#include "app/constant/WholeDefineChat.h"
#include "host/chat/Chat.h"
#include "host/player/People.h"

// Lords talk in public, with the player, and about their jewels.
inline void letThemTalk(TestScreen& game)
{
    game.onHost([](Request& request) {
        const PlayerId firstLord = people::playersOfServer + people::firstLord;
        // Lord 0 stands for the player himself; other numbers count on from firstLord. A lord's
        // line is addressed to the player, and the player's own to lord 3, whatever the channel.
        const auto say = [&](int lord, int channel, const std::string& text, int kind = ChatCate::Chat_Text) {
            people::meet(request, firstLord + lord);
            // chat::say takes its speaker from the request, so each lord needs a request about
            // himself.
            Request his = request.about(lord ? firstLord + lord : request.player);
            tutorial::ChatDataPB line;
            line.set_chattype(channel);
            line.set_messageid(kind);
            line.set_content(text);
            line.set_receiver(lord ? request.player : firstLord + 3);
            chat::say(his, line);
        };
        say(1, ChatType::COUNTRY_CHAT, "Does anybody sell flour?");
        say(2, ChatType::COUNTRY_CHAT, "I do. My archers eat more than the cavalry, and the horses are offended.");
        say(0, ChatType::COUNTRY_CHAT, "I can send carts at nightfall.");
        say(3, ChatType::COUNTRY_CHAT, "#15");
        say(4, ChatType::COUNTRY_CHAT, "Somebody has burned my granary. I want a name.");
        say(0, ChatType::COUNTRY_CHAT, "7,1,0,30150", ChatCate::Chat_SharePVPBattleRecord);
        say(2, ChatType::SYSTEM_MESSAGE_CHAT, "1000000,76501", ChatCate::MergeGemstone);
        say(5, ChatType::MARQUEE_CHAT, "Bread for the wolves!", ChatCate::Chat_Player_Send);
        say(3, ChatType::COUNTRY_CHAT, "17,To whoever is quick", ChatCate::Chat_RedPack);
        say(0, ChatType::COUNTRY_CHAT, "No hard feelings?");
        say(1, ChatType::PERSONAL_CHAT, "I would like the chair by the fire.");
        say(2, ChatType::PERSONAL_CHAT, "Forty soldiers in bed, and all of them complain.");
        say(3, ChatType::PERSONAL_CHAT, "#6");
        say(0, ChatType::PERSONAL_CHAT, "The bread is on its way.");
        say(4, ChatType::PERSONAL_CHAT, "#37");
    });
    game.wait(std::chrono::seconds{45});  // until the herald has said it twice
}
