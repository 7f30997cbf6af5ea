#pragma once

#include "app/constant/BattleRecordDefine.h"

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <string_view>

// The record of somebody or something on a stage. Whoever has made him hands this over; both go on using the same one.
struct CreatureVO {
    std::string name{};
    int g_index = 0;  // counts all that were ever made

    // an army
    int index = 0;  // on its stage
    int id = 0;
    std::int64_t hp = 0;
    int line = 0;
    double speed = 0;
    std::optional<int> camp{};
    int troopLv = 0;
    int troopType = 0;
    int showNum = 0;
    int rows = 3;  // of figures
    int range = 0;
    bool showHead = true;
    int leader = 0;  // the monster that it follows
    int damage = 0;
    int row = 0;
    int type = 0;
    int attack_type = 0;

    // a hero
    int uid = 0;
    int modelID = 0;
    int oid = 0;
    int pos = 0;
    std::optional<int> armyCate{};
    std::int64_t curHP = 0;
    double curMorale = 0;
    int personCate = 0;
    int times = 0;

    // The defenders wear red, unless whoever looks on is one of them.
    std::optional<bool> isFoe{};
    bool wearsRed() const;

    // A fresh one: "creature", "arrow", "effect", "hero" or "baseNode".
    static std::shared_ptr<CreatureVO> get(std::string_view name);
};
