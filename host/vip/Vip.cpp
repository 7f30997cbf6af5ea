/*
 * Keeps a player's VIP level and points as goods and derives his rights from them. Points that
 * arrive go through `addPoints`, which turns them into levels and their gifts; `rights` joins the
 * level with the active buff, and both the additions and the free building time are read from it.
 * Nothing is cached, so a change counts from the next question on.
 */
#include "host/vip/Vip.h"

#include "app/config/vip/VIPLT.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/objectCateID.h"
#include "host/buff/Buffs.h"
#include "host/core/Additions.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"

namespace {

double shareOfLevel(const Request& request, int addid, std::span<const ObjectId>)
{
    return vip::rights(request).GetVipAddition(addid);
}
const AdditionShare vipShare{AdditionSource::Vip, shareOfLevel};

// Points fill one level after the other.
void addPoints(Request& request, Goods& goods, ObjectId, double count)
{
    // Needing 100 and then 200, somebody with 50 points who gets 300 has 350: two levels are paid,
    // 50 points remain, and both gifts are handed out. A level without a requirement, or with one
    // of 0, ends the climb, and further points just pile up.
    const int before = vip::level(request);
    auto points = static_cast<std::int64_t>(goods.ownedCount(objectCateID::VIP_EXP) + count);
    int lv = before;
    for (auto needed = VIPLT::GetEXP(lv); needed && *needed > 0 && points >= *needed; needed = VIPLT::GetEXP(lv)) {
        points -= *needed;
        if (const PairList* const gift = VIPLT::GetReward(++lv))
            goods.gain(*gift);
    }
    // Goods are changed by differences, so what is owned now is subtracted from what shall remain.
    goods.changePlain({objectCateID::VIP_EXP, 0}, static_cast<double>(points) - goods.ownedCount(objectCateID::VIP_EXP));
    goods.changePlain({objectCateID::VIP_LV, 0}, lv - before);
}
const GoodsKind points{objectCateID::VIP_EXP, addPoints};

// A day pass comes with each level from the second on; nobody had ever got one.
const WorldChange passes{"2027-01-02 VIP levels brought their passes", R"(
    INSERT INTO item (player, object, private, count)
        SELECT player, 41004, 0, count - 1 FROM item WHERE object = 356 AND count > 1 AND player % 1000000 < 900000
        ON CONFLICT DO UPDATE SET count = count + excluded.count;
)"};

} // namespace

namespace vip {

int level(const Request& request)
{
    return static_cast<int>(Goods{request}.ownedCount(objectCateID::VIP_LV));
}

bool isActive(const Request& request)
{
    return buffs::has(request, PropertyAdditionID::VipActiveBuff);
}

VipLogic rights(const Request& request)
{
    return {level(request), isActive(request)};
}

std::chrono::seconds freeBuildingTime(const Request& request)
{
    return rights(request).GetBuildingSpeedUpTime();
}

}
