/*
 * Shows the player's army facing a monster or a place on the map, on ground lined with trees. face
 * or faceCityMonster sets the other side, showArmy the own one, and arrange draws both up for the
 * present size. Call showArmy after the other side is set, since the own count takes its colour
 * from the foes known at that moment.
 */
#include "app/views/map/MarchField.h"

#include "app/config/DescriptionLT.h"
#include "app/config/city/BuildLT.h"
#include "app/config/world/WorldMapLT.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/BattleLogic.h"
#include "app/util/NumberTexts.h"
#include "app/views/map/CitiesLayer.h"
#include "app/views/map/MapCitiesLayer.h"
#include "app/views/march/PlaceTexts.h"
#include "engine/layout/Layout.h"
#include "engine/node/Pace.h"
#include "engine/node/Screen.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

namespace {

constexpr Color enemy = Color::hex(0xFFB3A2), nobody = Color::hex(0xF4EAD2);
constexpr Color tooFew = Color::hex(0xFF8E78);

} // namespace

MarchField::MarchField()
{
    setUpright(true);
    bindNodes(addChild(loadLayout("march_field")),
              {{"trees", trees},
               {"panel_place", panel_place},
               {"people", people},
               {"img_ground", img_ground},
               {"lab_own_count", lab_own_count},
               {"lab_foe", lab_foe},
               {"lab_foe_count", lab_foe_count},
               {"lab_warning", lab_warning}});
    get<Label>("lab_own").setText(otherMgr().GetPlayerData().player->playername());
    // Gives the field its ground and trees before face has been told of a place.
    plantTrees({});
    letRest(*this, [] { return true; });
}

void MarchField::face(const tutorial::MapPointPB& point, const BlockPtr& place, std::int64_t scouted)
{
    // A city counts as known only once its city data is there too.
    const bool isKnown = isThere(place) && (place->GetBlockCate() != MapBlockCate::Block_City || place->GetCityData());
    // Swapped in a statement of its own: behind the || below it would be skipped whenever
    // isPlaceKnown_ changes, and place_ would stay old.
    const bool isOther = std::exchange(place_, place) != place;
    if (std::exchange(isPlaceKnown_, isKnown) != isKnown || isOther) {
        muster(0, nullptr, 0);
        if (isKnown && place->GetBlockCate() == MapBlockCate::Block_Monster)
            muster(place->GetBlockID(), WorldMapLT::GetTroop(place->GetBlockID()), place->GetProgress());
        else
            countFoes(scouted);
        if (place)
            plantTrees(placeLook(*place));
        // Comes after the counting above, because it reads foe_ and foes_ to decide whether the
        // place is shown.
        standPlace();
        arrange();
    }
    // Runs even if nothing was rebuilt, as the holder can change while the place remains the same
    // object.
    nameFoe(point);
}

void MarchField::faceCityMonster(int monster)
{
    muster(monster, BuildLT::GetCityMonsterList(monster), 1);
    lab_foe->setText(DescriptionLT::GetName(monster));
    lab_foe->setColor(enemy);
    arrange();
}

// Whoever holds the place; else what it is, or where.
void MarchField::nameFoe(const tutorial::MapPointPB& point)
{
    if (!isPlaceKnown_) {
        lab_foe->setText(positionText(point));
        lab_foe->setColor(nobody);
        return;
    }
    const std::int64_t holder = place_->isThroneSite() ? 0 : holderOf(*place_);
    const PlayerRecordPtr lord = holder > 0 ? otherMgr().GetPlayerData(holder).player : nullptr;
    lab_foe->setText(lord ? lord->playername() : DescriptionLT::GetName(place_->GetBlockID()));
    const std::int64_t alliance = place_->data().thronedata().occupant();
    // Tested in this order: a lord is hostile unless he is the player or a friend, the throne if
    // another alliance holds it, and anything else unless it is a resource.
    const bool isHostile = lord                     ? holder != playerMgr().GetPlayerid() && !isFriend(lord.get())
                           : place_->isThroneSite() ? alliance != 0 && alliance != ownAlliance::id()
                                                    : place_->GetBlockCate() != MapBlockCate::Block_Resources;
    lab_foe->setColor(isHostile ? enemy : nobody);
}

// left is the share that still stands. Kinds are rounded one by one, but the sum is cut off: 100
// and 51 at 0.5 are drawn up as 50 and 26 and counted as 75. Without armies the foe is emptied.
void MarchField::muster(int monster, const ResultList* armies, double left)
{
    foe_ = {};
    double soldiers = 0;
    if (armies) {
        foe_.leader = std::to_string(monster) + "_red";
        foe_.monster = monster;
        for (const auto& [troop, lv, count] : *armies) {
            foe_.kinds.push_back({troop, std::llround(count * left)});
            soldiers += count;
        }
    }
    countFoes(static_cast<std::int64_t>(soldiers * left));
}

void MarchField::countFoes(std::int64_t foes)
{
    foes_ = foes;
    lab_foe_count->setText(foes_ > 0 ? functionCommon::convertkDecimalStyle(foes_) : "");
}

// Trees stand along the upper edge.
void MarchField::plantTrees(const PlaceLook& look)
{
    static constexpr std::array woods{"map_pine", "map_mixed", "map_pine3", "map_leaves", "map_pine2", "map_mixed2"};
    constexpr float nearest = 40, furthest = 58, apart = 74, palmsApart = 111;
    img_ground->setPicture(groundOf(look.land));
    trees->removeChildren();
    const float width = engine::screen().size().width;
    int number = 0;
    // Runs half a step past the width so that the right edge isn't bare: at a width of 720 the
    // last of the woods stands at 740.
    for (float x = 0; x < width + apart / 2; x += look.hasPalms ? palmsApart : apart, ++number) {
        auto& tree = trees->add<Image>(look.hasPalms ? "map_palms" : woods[static_cast<std::size_t>(number) % woods.size()]);
        // number * 2 % 5 goes 0, 2, 4, 1, 3, so the trees stand 40, 49, 58, 44.5 and 53.5 below
        // the edge in turn. The lower ones get the higher order.
        const float below = nearest + (furthest - nearest) * static_cast<float>(number * 2 % 5) / 4;
        tree.setPosition({x, trees->height() - below});
        tree.setOrder(static_cast<int>(below));
    }
}

void MarchField::standPlace()
{
    panel_place->removeChildren();
    // A monster with soldiers left is drawn up as troops by people, so it must not stand here as
    // well.
    if (!isPlaceKnown_ || (foe_.monster != 0 && foes_ > 0))
        return;
    auto& plates = panel_place->add<Node>();  // its name stands above the field
    plates.setVisible(false);
    auto& place = panel_place->add<CitiesLayer>(place_, plates);
    place.setName("march_target");
    standing_ = place;
}

void MarchField::showArmy(ArmyInField own)
{
    own_ = std::move(own);
    std::int64_t soldiers = 0;
    for (const ArmyInField::Kind& kind : own_.kinds)
        soldiers += kind.count;
    lab_own_count->setText(functionCommon::convertkDecimalStyle(soldiers));
    // Where foes_ is 0 because nobody knows them, the colour never warns; equal numbers don't warn
    // either.
    lab_own_count->setColor(soldiers < foes_ ? tooFew : nobody);
    arrange();
}

void MarchField::warn(const std::string& warning)
{
    lab_warning->setText(warning);
}

void MarchField::spread(float height)
{
    // Drawing up both armies again is needed only when the height really changes.
    if (height == this->height())
        return;
    setHeight(height);
    arrange();
}

void MarchField::arrange()
{
    const Size field{engine::screen().size().width, height()};
    people->setSize(field);
    people->show(drawnUp(own_, foe_, field));
    if (!standing_)
        return;
    constexpr float beside = 0.77f, above = 0.42f, usual = 1.25f, least = 0.7f, belowNames = 44;
    standing_->setPosition({field.width * beside, field.height * above});
    // A field 200 high and a place 160 high give (200 - 44) / 160 = 0.975.
    standing_->setScale(std::clamp((field.height - belowNames) / standing_->height(), least, usual));
}
