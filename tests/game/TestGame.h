#pragma once

#include "app/constant/BuildCate.h"
#include "app/constant/ObjectId.h"
#include "app/constant/WholeDefineTask.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/httpnet/HttpCmd.h"
#include "app/models/login/AccountProof.h"
#include "app/models/login/DataLoadMgr.h"
#include "app/models/login/GameTop.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/Preferences.h"
#include "engine/base/Files.h"
#include "engine/base/Scheduler.h"
#include "host/LocalHost.h"
#include "host/core/Goods.h"
#include "host/player/Players.h"
#include "host/web/WebPage.h"
#include "net/CuttablePipe.h"
#include "net/LNetCenter.h"
#include "proto/BuildPB.pb.h"
#include "tests/game/KeptRequests.h"

#include <chrono>
#include <filesystem>
#include <functional>
#include <memory>
#include <optional>
#include <stdexcept>
#include <string>
#include <vector>

// The whole game without a window: the client's managers on the real host, both in virtual time. Time moves only when
// a test moves it. One at a time.
//
//     TestGame game;  // logged in; the castle has level 9
//     cityMgr().UpgradeBuilding(game.castle, ProductionMode::PM_Resources);
//     game.advance(90s);
class TestGame {
public:
    enum class Start { LoggedIn, AtLogin, Program };  // the last waits for a program that brings the managers

    explicit TestGame(Start start = Start::LoggedIn, FirstCity city = FirstCity::Grown) : server(*this)
    {
        local_->host().firstCity = city;
        keepRequests(local_->host());
        engine::usePreferences(std::make_unique<engine::Preferences>(":memory:"));
        HttpCmd::useService([this](const std::string& address) {
            const std::size_t path = address.find('/', address.find("//") + 2);
            const WebReply reply = answerWeb(local_->host(), address.substr(path));
            return HttpCmd::Reply{reply.status, reply.body};
        });
        useAccountKey(AccountKey::make());
        if (start != Start::Program)
            gModuleMgr.init(net_);
        if (start == Start::LoggedIn)
            login();
    }
    TestGame(const TestGame&) = delete;
    ~TestGame()
    {
        gModuleMgr.clear();
        HttpCmd::useService({});
    }

    // Until all first data has come.
    void login(const std::string& account = "anna", int zone = 1)
    {
        bool ready = false;
        const auto listener = dataLoadMgr().GAMEDATAREADY.connect([&] { ready = true; });
        GameTop& gametop = gModuleMgr.getObject<GameTop>();
        gametop.SetServerPort("host", 1, zone);
        gametop.SetUserAccount(account);
        gametop.StartGame();
        for (int i = 0; i < 600 && !ready; ++i)
            advance(std::chrono::milliseconds{33});
        if (!ready)
            throw std::runtime_error{"the login doesn't end; state " + std::string{gametop.getGameTopState()}};
    }

    // First everything that is under way arrives, then time goes on.
    void advance(engine::Duration span) { engine::scheduler().advance(span); }
    // A minute in the city costs the machine half a second, so nobody waits for longer than needed.
    void advanceUntil(const std::function<bool()>& isSo, engine::Duration longest = std::chrono::hours{1})
    {
        for (const auto end = engine::scheduler().now() + longest; !isSo() && engine::scheduler().now() < end;)
            advance(std::chrono::seconds{1});
    }

    // Changes the world behind the player's back, as others would. Returns what `action` returns.
    template <class Action>
    auto onHost(Action&& action)
    {
        using Found = decltype(action(std::declval<Request&>()));
        if constexpr (std::is_void_v<Found>) {
            host().perform(playerMgr().GetPlayerid(), action);
            advance(std::chrono::milliseconds{33});
        } else {
            std::optional<Found> found;
            onHost([&](Request& request) { found = action(request); });
            return found.value();
        }
    }
    void give(int object, double count)
    {
        onHost([&](Request& request) { Goods{request}.change(object, count); });
    }

    // Else its screen would greet the player in the city.
    void fetchDailyGift()
    {
        host().perform(playerMgr().GetPlayerid(), [](Request& request) {
            request.db().run("INSERT OR REPLACE INTO daily_login (player, cate, days, lastDay) VALUES (?, ?, 1, ?)", request.player,
                             DailyLoginCate::DailyLogin_Bonus, players::dayOf(request.now));
        });
    }

    void cutLine() { isCut_ = true; }
    void mendLine() { isCut_ = false; }
    void restartHost()  // with the world that it had
    {
        for (const char* const part : {"", "-wal", "-shm", ".lock"})
            std::filesystem::remove(world_.string() + part);
        local_->host().db().run("VACUUM INTO ?", world_.string());
        local_.emplace(world_, engine::scheduler());
        local_->host().db().script("PRAGMA synchronous = OFF");  // nobody keeps this world
    }

    // The host's voice. It answers everything by itself; a test may take over single answers.
    class Server {
    public:
        explicit Server(TestGame& game) : game_(game) {}

        template <class Pb, class Answer>
        void on(int action, Answer answer)
        {
            game_.local_->host().answerInstead(action, [answer](Request&, CommandMessage& message) {
                Pb record;
                message.ReadPb(record);
                answer(record);
            });
        }

        template <class Pb>
        void push(int group, int action, const Pb& record)
        {
            game_.pushes_.push_back(engine::scheduler().after({}, send(group, action, record)));
        }
        template <class Pb>
        void pushAfter(engine::Duration delay, int group, int action, const Pb& record)
        {
            game_.pushes_.push_back(engine::scheduler().after(delay, send(group, action, record)));
        }

    private:
        template <class Pb>
        std::function<void()> send(int group, int action, const Pb& record)
        {
            return [this, group, action, record] {
                game_.local_->host().perform(playerMgr().GetPlayerid(), [&](Request& request) { request.push(group, action, record); });
            };
        }

        TestGame& game_;
    };
    Server server;

    Host& host() { return local_->host(); }
    LNetCenter& net() { return net_; }

    const ObjectId castle{Build_Cate::Build_Castle, 1};
    const ObjectId barracks{Build_Cate::Build_Barrack, 1};

private:
    // A line that can be cut without either end knowing at first.
    struct VirtualTime {
        VirtualTime() { engine::useScheduler(std::make_unique<engine::Scheduler>(engine::Clock::Kind::Virtual)); }
    };

    VirtualTime time_;
    const std::filesystem::path world_ = engine::writableFolder() / "restarted.db";
    bool isCut_ = false;
    std::optional<LocalHost> local_{std::in_place, ":memory:", engine::scheduler()};
    LNetCenter net_{[this](const std::string& host, int port) -> std::unique_ptr<Pipe> {
                        return std::make_unique<CuttablePipe>(local_->opener()(host, port), isCut_);
                    },
                    engine::scheduler()};
    std::vector<engine::Listener> pushes_;
};
