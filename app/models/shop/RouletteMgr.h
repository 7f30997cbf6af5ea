#pragma once

#include "app/component/ModuleEvent.h"
#include "engine/base/Clock.h"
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
    void Refresh();

    void RequestRouletteList();
    void RequestStartRoulette(int kind);  // SpinKind
    void RequestGetReward();
    const tutorial::RoulettePB* getRouletteData() const { return shown_ ? &*shown_ : nullptr; }
    std::optional<tutorial::KeyValuePB> getNeedResource(int kind) const;
    bool checkGoblinSign() const;  // something waits, or could be won for a coin

    void ReqGetWheelList();
    void ReqGetSingleWheel();
    void ReqGetWheelReward();
    void ReqCleanWheel();
    void ReqResetWheel();
    const tutorial::WheelPB* getWheelData() const { return wheel_ ? &*wheel_ : nullptr; }
    int getWheelID() const { return wheel_ ? wheel_->id() : 0; }
    std::int64_t getWheelPoint() const { return wheel_ ? wheel_->point() : 0; }
    std::int64_t getWheelRemainingTime() const;  // seconds until the goblin leaves
    const tutorial::SingleWheelPB* getSingeWheelData() const;

private:
    void askRoulette(int question, int kind = 0);
    void askWheels(int question);
    void askWheel(int question);
    void refused(int err);

    std::optional<tutorial::RoulettePB> shown_;
    std::optional<tutorial::WheelPB> wheel_;
    engine::Duration closing_{};
};

RouletteMgr& rouletteMgr();

// The wheel that a strip of the selector shows: slots count from 0, wheels from 1, and the middle slot has the selected one.
namespace WheelLogic {
int GetWheelID(int allwheelNum, int selectedIndex, int wheelnumber, int wheelIndex);
const tutorial::SingleWheelPB* getWheelDataByID(const tutorial::WheelPB& wheels, int wheelID);
std::vector<const tutorial::SingleWheelPB*> sortWheelInfo(const tutorial::WheelPB& wheels);  // those with most points first
}
