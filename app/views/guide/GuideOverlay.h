#pragma once

#include "engine/using.h"
#include "engine/widget/Button.h"

#include <array>
#include <functional>
#include <string>

// The overlay that a led player sees above everything else: the hand, a shade around the one thing to be tapped, and who
// speaks. The hole in the shade is real, so the finger taps the thing itself.
class GuideOverlay final : public Node {
public:
    GuideOverlay();

    void clear();
    void pointAt(Node& target);
    void light(Node& target, int hero, const std::string& text);  // with a shade; whoever speaks stands beside it
    void hint(Node& target, int hero, const std::string& text, std::function<void()> go = {});  // without; maybe with a button
    void say(int hero, bool isRight, const std::string& text, std::function<void()> heard);
    void showSkip(std::function<void()> skip);  // nothing: hides the button
    bool skip();                                // taps it, if it can be seen

protected:
    void onExit() override { withoutStrip_.end(); }

private:
    void showHand(Vec2 place);
    void mean(Node& target);
    Vec2 fingerOn(const Node& target, const Rect& hole) const;
    bool isOnIt(const Node& target, Vec2 point) const;  // whether it takes a tap there
    bool frame(Node& target, int hero, const std::string& text);
    void placeShade(const Rect& hole);
    void placeLine(const Rect& hole, int hero, const std::string& text);
    float topOfLine(const Rect& hole) const;
    void placeSkip(const Rect& hole);
    Rect lineAt(float top) const;
    bool isPage() const;  // the city and its buildings lie open to be seen, not to be read
    float textHidden(const Rect& by) const;

    std::array<Node*, 4> shade_{};
    Node* edge_ = nullptr;
    Node* hand_ = nullptr;
    Node* line_ = nullptr;
    Node* speaker_ = nullptr;
    Button* skip_ = nullptr;
    Listener back_;  // while somebody speaks
    Listener key_;
    Listener withoutStrip_;  // while somebody speaks, too
    Rect hole_{};
    NodeRef<> meant_;  // the one thing to be tapped, also by Return
    std::string said_;
};
