#pragma once

#include "app/constant/ObjectId.h"
#include "app/models/time/TimeInfo.h"
#include "app/views/city/scene/RingEntries.h"
#include "engine/using.h"
#include "engine/widget/Button.h"

#include <vector>

class CityHost;

// The ring of actions round a building of the city. There is one at a time. Every action closes it; so does a tap beside it,
// which the city feels all the same.
class ReconstructionLayer final : public Node {
public:
    static NodePtr<> createLayer(ObjectId building, CityHost& host);  // nothing while one is open
    static void closeLayer();

    explicit ReconstructionLayer(ObjectId building, CityHost& host);

private:
    void onEnter() override;
    void onExit() override;

    RingState state() const;
    void addButtons();
    void act(RingAction action);
    bool speedUp();
    bool speedUpJob();
    void openRebuilding();

    ObjectId building_;
    CityHost& host_;
    Node* dayuan = nullptr;  // holds the buttons
    std::vector<RingEntry> entries_;
};
