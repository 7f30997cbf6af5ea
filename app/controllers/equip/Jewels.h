#pragma once

#include "app/controllers/equip/GoodsPage.h"
#include "app/views/WindowView/WindowBase.h"

// The jewels of a leader's piece: into an empty hole at once, out of a filled one in four ways.
class SettingGemsViewController final : public GoodsPage {
public:
    explicit SettingGemsViewController(int piece, int socket = 0);  // by its number, which stays when the piece rises; 0: the first empty hole

private:
    std::vector<PveEquipCell::Cell> goods() const override;
    void show() override;
    void turnTo(int socket);

    int piece_;
    int socket_;
};

// Ways out of a hole. The free one breaks the jewel.
class GemDownItemsController final : public WindowBase {
public:
    GemDownItemsController(ObjectId piece, int gem, int socket);
};

void buyJewels();

// Jewels that are set into a piece, on its cell: in a row above its level, below the marks.
void showJewels(Node& cell, ObjectId piece, std::int64_t owner = 0);
