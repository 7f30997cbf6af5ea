#pragma once

#include "app/controllers/equip/GoodsPage.h"
#include "app/models/equip/EquipCardMgr.h"

class HeroItem;

// Equipment that a leader could wear in one place, held against the piece that he has on there.
class EquipInfoViewController final : public GoodsPage {
public:
    struct Param {
        ObjectId heroid;
        ObjectId equipid{};  // chosen at first; nothing: what he wears
        int slot;
    };
    explicit EquipInfoViewController(const Param& param);

private:
    std::vector<PveEquipCell::Cell> goods() const override;
    void show() override;
    void btnMoreInfoCallback() override;

    const HeroItem* hero() const;
    ObjectId worn() const;
    void showPiece(const EquipCardMgr::Record& piece);
    void offerPiece(const HeroItem& hero, const EquipCardMgr::Record& piece);

    Param param_;
    bool hadPieces_ = false;
};
