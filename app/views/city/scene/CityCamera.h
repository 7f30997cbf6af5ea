#pragma once

#include "engine/base/Scheduler.h"
#include "engine/using.h"
#include "engine/widget/ScrollView.h"

// The camera over the city. Fingers drag and zoom the ground by themselves; this keeps the zoom within its limits, shows
// what somebody wants to be seen, and remembers where the player was. Points are on the ground.
class CityCamera {
public:
    static constexpr float scaleMax = 1.3f;
    static constexpr float scaleBase = 1.02f;

    // Everything counts as hidden that lies under the header, `covered` high.
    CityCamera(ScrollView& ground, float covered);

    float scaleMin() const;  // 0.5, or what covers the view

    void setMapScale(float scale, bool animated = false);
    void setMapScaleAndPosition(int steps);  // above 0: nearer
    void mapScaleTo(Seconds time, float scale, Vec2 point);
    void focusOnPoint(Vec2 point);  // close up, until focusOnBack
    void focusOnBack(Vec2 point);   // undoes it once
    void lookAt(Vec2 point);        // at the present zoom, until focusOnBack
    void moveToPos(Vec2 percent, Seconds time);
    void moveToInside(Seconds time = Seconds{0.8}) { moveToPos({26, 50}, time); }
    void moveToOutside() { moveToPos({60, 90}, Seconds{1}); }

    void recordLocation() const;
    void setLocation(Vec2 home);  // where the player was last, or home

private:
    void keepLimits();
    void keepMiddle();
    Vec2 seenPoint() const;

    ScrollView& ground_;
    float covered_;
    float normalScale_ = 0;
    bool isFocused_ = false;
    bool springsBack_ = false;
    bool isOutOfDate_ = false;
    Vec2 seen_;
    Listener zoomed_, scrolled_, resized_;
    Listener back_;
};
