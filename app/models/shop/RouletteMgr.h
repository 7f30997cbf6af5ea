#pragma once

#include "app/component/ModuleEvent.h"
#include "app/models/base/Exchange.h"
#include "proto/RoulettePB.pb.h"

#include <cstdint>
#include <optional>
#include <vector>

struct RouletteEvent {
    enum What {
        Roulette,  // its cells, a spin, or what it brought; also a refusal
        Wheels,    // all of them, or another one was drawn
        Turned,    // the wheel has drawn `place`, from 0
        Refused,   // whatever turns comes to rest
    };
    What what;
    std::size_t place = 0;
};

// The goblin's games: the roulette and the wheels. The host draws; what it has drawn on the roulette waits there to be taken.
class RouletteMgr final : public ModuleEvent<RouletteEvent> {
public:
    explicit RouletteMgr(Svrconn& svrconn);
    void Refresh();

    void RequestRouletteList() { roulette_.ask(); }
    void RequestStartRoulette(int kind);  // SpinKind
    void RequestGetReward() { reward_.ask(); }
    const tutorial::RoulettePB* getRouletteData() const { return shown_ ? &*shown_ : nullptr; }
    std::optional<tutorial::KeyValuePB> getNeedResource(int kind) const;
    bool checkGoblinSign() const;  // something waits, or could be won for a coin

    void ReqGetWheelList() { wheels_.ask(); }
    void ReqGetSingleWheel() { draw_.ask(); }
    void ReqGetWheelReward() { turn_.ask(); }
    void ReqCleanWheel() { all_.ask(); }
    void ReqResetWheel() { reset_.ask(); }
    const tutorial::WheelPB* getWheelData() const { return wheel_ ? &*wheel_ : nullptr; }
    int getWheelID() const { return wheel_ ? wheel_->id() : 0; }
    std::int64_t getWheelPoint() const { return wheel_ ? wheel_->point() : 0; }
    std::int64_t getWheelRemainingTime() const;  // seconds until the goblin leaves
    const tutorial::SingleWheelPB* getSingeWheelData() const;

private:
    void takeRoulette(const Exchange<tutorial::RoulettePB>& exchange, bool isRefused);
    void takeWheels(const Exchange<tutorial::WheelPB>& exchange, bool isRefused);
    void takeWheel(const Exchange<tutorial::SingleWheelPB>& exchange, bool isRefused, bool isTurned);

    Exchange<tutorial::RoulettePB> roulette_, spin_, reward_;
    Exchange<tutorial::WheelPB> wheels_, all_, reset_;
    Exchange<tutorial::SingleWheelPB> draw_, turn_;
    std::optional<tutorial::RoulettePB> shown_;
    std::optional<tutorial::WheelPB> wheel_;
    engine::Duration closing_{};
    std::vector<engine::Listener> coming_;
};

// Which wheel a strip of the selector shows: slots count from 0, wheels from 1, and the middle slot has the selected one.
namespace WheelLogic {
int GetWheelID(int allwheelNum, int selectedIndex, int wheelnumber, int wheelIndex);
const tutorial::SingleWheelPB* getWheelDataByID(const tutorial::WheelPB& wheels, int wheelID);
std::vector<const tutorial::SingleWheelPB*> sortWheelInfo(const tutorial::WheelPB& wheels);  // those with most points first
}
