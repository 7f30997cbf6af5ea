#pragma once

#include "engine/widget/ScrollArea.h"

namespace engine {

// A window on one large node, which can be zoomed: the city, the map, a long text. Whatever is put into content() scrolls.
class ScrollView : public ScrollArea {
public:
    ScrollView();

    Node& content() { return *content_; }
    // Puts a node in place of the content, such as a column that grows with what it holds.
    Node& setContent(NodePtr<> content);
    void setInnerSize(Size size) { content_->setSize(size); }

    void setZoomLimits(float least, float most);  // both 1: no zoom, as at the beginning
    float zoom() const { return zoom_; }
    void setZoom(float zoom) { setZoom(zoom, viewMiddle()); }
    void setZoom(float zoom, Vec2 fixedPoint);  // a point of this node that stays where it is
    // Brings a point of the content to the middle, as far as the edges allow; `zoom` 0 keeps the present one.
    void showPoint(Vec2 inContent, Seconds time = {}, float zoom = 0);
    Vec2 shownPoint() const;  // the content's point in the middle

    Signal<>& zoomed() { return zoomed_; }  // comes before the scroll notice that the zoom causes

    std::string_view kind() const override { return "scroll"; }
    void apply(const Attributes& attributes) override;
    Node& slot() override { return *content_; }

protected:
    void layOut() override;
    bool arrangesChildren() const override { return true; }
    void showOffset() override;
    void pinched(Vec2 middle, float factor) override;
    void touchMoved(const Touch& touch) override;
    bool wheelTurned(Vec2 point, float steps) override;
    bool glideBy(Vec2 way) override;

private:
    Vec2 viewMiddle() const;
    void updateLimits();

    Node* content_;
    Signal<> zoomed_;
    float zoom_ = 1;
    float leastZoom_ = 1;
    float mostZoom_ = 1;
};

}  // namespace engine
