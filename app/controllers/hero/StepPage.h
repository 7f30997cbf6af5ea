#pragma once

#include "app/constant/WholeDefineSound.h"
#include "app/controllers/base/SimpleControllerBase.h"
#include "app/logic/general/GeneralLogic.h"
#include "app/models/time/TimeInfo.h"
#include "app/views/widget/PveEquipCell.h"

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

class TabBar;

// One step of growth as it stands now: of a hero, a skill, a piece.
struct Step {
    struct Side {
        PveEquipCell::Cell cell{};
        std::string name{};
        std::string text{};
    };
    Side now{};
    std::optional<Side> next{};  // nothing at the top
    int hero = 0;    // who learns or rises: he stands on the drill ground. Without one it is a piece, in the smithy
    int wearer = 0;  // the hero whose piece it is: he fills the scene
    int toFind = 0;  // what is missing, with the places where it is won

    struct Fact {
        std::string name;
        std::string now;
        std::string gain{};
        bool isLoss = false;
    };
    std::vector<Fact> facts{};

    std::string heading{};  // above materials or chances
    std::map<int, GeneralLogic::Amount> materials{};
    struct Chance {
        int object;
        std::string name;
        std::string text;
    };
    std::vector<Chance> chances{};
    std::string hint{};  // such as the level that it asks for
    bool isHintMissing = false;
    std::function<void()> remedy{};  // from a grey button to what is short

    struct Way {
        std::string title;
        std::string style = "button_green";  // the picture that its name begins with
        std::string above{};
        int currency = 0;  // with a price
        std::int64_t price = 0;
        bool opensWindow = false;  // which takes it
        bool isEnabled = true;
        std::function<void()> run;
        std::string_view sound = Sound::BUTTON_COMMON;
    };
    std::vector<Way> ways{};  // one or two
    TimeInfoPtr job{};        // what runs already, with its countdown
    std::string jobName{};    // on what: it may be another piece
    bool ticks = false;       // a text tells a time
};

// The page for a step, with up to three tabs. Each tab is a function that says how things stand; the page asks it again
// after every change.
//
//     gNavigationController->pushNew<StepPage>(textOf("upgrade"), std::vector<StepPage::Tab>{{textOf("upgrade"), [=] { return level(piece); }}});
class StepPage : public SimpleControllerBase {
public:
    struct Tab {
        std::string title;
        std::function<std::optional<Step>()> step;  // nothing: there is no reason for the page any more
    };
    StepPage(std::string title, std::vector<Tab> tabs, int chosen = 0);

    void setCorner(std::function<void()> callback);  // to another hero or piece
    void setNext(std::function<void()> next) { next_ = std::move(next); }  // called once all is done that can be done here
    int chosen() const { return chosen_; }           // the tab
    void setSideWay(std::string_view picture, std::function<void()> callback);  // to something that belongs to it
    void refreshViewdata() override;

    static void showFacts(Node& column, const std::vector<Step::Fact>& facts);

private:
    void viewDidLoad() override;
    void choose(int tab);
    void measureTabs();
    void show();
    void showContent(const Step& step);
    void showScene(const Step& step);
    float textEnd();
    void showSides(const Step& step);
    void showSide(Node& panel, const Step::Side& side, float picture);
    void showWearer(const Step& step);
    void showPlaces(const Step& step);
    void showFacts(const Step& step);
    void showMaterials(const Step& step);
    void showHint(const Step& step);
    void showJob(const Step& step);
    void showNotices();
    void showWay(int place, const Step::Way* way);
    void tick();
    void goOnWhenDone();

    std::vector<Tab> tabs_;
    int chosen_ = 0;
    TabBar* bar_ = nullptr;
    std::optional<Step> step_;
    std::function<void()> next_;
    float needed_ = 0;  // by the highest tab, from the frame's upper edge down
    float textEnd_ = 0;  // in the scene, of the longest text
    bool hasActed_ = false;
    Listener clock_;
    Listener leaving_;
    Button* buttons_[2];  // "act_1" is the step itself, "act_2" another way to it
};
