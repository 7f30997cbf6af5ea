#pragma once

#include "app/config/PairList.h"
#include "app/constant/ObjectId.h"
#include "app/models/base/Svrconn.h"

#include <cstdint>
#include <memory>
#include <utility>

namespace tutorial {
class BlackailHeroPB;
class CityDataPB;
}

// Heroes in prison: what becomes of those the player has caught, and the ransom for his own. Who sits there stands in the
// record of the city.
class PrisonMgr {
public:
    explicit PrisonMgr(Svrconn& svrconn);
    void Refresh();

    void ReleaseHero(int prisoner);
    void ExecuteHero(int prisoner);
    void HeroExtortion(int prisoner);
    PairList GetExecuteBuffList() const;  // of the altar, while they last
    // An execution's gains are told by whoever shows it, when it is over; otherwise at once.
    bool takeExecution() { return std::exchange(isKillHero_, false); }
    void showExecutionBuffs() const;

    void extortionPayment(std::int64_t captor, std::int64_t money, ObjectId hero);
    const std::shared_ptr<tutorial::BlackailHeroPB>& getExtorttionList() const { return extortion_; }

private:
    void UpdatePrisonData(const std::shared_ptr<tutorial::CityDataPB>& push);
    void tipExtortion(const std::shared_ptr<tutorial::BlackailHeroPB>& push);

    bool isKillHero_ = false;  // the next record of the prison tells what the execution brought
    std::shared_ptr<tutorial::BlackailHeroPB> extortion_;
    CommandCallbacks callbacks_;
};

PrisonMgr& prisonMgr();
