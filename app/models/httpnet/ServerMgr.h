#pragma once

#include "app/component/global.h"
#include "app/component/Screens.h"
#include "engine/base/Signal.h"

#include <memory>
#include <string>
#include <vector>

namespace tutorial {
class ServerMessagePB;
}
namespace HttpCmd {
struct Reply;
}

// One game server that the account may choose.
struct Server {
    int ID = 0;  // also the kingdom of its players
    std::string Name{};
    int Status = 0;  // svStatus
    std::string DN{};  // host name
    int Port = 0;
    int LoginHistory = 0;  // 2: the account was here last
    int NoTransfer = 0;
};
using ServerPtr = std::shared_ptr<Server>;

// The list of game servers: fetched for the account, ordered by state, remembered for the next start.
class ServerMgr {
public:
    void Refresh() {}  // a login keeps the list

    void ReqServerList(const std::string& openid = {});
    void ReqOpenIdServerList();
    void learnServers(const tutorial::ServerMessagePB& told);  // by the host that one plays at, when no service has a list
    void getDefaultServerList();  // what the last start knew, until the first answer
    bool hasGetServerList() const { return !serverlist_.empty(); }

    const std::vector<ServerPtr>& GetServerList() const { return serverlist_; }
    std::vector<ServerPtr> GetServerListWithoutOwn() const;  // where a player may move to
    ServerPtr GetDefaultServer() const;
    ServerPtr GetRecommendServer() const;
    ServerPtr GetServerInfoByID(int id) const;

    int GetCurrentServerID() const { return global.selectServerID; }
    void SetCurrentServerID(int id) { global.selectServerID = id; }
    void SetLastLoginServer(int id);
    bool getIsOpenId() const { return mayEnterMaintained_; }
    void WriteDefaultServer();

    static std::string nameOf(const Server& server);  // with the number that the map has for its kingdom
    std::string nameOfKingdom(int id) const;          // the name alone, or the number where nobody has told one
    static std::string readKingdom(const std::string& name);  // as the player's language has it, if it is one of the first names
    static std::string GetServerStatusImage(int status);  // empty for an unknown one

private:
    void takeAnswer(const HttpCmd::Reply& reply);
    bool takeList(const std::string& body);
    bool goStraight();
    void announceList();
    void openMaintained();  // for an account that may enter them all the same
    void showReqWindow();
    void writeCache() const;

    std::vector<ServerPtr> serverlist_;
    ServerPtr lastlogin_;
    bool serverListBack_ = false;
    bool hasAnswered_ = false;  // the service itself, since the program began
    bool mayEnterMaintained_ = false;
    std::string reqOpenid_;
    std::shared_ptr<Screens::ShownTip> retryWindow_;
    engine::Listener goingStraight_;
};

// The account that is known: logged in now, or at an earlier start, or "1000000" for nobody.
namespace functionCommon {
std::string getOpenid();
}

ServerMgr& serverMgr();
