#include "app/models/trials/TroopTrialsMgr.h"

namespace {

constexpr int firstZone = 300000;

}

TroopTrialsMgr::TroopTrialsMgr(Svrconn&)
{
}

void TroopTrialsMgr::fight(int, const std::map<int, std::int64_t>&, bool)
{
}

int TroopTrialsMgr::nextZone() const
{
    return firstZone;
}
