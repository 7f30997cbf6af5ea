#pragma once

#include "app/constant/WholeDefineNotice.h"
#include "app/views/widget/PveEquipCell.h"

#include <optional>
#include <string>
#include <vector>

// Celebrates one step of growth: what it was, what it is now, and the values that rose, one after the other. A tap or the
// back key ends it at any moment. A subclass answers the hooks and ends its constructor with start():
//
//     class HeroUpLayer final : public BaseUpgradeLayer {
//         explicit HeroUpLayer(const Growth& growth) : BaseUpgradeLayer({.showLv = growth.level}) { start(); }
//         std::vector<Row> refreshProperList() override;
//         void showNextStep() override { showChange(before, after); }
//     };
class BaseUpgradeLayer : public Node {
public:
    struct Param {
        UpgradeType layerType = UpgradeType::Upgraded;
        std::optional<int> showLv{};  // beside the title
    };
    // A value that grew. Without numbers its name stands alone.
    struct Row {
        std::string key;  // a property id, a word, or a ready text for getLabDes
        std::optional<double> value1{};
        std::optional<double> value2{};
        bool isPercent = false;
    };

    virtual void closeWindow();
    virtual void backPressed() { closeWindow(); }

protected:
    explicit BaseUpgradeLayer(const Param& param);
    void start();

    virtual std::vector<Row> refreshProperList() { return {}; }  // six at most
    virtual void initLayer();                                    // the opening sound
    virtual void showNextStep() { showPropertyInfo(); }          // after the title
    virtual std::string getLabDes(const Row& row) const;
    virtual void showNextAfterPropertyInfo() { refreshTip(); }   // what else the step brings goes into panel_more

    void showChange(const PveEquipCell::Cell& before, const PveEquipCell::Cell& after);  // then the values
    void showPropertyInfo();
    void refreshTip();  // "Tap anywhere to go on"

    Node* panel_more = nullptr;

private:
    void addRow(const Row& row);
    PveEquipCell& addCell(std::string_view place, const PveEquipCell::Cell& cell);
    void revealLast(PveEquipCell& now);

    Param param_;
    std::vector<Row> propertyList_;
    Node* panel_change = nullptr;
    Node* panel_rows = nullptr;
    Node* lab_tip = nullptr;
};
