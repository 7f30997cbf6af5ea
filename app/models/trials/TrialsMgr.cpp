#include "app/models/trials/TrialsMgr.h"

TrialsMgr::TrialsMgr(Svrconn&)
{
}

bool TrialsMgr::isTooHard(int) const
{
    return false;
}
