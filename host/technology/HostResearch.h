#pragma once

#include "app/logic/technology/TechnologyLogic.h"
#include "host/core/Due.h"
#include "host/core/Registry.h"
#include "host/core/Request.h"
#include "proto/StoreHouse.pb.h"

#include <optional>
#include <vector>

struct Technology {
    int id;
    int lv;
    int state;
    std::optional<Due> job;  // the research, or the seal
    std::string jobEnd;
};

// Technologies that one player has learned. One is known to the player, and so open, once it has a row here.
class HostResearch final : public ResearchView {
public:
    explicit HostResearch(const Request& request);

    const Technology* find(int id) const;
    std::vector<TechnologyView> technologies() const override;
    int highestHeroLevel() const override;

    tutorial::StoreHouseItemPB message(const Technology& technology) const;
    const std::vector<Technology>& all() const& { return technologies_; }
    const std::vector<Technology>& all() && = delete;

private:
    Request request_;
    std::vector<Technology> technologies_;
};

// The level of the player's best hero, told here by whoever knows his heroes.
class HeroLevel : Registry<HeroLevel> {
public:
    explicit HeroLevel(int (*highest)(const Request&)) : Registry(this), highest(highest) {}
    using Registry::all;

    int (*const highest)(const Request&);
};

// Told when a technology has reached its next level.
class TechnologyLearned : Registry<TechnologyLearned> {
public:
    explicit TechnologyLearned(void (*tell)(Request&, int technology)) : Registry(this), tell(tell) {}
    using Registry::all;

    void (*const tell)(Request&, int technology);
};

namespace technology {

// Opens what may be opened by now. Due after whatever a technology can ask for: buildings, other technologies, heroes.
void open(Request& request);
int level(const Request& request, int id);
// Shuts away one that luck chooses among those that are learned; 0 when there is none.
int sealOne(Request& request, HostTime length);

}
