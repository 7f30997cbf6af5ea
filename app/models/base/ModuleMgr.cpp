/*
 * Builds, resets and takes down what the game keeps for its whole run. init() makes the connection
 * and the fixed objects that need it, startManagers() then runs the enrolled steps, and clear()
 * undoes it all from the back of kept_.
 */
#include "app/models/base/ModuleMgr.h"

#include "app/component/Language.h"
#include "app/component/global.h"
#include "app/models/base/CmdPB.h"
#include "app/models/base/Svrconn.h"

ModuleMgr gModuleMgr;

std::vector<ModuleMgr::Step>& ModuleMgr::starters()
{
    // Local statics, because StartsWithGame objects in other .cpp files push into these lists
    // before main, in no fixed order among files.
    static std::vector<Step> steps;
    return steps;
}

std::vector<ModuleMgr::Step>& ModuleMgr::mainSceneRequests()
{
    static std::vector<Step> steps;
    return steps;
}

void ModuleMgr::init(LNetCenter& net)
{
    resetGlobal();
    Svrconn& svrconn = setObject(std::make_shared<Svrconn>(net));
    CmdPB::setSvrConn(&svrconn);
    for (const FixedObjects* objects : FixedObjects::all())
        objects->make(*this, svrconn, net);
}

void ModuleMgr::clear()
{
    while (!kept_.empty()) {
        Kept last = std::move(kept_.back());
        kept_.pop_back();
        // The entry has already left kept_, so a destructor that makes another manager just adds
        // one for the loop to take next.
        last.object.reset();
        last.forget();
    }
    CmdPB::setSvrConn(nullptr);
}

void ModuleMgr::startManagers()
{
    for (const Step& start : starters())
        start(*this);
}

void ModuleMgr::RefreshAllMgr()
{
    // A manager may make others while it is reset; those are fresh.
    const std::size_t count = kept_.size();
    // The function is copied out first: a manager made during the call may make kept_ reallocate.
    for (std::size_t i = 0; i < count; ++i)
        engine::guarded(std::function<void()>{kept_[i].refresh});
}

void ModuleMgr::RequestMainSceneData()
{
    for (const Step& request : mainSceneRequests())
        engine::guarded([&] { request(*this); });
}

void ModuleMgr::reloadLanguageVersion(int language)
{
    functionCommon::setGameLanguage(language);
}
