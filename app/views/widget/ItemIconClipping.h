#pragma once

#include "engine/using.h"
#include "engine/widget/ClipNode.h"
#include "engine/widget/Image.h"

#include <optional>
#include <string>
#include <string_view>

class ItemIcon;

// A picture cut to a shape: the round face of a lord, a gem in its socket.
class ItemIconClipping final : public Node {
public:
    struct Param {
        int objID = 0;
        std::string bgLayer{};  // behind the cut
        Size clippingSize{86, 86};
        std::string clippingImg = "clipping_circle";
        std::string iconImg{};  // the object's own if not given
        float scale = 1;        // of the picture in the cut
        std::string bkgImg{};   // inside the cut, behind the picture
    };
    explicit ItemIconClipping(const Param& param);

    void setImg(std::string_view picture, std::optional<float> scale = {});
    void setBackground(std::string_view picture);  // where there is one
    void setImgByKey(int objID);                   // the whole icon of an object, with its quality and amount
    void setHeroPieces(bool visible);              // marks the picture as a piece
    void setPvePieces(bool visible) { setHeroPieces(visible); }
    void setIconState(bool visible);
    int GetObjID() const { return objID_; }

    Image* clippingicon = nullptr;

private:
    void fit(Image& image, float scale);

    int objID_ = 0;
    float scale_ = 1;
    Size cut_;
    ClipNode* clip_ = nullptr;
    Image* clippingbkg = nullptr;
    Image* piece_ = nullptr;
    ItemIcon* item_ = nullptr;
};
