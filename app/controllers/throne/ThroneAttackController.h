#pragma once

#include "app/component/events/WorldEvents.h"
#include "app/controllers/base/SimpleControllerBase.h"
#include "app/models/world/BlockData.h"
#include "engine/effect/Figure.h"
#include "engine/widget/Button.h"
#include "engine/widget/ListView.h"

#include <functional>
#include <map>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

// The war for the throne at a glance: the throne, its barracks and guardians and the own city on one map, with all that
// can be done at the site that was tapped. After the war: who is king.
class ThroneAttackController final : public SimpleControllerBase {
public:
    explicit ThroneAttackController(int site);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void onCleanup() override;
    void btnMoreInfoCallback() override;

    void askForNews();
    void drawLand();
    void lightFires();
    void showSites();
    void showGuardians();
    void showMarches();
    void showChosen();
    void showRows();
    void showButtons();
    void showTime();
    void choose(int site);
    void callHome();
    void sendHome(std::int64_t army);
    engine::Node& addPlace(const std::string& name, std::string_view picture, engine::Vec2 at, std::function<void()> tap);

    BlockPtr blockOf(int site) const;
    bool isWar() const;
    bool isOurs(int site) const;
    bool isMarchedOn(int site) const;
    bool knowsGuards() const;  // of the chosen site
    engine::Vec2 placeOf(const tutorial::MapPointPB& point) const;  // in the scene; the own city for whatever is no site

    int site_;
    std::optional<ArmyOnMap> moving_;  // a target is awaited for it
    std::optional<event_throne_investigate> garrison_;
    std::map<int, event_throne_investigate> guards_;  // whom scouts have counted
    std::map<int, engine::Node*> sites_;
    std::vector<std::pair<engine::Figure*, Tile>> guardians_;
    engine::Node* home_ = nullptr;
    Node* panel_scene = nullptr;
    Node* marches_ = nullptr;
    Node* fires_ = nullptr;  // while the war runs
    ListView* list = nullptr;
    Listener timer_, news_;
};
