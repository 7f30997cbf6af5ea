/*
 * A window with the map of the kingdom, which shows either the members' cities and the names of
 * the rings, or the zones of land. The constructor builds the layers and listens for news, and
 * onEnter fills them once the layout has given the map its size, since every place is reckoned
 * from that size. Taps on land, on a zone or on the own city end in jump, which closes the window
 * and passes the place to go_. A tap on another member opens his window first, and that one gets
 * the way to his city.
 */
#include "app/views/map/MiniMapScrollLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefineMap.h"
#include "app/controllers/base/ScreenList.h"
#include "app/logic/alliance/AllianceRights.h"
#include "app/logic/world/Tile.h"
#include "app/models/march/WarMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/WorldMapMgr.h"
#include "app/util/Windows.h"
#include "app/views/map/MiniMapview.h"
#include "app/views/world/TileWindows.h"
#include "engine/layout/Layout.h"
#include "engine/node/Input.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <random>

namespace {

// Opened from this list the window has nowhere to lead: a tap that jumps just closes it.
const ListedScreens miniMapScroll{[](ScreenList& list) {
    list.add<MiniMapScrollLayer>("MiniMapScrollLayer", [] { return std::make_unique<MiniMapScrollLayer>([](const tutorial::MapPointPB&) {}); });
}};

// Rings of richer and richer land: where each is named, and where a tap on the name leads.
struct Place {
    int x, y;
};
// The name stands at tip, and a tap on it picks one of the five places by chance. The first of
// them is the tip itself.
struct Zone {
    Place tip;
    std::array<Place, 5> places;
};
constexpr float markerSize = 20;
constexpr std::array zones{Zone{{43, 110}, {{{43, 110}, {84, 345}, {16, 98}, {125, 39}, {330, 272}}}},
                           Zone{{86, 140}, {{{86, 140}, {292, 197}, {69, 110}, {76, 167}, {232, 303}}}},
                           Zone{{129, 170}, {{{129, 170}, {226, 227}, {123, 125}, {145, 102}, {247, 101}}}},
                           Zone{{172, 200}, {{{172, 200}, {140, 140}, {181, 147}, {184, 182}, {158, 154}}}}};

tutorial::MapPointPB pointOf(const Place& place)
{
    return Tile{playerMgr().GetKingdom(), place.x, place.y}.point();
}

// Of several friends under one finger the nearest is meant.
class MemberMarker final : public Button {
    // A marker takes touches on 24 units but may stand only about 20 from the next, so two can
    // contain the same finger. The touch is turned into the parent's coordinates, where the
    // distances to all markers can be compared. The marker also meets itself in the list, which
    // does no harm, as it is not nearer than itself.
    bool contains(Vec2 own) const override
    {
        if (!Button::contains(own))
            return false;
        const Vec2 place = position() + own - Vec2{width() / 2, height() / 2};
        return std::ranges::none_of(parent()->children(), [&](const auto& other) {
            return (other->position() - place).length() < (position() - place).length();
        });
    }
};

// Friends live close together: each marker takes the free place nearest to its city.
Vec2 freePlace(const Node& markers, Vec2 city)
{
    // Ring 0 is the city itself, and ring n has 6n places at a distance of 20n, which makes 91
    // places up to 100 units away. Going from the inside out finds a near one first.
    constexpr int rings = 6, places = 6;
    for (int ring = 0; ring < rings; ++ring)
        for (int i = 0; i < std::max(1, places * ring); ++i) {
            const float angle = ring == 0 ? 0 : 2 * std::numbers::pi_v<float> * float(i) / float(places * ring);
            const Vec2 place = city + Vec2{std::cos(angle), std::sin(angle)} * (markerSize * float(ring));
            const auto covers = [place](const auto& marker) {
                const Vec2 way = marker->position() - place;
                // Neighbours on the first ring are just 20 apart, so one unit less is asked for,
                // or rounding could make a free place look taken.
                return std::hypot(way.x, way.y) < markerSize - 1;
            };
            if (std::ranges::none_of(markers.children(), covers))
                return place;
        }
    // With every place taken the marker covers others at the city.
    return city;
}

}

MiniMapScrollLayer::MiniMapScrollLayer(Go go) : WindowBase(textOf("minimap_title"), "Full"), go_(std::move(go))
{
    Node& layout = addToWindow(loadLayout("kingdom_map"));
    map_ = &layout.get("panel_map").add<MiniMapview>();
    map_->setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    map_->onTouch({.began = [](const Touch&) { return true; },
                   .moved = {},
                   .ended =
                       [this](const Touch& touch) {
                           // A finger that wandered was not a tap, and beside the kingdom there is
                           // no tile to go to.
                           if (const auto tile = map_->tileAt(map_->convertToNode(touch.point)); tile && !touch.wandered())
                               jump(tile->point());
                       },
                   .cancelled = {}});
    names_ = &map_->add<Node>();
    zones_ = &map_->add<Node>();
    members_ = &map_->add<Node>();
    auto& switching = layout.get<Button>("btn_zones");
    switching.onTap([this] { showZones(!zones_->isVisible()); });
    auto& wars = warMgr();
    // Drawing anew removes all markers, so it is left to the scheduler and not done in the middle
    // of an event.
    const auto later = [this] { redraw_ = engine::scheduler().after({}, [this] { showMembers(); }); };
    keep(wars.addModuleEventListener([later](const WarEvent&) { later(); }));
    keep(otherMgr().addModuleEventListener([later](const PlayerEvent&) { later(); }));
    // Both listeners stand before this call, so that no news it may bring is missed.
    wars.AllianceSupportList();
    settle();
    fitTo(layout.height());
}

void MiniMapScrollLayer::onEnter()
{
    WindowBase::onEnter();
    // Without a size placeOf would put everything at 0,0.
    settle();
    for (std::size_t i = 0; i < zones.size(); ++i) {
        Button& tip = zones_->add<Button>();
        applyStyle(tip, "button.slate.small");
        tip.setName("zone_" + std::to_string(i + 1));
        tip.setSize({150, 40});
        tip.titleLabel().setShrinks(true);
        tip.setTitle(textOf("lab_reslv_" + std::to_string(i + 1)));
        tip.setPosition(map_->placeOf(pointOf(zones[i].tip)));
        // The reference may outlive the loop, because zones is a constant of the whole file.
        tip.onTap([this, &zone = zones[i]] {
            static std::mt19937 random{std::random_device{}()};
            jump(pointOf(zone.places[random() % zone.places.size()]));
        });
    }
    writeNames();
    showZones(false);
    showMembers();
}

// Each zone is named below the throne, inside its own ring.
void MiniMapScrollLayer::writeNames()
{
    constexpr int throne = 175, ringWidth = 44;
    const auto write = [this](const std::string& text, int down, std::string_view style) {
        Label& name = names_->add<Label>();
        applyStyle(name, style);
        name.setText(text);
        // Going equally far in x and y leads straight down on the screen, and a negative way leads
        // up.
        name.setPosition(map_->placeOf(pointOf({throne + down, throne + down})));
    };
    Image& castle = names_->add<Image>("30000_3");
    castle.setScale(0.28f);
    castle.setPosition(map_->placeOf(pointOf({throne, throne})));
    castle.onTap([this] { jump(pointOf({throne, throne})); });  // a finger is wider than five tiles
    write(DescriptionLT::GetName(Thorne::Throne), -22, "label.outlined");
    // The names count down from the middle: ring 0 gets the text of zone 4 at 26 tiles from the
    // throne, ring 3 that of zone 1 at 158.
    for (int ring = 0; ring < int(zones.size()); ++ring)
        write(textOf("lab_reslv_" + std::to_string(zones.size() - std::size_t(ring))), ringWidth * ring + ringWidth / 2 + 4, "label.caption");
}

void MiniMapScrollLayer::showZones(bool are)
{
    zones_->setVisible(are);
    map_->showZones(are);
    members_->setVisible(!are);
    names_->setVisible(!are);
    // The button names what the next tap will show, not what is seen now.
    view().get<Button>("btn_zones").setTitle(textOf(are ? "map_members" : "map_zones"));
}

void MiniMapScrollLayer::showMembers()
{
    // The old markers must go first, or freePlace would push each new one away from its own
    // predecessor.
    members_->removeChildren();
    auto& others = otherMgr();
    const auto& own = playerMgr();
    for (const auto& [player, id] : warMgr().GetAllMemberCityList()) {
        const CityRecordPtr city = others.GetCityData(player, id);
        // Members whose data is not there yet are left out, and so are those without a place or in
        // another kingdom. An event from otherMgr brings the next try.
        const PlayerRecordPtr lord = others.GetPlayerDataEx(player);
        if (!city || !lord || city->point().x() < 0 || city->point().kingdom() != own.GetKingdom())
            continue;
        // The crown goes before the house: a player who leads the alliance sees a crown on his own
        // city.
        const bool leads = lord->alliancepost() == PositionNum::AORG_APOS_PRESIDENT;
        mark(city->point(), leads ? "sign_crown" : player == own.GetPlayerid() ? "sign_home" : "sign_pin", player);
    }
    // Without a single marker, the player still finds his own city.
    if (const auto home = worldMapMgr().GetCurrentCityPoint(); home && members_->children().empty())
        mark(*home, "sign_home", own.GetPlayerid());
}

// Who lives there, what can be done with him, and the way to his city.
void MiniMapScrollLayer::mark(const tutorial::MapPointPB& place, std::string_view sign, std::int64_t player)
{
    const Vec2 at = freePlace(*members_, map_->placeOf(place) + Vec2{0, 9});
    Button& marker = members_->add<MemberMarker>();
    marker.setName("member_" + std::to_string(player));
    marker.setSize({24, 24});
    marker.setPosition(at);
    Image& picture = marker.add<Image>(sign);
    picture.setSize({markerSize, markerSize});
    picture.setPlacement({.middleX = true, .middleY = true});
    marker.onTap([this, player, place] {
        if (player == playerMgr().GetPlayerid())
            return jump(place);
        // The callback is copied before the window closes, since the next window calls it when
        // this one may be gone.
        const Go go = go_;
        closeWindow();
        openWindow<OtherCityInfoLayer>(place, player, [go, place] { go(place); });
    });
}

void MiniMapScrollLayer::jump(const tutorial::MapPointPB& place)
{
    // Copied out first, so that the call after closing no longer needs the member.
    const Go go = go_;
    closeWindow();
    go(place);
}
