/*
 * Plays the first lessons once for each point at which a newcomer could skip them, and checks that
 * he can still do all that they lead to. The table gives each lesson's guide, task and deed. The
 * inner loop walks through the deeds, and each is begun, awaited and paid in that order, with
 * skip() called at one point on the way. Each round has a TestGame of its own.
 */
#include "app/config/GuideSteps.h"
#include "app/constant/WholeDefineCity.h"
#include "app/models/city/CityMgr.h"
#include "app/models/guide/GuideMgr.h"
#include "app/models/march/ArmyMgr.h"
#include "app/models/task/TaskLogic.h"
#include "app/models/task/TaskMgr.h"
#include "app/models/troop/BarracksMgr.h"
#include "tests/game/TestGame.h"

#include <doctest/doctest.h>

#include <algorithm>

using namespace std::chrono_literals;

namespace {

// What the first lessons lead to, one after the other.
struct Lesson {
    int guide;
    int task;
    // A plain function pointer, so the lambdas can't capture anything and reach the game through
    // the global managers.
    void (*doIt)();
};

const Lesson lessons[]{
    {guideID::op_UnlockBeiFeng, 61217, [] { armyMgr().ReqBattleCityMonster({}, 31000); }},
    {guideID::op_BuildFarm, 60314, [] { cityMgr().CreateBuilding(Build_Cate::Build_Farm, 2003, ProductionMode::PM_Resources); }},
    {guideID::op_BuildBarrack, 60060, [] { cityMgr().CreateBuilding(Build_Cate::Build_Barrack, 1012, ProductionMode::PM_Resources); }},
    {guideID::op_ProductTroop, 61087, [] { barracksMgr().ProductTroop(80000, 10, ProductionMode::PM_Resources); }},
    {guideID::op_UpgradeCastle, 60000, [] { cityMgr().UpgradeBuilding({Build_Cate::Build_Castle, 1}, ProductionMode::PM_Resources); }},
};
constexpr int stages = 3;  // it is begun, it ends, it is paid

void skip(TestGame& game, int guide)
{
    auto& guides = guideMgr();
    guides.FinishGuideStep({guide});
    guides.FinishGuideStep(allGuides());
    // The host needs this second to take in the finished guides; otherwise Refresh() could bring
    // back the old state.
    game.advance(1s);
    guides.Refresh();  // only the host knows now
    guides.InitGuide();
    game.advance(1s);
    CHECK(std::ranges::all_of(allGuides(), [&](int each) { return guides.GuideIsFinish(each); }));
}

} // namespace

TEST_CASE("wherever a newcomer skips the lessons, he can go on with all that they would have led to")
{
    // Five lessons of three stages make 15 points. For example, 7 is lesson 7 / 3 = 2 at stage 7 %
    // 3 = 1: the barrack has been begun but not awaited when the lessons are skipped.
    const int all = static_cast<int>(std::size(lessons)) * stages;
    for (int skipped = 0; skipped < all; ++skipped) {
        CAPTURE(skipped);
        TestGame game{TestGame::Start::AtLogin, FirstCity::New};
        game.host().teaches = true;
        game.login();
        auto& tasks = taskMgr();
        CHECK_FALSE(guideMgr().GuideIsFinish(lessons[0].guide));
        for (int at = 0; at < all; ++at) {
            const Lesson& lesson = lessons[at / stages];
            if (at == skipped) {
                skip(game, lesson.guide);
                // A task to do or a finished one to claim will do, since the skip may fall between
                // a task's end and its payment.
                CHECK((TaskLogic::GetRecommendTask() || TaskLogic::GetrEecommendFinishTask()));
            }
            CAPTURE(lesson.task);
            if (at % stages == 0) {
                lesson.doIt();
                game.advance(1s);
            } else if (at % stages == 1) {
                game.advanceUntil([&] { return tasks.isDone(lesson.task); }, 10min);
                REQUIRE(tasks.isDone(lesson.task));
            } else {
                tasks.claim(lesson.task);
                game.advance(1s);
                CHECK_FALSE(tasks.mainTask(lesson.task));
            }
        }
        // The last deed in the table upgrades the castle, so level 2 shows that the whole chain
        // was played.
        CHECK(cityMgr().GetBuildCastleLv() == 2);
        CHECK(TaskLogic::GetRecommendTask());
    }
}
