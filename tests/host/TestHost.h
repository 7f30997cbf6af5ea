#pragma once

#include "app/constant/globalcmd.h"
#include "engine/base/Errors.h"
#include "engine/base/Scheduler.h"
#include "host/core/Goods.h"
#include "host/core/Host.h"
#include "host/web/WebPage.h"
#include "net/AccountKey.h"
#include "net/Customer.h"
#include "net/LNetCenter.h"
#include "proto/LoginPB.pb.h"

#include <doctest/doctest.h>

#include <algorithm>
#include <limits>
#include <optional>
#include <string>
#include <vector>

class TestPlayer;

// A host in virtual time, and the network below it. A fault in a handler fails the test.
struct TestHost {
    explicit TestHost(std::filesystem::path file = ":memory:") : world(std::move(file))
    {
        engine::setErrorHandler([](const std::string& fault) { FAIL_CHECK(fault); });
        forgiveHaste();
    }
    ~TestHost() { engine::setErrorHandler({}); }
    TestHost(const TestHost&) = delete;

    // As many turns of the host as it takes to do everything.
    void turn(engine::Duration span = std::chrono::milliseconds{33})
    {
        time.advance(span);
        while (host->update()) {
        }
    }
    // A longer time in steps that no line takes for silence, while all players listen.
    void pass(engine::Duration span);
    void restart()
    {
        host.emplace(world, time);
        forgiveHaste();
    }
    // Runs `question` on the host for a player, for what it finds out or does there.
    template <class Question>
    auto ask(PlayerId player, Question&& question)
    {
        std::optional<decltype(question(std::declval<Request&>()))> answer;
        host->perform(player, [&](Request& request) { answer = question(request); });
        return answer.value();
    }
    double owned(PlayerId player, int object)
    {
        return ask(player, [&](Request& request) { return Goods{request}.ownedCount(object); });
    }
    // The host's work takes real time, and none of it passes here.
    void forgiveHaste() { host->limits().messagesAtOnce = std::numeric_limits<int>::max(); }

    std::filesystem::path world;
    engine::Scheduler time{engine::Clock::Kind::Virtual};
    std::optional<Host> host{std::in_place, world, time};
    std::vector<TestPlayer*> players;
};

// The host's end of a line from elsewhere.
class LineFrom final : public Pipe {
public:
    LineFrom(std::unique_ptr<Pipe> inner, std::string address) : inner_(std::move(inner)), address_(std::move(address))
    {
        inner_->onNews = [this] {
            if (onNews)
                onNews();
        };
    }
    State state() override { return inner_->state(); }
    void send(std::string_view bytes) override { inner_->send(bytes); }
    std::string receive() override { return inner_->receive(); }
    std::string fingerprint() const override { return inner_->fingerprint(); }
    bool hasNews() const override { return inner_->hasNews(); }
    std::string from() const override { return address_; }

private:
    std::unique_ptr<Pipe> inner_;
    std::string address_;
};

// Somebody who speaks the protocol without any game behind it.
class TestPlayer {
public:
    TestPlayer(TestHost& host, std::string account, int zone = 1) : host_(host), account_(std::move(account)), zone_(zone)
    {
        host_.players.push_back(this);
    }
    ~TestPlayer() { std::erase(host_.players, this); }
    TestPlayer(const TestPlayer&) = delete;

    // The error code of the login; 0 when the player is in.
    int login(int role = 0)
    {
        net_.connectHost("host", 1, false);
        while (net_.getState() == SOCKETUNDEFINED)
            host_.turn();
        NCLogin::LoginPB wish;
        wish.set_accountid(account_);
        wish.set_thissvrzoneid(zone_);
        wish.set_proof(proof.value_or(key.prove(account_, net_.challenge())));
        const auto answer = ask<NCLogin::LoginPB>(CMD_GAME_LOGIN, CTS_ACTION_LOGIN, wish);
        if (answer.errorcode() != 0)
            return answer.errorcode();
        roles = answer.rsprolelist_size();
        id = answer.rsprolelist(role).roleid();
        CommandMessage check{CMD_LOW_GAME_PLAYER_CHECK, CTS_ACTION_PLAYER_CHECK_REQUEST};
        check.WriteInt(static_cast<int>(id));
        check.WriteInt(answer.rsprolelist(role).validatekey() + wrongKey);
        net_.sendCmdP(check);
        return waitFor(answerOf(CTS_ACTION_PLAYER_CHECK_REQUEST)).AtEnd() ? -1 : 0;
    }

    template <class Answer, class Wish>
    Answer ask(int group, int question, const Wish& wish)
    {
        return ask<Answer>(group, question, wish, answerOf(question));
    }
    // For the few questions without an answer of their own.
    template <class Answer, class Wish>
    Answer ask(int group, int question, const Wish& wish, int answered)
    {
        // An answer to something older is none to this. After a long silence listening would break the line.
        if (host_.time.now() - listened_ < askInterval)
            listen();
        send(group, question, wish);
        Answer answer;
        CommandMessage message = waitFor(answered);
        message.ReadPb(answer);
        return answer;
    }

    template <class Wish>
    void send(int group, int action, const Wish& wish)
    {
        CommandMessage message{group, action};
        message.WritePb(wish);
        net_.sendCmdP(message);
    }

    // Takes whatever comes meanwhile into `heard`.
    CommandMessage waitFor(int action)
    {
        for (int i = 0; i < 300; ++i) {
            host_.turn();
            listened_ = host_.time.now();
            net_.getState();
            while (auto message = net_.getCmdForLua()) {
                heard.push_back(*message);
                if (message->Action() == action)
                    return *message;
            }
        }
        throw std::runtime_error{"no answer with action " + std::to_string(action)};
    }

    void listen()
    {
        listened_ = host_.time.now();
        net_.getState();
        while (auto message = net_.getCmdForLua())
            heard.push_back(*message);
    }

    template <class Pb>
    std::vector<Pb> all(int action)
    {
        std::vector<Pb> found;
        for (CommandMessage message : heard)
            if (message.Action() == action)
                message.ReadPb(found.emplace_back());
        return found;
    }

    LNetCenter& net() { return net_; }

    AccountKey key = AccountKey::make();
    std::optional<std::string> proof;  // another than the right one
    int wrongKey = 0;
    std::string address;  // that the host sees; none on this machine
    PlayerId id = 0;
    int roles = 0;
    std::vector<CommandMessage> heard;

private:
    TestHost& host_;
    std::string account_;
    int zone_;
    engine::Duration listened_{};
    LNetCenter net_{[this](const std::string&, int) -> std::unique_ptr<Pipe> {
                        auto [near, far] = memoryPipe();
                        host_.host->accept(std::make_unique<LineFrom>(std::move(far), address));
                        return std::move(near);
                    },
                    host_.time};
};

// The fields of a question to one of the services, signed as the game does it.
inline WebQuery signedQuery(const TestHost& world, const AccountKey& key, std::string_view account, std::string_view service, const std::string& data)
{
    const std::string time = std::to_string(std::chrono::floor<std::chrono::seconds>(world.host->now()).count());
    return {{"data", data}, {"time", time}, {"sign", key.prove(customerName(account), customerText(service, time, data))}};
}

inline void TestHost::pass(engine::Duration span)
{
    constexpr engine::Duration step = std::chrono::seconds{3};
    for (; span > engine::Duration{}; span -= step) {
        turn(std::min(span, step));
        for (TestPlayer* player : players)
            player->listen();
    }
}
