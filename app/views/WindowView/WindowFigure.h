#pragma once

#include "engine/using.h"
#include "engine/widget/Image.h"

#include <memory>
#include <string>
#include <string_view>

// The figure of a window's speaker, or of what it is about, above its frame in a warm light. It belongs to the frame, grows
// with it when it opens, and takes no touches.
class WindowFigure {
public:
    explicit WindowFigure(Node* frame = nullptr) : frame_(frame) {}

    void showPerson(std::string_view portrait);  // behind the frame, which cuts him; empty: nobody
    void showThing(NodePtr<> thing, float side);  // before it, its foot on the edge
    void showChest(std::string_view picture);     // likewise

    bool isPerson() const { return !portrait_.empty(); }
    float rise() const { return rise_; }  // above the frame; 0 without a figure
    void setVisible(bool isVisible);

private:
    struct Stance;

    void stand(NodePtr<> figure, const Stance& stance);

    Node* frame_;
    NodeRef<> figure_;
    NodeRef<> light_;
    std::string portrait_;  // of a person
    std::shared_ptr<const void> pixels_;
    float rise_ = 0;
};
