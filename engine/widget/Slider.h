#pragma once

#include "engine/node/Node.h"

namespace engine {

// A thumb on a bar. It holds the real value, not a percentage, and reports each change of it, whoever made it; setting
// the value that it already has reports nothing, so two fields that follow each other come to rest.
class Slider : public Node {
public:
    Slider();

    void setPictures(std::string_view bar, std::string_view fill, std::string_view thumb);
    void setRange(double least, double most);
    void setStep(double step);  // 1 at first; 0: no steps
    void setValue(double value);
    double value() const { return value_; }
    double least() const { return least_; }
    double most() const { return most_; }
    void setEnabled(bool enabled);
    bool isEnabled() const { return enabled_; }

    Signal<double>& changed() { return changed_; }
    Signal<double>& moved() { return moved_; }        // likewise, but by a finger alone
    Signal<double>& released() { return released_; }  // the finger let go

    std::string_view kind() const override { return "slider"; }
    std::string shownText() const override;
    void apply(const Attributes& attributes) override;
    bool contains(Vec2 own) const override;

protected:
    void draw(Canvas& canvas, const Paint& paint) override;
    Size measure(Size given) override;
    bool answersTap() const override { return enabled_; }
    bool touchBegan(const Touch& touch) override;
    void touchMoved(const Touch& touch) override;
    void touchEnded(const Touch& touch) override;
    void touchCancelled(const Touch& touch) override;

private:
    void follow(const Touch& touch);
    void moveTo(double value);
    float thumbWidth() const;

    const Frame* bar_ = nullptr;
    const Frame* fill_ = nullptr;
    const Frame* thumb_ = nullptr;
    Signal<double> changed_;
    Signal<double> moved_;
    Signal<double> released_;
    double least_ = 0;
    double most_ = 100;
    double step_ = 1;
    double value_ = 0;
    double valueBefore_ = 0;  // what a cancelled touch goes back to
    bool enabled_ = true;
    bool held_ = false;
};

}  // namespace engine
