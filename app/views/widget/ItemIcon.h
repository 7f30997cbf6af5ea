#pragma once

#include "app/constant/WholeDefineHero.h"
#include "engine/using.h"
#include "engine/widget/Label.h"

#include <functional>
#include <string>
#include <string_view>

// Anything that has an object id, as a framed picture: an item, a resource, troops, a hero, a building. The frame shows the
// quality; what shares its picture with others wears its amount, and pieces wear a mark. Everything fits into whatever
// size the icon is given. A tap opens the object's tip.
//
//     {"name": "icon", "kind": "icon", "width": 76, "height": 76}     in a layout
//     row.add<ItemIcon>(objID, 76.0f)                                 in code
class ItemIcon final : public Node {
public:
    explicit ItemIcon(int objID = 0, float side = 100);

    void setIconByOid(int objID);  // 0: an empty frame
    int GetObjID() const { return objID_; }

    void setIconName(std::string_view picture);  // in place of the object's own: an avatar, a flag
    void setFrameBGLayer(Colors quality);        // likewise
    void setBkVisible(bool visible);             // without a frame the picture fills the icon
    void setAmount(const std::string& amount);  // in place of the object's own
    void setTipName(const std::string& name) { tipName_ = name; }  // likewise: a hero's, whom his lord has called otherwise
    void setAmountVisible(bool visible);
    void setAmountOnTop(bool onTop);  // where the lower edge has another text

    void setTouchEventCallback(std::function<void()> callback) { callback_ = std::move(callback); }  // in place of the tip
    void closeTip();  // takes no taps any more

    std::string_view kind() const override { return "icon"; }
    std::string shownText() const override;
    void apply(const Attributes& attributes) override;

protected:
    void draw(Canvas& canvas, const Paint& paint) override;
    Size measure(Size given) override;
    void layOut() override;

private:
    void tappedIcon();

    const Frame* picture_ = nullptr;
    const Frame* ground_[2] = {};  // of usual size, and for small icons
    const Frame* edge_[2] = {};
    const Frame* plate_ = nullptr;
    const Frame* mark_ = nullptr;  // of a piece
    Label* amount_ = nullptr;
    std::function<void()> callback_;
    std::string tipName_;
    int objID_ = 0;
    bool isFramed_ = true;
    bool amountOnTop_ = false;
};
