#include "app/views/map/CitiesLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/core/Shaders.h"
#include "app/logic/general/TextRules.h"
#include "app/logic/world/Terrain.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/TimeTexts.h"
#include "app/views/map/MapGrid.h"
#include "engine/effect/Timeline.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <array>

using namespace std::chrono_literals;

namespace {

constexpr float figureScale = 1.5f;
constexpr float belowCompany = -46;
constexpr float pictureUp = 8;  // above the tile's middle

// Some of the looks that a lord can buy for his city shine.
struct Shine {
    int look;
    std::string_view effect, movement;
};
constexpr std::array shines{Shine{42017, "citylook1", "Animation1"}, Shine{42018, "citylook2", "BUFF0"}, Shine{42019, "citylook2", "BUFF1"}};

std::string nameOf(const BlockData& block)
{
    const std::string place = "_" + std::to_string(block.GetPoint().x()) + "_" + std::to_string(block.GetPoint().y());
    switch (block.GetBlockCate()) {
    case MapBlockCate::Block_Resources: return "field_" + std::to_string(block.GetLastResource().key()) + place;
    case MapBlockCate::Block_Monster: return "monster_lv" + std::to_string(WorldMapLT::GetMLV(block.GetBlockID()).value_or(1)) + place;
    default: return "place" + place;
    }
}

std::string levelOf(const BlockData& block)
{
    switch (block.GetBlockCate()) {
    case MapBlockCate::Block_Resources: return std::to_string(WorldMapLT::GetLV(block.GetBlockID()).value_or(1));
    case MapBlockCate::Block_Monster: return std::to_string(WorldMapLT::GetMLV(block.GetBlockID()).value_or(1));
    case MapBlockCate::Block_City: return block.GetCityData() ? std::to_string(cityLevel(block)) : std::string{};
    default: return {};
    }
}

struct Name {
    std::string text{};
    std::string_view style = "label.enemy";
};

bool isRestingGuardian(const BlockData& block)
{
    return block.GetBlockCate() == MapBlockCate::Block_Throne_NPC && block.data().thronedata().status() == ThroneState::RefreshWait;
}

// With the sign of the alliance that holds it.
Name siteName(const BlockData& block)
{
    const std::string name = DescriptionLT::GetName(block.GetBlockID());
    const auto& state = block.data().thronedata();
    if (state.occupant() == 0)
        return {name, "label"};
    const std::string tag = gModuleMgr.sharedMgr<OtherMgr>().GetPlayerData(state.occupantkingid()).player->alliancetay();
    return {tag.empty() ? name : "[" + functionCommon::KillSign(tag) + "] " + name,
            state.occupant() == ownAlliance::id() ? "label.enough" : "label.enemy"};
}

// Whoever holds the place. Fields and monsters of nobody have a level only.
Name lordOf(const BlockData& block)
{
    if (block.isThroneSite())
        return siteName(block);
    if (isRestingGuardian(block))
        return {functionCommon::getTimeStringBySeconds(block.data().thronedata().wartimeinfo().remaining()), "label"};
    if (block.GetBlockCate() == MapBlockCate::Block_Throne_NPC)
        return {DescriptionLT::GetName(block.GetBlockID())};
    const std::int64_t owner = block.GetBlockCate() == MapBlockCate::Block_Resources ? block.data().gatherdata().armyinfo().playerid()
                                                                                     : block.ownerID();
    if (owner <= 0)
        return {};
    const PlayerRecordPtr player = gModuleMgr.sharedMgr<OtherMgr>().GetPlayerData(owner).player;
    const CityRecordPtr city = block.GetCityData();
    const std::string tag = player->alliancetay().empty() ? "" : "[" + functionCommon::KillSign(player->alliancetay()) + "] ";
    const std::string text = tag + functionCommon::KillSign(city && !city->cityname().empty() ? city->cityname() : player->playername());
    if (owner == gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid())
        return {text, "label.own"};
    return {text, player->aid() != 0 && player->aid() == ownAlliance::id() ? "label.enough" : "label"};
}

// Woods and mountains: pictures at places of their own, drawn in one go.
class Scenery final : public Node {
public:
    struct Piece {
        std::string_view picture;
        Vec2 place;
        float scale;
    };
    explicit Scenery(const std::vector<Piece>& pieces)
    {
        for (const Piece& piece : pieces) {
            const engine::Frame& frame = engine::pictures().frame(piece.picture);
            const Vec2 foot = frame.foot == Vec2{} ? Vec2{frame.size.width / 2, frame.size.height / 2} : frame.foot;
            pieces_.push_back({&frame, {piece.place.x - foot.x * piece.scale, piece.place.y - foot.y * piece.scale,
                                        frame.size.width * piece.scale, frame.size.height * piece.scale}});
        }
    }

private:
    void draw(Canvas& canvas, const Paint& paint) override
    {
        for (const auto& [frame, area] : pieces_)
            canvas.picture(*frame, area, paint);
    }
    std::vector<std::pair<const engine::Frame*, Rect>> pieces_;
};

// The same luck for the same tile, whenever it comes into view.
class TileLuck {
public:
    TileLuck(int x, int y) : state_(std::uint32_t(x) * 0x9E3779B1u ^ std::uint32_t(y) * 0x85EBCA77u ^ 0x27D4EB2Fu) {}
    std::uint32_t upTo(std::uint32_t count)
    {
        state_ ^= state_ << 13;
        state_ ^= state_ >> 17;
        state_ ^= state_ << 5;
        return state_ % count;
    }
    float between(float least, float most) { return least + (most - least) * float(upTo(1000)) / 1000; }

private:
    std::uint32_t state_;
};

}

CitiesLayer::CitiesLayer(BlockPtr block, Node& plates) : block_(std::move(block)), plates_(plates)
{
    setName(nameOf(*block_));
    setAnchor({0.5f, 0.5f});
    const bool isCity = block_->GetBlockCate() == MapBlockCate::Block_City;
    setSize(isCity ? Size{180, 150} : Size{150, 96});
    build();
}

void CitiesLayer::onCleanup()
{
    if (plate_)
        plate_->remove();
}

void CitiesLayer::refreshLayer(BlockPtr block)
{
    if (block == block_)
        return;
    block_ = std::move(block);
    setName(nameOf(*block_));
    build();
}

void CitiesLayer::build()
{
    const PlaceLook look = placeLook(*block_);
    if (!body_ || look.picture != look_.picture || look.figure != look_.figure) {
        if (body_)
            body_->remove();
        company_.clear();
        look_ = look;
        body_ = &add<Node>();
        body_->setPosition({width() / 2, height() / 2});
        if (!look.picture.empty())
            body_->add<Image>(look.picture).setPosition({0, pictureUp});
        if (!look.figure.empty())
            muster(look);
    }
    showState();
    refreshPlate();
    timer_ = isRestingGuardian(*block_) ? engine::scheduler().every(1s, [this] { refreshPlate(); }) : Listener{};
}

void CitiesLayer::muster(const PlaceLook& look)
{
    struct Place {
        float x, y, size;
    };
    for (const Place place : {Place{-40, 14, 0.8f}, Place{38, 10, 0.8f}, Place{0, -16, 1}}) {
        Figure& figure = body_->add<Figure>(look.figure + (look.isForeign ? "_red" : ""));
        figure.setGrey(look.isStone);
        figure.setScale(figureScale * place.size);
        figure.setPosition({place.x, place.y});
        company_.push_back(&figure);
    }
}

void CitiesLayer::showState()
{
    if (state_)
        std::exchange(state_, nullptr)->remove();
    if (block_->GetBlockCate() != MapBlockCate::Block_City)
        return;
    state_ = &body_->add<Node>();
    const CityRecordPtr city = block_->GetCityData();
    if (const auto shine = std::ranges::find(shines, city ? city->surface() : 0, &Shine::look); shine != shines.end()) {
        Effect& effect = state_->add<Effect>(shine->effect).loop(shine->movement);
        effect.setPosition({0, pictureUp});
        effect.setScale(1.5f);  // as wide as a city
    }
    if (city && city->citystate() == BlockState::Fired)
        for (const Vec2 place : {Vec2{-42, 10}, Vec2{36, 26}, Vec2{4, -24}})
            state_->add<Image>("map_fire").setPosition(place);
    if (block_->ownerID() == gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid()) {
        Image& crown = state_->add<Image>("sign_crown");
        crown.setPosition({0, pictureUp + engine::pictures().frame(look_.picture).size.height / 2 + 12});
        crown.run(forever(sequence(fadeTo(1s, 1), delay(2s), fadeTo(1s, 0.35f))));
    }
    if (block_->CheckProtection()) {
        Image& dome = state_->add<Image>("ground_water");
        dome.setSize({230, 190});
        activeShader(dome, "worldmap_cover");
    }
}

void CitiesLayer::refreshPlate()
{
    if (plate_)
        plate_->remove();
    const std::string level = levelOf(*block_);
    const Name name = lordOf(*block_);
    if (level.empty() && name.text.empty())
        return;
    Node& point = plates_.add<Node>();
    plate_ = point;
    const float below = look_.picture.empty() ? belowCompany : pictureUp - engine::pictures().frame(look_.picture).size.height / 2 - 12;
    point.setPosition(position() + Vec2{0, std::min(below, belowCompany)});
    Node& plate = point.addChild(loadLayout("map_plate"));
    plate.setPlacement({.middleX = true, .middleY = true});
    plate.get("plate_level").setVisible(!level.empty());
    plate.get<Image>("img_level").setPicture(block_->GetBlockCate() == MapBlockCate::Block_Monster ? "level_monster" : "level");
    plate.get<Label>("lab_level").setText(level);
    auto& label = plate.get<Label>("lab_name");
    label.setText(name.text);
    applyStyle(label, name.style);
    Node& ribbon = plate.get("plate_name");
    ribbon.setVisible(!name.text.empty());
    const float levelWidth = plate.get("plate_level").width();
    ribbon.setWidth(label.width() + 42);
    plate.setWidth(name.text.empty() ? levelWidth : levelWidth / 2 + ribbon.width());
}

void CitiesLayer::playDeathAnimation()
{
    timer_.end();
    setTouchable(false);
    if (plate_)
        plate_->remove();
    for (Figure* const figure : company_)
        figure->play("die", false);
    run(sequence(delay(2s), fadeTo(500ms, 0), call([this] { remove(); })));
}

void CitiesLayer::playZhencha()
{
    Image& sign = body_->add<Image>("sign_binoculars");
    sign.setPosition({0, 60});
    sign.setScale(1.6f);
    sign.run(sequence(moveBy(700ms, {40, 8}), moveBy(700ms, {-80, 0}), moveBy(700ms, {40, -8}), call([&sign] { sign.remove(); })));
}

NodePtr<> makeScenery(int x, int y)
{
    TileLuck luck{x, y};
    std::vector<Scenery::Piece> pieces;
    if (Terrain::landAt(x, y) == Terrain::Land::Mountain) {
        constexpr std::array mountains{"map_mountain", "map_mountain2", "map_range"};
        pieces.push_back({mountains[luck.upTo(mountains.size())], {luck.between(-20, 20), luck.between(-10, 10)}, luck.between(0.85f, 1.1f)});
    } else if (Terrain::hasTrees(x, y)) {
        constexpr std::array pines{"map_pine", "map_pine2", "map_pine3", "map_mixed"};
        constexpr std::array leaves{"map_leaves", "map_leaves2", "map_leaves3", "map_mixed2"};
        // Neighbours mostly belong to one wood.
        const auto& trees = (x / 9 + y / 7) % 2 == 0 ? pines : leaves;
        for (const Vec2 place : {Vec2{8, 34}, Vec2{-62, 4}, Vec2{66, 0}, Vec2{-4, -30}})
            pieces.push_back({trees[luck.upTo(trees.size())], place + Vec2{luck.between(-16, 16), luck.between(-8, 8)}, luck.between(0.85f, 1.05f)});
    } else {
        constexpr std::array thicket{"map_pine_small", "map_leaves_small", "map_leaves_small"};
        constexpr std::array flowers{"map_flowers", "map_flowers2", "map_flowers3"};
        constexpr std::array stones{"map_pebbles", "map_pebbles2", "map_rocks", "map_rocks2"};
        constexpr std::array weeds{"map_plant", "map_plant2"};
        constexpr std::array landmarks{"map_cairn", "map_monolith", "map_well"};
        const auto scatter = [&](const auto& things, int oneIn) {
            if (luck.upTo(oneIn) == 0)
                pieces.push_back({things[luck.upTo(things.size())], {luck.between(-60, 60), luck.between(-26, 26)}, 1});
        };
        switch (Terrain::landAt(x, y)) {
        case Terrain::Land::Grass:
            scatter(thicket, 3);
            scatter(thicket, 5);
            scatter(flowers, 2);
            scatter(landmarks, 40);
            break;
        case Terrain::Land::Dry:
            scatter(stones, 2);
            scatter(weeds, 2);
            scatter(thicket, 5);
            scatter(landmarks, 25);
            break;
        case Terrain::Land::Sand:
            scatter(weeds, 3);
            scatter(stones, 4);
            break;
        default: break;
        }
    }
    return pieces.empty() ? nullptr : std::make_unique<Scenery>(pieces);
}
