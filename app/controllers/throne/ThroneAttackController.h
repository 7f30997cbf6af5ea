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

struct GuardianRow;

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
    void sendOn(std::int64_t army, int site);
    void addGuardian(const GuardianRow& row);
    Node& addPlace(const std::string& name, std::string_view picture, Vec2 at, std::function<void()> tap);

    BlockPtr blockOf(int site) const;
    bool isWar() const;
    std::int64_t holderOf(int site) const;  // an alliance, 0 for none
    bool isOurs(int site) const;
    bool isMarchedOn(int site) const;
    const event_throne_investigate* garrison() const;  // of the chosen site, as far as it is known
    bool knowsGuards() const;
    std::int64_t foes() const;  // whom scouts have counted there
    Vec2 placeOf(const tutorial::MapPointPB& point) const;  // in the scene; the own city for whatever is no site

    int site_;
    std::optional<ArmyOnMap> moving_;  // a target is awaited for it
    struct Found {
        event_throne_investigate garrison;
        std::int64_t holder;  // at that time
    };
    std::map<int, Found> found_;  // by site
    std::map<int, Node*> sites_;
    std::vector<std::pair<Figure*, Tile>> guardians_;
    Node* home_ = nullptr;
    Node* glow_ = nullptr;  // round the chosen site
    Node* panel_scene = nullptr;
    Node* marches_ = nullptr;
    Node* fires_ = nullptr;  // while the war runs
    ListView* list = nullptr;
    Listener timer_, news_;
};
