#pragma once

#include "app/constant/WholeDefineSystem.h"
#include "app/views/main/ChatLineView.h"
#include "engine/base/Scheduler.h"
#include "engine/using.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"
#include "proto/SingleDataPB.pb.h"

#include <functional>
#include <optional>

class MainLayer;

// The bar below the city and the world map: the way between the two, the features that the player opens most, and the
// newest chat message. It decides whether the player may go to the map, and leads him there and back behind clouds.
class MainBottomLayer final : public Node {
public:
    explicit MainBottomLayer(MainLayer& mainLayer);

    using Tile = std::optional<tutorial::MapPointPB>;  // nothing: the own city
    void btnHomeCallback(Node* button = nullptr, const Tile& tile = {});
    void EnterMainHome() { btnHomeCallback(btn_home); }
    void tiaozhuangEnable(const Tile& tile);  // to that point of the map, from wherever the player is
    void gotoInnerCallback(std::function<void()> then);  // to the city, and there
    void taskEnterMaincity(int taskID);
    void showAsOnMap() { setViewType(MainCityViewType::kViewMap); }  // after a battle that began there
    void btnTrialsCallback();
    Node& getBagImg() const { return *btn_items; }
    Node& getMailImg() const { return *btn_mail; }

    int viewType() const;  // MainCityViewType
    bool loadResourceFinish = true;  // false during a change between city and map
    Button* btn_home = nullptr;
    Button* btn_trials = nullptr;
    Button* btn_items = nullptr;

private:
    void bindButtons();
    void listen();
    void openScreen(Button& button, std::string_view screen);
    void select(Node& button);

    void change(int view, const Tile& tile);
    void setViewType(int view);
    void loadMapResourceFinish();
    void loadMainResourceFinish();
    void crossServerSuccess();
    void reEnterMainScene();

    void refreshBadge(int part);
    void turnVitality();
    void turnGlobe();
    void refreshChat();
    void btnChatCallBack();
    void requestChats(std::chrono::seconds pause);
    void showTreasure(std::int64_t count);
    void startReminder();
    void onCleanup() override;

    MainLayer& mainLayer_;
    Tile gotoTilePos_;
    std::optional<Tile> nextJump_;  // asked for while the player was on the way to the city
    std::function<void()> inCity_;  // waits for the player's return there
    bool isCrossServer_ = false;
    bool areHeroesShown_ = false;

    Button* btn_quest = nullptr;
    Button* btn_mail = nullptr;
    Button* btn_more = nullptr;
    Button* img_chat = nullptr;
    Node* btn_home_layer = nullptr;
    Node* img_selected = nullptr;
    Label* lab_home = nullptr;
    ChatLineView chat_;
    Listener backKey_;
    Listener chatTimer_;
    Listener reminder_;
};
