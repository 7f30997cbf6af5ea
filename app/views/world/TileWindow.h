#pragma once

#include "app/constant/WholeDefineChat.h"
#include "app/models/world/BlockData.h"
#include "app/views/WindowView/WindowBase.h"
#include "app/views/march/PlaceTexts.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

// A tile of the map, and what can be done with it. The window follows its tile: when something else stands there, it closes.
class TileWindow : public WindowBase {
protected:
    // The layout has "panel_place"; "lab_level", "lab_position", "facts", "lab_desc" and "buttons" if it likes. Whose city stands
    // there must be said where the map doesn't know the place yet.
    TileWindow(const tutorial::MapPointPB& point, std::string_view layout, std::int64_t lord = 0);

    void offerBookmark(const std::string& name);  // beside the title
    void offerToShare(int kind, const std::string& what);  // with the own alliance, as a line of the chat (ChatCate)

    struct Act {
        std::string_view name;
        std::string title;
        std::function<void()> tap;
        std::string_view style = "button.slate";
        bool isOn = true;
        bool stays = false;  // the window; another one opens over it
    };
    void showActs(const std::vector<Act>& acts);  // two in a row

    struct Fact {
        std::string_view sign;  // a picture
        std::string text;
        std::string value{};
    };
    void showFacts(const std::vector<Fact>& facts);
    std::string cityName() const;
    void showLord();  // of a city or camp: his name, power, victories, alliance, and the place

    virtual void refresh() = 0;
    void onEnter() override;

    const BlockData& block() const { return *block_; }
    const tutorial::MapPointPB& point() const { return point_; }
    Node& content() { return *content_; }
    void fit();

private:
    Button& addCornerButton(std::string_view name, std::string_view sign, float left);
    void tileChanged();

    tutorial::MapPointPB point_;
    BlockPtr block_;
    Node* content_ = nullptr;
};

// The window for whatever stands there. Nothing for land that nobody may enter, or that nobody knows.
void showTileWindow(const tutorial::MapPointPB& point);
