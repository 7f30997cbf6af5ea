#pragma once

#include "app/models/base/Svrconn.h"

#include <cstdint>
#include <string>
#include <vector>

namespace tutorial {
class AllianceBasePB;
}

// To which alliance the player belongs, and the way in and out.
class AllianceBaseMgr final {
public:
    explicit AllianceBaseMgr(Svrconn& svrconn);
    void Refresh() {}

    std::int64_t GetAllianceID() const;  // 0 for none

    // An alliance that takes whoever comes, led by lords whom nobody plays.
    struct Alliance {
        std::int64_t aid;
        std::string name;
        std::string sign;
        int introduction;
        std::vector<std::int64_t> members;  // the leader first
    };
    std::vector<Alliance> alliances() const;

    void join(std::int64_t aid);
    void quit();

private:
    void changed(const tutorial::AllianceBasePB& reply);

    CommandCallbacks callbacks_;
};
