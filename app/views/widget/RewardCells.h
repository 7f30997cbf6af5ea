#pragma once

#include "app/constant/WholeDefineNotice.h"
#include "app/views/widget/ItemIcon.h"

#include <cstdint>
#include <functional>
#include <string>

// One thing that is given away, with its name below: "x 2,500", "LV.3". A tap opens its tip unless `callback` is there.
class PubGoodsItem final : public Node {
public:
    explicit PubGoodsItem(int goodID, std::int64_t count = 1, int level = 0, std::function<void()> callback = {});

    int goodID() const { return icon->GetObjID(); }
    ItemIcon* icon = nullptr;
};

// A row of what a new level brings: a reward, or a feature told by a picture and a text.
class MainCityUpCell final : public Node {
public:
    struct Data {
        int key = 0;
        std::int64_t value = 0;
        LevelUpType rType = LevelUpType::MAIN_CITY_LEVEL_UP;
        std::string name{};  // of a feature (HERO_LEVEL_UP)
        std::string icon{};
    };
    MainCityUpCell();

    void setData(const Data& data);

private:
    ItemIcon* icon = nullptr;
    Label* lab_des = nullptr;
    Label* lab_num = nullptr;
    Data data_;
};
