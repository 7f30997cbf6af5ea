/*
 * Draws one place of the map from its BlockData: the building or company on the tile, its state,
 * its flags, and a plate with level and name. The constructor and refreshLayer() lead to build(),
 * which replaces the body only when picture or figure differ and then renews state and plate;
 * refreshPlate() renews the flags as well. What stands on the tile hangs below body_, whose origin
 * is the tile's middle, while the plate hangs in the layer given as plates_ and has to be removed
 * separately. strikeBack() sets the company fighting until a later build() with the same look
 * restarts it.
 */
#include "app/views/map/CitiesLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/StateDefine.h"
#include "app/constant/WholeDefineActivity.h"
#include "app/core/Shaders.h"
#include "app/logic/general/TextRules.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/player/FirstNames.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/TimeTexts.h"
#include "app/views/alliance/AllianceTexts.h"
#include "app/views/map/MapGrid.h"
#include "app/views/map/MapScenery.h"
#include "engine/effect/Particles.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>

using namespace std::chrono_literals;

namespace {

constexpr float figureScale = 1.05f;
constexpr float belowCompany = -30;
constexpr float pictureUp = 8;  // above the tile's middle
constexpr float belowHovering = 30;

// Some of the looks that a lord can buy for his city shine.
struct Shine {
    int look;
    std::string_view effect, movement;
};
constexpr std::array shines{Shine{42017, "citylook1", "Animation1"}, Shine{42018, "citylook2", "BUFF0"}, Shine{42019, "citylook2", "BUFF1"}};

constexpr std::string_view hoveringCity = "30000_42024";

// A trial is asked for first, since its name has no coordinates in it. A monster whose level is
// not known counts as level 1.
std::string nameOf(const BlockData& block)
{
    if (WorldMapLT::GetTrialZone(block.GetBlockID()))
        return "zone_" + std::to_string(block.GetBlockID());
    const std::string place = "_" + std::to_string(block.GetPoint().x()) + "_" + std::to_string(block.GetPoint().y());
    switch (block.GetBlockCate()) {
    case MapBlockCate::Block_Resources: return "field_" + std::to_string(block.GetLastResource().key()) + place;
    case MapBlockCate::Block_Monster: return "monster_lv" + std::to_string(WorldMapLT::GetMLV(block.GetBlockID()).value_or(1)) + place;
    default: return "place" + place;
    }
}

std::string levelOf(const BlockData& block)
{
    if (const ZoneChapterRow* const zone = WorldMapLT::GetTrialZone(block.GetBlockID()))
        return std::to_string(zone->Lv);
    switch (block.GetBlockCate()) {
    case MapBlockCate::Block_Resources: return std::to_string(WorldMapLT::GetLV(block.GetBlockID()).value_or(1));
    case MapBlockCate::Block_Monster: return std::to_string(WorldMapLT::GetMLV(block.GetBlockID()).value_or(1));
    case MapBlockCate::Block_City: return block.GetCityData() ? std::to_string(cityLevel(block)) : std::string{};
    default: return {};
    }
}

// From above, as if the sun had chosen the place.
void shineOn(Node& place, float width)
{
    Image& light = place.add<Image>("glow_gold");
    light.setSize({width, width * 0.6f});
    light.setBlend(engine::Blend::Add);
    light.setOpacity(0.4f);
}

// Over the city of whoever plays: a crown so high above its middle, and what glitters below it.
void crownOwn(Node& state, float up)
{
    auto& glow = state.add<Particles>("ownerPar");
    glow.setScale(Vec2{1.5f, 0.75f});
    Image& crown = state.add<Image>("sign_crown");
    crown.setPosition({0, up});
    glow.setPosition(crown.position() + Vec2{0, -16});
    // Crown and glitter run the same cycle of four seconds: 1 to appear, 2 to stay, 1 to fade to
    // 0.35.
    for (Node* const sign : {static_cast<Node*>(&glow), static_cast<Node*>(&crown)})
        sign->run(forever(sequence(fadeTo(1s, 1), delay(2s), fadeTo(1s, 0.35f))));
}

// The dome reaches beyond the picture but has a smallest size: a picture 100 wide gives max(230,
// 160) = 230, one 200 wide gives 260. CopyMapLayer finds it by the name set here.
void coverWithDome(Node& state, Size covered)
{
    Image& dome = state.add<Image>("ground_water");
    dome.setName("dome");
    dome.setSize({std::max(230.0f, covered.width + 60), std::max(190.0f, covered.height + 50)});
    dome.setPosition({0, pictureUp});
    activeShader(dome, "worldmap_cover");
}

struct Name {
    std::string text{};
    std::string_view style = "label.enemy";
};

// While this holds, lordOf() shows the time left in place of a name, and build() keeps a timer
// running.
bool isBeatenGuardian(const BlockData& block)
{
    return block.GetBlockCate() == MapBlockCate::Block_Throne_NPC && block.data().thronedata().status() == ThroneState::RefreshWait &&
           block.GetProgress() == 0;
}

// With the sign of the alliance that holds it.
Name siteName(const BlockData& block)
{
    const std::string name = DescriptionLT::GetName(block.GetBlockID());
    const auto& state = block.data().thronedata();
    if (state.occupant() == 0)
        return {name, "label"};
    const std::string tag = otherMgr().GetPlayerData(state.occupantkingid()).player->alliancetay();
    return {nameWithTag(functionCommon::KillSign(tag), name), state.occupant() == ownAlliance::id() ? "label.enough" : "label.enemy"};
}

bool isOwn(std::int64_t player)
{
    return player == playerMgr().GetPlayerid();
}
// Without the test for 0, two players without an alliance would be allies.
bool isAlly(const tutorial::NotityPlayerPB& player)
{
    return player.aid() != 0 && player.aid() == ownAlliance::id();
}

// Whoever holds the place. Fields and monsters of nobody have a level only.
Name lordOf(const BlockData& block)
{
    // The order of the cases matters: sites and guardians have names of their own and must be
    // dealt with before a holder is looked up, and the player's own places come before the test
    // for foreign kingdoms.
    if (block.isThroneSite())
        return siteName(block);
    if (isBeatenGuardian(block))
        return {functionCommon::getTimeStringBySeconds(block.data().thronedata().wartimeinfo().remaining()), "label"};
    if (block.GetBlockCate() == MapBlockCate::Block_Throne_NPC || WorldMapLT::GetTrialZone(block.GetBlockID()))
        return {DescriptionLT::GetName(block.GetBlockID())};
    const std::int64_t owner = holderOf(block);
    if (owner <= 0)
        return {};
    const PlayerRecordPtr player = otherMgr().GetPlayerData(owner).player;
    const CityRecordPtr city = block.GetCityData();
    const std::string name = firstNames::cityOf(owner, player->playername(), city ? city->cityname() : "");
    const std::string text = nameWithTag(functionCommon::KillSign(player->alliancetay()), functionCommon::KillSign(name));
    if (isOwn(owner))
        return {text, "label.own"};
    // Whoever has come over for a war is an enemy to everybody here.
    if (player->kingdom() != 0 && player->kingdom() != playerMgr().GetKingdom())
        return {textOf("cross_server_player_name", {{"kingdom", player->kingdom()}, {"name", text}})};
    if (isAlly(*player))
        return {text, "label.enough"};
    // Cities of strangers get the plain style, their armies elsewhere that of an enemy.
    return {text, block.GetBlockCate() == MapBlockCate::Block_City ? "label" : "label.enemy"};
}

}

// On a field the army that gathers there counts, not the block's owner.
std::int64_t holderOf(const BlockData& block)
{
    return block.GetBlockCate() == MapBlockCate::Block_Resources ? block.data().gatherdata().armyinfo().playerid() : block.ownerID();
}

// build() places the plate by position(), which whoever creates the view sets only afterwards, so
// refreshPlate() has to be called once more then, as CopyMapLayer::put() does.
CitiesLayer::CitiesLayer(BlockPtr block, Node& plates) : block_(std::move(block)), plates_(plates)
{
    setName(nameOf(*block_));
    build();
}

// Heads and towers stand above the tile, and are touched, too.
void CitiesLayer::fitArea()
{
    // Sizes count from the tile's middle, and the anchor puts that middle on position(). A picture
    // 200 by 160 gives up = 80 + 8 = 88 and down = 80 - 8 = 72, so the area is 200 by 160 with its
    // anchor at 72 / 160 = 0.45.
    constexpr float half = 48;
    float wide = 150, up = look_.figure.empty() ? half : 110, down = half;
    if (!look_.picture.empty()) {
        const Size drawn = engine::pictures().frame(look_.picture).size;
        wide = std::max(wide, drawn.width);
        up = std::max(up, drawn.height / 2 + pictureUp);
        down = std::max(down, drawn.height / 2 - pictureUp);
    }
    setSize({wide, up + down});
    setAnchor({0.5f, down / (up + down)});
}

// In the corners of a castle's picture one sees its neighbours.
bool CitiesLayer::contains(Vec2 own) const
{
    // Both axes are stretched to -1 to 1 and measured from the middle: the middle of an edge gives
    // 1 and counts, a corner gives 1.41 and does not. Without a picture the whole rectangle
    // counts.
    constexpr float round = 1.1f;
    return Node::contains(own) && (look_.picture.empty() || std::hypot(2 * own.x / width() - 1, 2 * own.y / height() - 1) < round);
}

void CitiesLayer::onCleanup()
{
    // The plate hangs in another layer and would stay behind.
    if (plate_)
        plate_->remove();
}

void CitiesLayer::refreshLayer(BlockPtr block)
{
    // Compared by pointer: news has to come as a new BlockData, not as a change within the old
    // one.
    if (block == block_)
        return;
    block_ = std::move(block);
    setName(nameOf(*block_));
    build();
}

void CitiesLayer::build()
{
    const PlaceLook look = placeLook(*block_);
    // While picture and figure stay the same the body is kept, so the figures need not start anew.
    if (!body_ || look.picture != look_.picture || look.figure != look_.figure) {
        if (body_)
            body_->remove();
        company_.clear();
        // fitArea() and showBuilding() read look_, and the body's position needs the size and
        // anchor that fitArea() sets.
        look_ = look;
        fitArea();
        body_ = &add<Node>();
        body_->setPosition({width() * anchor().x, height() * anchor().y});
        if (block_->GetBlockCate() == MapBlockCate::Block_City)
            layOutSuburb(engine::pictures().frame(look.picture).size.width / 2);
        if (look.picture.starts_with("map_farm"))
            layOutAcres();
        if (block_->isThroneSite())
            shineOn(*body_, block_->GetBlockCate() == MapBlockCate::Block_Throne ? 620.f : 300.f);
        showBuilding();
        if (!look.figure.empty())
            muster(look);
    } else if (std::exchange(isFighting_, false)) {
        for (WorldMonster* const monster : company_)
            monster->restartAction();
    }
    showState();
    refreshPlate();
    // The time left is written when the plate is built, so a resting guardian's plate is built
    // anew once a second.
    timer_ = isBeatenGuardian(*block_) ? engine::scheduler().every(1s, [this] { refreshPlate(); }) : Listener{};
}

// Who works there and what smokes stands in a layout of its own, and what moves takes the place of its still picture.
void CitiesLayer::showBuilding()
{
    if (look_.picture.empty())
        return;
    // If the layout has a node called `building`, that one stands for the picture, and the still
    // image is left out.
    if (const std::string life = "life_" + look_.picture; hasLayout(life)) {
        Node& place = body_->add<Node>();
        place.setPosition({0, pictureUp});
        place.setOrder(1);
        Node& layout = place.addChild(loadLayout(life));
        layout.setPlacement({.middleX = true, .middleY = true});
        if (layout.find("building"))
            return;
    }
    auto& building = body_->add<Image>(look_.picture);
    building.setPosition({0, pictureUp});
    if (look_.picture == hoveringCity)
        letHover(building);
}

// It rises and sinks above the rocks that it was broken from.
void CitiesLayer::letHover(Image& building)
{
    // `way` is a distance, `turn` a time: after 3 seconds the building stands 10 above its place,
    // after 9 seconds 10 below.
    constexpr float way = 10, turn = 12;  // seconds
    auto& rocks = body_->add<Image>(look_.picture + "_1");
    rocks.setPosition({0, pictureUp - building.height() / 2 + belowHovering});
    rocks.setOrder(-1);
    // Kept by the building, since the callback refers to it. The remainder keeps the time small,
    // and the sine goes on without a jump because `turn` is one full round.
    building.keep(engine::onBeat([&building, time = 0.0f](engine::Seconds since) mutable {
        time = std::fmod(time + float(since.count()), turn);
        building.setPosition({0, pictureUp + way * std::sin(2 * std::numbers::pi_v<float> * time / turn)});
    }));
}

// Not everybody finds room within the walls.
void CitiesLayer::layOutSuburb(float wall)
{
    // `wall` is half the width of the city's picture, so the houses move out as it grows: at 100
    // they stand at -122, 126 and 134.
    struct House {
        std::string_view picture;
        float beside, up;
    };
    body_->add<Image>("map_trodden").setPosition({0, pictureUp - 50});  // its path leads out of the gate
    for (const House& house : {House{"map_cottage", -wall - 22, 16}, House{"map_hut", wall + 26, 24}, House{"map_cottage2", wall + 34, -20}})
        body_->add<Image>(house.picture).setPosition({house.beside, house.up});
}

void CitiesLayer::layOutAcres()
{
    const Tile tile{block_->GetPoint()};
    // Each quarter asks for the crop at its own spot of the map, not at the tile's middle.
    for (const Vec2 quarter : {Vec2{0, 32}, Vec2{-64, 0}, Vec2{64, 0}, Vec2{0, -32}})
        body_->add<Image>(cropAt(MapGrid::tilesAt(MapGrid::placeOf(tile) + quarter))).setPosition(quarter);
}

void CitiesLayer::muster(const PlaceLook& look)
{
    struct Place {
        float x, y, size;
    };
    for (const Place place : {Place{-32, 12, 0.85f}, Place{30, 8, 0.85f}, Place{0, -10, 1}}) {
        WorldMonster& figure = body_->add<WorldMonster>(look.figure + (look.isForeign ? "_red" : ""));
        figure.setNeedMove(!look.isStone);
        figure.setGrey(look.isStone);
        figure.setScale(figureScale * place.size);
        figure.setPosition({place.x, place.y});
        company_.push_back(&figure);
    }
}

void CitiesLayer::showState()
{
    if (block_->isThroneSite())
        return;
    // The state is built from nothing, so that what has ended, such as a fire or a protection,
    // disappears.
    if (state_)
        std::exchange(state_, nullptr)->remove();
    if (block_->GetBlockCate() != MapBlockCate::Block_City)
        return;
    state_ = &body_->add<Node>();
    state_->setOrder(2);
    const CityRecordPtr city = block_->GetCityData();
    // Without city data the look is 0, which no entry of `shines` has.
    if (const auto shine = std::ranges::find(shines, city ? city->surface() : 0, &Shine::look); shine != shines.end()) {
        Effect& effect = state_->add<Effect>(shine->effect).loop(shine->movement);
        effect.setPosition({0, pictureUp});
        effect.setScale(1.5f);  // as wide as a city
    }
    if (city && city->citystate() == BlockState::Fired)
        state_->addChild(loadLayout("map_burning"));
    const Size drawn = engine::pictures().frame(look_.picture).size;
    // A picture 160 high puts the crown at 8 + 80 + 12 = 100 above the tile's middle.
    if (isOwn(block_->ownerID()))
        crownOwn(*state_, pictureUp + drawn.height / 2 + 12);
    if (block_->CheckProtection())
        coverWithDome(*state_, drawn);
}

// Needs flags_, which showFlags() sets first. With badge 0 the cloth stays bare.
void CitiesLayer::raiseFlag(std::string_view cloth, int badge, Vec2 place, float scale)
{
    Image& banner = flags_->add<Image>(cloth);
    banner.setSize({46 * scale, 86 * scale});
    banner.setPosition(place);
    if (badge == 0)
        return;
    Image& sign = flags_->add<Image>(AllianceLogic::badgePicture(badge));
    sign.setSize({34 * scale, 34 * scale});
    sign.setPosition(place + Vec2{0, 14 * scale});
}

// Cities and sites of the throne fly the badge of their alliance; where an army stands, its flag tells whose it is.
void CitiesLayer::showFlags()
{
    if (flags_)
        std::exchange(flags_, nullptr)->remove();
    const auto& site = block_->data().thronedata();
    // A site belongs to its occupying king; elsewhere holderOf() decides. Without a holder, or on
    // a site without an occupying alliance, no flag is raised.
    const std::int64_t holder = block_->isThroneSite() ? site.occupantkingid() : holderOf(*block_);
    if (holder <= 0 || (block_->isThroneSite() && site.occupant() == 0))
        return;
    flags_ = &body_->add<Node>();
    flags_->setOrder(3);
    const PlayerRecordPtr player = otherMgr().GetPlayerData(holder).player;
    const Size drawn = engine::pictures().frame(look_.picture).size;
    const std::string_view cloth = isOwn(holder) || isAlly(*player) ? "pennant_blue" : "pennant_red";
    if (block_->isThroneSite()) {
        for (const float x : {-drawn.width / 2 - 16, drawn.width / 2 + 16})
            raiseFlag(cloth, player->allheraldrytop(), {x, pictureUp}, 1);
    } else if (block_->GetBlockCate() != MapBlockCate::Block_City) {
        // An army's flag has no badge, and the player's own is green to differ from an ally's
        // blue.
        raiseFlag(isOwn(holder) ? "pennant_green" : cloth, 0, {drawn.width / 2 + 4, 24}, 0.6f);
    } else if (player->aid() != 0) {
        raiseFlag(cloth, player->allheraldrytop(), {-drawn.width / 2 + 4, drawn.height / 2 - 6}, 0.7f);
    }
}

void CitiesLayer::refreshPlate()
{
    if (plate_)
        plate_->remove();
    // Comes before the early return, so that old flags go even where no plate is needed any more.
    showFlags();
    const std::string level = levelOf(*block_);
    const Name name = lordOf(*block_);
    if (level.empty() && name.text.empty())
        return;
    Node& point = plates_.add<Node>();
    plate_ = point;
    const float below = look_.picture.empty() ? belowCompany : pictureUp - engine::pictures().frame(look_.picture).size.height / 2 - 12;
    // Below the picture, but at -30 at the highest: a picture 200 high gives 8 - 100 - 12 = -104,
    // one 40 high gives -24 and so -30.
    point.setPosition(position() + Vec2{0, std::min(below, belowCompany)});
    Node& plate = point.addChild(loadLayout("map_plate"));
    // The callback may hold `this` because onCleanup() takes the plate away with the view.
    plate.onTap([this] { tap(); });  // a name stands for its city
    plate.get("plate_level").setVisible(!level.empty());
    plate.get<Image>("img_level").setPicture(block_->GetBlockCate() == MapBlockCate::Block_Monster ? "level_monster" : "level");
    plate.get<Label>("lab_level").setText(level);
    auto& label = plate.get<Label>("lab_name");
    label.setText(name.text);
    applyStyle(label, name.style);
    Node& ribbon = plate.get("plate_name");
    ribbon.setVisible(!name.text.empty());
    const float levelWidth = plate.get("plate_level").width();
    // The label must have its text and style by now, as its width sets the ribbon's. The plate
    // counts half of the level's sign: with 40 for the sign and 100 for the label, the ribbon is
    // 142 and the plate 20 + 142 = 162.
    ribbon.setWidth(label.width() + 42);
    plate.setWidth(name.text.empty() ? levelWidth : levelWidth / 2 + ribbon.width());
    const PlayerRecordPtr lord = block_->GetBlockCate() == MapBlockCate::Block_City ? block_->GetBlongPlayer() : nullptr;
    if (lord && lord->thronetitleid() != 0)
        showTitle(point, lord->thronetitleid());
}

// What the king has made of him.
void CitiesLayer::showTitle(Node& point, int title)
{
    // Hangs from the plate's point, so it goes when refreshPlate() removes that.
    Node& below = point.add<Node>();
    below.setPosition({0, -34});
    Node& row = below.addChild(loadLayout("map_title"));
    row.get<Image>("img_title").setPicture(DescriptionLT::GetIcon(title));
    row.get<Label>("lab_title").setText(DescriptionLT::GetName(title));
}

void CitiesLayer::strikeBack(Vec2 enemy)
{
    // The first blow counts; further calls return while the flag is set.
    if (std::exchange(isFighting_, true))
        return;
    // The difference turns a spot on the map into one seen from this place.
    for (WorldMonster* const monster : company_)
        monster->goBackCenterAndAttack(enemy - position());
}

void CitiesLayer::playDeathAnimation()
{
    // A running timer would build the plate again.
    timer_.end();
    setTouchable(false);
    if (plate_)
        plate_->remove();
    for (WorldMonster* const monster : company_)
        monster->setStateType(WorldMonsterStateType::death);
    // The view removes itself after 2.5 seconds; whoever holds a pointer to it must have let go by
    // then.
    run(sequence(delay(2s), fadeTo(500ms, 0), call([this] { remove(); })));
}

void CitiesLayer::playZhencha()
{
    Image& sign = body_->add<Image>("sign_binoculars");
    sign.setPosition({0, 60});
    sign.setScale(1.6f);
    // The steps add up to nothing, 40 - 80 + 40 and 8 - 8, so after 2.1 seconds the sign is back
    // where it began and goes.
    sign.run(sequence(moveBy(700ms, {40, 8}), moveBy(700ms, {-80, 0}), moveBy(700ms, {40, -8}), call([&sign] { sign.remove(); })));
}
