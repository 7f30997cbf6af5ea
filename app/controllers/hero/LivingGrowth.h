#pragma once

#include "app/constant/ObjectId.h"
#include "engine/using.h"

#include <string>
#include <utility>
#include <vector>

// A hero who has grown, as he lives: he cheers, his power counts up, and what he has won floats away. Then he leaves.
class PveHeroUpgradeToWindow final : public Node {
public:
    struct Param {
        ObjectId objectID;
        std::vector<std::pair<std::string, std::string>> propertyList{};  // names and gains
        int skillID = 0;  // that has opened
        std::int64_t oldPower = 0;
    };
    explicit PveHeroUpgradeToWindow(const Param& param);

private:
    void showSkill(int skill, Node& stage);
    void closeCallBack();
};
