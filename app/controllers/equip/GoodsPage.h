#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/controllers/equip/ForgeHall.h"
#include "app/views/widget/PveEquipCell.h"
#include "engine/widget/Button.h"
#include "engine/widget/ListView.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

// Goods of which the player chooses one, and above them what happens to it: jewels for a piece, what four of a kind make.
class GoodsPage : public SimpleControllerBase {
public:
    void refreshViewdata() final;

protected:
    // `upper`: the layout above the goods. Without a height it is the smithy's hall, and has all that the goods leave free.
    // Without either the goods have the whole page.
    GoodsPage(std::string title, std::string heading, std::string_view upper = {}, float height = 0);
    void viewDidLoad() override;

    virtual std::vector<PveEquipCell::Cell> goods() const = 0;
    virtual void chosenNow(ObjectId) {}  // a tap, before everything is shown anew
    virtual void show() = 0;  // the upper part, and what can be done with the chosen good

    std::optional<ObjectId> chosen() const { return chosen_; }  // nothing for one that is gone
    void choose(ObjectId good);
    void chooseFirst(ObjectId good) { chosen_ = good; }  // of a page that isn't shown yet
    ForgeHall& hall() { return get<ForgeHall>("hall"); }
    static void showCell(Node& place, int object, float width, std::function<void()> tap = {});  // in the upper part; 0: empty
    void tell(const std::string& name, const std::string& text, bool isLacking = false);
    struct Offer {
        std::string title;
        std::function<void()> run{};
        bool isEnabled = true;
        std::string style = "button_green";
    };
    void offer(int button, Offer offer);
    void offerForGold(std::int64_t price, Offer forGold);  // the second button
    void offerNothing(int button);

private:
    void shareRoom();

    std::optional<ObjectId> chosen_;
    bool hasHall_;
    ListView* list = nullptr;
};
