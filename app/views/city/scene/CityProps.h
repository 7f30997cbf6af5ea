#pragma once

#include "app/views/city/scene/CityHost.h"
#include "engine/using.h"
#include "engine/widget/Image.h"

#include <functional>
#include <string_view>

struct CitySign;

// Five things in the city that lead to features: a statue, a bird, a chest for what is to do, two boards. Bubbles over
// them invite the player.
class CityProps {
public:
    // `openSoon` opens something a moment later; the next tap in the city cancels it.
    CityProps(Node& ground, Node& signs, CityHost& host, std::function<void(std::function<void()>)> openSoon);

private:
    struct Prop;
    void btnImgCheck(const Prop& prop);
    void openImgLayer(const Prop& prop);
    void refreshNoticeTipBack();
    Node& addBubble(std::string_view above, const CitySign& sign, float height);

    Node& ground_;
    Node& signs_;
    CityHost& host_;
    std::function<void(std::function<void()>)> openSoon_;
    NodeRef<> activity_icon_;
    NodeRef<> buff_icon_;
    NodeRef<> todo_icon_;
    NodeRef<> notice_armature_;
    bool win_tag_ = true;  // the notices haven't been opened yet
};
