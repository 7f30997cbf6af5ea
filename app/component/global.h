#pragma once

#include "app/constant/WholeDefineSystem.h"

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

// Whether taps count. Whoever keeps a lock stops them, until the last lock is gone.
class TapSwitch {
public:
    using Lock = std::shared_ptr<const void>;

    [[nodiscard]] Lock lock()
    {
        Lock lock = lock_.lock();
        if (!lock)
            lock_ = lock = std::make_shared<char>();
        return lock;
    }
    explicit operator bool() const { return lock_.expired(); }

private:
    std::weak_ptr<const void> lock_;
};

// Global values that every part of the client reads without owning them. Whoever finds one may write it, as its comment says.
struct Global {
    gameStatusEnum gameStatus = gameStatusEnum::EnterLogin;
    TapSwitch btnStatus;
    bool needUpdate = false;       // an update is due: a lost connection is then no news
    bool needReEnterGame = true;   // false after a lost connection: a login then waits for a tap
    bool mayLoginByItself = true;  // false while somebody plays through commands
    bool useAppay = true;          // tollan on iOS: the store takes payments, not the channel
    int selectServerID = 0;        // the server chosen for the login
    std::string openid;            // the account; empty until somebody has logged in
    std::string DN;                // the web host of the server entered
    std::int64_t playerid = 0;     // 0 before the first game start

    // Settings of the channel.
    std::string UserCenterIP;
    std::string UserCenterIP_reserve;
    int VorelAppID = 0;
    std::string Domain;
    std::string fbSharePictureUrl;
};

inline Global global;
void resetGlobal();  // as at the start of the program, with the settings of the channel

// The addresses of all services. What is put into one is encoded, and what leaves this machine goes encrypted.
namespace gNetAddress {

std::string REQUEST_SERVERLIST(std::string_view userCenter, int appID, std::string_view openID, std::string_view language);
std::string REQUEST_SERVERLIST_MARSK(std::string_view userCenter, int appID, std::string_view openID, std::string_view language);
std::string DEFAULTSERVER(std::string_view userCenter, int appID, std::string_view openID, int serverID);
std::string UPDATA_SETVERLIST(std::string_view openID);  // may this account enter a server under maintenance?
std::string RECHARGE_HTTP();
std::string RECHARGE_ANDROID_HTTP();
std::string REQUEST_SHARE_REWARD_LIST(std::string_view data);
std::string REQUEST_SHARE_GET_CODE_REWARD(std::string_view data);
std::string REQUEST_SHARE_GET_REWARD(std::string_view data);
std::string REQUEST_BUNDING_EMAIL(std::string_view data);
std::string REQUEST_INVITATION_CODE(std::string_view data);
std::string SEND_ERROR_HTTP();
std::string FEEDBACK_HTTP(std::int64_t playerID);
std::string REQUEST_GOOGLE_TRANSLATE_LINK(std::string_view target, std::string_view text);
std::string REQUEST_BAIDU_TRANSLATE_LINK(std::string_view text, std::string_view target, std::string_view signature);
std::string HTTP_DISCUSS_ADDRESS(int language, std::string_view data);

// Is this one of the host that one plays at? It answers over the game's own line as well, which also reaches other machines.
bool isOfHost(std::string_view address);

// An address from its host, its path and the values of its query.
using Query = std::vector<std::pair<std::string_view, std::string>>;
std::string address(std::string_view host, std::string_view path, const Query& query = {});

}
