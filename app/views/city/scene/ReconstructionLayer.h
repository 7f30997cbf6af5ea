#pragma once

#include "app/constant/ObjectId.h"
#include "app/models/time/TimeInfo.h"
#include "app/views/city/scene/RingEntries.h"
#include "engine/using.h"
#include "engine/widget/Button.h"

#include <vector>

class CityHost;

// The ring of actions round a building of the city. There is one at a time. Every action closes it; so does a tap beside it,
// which the city feels all the same. It lies over the city, not on its ground: at the edges of the land, too, a finger reaches all.
class ReconstructionLayer final : public Node {
public:
    static NodePtr<ReconstructionLayer> createLayer(ObjectId building, CityHost& host);  // nothing while one is open
    static void closeLayer();

    explicit ReconstructionLayer(ObjectId building, CityHost& host);

    // Stands over this point of the screen, or as near as its name and all buttons find room. The name lies above the roof.
    void standOver(Vec2 point, float roof, const Rect& room);

private:
    void onEnter() override;
    void onExit() override;
    void makeRoom();

    RingState state() const;
    void addButtons();
    void act(RingAction action);
    bool speedUp();
    bool speedUpJob();
    void openRebuilding();

    ObjectId building_;
    CityHost& host_;
    Vec2 point_;
    float roof_ = 0;  // above the point
    Rect room_;
    Rect reach_;             // of the buttons, from the middle
    std::vector<NodeRef<>> hidden_;  // on which it would lie
    Node* dayuan = nullptr;  // holds the buttons
    std::vector<RingEntry> entries_;
};
