#pragma once

#include "engine/node/Node.h"

namespace engine {

class Label;

// A trough and what fills it, from the start of the reading direction. A radial bar fills clockwise from the top.
class ProgressBar : public Node {
public:
    explicit ProgressBar(std::string_view trough = {}, std::string_view fill = {});

    void setPictures(std::string_view trough, std::string_view fill);
    void setPercent(float percent);  // 0 to 100
    float percent() const { return percent_; }
    void setRadial(bool radial);
    void setEdge(Node* child);  // stands where the fill ends, and is seen only between empty and full
    void setText(std::string text);  // in the middle of the bar

    std::string_view kind() const override { return "bar"; }
    std::string shownText() const override;
    void apply(const Attributes& attributes) override;

protected:
    void draw(Canvas& canvas, const Paint& paint) override;
    Size measure(Size given) override;
    void layOut() override;

private:
    Label& label();
    void drawRadial(Canvas& canvas, const Rect& area, const Paint& paint) const;

    const Frame* trough_ = nullptr;
    const Frame* fill_ = nullptr;
    Label* label_ = nullptr;
    NodeRef<> edge_;
    float percent_ = 0;
    float inset_ = 4;
    bool radial_ = false;
};

}  // namespace engine
