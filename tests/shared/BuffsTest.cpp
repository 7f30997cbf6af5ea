/*
 * Pushes buff lists to the client as the host would and checks what BuffMgr makes of them. Buffs
 * gathers entries into one message, and send() pushes it and lets 100 ms pass, so that the checks
 * see the result. A list stands for the whole state: what an earlier one had and the next one
 * lacks is gone, which is why an empty Buffs{} clears the field.
 */
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineCity.h"
#include "app/constant/globalcmd.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "tests/game/TestGame.h"

#include <doctest/doctest.h>

using namespace std::chrono_literals;

namespace {

constexpr int addition = PropertyAdditionID::MarchSpeed;

class Buffs {
public:
    Buffs& add(int timeID, std::int64_t remaining, int type, int additionID, double value, ObjectId city = {})
    {
        auto& buff = *list_.add_bufflist();
        buff.mutable_timeinfo()->set_timeid(timeID);
        buff.mutable_timeinfo()->set_remaining(remaining);
        buff.set_bufftype(type);
        buff.mutable_belongid()->set_objectid(city.ObjectID);
        buff.mutable_belongid()->set_privateid(city.PrivateID);
        auto& added = *buff.add_addproperty();
        added.set_addpropertyid(additionID);
        added.set_value(value);
        return *this;
    }
    void send(TestGame& game)
    {
        game.server.push(CMD_BUFF_MODULE, answerOf(CTS_REQUEST_BUFF_PROPERTY_LIST), list_);
        game.advance(100ms);
    }

private:
    tutorial::BuffPropertyListPB list_;
};

} // namespace

TEST_CASE("a buff counts while the newest list has it, and a city's only in that city")
{
    TestGame game;
    auto& buffs = buffMgr();
    // The empty list comes first, so that "without" holds only what doesn't come from these lists,
    // and gained() is the difference.
    Buffs{}.send(game);
    const double without = buffs.GetAdditionPercentage(addition);
    const auto gained = [&] { return buffs.GetAdditionPercentage(addition) - without; };

    Buffs{}        // Its time id is another buff's addition id: they must not meet.
        .add(addition, 100, buffType::BT_Personal, addition, 0.25)
        .add(7, 100, buffType::BT_City, addition, 0.5, cityMgr().id())
        .add(8, 100, buffType::BT_City, addition, 4, {cityMgr().id().ObjectID, 99})
        .send(game);
    // 0.25 of the personal buff and 0.5 of this city's make 0.75. The 4 belongs to a city with the
    // same ObjectID but PrivateID 99; if only ObjectID were compared, the sum would be 4.75.
    CHECK(gained() == doctest::Approx(0.75));

    game.advance(40s);
    // No new list has come for 40 s, so the client must count down from 100 by itself.
    CHECK(buffs.GetBuff(addition)->timeinfo().remaining() <= 60);

    std::vector<OperateType> events;
    const auto listener = buffs.addModuleEventListener([&](const auto& event) { events.push_back(event.type); });
    Buffs{}.add(7, 50, buffType::BT_City, addition, 0.5, cityMgr().id()).send(game);
    CHECK(gained() == doctest::Approx(0.5));
    // Two of the three buffs are missing from the new list and give a REMOVE each. Time id 7 is
    // still there, with 50 left, and gives the CHANGE after them.
    CHECK(events == std::vector{OperateType::REMOVE, OperateType::REMOVE, OperateType::CHANGE});
}

TEST_CASE("an alliance's standing buffs end with the list that lacks them")
{
    TestGame game;
    auto& buffs = buffMgr();
    // Its time id is 0, so it is looked up by its addition id.
    Buffs{}.add(0, 0, buffType::BT_AllianceTech, addition, 0.1).send(game);
    CHECK(buffs.GetBuff(addition));

    bool isAnnounced = false;
    const auto listener = buffs.addModuleEventListener([&](const auto& event) { isAnnounced |= event.addPropertyID == addition; });
    Buffs{}.add(0, 0, buffType::BT_AllianceTech, PropertyAdditionID::ResearchSpeed, 0.1).send(game);
    CHECK_FALSE(buffs.GetBuff(addition));
    CHECK(isAnnounced);

    Buffs{}.send(game);
    CHECK_FALSE(buffs.GetBuff(PropertyAdditionID::ResearchSpeed));
}

TEST_CASE("a throne's title goes with its buff")
{
    TestGame game;
    auto& buffs = buffMgr();
    Buffs{}.add(3, 100, buffType::BT_World, PropertyAdditionID::ThroneWarTitleBuff, 1).send(game);
    CHECK(buffs.isKing);
    Buffs{}.send(game);
    CHECK_FALSE(buffs.isKing);
}
