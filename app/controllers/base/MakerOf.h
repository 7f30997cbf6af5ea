#pragma once

#include "engine/base/Enrol.h"
#include "engine/node/Node.h"

#include <functional>
#include <typeinfo>
#include <utility>

// The maker of the view that answers a wish (see Wishes.h). Beside the view's class, in its .cpp:
//
//     const MakerOf<PlayerInfoWish> met{[](const PlayerInfoWish& wish) { return std::make_unique<PlayerInfoWindow>(wish.player); }};
//
// It may answer nothing: there is no reason for the view any more.
template <class Wish, class View = engine::Node>
class MakerOf {
public:
    using Make = std::function<engine::NodePtr<View>(const Wish&)>;
    explicit MakerOf(Make make)
    {
        if (maker() && !engine::letsStandIn)
            throw std::logic_error(std::string("there are two views for ") + typeid(Wish).name());
        maker() = std::move(make);
    }

    static engine::NodePtr<View> make(const Wish& wish)
    {
        if (!maker())
            throw std::logic_error(std::string("there is no view for ") + typeid(Wish).name());
        return maker()(wish);
    }

private:
    static Make& maker()
    {
        static Make make;
        return make;
    }
};
