#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/models/hero/HeroMgr.h"
#include "app/views/widget/PveEquipCell.h"
#include "engine/widget/ListView.h"

#include <functional>
#include <optional>
#include <string>
#include <vector>

class TabBar;

// One line on a tab: what it is, how it stands, and whether its next step could be taken now.
struct HeroEntry {
    std::string id;
    PveEquipCell::Cell cell{};
    std::string name{};
    std::string text{};
    std::string note{};
    bool isReady = false;
    bool isMissing = false;  // nothing is worn there
    std::int64_t owner = 0;  // who knows the jewels of a piece; 0: the player
    std::function<void()> open{};
    struct Act {
        std::string title;
        std::function<void()> run;  // nothing: it is off
    };
    std::optional<Act> call{};  // buttons in place of a line: for his skill,
    std::optional<Act> adventure{};  // and to send him out
};

// A hero, as a leader or in the trials: who he is, what he wears and knows, and where he could grow. Somebody else's is
// shown the same way, without anything that changes him.
class HeroPage final : public SimpleControllerBase {
public:
    enum Tab { Equipment, Skills, Growth, Bonuses };  // of the trials: growth is the rank

    // Alone: without the others of his lord, as in a prison.
    explicit HeroPage(HeroLine line, ObjectId hero = {}, std::int64_t owner = 0, int tab = Equipment, bool isAlone = false);

    void refreshViewdata() override;
    void btnMoreInfoCallback() override;
    bool showLearning(ObjectId hero, HeroLine line);  // not on a page of somebody else's heroes

private:
    void viewDidLoad() override;
    void bindButtons();
    const HeroItem* hero() const;
    const HeroMgr::Heroes& all() const;
    bool mayAppoint() const { return line_ == HeroLine::Leader && owner_ == 0; }
    void turnTo(ObjectId hero);
    void showInStrip();
    void speak();
    void turn(int by);
    void swipe(float by);
    void switchLine(HeroLine line);
    void rename();
    void showFacts(const HeroItem& hero);
    void showPortrait(const HeroItem& hero);
    void showCaptor(const HeroItem& hero);
    void showTabs(const HeroItem& hero);
    void showOthers();
    void pointAtPiece(const HeroItem& hero) const;
    void pointAtSkill(const HeroItem& item) const;
    std::optional<std::int64_t> pointed(const std::string& key, int lesson) const;
    void showExperience();

    HeroLine line_;
    ObjectId id_;
    std::int64_t owner_;
    int tab_;
    bool isAlone_;
    int voice_ = -1;
    std::int64_t power_ = 0;  // as last shown, to see it rise
    std::ptrdiff_t placeInStrip_ = -1;
    float touchedAt_ = 0;
    Listener clock_;
    TabBar* tabs_ = nullptr;
    ListView* list = nullptr;
    ListView* list_heroes = nullptr;
};

// Where a hero learns skills by points: on the page that he was taught from, or on a new one.
void openLearning(ObjectId hero, HeroLine line);
HeroLine lastHeroLine();  // that the player looked at
// The page on that line.
std::unique_ptr<HeroPage> GetHeroControllerType(ObjectId hero = {});
