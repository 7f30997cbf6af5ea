#pragma once

#include "engine/using.h"
#include "engine/widget/Image.h"

#include <functional>

// Two halves of a cloud that meet in the middle and part again.
class CloudCurtain : public Node {
public:
    explicit CloudCurtain(bool isClosed);

protected:
    void move(bool toClosed);

private:
    Vec2 place(bool isUpper, bool isClosed) const;
    void cover(bool isClosed);

    bool isClosed_ = false;
    Image* upper_ = nullptr;
    Image* lower_ = nullptr;
};

// Hides the change from one large view to another. There is one at most, and nothing behind it can be touched.
class CloudLayer final : public CloudCurtain {
public:
    static void show(std::function<void()> finished = {});  // calls back when the halves have met
    static void hide();
    static CloudLayer* getCloudLayer();  // the closed one, to carry it into another scene

    CloudLayer();

private:
    void close(std::function<void()> finished);
    void open();
};

// Clouds before a new view: closed from the first moment, and opened once. Touches go through.
class NewCloudLayer final : public CloudCurtain {
public:
    NewCloudLayer() : CloudCurtain(true) {}
    void stop();
};
