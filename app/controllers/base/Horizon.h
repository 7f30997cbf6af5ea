#pragma once

#include "app/views/widget/Place.h"
#include "engine/using.h"
#include "engine/widget/Label.h"

#include <memory>
#include <string>
#include <string_view>

// The place in the largest strip of a page where nothing else is: at dusk below a short list, and in full light, above its one
// sentence, where there is nothing yet. That sentence is a "label.nothing", and its "image.clearing" names the place. Measured
// when something on the page has been laid out, never beside another place; a list under a face or a land has none either.
class Horizon {
public:
    static constexpr std::string_view nameOfPlace = "horizon";

    explicit Horizon(Node& page) : page_(page) {}

    void setPicture(std::string_view picture) { picture_ = picture; }
    void fill();

private:
    struct Strip {
        Rect area;  // from the page's lower left
        std::string picture;  // empty: there is no room
        Label* sentence = nullptr;
        Size words;
        bool operator==(const Strip&) const = default;
    };
    Strip measure() const;
    void show(const Strip& strip);
    void showSentence(const Strip& strip, std::unique_ptr<Place> place);

    Node& page_;
    std::string picture_;
    Strip shown_;
    NodeRef<Place> place_;
    NodeRef<> glass_;  // below the sentence
    bool isFilling_ = false;
};
