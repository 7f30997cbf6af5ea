#include "app/views/march/MapArmyAnimationLayer.h"

#include "app/component/events/WorldEvents.h"
#include "app/component/gViewEvent.h"
#include "app/constant/WholeDefineSound.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/util/Sounds.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/march/DispatchLayer.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdlib>
#include <utility>

using namespace std::chrono_literals;

namespace {

constexpr float betweenChevrons = 18;
constexpr float companyScale = 1.1f;

std::string_view chevronOf(MarchSide side)
{
    constexpr std::array pictures{"march_own", "march_ally", "march_enemy", "march_other"};
    return pictures[std::size_t(side)];
}

std::string_view timeStyleOf(MarchSide side)
{
    constexpr std::array styles{"label.enough", "label.own", "label.enemy", "label"};
    return styles[std::size_t(side)];
}

bool isMineOrFriends(std::int64_t player)
{
    if (player == gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid())
        return true;
    const PlayerRecordPtr record = player > 0 ? gModuleMgr.sharedMgr<OtherMgr>().GetPlayerDataEx(player) : nullptr;
    return record && record->aid() != 0 && record->aid() == ownAlliance::id();
}

}

MarchSide sideOf(const tutorial::BattleQueuePB& march)
{
    const std::int64_t owner = march.armyinfo().playerid();
    if (owner == gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid())
        return MarchSide::Own;
    if (isMineOrFriends(owner))
        return MarchSide::Ally;
    const BlockPtr target = gModuleMgr.sharedMgr<WorldMapMgr>().GetPointData(march.target());
    return target && isMineOrFriends(target->ownerID()) ? MarchSide::Enemy : MarchSide::Other;
}

std::vector<std::string> marchFigures(int look, bool isForeign)
{
    // Cavalcades ride, caravans roll; the others march as the plain column does.
    std::vector<std::string> figures{"city_cavalry", "city_soldier", "city_soldier"};
    if (look >= 8001 && look <= 8003)
        figures = {"elf_heavy_cavalry", "city_cavalry", "city_cavalry"};
    else if (look >= 8014 && look <= 8020)
        figures = {"academy_heavy_cavalry", "academy_cavalry", "academy_cavalry"};
    if (isForeign)
        for (std::string& figure : figures)
            figure += "_red";
    return figures;
}

// The others keep behind him.
class MapArmyAnimationLayer::Leader final : public Walker {
public:
    Leader(const std::string& figure, MapArmyAnimationLayer& line) : Walker(figure), line_(line) {}

private:
    void moved() override { line_.gather(); }

    MapArmyAnimationLayer& line_;
};

MapArmyAnimationLayer::MapArmyAnimationLayer(MarchPtr march, Vec2 out, Vec2 target) : march_(std::move(march)), out_(out), target_(target)
{
    const MarchSide side = sideOf(*march_);
    chevron_ = &engine::pictures().frame(chevronOf(side));
    const PlayerRecordPtr owner = gModuleMgr.sharedMgr<OtherMgr>().GetPlayerDataEx(march_->armyinfo().playerid());
    const auto figures = marchFigures(owner ? owner->marchicon() : 0, side == MarchSide::Enemy || side == MarchSide::Other);
    for (std::size_t i = 1; i < figures.size(); ++i)
        company_.push_back(&add<Figure>(figures[i]));
    leader_ = &add<Leader>(figures.front(), *this);
    company_.push_back(leader_);
    for (Figure* const figure : company_) {
        figure->setScale(companyScale);
        figure->onTap([this] { functionCommon::addWidgetToCurWindow(std::make_unique<DispatchLayer>(march_)); });
    }
    plate_ = &add<Node>();
    Node& plate = plate_->addChild(loadLayout("march_plate"));
    plate.setPlacement({.middleX = true, .middleY = true});
    lab_time = &plate.get<Label>("lab_time");
    applyStyle(*lab_time, timeStyleOf(side));
    setOff();
}

// Only the newest record is counted down.
void MapArmyAnimationLayer::setMarch(MarchPtr march)
{
    const std::int64_t before = std::exchange(march_, std::move(march))->timeinfo().remaining();
    if (std::abs(before - march_->timeinfo().remaining()) > 2)  // somebody has hurried it
        setOff();
}

Vec2 MapArmyAnimationLayer::armyPlace() const
{
    return leader_->position();
}

// From where they are by now, so fast that they arrive in time.
void MapArmyAnimationLayer::setOff()
{
    const auto& time = march_->timeinfo();
    const float left = static_cast<float>(std::max<std::int64_t>(1, time.remaining()));
    const float whole = std::max(left, static_cast<float>(time.interval()));
    const Vec2 way = target_ - out_;
    leader_->setPosition(out_ + way * (1 - left / whole));
    leader_->setSpeed(std::max(1.0f, way.length() / whole));
    leader_->walk({target_});
    for (Figure* const figure : company_)
        figure->play("walk");
    gather();
    timer_ = engine::scheduler().every(1s, [this] { showTime(); });
    showTime();
}

void MapArmyAnimationLayer::gather()
{
    const Vec2 way = target_ - out_;
    const Vec2 ahead = way.length() > 0 ? way * (1 / way.length()) : Vec2{1, 0};
    const Vec2 aside{-ahead.y, ahead.x};
    constexpr std::array<Vec2, 2> places{Vec2{-30, 20}, Vec2{-30, -20}};  // behind him and to the side
    for (std::size_t i = 0; i + 1 < company_.size(); ++i) {
        const Vec2 place = places[i % places.size()];
        company_[i]->setPosition(leader_->position() + ahead * place.x + aside * (place.y * 0.6f));
        company_[i]->lookTo(way);
    }
    plate_->setPosition(leader_->position() + Vec2{0, 84});
}

void MapArmyAnimationLayer::showTime()
{
    lab_time->setText(functionCommon::getTimeStringBySeconds(march_->timeinfo().remaining()));
}

void MapArmyAnimationLayer::playAttack()
{
    functionCommon::playSoundDeffect(Sound::BATTLE);
    leader_->halt();
    for (Figure* const figure : company_)
        figure->play("attack");
}

void MapArmyAnimationLayer::draw(Canvas& canvas, const Paint& paint)
{
    const Vec2 way = target_ - out_;
    const float length = way.length();
    if (length < betweenChevrons)
        return;
    const Vec2 ahead = way * (1 / length);
    // Only what lies on the screen; a march may cross the whole map.
    const Size view = engine::Screen::designSize;
    const float around = view.width;
    const engine::Size size = chevron_->size;
    for (float at = betweenChevrons; at < length; at += betweenChevrons) {
        const Vec2 place = out_ + ahead * at;
        const Vec2 onScreen = paint.transform(place);
        if (onScreen.x < -around || onScreen.x > 2 * view.width || onScreen.y < -around || onScreen.y > 2 * view.height)
            continue;
        Paint own = paint;
        own.transform = paint.transform * engine::Transform{ahead.x, ahead.y, -ahead.y, ahead.x, place.x, place.y};
        canvas.picture(*chevron_, {-size.width / 2, -size.height / 2, size.width, size.height}, own);
    }
}
