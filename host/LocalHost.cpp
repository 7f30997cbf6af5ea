#include "host/LocalHost.h"

LocalHost::LocalHost(const std::filesystem::path& world, engine::Scheduler& scheduler) : lock_(lockWorld(world)), host_(world, scheduler)
{
    host_.sellsForPlayMoney = true;
    host_.takesNewKeys = true;
    host_.followedJump = std::chrono::minutes{1};  // the player's countdowns don't follow it either
    host_.limits() = NetServer::Limits::none();
    // A timer rather than every frame, so that a game in which nothing moves may sleep.
    turns_ = scheduler.every(std::chrono::milliseconds{33}, [this] {
        // A long absence is caught up with in pieces, so that the game goes on meanwhile.
        for (int turns = 5; turns > 0 && host_.update(); --turns) {
        }
    });
}

PipeOpener LocalHost::opener()
{
    return [this](const std::string&, int) -> std::unique_ptr<Pipe> {
        auto [near, far] = memoryPipe();
        host_.accept(std::move(far));
        return std::move(near);
    };
}
