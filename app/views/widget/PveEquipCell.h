#pragma once

#include "app/constant/ObjectId.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/widget/Image.h"

#include <cstdint>
#include <functional>
#include <optional>

// The square cell of heroes, their equipment and skills, troops, and whatever is collected for them. The object's kind
// decides what stands at its lower edge: a level, a count, or what is there of what is needed ("3 / 5").
class PveEquipCell final : public Node {
public:
    struct Cell {
        ObjectId objectID{};
        int layer = 0;  // ObjectNewColor or Colors; 0, and whatever is counted: the object's own colour
        std::optional<std::int64_t> lv{};        // or the count
        std::optional<std::int64_t> ownCount{};  // then `lv` says how many are needed
        int pveStar = 1;
        bool isPvp = false;  // a hero who leads troops has no stars
        bool lock = false;
        int skillLv = 0;      // told by the tip
        bool tanhao = false;  // draws attention, as long as the equipment can be improved
        bool isTopTip = false;         // a tap opens the tip,
        bool isEventListener = false;  // or only calls back; with neither the cell takes none
        std::function<void(PveEquipCell&)> callback{};  // in place of the tip; troops have only that
    };
    explicit PveEquipCell(float side = 100);
    explicit PveEquipCell(const Cell& cell, float side = 100);

    void refreshData(const Cell& cell);  // begins anew: marks, stars and bars of the object before are gone
    const Cell& cell() const { return cell_; }
    ObjectId GetObjectID() const { return cell_.objectID; }
    Label& GetLabLv() { return *lab_lv; }
    void setLvPanelVisible(bool visible);
    void UpdateTanhaoState();

    void showStarPanel();  // of a hero
    void closeStarPanel();
    void SetCellSelect();
    void CancelCellSelect();
    void SetEmptyCell();
    void SetBOSSImg();
    void setFilterLogo() { icon->setGrey(true); }  // captured, fallen or not owned
    void setColorfulLogo() { icon->setGrey(false); }

    // The experience that a fight brought, below the cell. `limited` hears of a hero whom the castle holds back.
    void setExpBarAndLable(std::int64_t gained, std::optional<std::int64_t> levelTotal, std::int64_t now,
                           std::function<void(int castleLv, int highestLv)> limited = {});
    void showSubEffect();   // a new layer
    void showStarEffect();  // a new star

    ItemIcon* icon = nullptr;
    Node* img_sub = nullptr;
    Node* img_error_state = nullptr;  // shown by the owner

private:
    // Marks that few cells wear are made when they are first shown.
    void showMark(Image*& mark, std::string_view picture, float side, const Placement& where);
    void keepWordsLarge(float factor);
    void showLayer();
    void showPanel();

    Cell cell_;
    Node* layout_ = nullptr;
    Label* lbl_layer = nullptr;
    Node* img_select = nullptr;
    Node* img_lv_bk = nullptr;
    Label* lab_lv = nullptr;
    Image* img_lock = nullptr;
    Image* img_yes = nullptr;
    Image* img_boss = nullptr;
    Node* pnl_star = nullptr;
    Node* exp_ = nullptr;
};
