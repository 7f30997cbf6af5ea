#pragma once

#include "bench/crowd/Orders.h"
#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"
#include "net/AccountKey.h"
#include "net/LNetCenter.h"
#include "proto/LoginPB.pb.h"
#include "proto/MailPB.pb.h"

#include <chrono>
#include <random>
#include <string>
#include <vector>

inline std::string accountOf(int player)
{
    return "player" + std::to_string(player);
}

inline int zoneOf(int player)
{
    constexpr int openZones = 4;
    return 1 + player % openZones;
}

// One player: logs in, asks for what a game asks, then builds, buys or reads every three seconds. Sometimes he looks at the map,
// says something or opens a ranking.
class Player {
public:
    Player(int number, const AccountKey& key, int port, const PipeOpener& opener, const engine::Scheduler& time)
        : number_(number), key_(key), port_(port), time_(time), net_(opener, time), random_(static_cast<unsigned>(number))
    {
        connect();
    }

    bool isIn() const { return isIn_; }
    bool isLost() { return net_.getState() != SOCKETCONNECTED; }

    void update(bool plays)
    {
        // Who waits for nothing needs no look, or the players would measure themselves.
        if (plays && isIn_ && awaited_ == 0 && time_.now() < nextOrder_)
            return;
        const SocketState state = net_.getState();
        if (!asked_ && state == SOCKETCONNECTED)
            askIn();
        if (state != SOCKETCONNECTED && state != SOCKETUNDEFINED && (!isIn_ || comesBack))
            connect();
        for (int n = net_.getAvailableCmdCount(); n > 0; --n)
            hear(*net_.getCmdForLua());
        if (!plays || !isIn_ || time_.now() < nextOrder_)
            return;
        const bool isFirst = nextOrder_ == engine::Duration{};
        nextOrder_ = time_.now() + std::chrono::milliseconds{(isFirst ? 0 : 1000) + random_() % 4000};
        if (!isFirst)
            order();
    }

    void askForAll()
    {
        for (const EntryQuestion& question : entryQuestions)
            net_.sendCmdP(messageOf(question, id_));
    }

    void flood() { net_.sendCmdP(openLibrary(0)); }

    // As much as he can get, and he listens to it.
    void press()
    {
        constexpr int most = 20;
        update(false);
        for (; isIn_ && unanswered_ < most; ++unanswered_) {
            const auto kind = number_ % 3;
            net_.sendCmdP(kind == 0 ? lookAround() : kind == 1 ? openRanking(150) : markRead(5000));
        }
    }

    std::vector<float> waits;  // ms
    bool comesBack = false;    // when he is thrown out of the game

private:
    void connect()
    {
        net_.connectHost("127.0.0.1", port_, false);
        asked_ = false;
        isIn_ = false;
        awaited_ = 0;
        unanswered_ = 0;
    }

    void askIn()
    {
        asked_ = true;
        NCLogin::LoginPB wish;
        wish.set_accountid(accountOf(number_));
        wish.set_thissvrzoneid(zoneOf(number_));
        wish.set_proof(key_.prove(accountOf(number_), net_.challenge()));
        net_.sendCmdP(messageOf(CMD_GAME_LOGIN, CTS_ACTION_LOGIN, wish));
    }

    void hear(CommandMessage message)
    {
        unanswered_ -= unanswered_ > 0;
        const bool isOthersLine = message.Action() == answerOf(CTS_USER_CHAT_PB) && message.body().find(accountOf(number_)) == std::string::npos;
        if (message.Action() == awaited_ && !isOthersLine) {
            waits.push_back(std::chrono::duration<float, std::milli>(time_.now() - askedAt_).count());
            awaited_ = 0;
        }
        if (message.Action() == answerOf(CTS_ACTION_LOGIN)) {
            NCLogin::LoginPB answer;
            message.ReadPb(answer);
            if (answer.errorcode() != 0) {
                engine::logError("{} is refused: {}", accountOf(number_), answer.errorcode());
                return net_.close();
            }
            id_ = answer.rsprolelist(0).roleid();
            CommandMessage check{CMD_LOW_GAME_PLAYER_CHECK, CTS_ACTION_PLAYER_CHECK_REQUEST};
            check.WriteInt(static_cast<int>(id_));
            check.WriteInt(answer.rsprolelist(0).validatekey());
            net_.sendCmdP(check);
        } else if (message.Action() == answerOf(CTS_ACTION_PLAYER_CHECK_REQUEST)) {
            askForAll();
        } else if (message.Action() == answerOf(std::end(entryQuestions)[-1].action)) {
            isIn_ = true;
        }
    }

    // Where people live.
    CommandMessage lookAround() { return lookAt(150 + static_cast<int>(random_() % 51), 45 + static_cast<int>(random_() % 51)); }

    static CommandMessage markRead(int letters)
    {
        tutorial::MailList wish;
        while (wish.mail_size() < letters)
            wish.add_mail()->set_mailid(1);
        return messageOf(CMD_GAME_MAIL, CTS_MAIL_MAKE_MAIL_AS_READ, wish);
    }

    CommandMessage nextOrder()
    {
        constexpr int libraries = 12;
        const auto chance = random_() % 100;
        if (chance < 5)
            return lookAround();
        if (chance == 5)
            return say("I am " + accountOf(number_) + ", hello!");
        if (chance == 6)
            return openRanking(50);
        switch (random_() % 4) {
        case 0: return buy();
        case 1: return openLibrary(static_cast<int>(random_() % libraries));
        default: return upgradeFarm(1 + static_cast<int>(random_() % 2));
        }
    }

    void order()
    {
        if (awaited_ != 0)
            return;
        askedAt_ = time_.now();
        const CommandMessage wish = nextOrder();
        awaited_ = answerOf(wish.Action());
        net_.sendCmdP(wish);
    }

    int number_;
    const AccountKey& key_;
    int port_;
    const engine::Scheduler& time_;
    LNetCenter net_;
    std::mt19937 random_;
    PlayerId id_ = 0;
    bool asked_ = false;
    bool isIn_ = false;
    int awaited_ = 0;
    int unanswered_ = 0;
    engine::Duration askedAt_{};
    engine::Duration nextOrder_{};
};
