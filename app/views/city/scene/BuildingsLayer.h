#pragma once

#include "app/component/StateMachine.h"
#include "app/constant/ObjectId.h"
#include "app/constant/WholeDefineCity.h"
#include "engine/node/Node.h"
#include "engine/using.h"
#include "engine/widget/Image.h"

#include <functional>
#include <string>
#include <vector>

class BuildingItem;
class ProductScheduleLayer;

// The sign over a building's roof. One at a time; the first that holds.
enum class BuildingSign { None, Free, Wounded, Research, Training, Recruit, FairyWood, Gold, Gift, Alliance };

// The picture's foot stands on its position.
void standOnFoot(Image& picture);

// One building of the player's city on its place: its picture, the life round it, the state it is in. What must stand
// over all roofs, its level and its signs, is a node of its own: the city takes it into a layer above.
class BuildingsLayer : public Node {
public:
    enum class Shown {
        Standing,
        Added,    // just now, before the player's eyes
        Preview,  // a kind that the player may build here: no state, no signs
    };
    // Builders work at each of these places, seen from its own.
    explicit BuildingsLayer(ObjectId building, Shown shown = Shown::Standing, std::vector<Vec2> workPlaces = {{}});

    void changeState();  // reads the building again
    void eventDestroy();
    void eventFire();
    void eventReset();
    void buildingHighLight();
    void hideBuildingStatus();
    void refreshSigns();  // once a second, and whenever a queue changes

    NodePtr<> takeSigns() { return signs_->detach(); }  // they go with the building all the same
    void onSign(std::function<void()> tapped) { signTapped_ = std::move(tapped); }
    Image& picture() const { return *building_; }

    ObjectId building() const { return buildID_; }
    bool isBuildFree() const { return isBuildFree_; }

protected:
    void onCleanup() override;

private:
    const BuildingItem* record() const;  // nothing once it has left the city
    bool initWidget();  // the picture for the level; false when it's there already
    void initLastingEffect();
    void initStateMachine();
    void setLocked(bool isLocked);
    void onBuild_();
    void endWork();
    void updateLv();
    void addLevelUpEffect();
    void addRenwuNormal();
    void addStatusFrozen();
    void showCountdown(const BuildingItem& building);
    void showProduction();
    void showSign(BuildingSign sign);
    BuildingSign signOf(const BuildingItem& building) const;

    ObjectId buildID_;
    std::vector<Vec2> workPlaces_;
    int buildLv_ = 0;
    std::string strJson_;  // the model shown
    StateMachine fsm_;
    Image* building_;
    NodeRef<> life_;    // people, smoke and fields round it
    NodeRef<> moving_;  // the building itself where it moves: the sails of a mill
    NodeRef<> work_;    // scaffolds
    NodeRef<> fire_;
    NodeRef<> slow_;
    NodeRef<> frozen_;

    std::function<void()> signTapped_;
    NodeRef<> signs_;
    Image* level_;
    bool isLocked_ = false;
    NodeRef<> countdown_;
    NodeRef<ProductScheduleLayer> production_;
    NodeRef<> sign_;
    BuildingSign shownSign_ = BuildingSign::None;
    bool isBuildFree_ = false;
    bool isQuiet_ = false;  // no signs any more: the city burns in a film
};

// Beside the manager that knows it: does a building of this kind wait for the player? Its sign shows while it does, for
// any of several reasons.
//
//     const BuildingWaits wounded{Build_Cate::Build_Hospital, [] { return HospitalLogic::InjuredCount() > 0; }};
struct BuildingWaits {
    BuildingWaits(int kind, std::function<bool()> waits);
};
