#pragma once

#include "app/battleModule/battleDirector/HBattleRecord.h"
#include "app/battleModule/creature/ActorStage.h"
#include "app/battleModule/hero/HeroBattleView.h"
#include "app/battleModule/hero/HeroFigure.h"
#include "engine/widget/Label.h"

#include <array>
#include <chrono>
#include <deque>
#include <functional>
#include <map>
#include <memory>
#include <string_view>
#include <vector>

// Shows a hero battle, live or out of a record: it is told what happened, step by step, and knows no rules. Times are those
// of the battle, so that speed, slow motion and pause hold for everything here.
class HeroField final : public Node, public ActorStage {
public:
    struct Fighter {
        int uid = 0;
        int oid = 0;
        bool isOwn = false;
        bool isCaptain = false;
        bool isHero = false;
        int skill = 0;  // the great one, 0 for none
        double life = 0, fullLife = 0;
        double morale = 0;  // 100 is enough for the great skill
        int pos = 0;
        bool stands = true;
    };
    struct Disguise {
        std::string figure, name;
    };

    HeroField();

    void setLand(std::string_view picture);
    void disguise(int oid, Disguise disguise) { disguises_[oid] = std::move(disguise); }  // before he enters
    const Disguise* disguiseOf(int oid) const;
    void show(const HRecordList& all, std::span<const HSingleRecord> records);
    // While somebody has his moment, the battle's clock waits.
    bool isBusy() const { return isHeld_; }
    void look(double seconds);  // once a frame
    void keepFree(float height) { view_.keepFree(height); }  // at the top, while somebody has his moment
    void cheer();
    void flyAway(int oid);  // he leaves, and the others have won

    const Fighter* find(int uid) const;
    std::vector<const Fighter*> fighters(bool isOwn) const;  // of this wave, also the fallen
    Vec2 placeOf(int uid) const;  // where he stands, on the screen
    Node& ground() override { return ground_; }
    CameraController& camera() { return view_.camera(); }

    std::function<void()> changed;  // life or morale of somebody
    std::function<void(const Fighter&)> fell;
    std::function<void(const Fighter&, int skill)> cast;  // a great skill
    std::function<void(float pace, Seconds time)> slowed;

protected:
    void layOut() override;

private:
    struct Stander {
        Fighter fighter;
        HeroFigure* figure = nullptr;
        int skill = 0;  // that he is casting
        std::vector<int> targets{};
        Vec2 fellOn{};
        double liesUntil = 0;
        HeroBattleView::Box painted{};  // from his foot
        // Losses that fall together are one number.
        NodeRef<Label> number{};
        double numberTime = 0;
        int numbers = 0;
        std::int64_t numberSum = 0;
    };

    void take(const HRecordList& all, const HSingleRecord& record);
    void enter(const HRecordList& all, const HSingleRecord& record);
    void leave(int uid);
    void move(Stander& stander, int pos, int step);
    void hold(Stander& who, int effect, int key);
    void hurt(Stander& hurt, std::int64_t loss, bool isCritical, bool hasSpark);
    void heal(Stander& healed, std::int64_t gain);
    void die(Stander& dying);

    void beginCast(const HRecordList& all, const HSingleRecord& record, Stander& caster);
    std::vector<int> aimOf(const Stander& caster) const;
    void beginMoment(Stander& caster);
    void endMoment(int uid);
    void showSkill(Stander& caster, int skill, float scale);
    void showPart(const Stander& caster, const std::string& effect, bool isOnEach, float scale);
    void effectAt(HeroFigure& figure, Vec2 place, std::string_view effect, float scale);
    bool isSparkShown(int cell) const;

    void addNumber(Stander& of, std::int64_t change, bool isCritical = false);
    Vec2 roomForNumber(Vec2 place, float length) const;
    void say(Vec2 place, const std::string& text, Color color);

    static constexpr int linesOfRow = 5, middleRow = 7;
    static int rowOf(int pos) { return (pos - 1) / linesOfRow + 1; }
    Vec2 placeAt(int pos) const;
    Vec2 placeFor(const Stander& stander, int pos) const;
    bool isFirst(const Stander& stander) const;
    Stander* stander(int uid);

    Node& world_;  // moves under the view
    Image& land_;
    Node& ground_;  // whoever stands, the front ones over the others
    Node& above_;   // effects and numbers
    HeroBattleView view_;

    std::map<int, Stander> standers_;
    std::map<int, Disguise> disguises_;
    std::map<int, int> skills_;  // of which each effect is a part
    double time_ = 0;
    bool isWaveOver_ = false;

    // Records of what happened after a great skill began are held until it has been seen.
    std::deque<HSingleRecord> held_;
    const HRecordList* all_ = nullptr;
    bool isHeld_ = false;
    double lastMoment_ = -100;
    std::array<NodeRef<>, 2> lights_{};  // on whoever has it
};
