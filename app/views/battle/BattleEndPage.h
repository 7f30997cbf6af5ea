#pragma once

#include "engine/node/Node.h"
#include "engine/using.h"

#include <cstdint>
#include <functional>
#include <string>

// How a battle ended, of whatever kind: a band with the result over a page, stars for who has them, and what comes next.
class BattleEndPage : public Node {
public:
    BattleEndPage(const std::string& title, bool isWon);

    void showStars(int stars);  // one after the other
    Node& page() { return *panel_slot; }
    void setPageHeight(float height);
    // One can be pressed, and once. The last way on is the back key's, too.
    enum class Way : std::uint8_t { On, Aside };
    void addButton(const std::string& name, const std::string& text, std::function<void()> tapped, Way way = Way::On);
    // Looks at something, as often as the player likes, and comes back to the page.
    void addLook(const std::string& name, const std::string& text, std::function<void()> tapped);

protected:
    void onEnter() override;

private:
    void dropBand();

    Node *panel_slot, *panel_page, *panel_stars, *img_rays, *row_buttons;
    std::function<void()> goOn_;
    bool isWon_;
};
