#pragma once

#include "engine/using.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"
#include "engine/widget/ListView.h"

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

class ItemIcon;

// A player in a list: who he is, one number, and what can be done with him.
struct PlayerLine {
    struct Act {
        std::string title;
        std::function<void()> tap;
        bool isOn = true;
        bool waits = false;                                // the game waits for the answer to it
        std::string_view style = "button.slate.small";
    };
    std::int64_t player;
    std::string about{};    // below his name; his alliance if empty
    std::string_view aboutStyle = "label.small";
    int place = 0;          // before all else; 0: none
    int post = 0;           // in his alliance, as a picture; 0: none
    bool tellsKills = false;  // there, too: how many enemies he has beaten
    std::string picture{};  // before the number
    std::string number{};   // his power if empty
    bool hasNumber = true;
    std::vector<Act> acts{};
    bool showsVip = false;
};

std::string_view pictureOfPost(int post);  // a rank in an alliance

// Small buttons side by side; the nodes are "btn_act_1" and so on.
void showActs(Node& place, const std::vector<PlayerLine::Act>& acts);

// list->show<PlayerRow>(lines). It asks for players whom nobody knows yet, and shows them as soon as they are here.
class PlayerRow final : public engine::Row {
public:
    PlayerRow();

    static std::int64_t rowId(const PlayerLine& line) { return line.player; }
    void setData(const PlayerLine& line);

private:
    void showPlayer();

    PlayerLine line_{};
    ItemIcon* icon = nullptr;
    Label* lab_name = nullptr;
    Label* lab_about = nullptr;
    Image* img_number = nullptr;
    Label* lab_number = nullptr;
    Node* acts = nullptr;
};
