#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "proto/EarlyWarningPB.pb.h"

#include <cstdint>
#include <string>

namespace engine {
class Label;
}
class ItemIcon;

// One army of a battle's report: how many were left of it, and which heroes led them.
class MailArmyLayer final : public Node {
public:
    // Monsters and trials have no name of their own in a report.
    MailArmyLayer(const tutorial::MailArmyPB& army, const std::string& name, bool isOwn);

private:
    void showHeroes(const tutorial::MailArmyPB& army);
};

// Each kind of soldiers of an army, with the hero who led them.
class MailArmyDetailsWin final : public WindowBase {
public:
    explicit MailArmyDetailsWin(const tutorial::MailArmyPB& army);
};

namespace mailArmy {

struct Sum {
    std::int64_t alive = 0, fallen = 0, wounded = 0;
    std::int64_t total() const { return alive + fallen + wounded; }
};
Sum sumOf(const tutorial::MailArmyPB& army);

// A hero of any player: the tip and the label have the name that he was given there as soon as it is known.
void showHero(ItemIcon& icon, std::int64_t player, const tutorial::ObjectID& hero, engine::Label* label = nullptr);

}
