/*
 * Turns what the armies do into sounds that repeat, one loop for each arm. walk() and strike()
 * note an army's deed, and begin() starts the arm's loop unless loudArms_ says that it runs.
 * goOn() then plays one noise and puts itself off again, until no army of the arm has a deed left.
 * Delayed sounds run as actions of the field under one tag, which is how end() stops them.
 */
#include "app/battleModule/troop/TroopBattleNoise.h"

#include "app/battleModule/BattleSounds.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/WholeDefineSound.h"
#include "app/core/Chance.h"
#include "engine/base/Scheduler.h"
#include "engine/node/Action.h"

#include <fmt/core.h>

#include <algorithm>

using namespace std::chrono_literals;

namespace {

// Shared by each delayed sound here, so that one stopActions() reaches them all.
constexpr int noiseTag = 1;

// An empty name means that the arm makes no noise; playNoise() and goOn() both test for it.
std::string_view noiseOf(int troopType)
{
    switch (troopType) {
    case TroopType::Infantry: return SoundFile::Battle_Infantry;
    case TroopType::Cavalry: return SoundFile::Battle_Cavalry;
    case TroopType::Ranged: return SoundFile::Battle_Ranged;
    case TroopType::Siege: return SoundFile::Battle_Siege;
    case TroopType::Flight: return SoundFile::Battle_Flight;
    default: return {};
    }
}

void playNoise(const BattleDirector::Creature& army, float louder)
{
    if (const std::string_view noise = noiseOf(army.troopType); !noise.empty())
        playBattleSound(fmt::format("{}_{}", noise, army.id), louder);
}

Seconds drawPause()
{
    return std::chrono::milliseconds{drawNumber(450, 1100)};
}

}

TroopBattleNoise::TroopBattleNoise(Node& field, const std::vector<Army>& armies) : field_(field)
{
    // Only the address is kept, so the caller's vector must outlive this object and must not move
    // its elements.
    for (const Army& army : armies)
        armies_.push_back({&army});
}

TroopBattleNoise::Standing* TroopBattleNoise::find(const Army& army)
{
    // Compares the index, not the address, so a copy of an army finds the same entry. After fall()
    // there is none, hence the null that callers check.
    const auto found = std::ranges::find(armies_, army.index, [](const Standing& standing) { return standing.army->index; });
    return found == armies_.end() ? nullptr : &*found;
}

void TroopBattleNoise::walk(const Army& army)
{
    // Only riders are heard on their way. For the others this also ends an earlier strike, and
    // begin() then finds them silent unless another army of the arm is loud.
    if (Standing* const walking = find(army))
        walking->deed = army.troopType == TroopType::Cavalry ? Deed::Ride : Deed::None;
    begin(army.troopType);
}

void TroopBattleNoise::halt(const Army& army)
{
    // A strike is left alone: only the gallop ends with the way.
    if (Standing* const halting = find(army); halting && halting->deed == Deed::Ride)
        halting->deed = Deed::None;
}

void TroopBattleNoise::strike(const Army& army)
{
    if (Standing* const striking = find(army))
        striking->deed = Deed::Strike;
}

// A company strikes as one, but not in one moment. Then its arm goes on as it likes.
void TroopBattleNoise::blow(const Army& army)
{
    // Stands before the limit below, so stones are heard even for blows which that limit swallows.
    if (army.troopType == TroopType::Siege)
        playBattleSound("battle_stones");
    constexpr Duration oneBlow = 400ms;
    const int arm = army.troopType;
    const Duration now = scheduler().now();
    // With a last blow at 1000 ms, one at 1300 ms is dropped and one at 1400 ms is heard. A
    // dropped blow doesn't move the time, so a dense row of them can't silence the arm.
    if (const auto last = lastBlows_.find(arm); last != lastBlows_.end() && now - last->second < oneBlow)
        return;
    lastBlows_[arm] = now;
    playNoise(army, 0);
    // Two echoes, each softer: the first after 110 to 170 ms at -2, the second after 220 to 280 ms
    // at -4. They hold a reference, so the army must still exist by then.
    for (int i = 1; i < 3; ++i)
        field_.run(sequence(delay(std::chrono::milliseconds{110 * i + drawNumber(0, 60)}), call([&army, i] { playNoise(army, -2.f * float(i)); })),
                   noiseTag);
    // Goes through begin(), not goOn(), so that many blows don't start a second loop for the arm.
    field_.run(sequence(delay(drawPause()), call([this, arm] { begin(arm); })), noiseTag);
}

void TroopBattleNoise::begin(int arm)
{
    if (loudArms_.insert(arm).second)
        goOn(arm);
}

void TroopBattleNoise::goOn(int arm)
{
    constexpr float betweenBlows = -4;
    std::vector<Standing> loud;
    std::ranges::copy_if(armies_, std::back_inserter(loud), [arm](const Standing& standing) {
        return standing.army->troopType == arm && standing.deed != Deed::None;
    });
    if (loud.empty() || noiseOf(arm).empty()) {
        // Forgetting the arm lets a later begin() start its loop again.
        loudArms_.erase(arm);
        return;
    }
    const Standing& one = loud[std::size_t(drawNumber(0, int(loud.size()) - 1))];
    if (one.deed == Deed::Ride)
        playBattleSound("battle_gallop");
    else
        playNoise(*one.army, betweenBlows);
    field_.run(sequence(delay(drawPause()), call([this, arm] { goOn(arm); })), noiseTag);
}

// Of all who fall, one a second is heard.
void TroopBattleNoise::cry(const Army& army)
{
    constexpr float softer = -3;  // than heroes
    const Duration now = scheduler().now();
    // The limit is shared by all arms, and traps make no cry.
    if (army.troopType == TroopType::Trap || now - lastCry_ < 1s)
        return;
    lastCry_ = now;
    playBattleSound(cryOf(army.id), softer);
}

void TroopBattleNoise::fall(const Army& army)
{
    std::erase_if(armies_, [&army](const Standing& standing) { return standing.army->index == army.index; });
}

void TroopBattleNoise::end()
{
    field_.stopActions(noiseTag);
}
