/*
 * Plays the opening film as a scene of its own. The script is a list of steps given to the
 * GuideMovie on top; those of the callback type come back as events, and movieCallback() answers
 * each by changing the stage beneath and then telling the film to go on. There is one stage at a
 * time: the preface, the city, then two battles. For the city a made-up one is put into the city
 * manager and made current, so the player's own has to be restored before the main scene is
 * entered.
 */
#include "app/views/guide/MovieLayer.h"

#include "app/battleModule/hero/SkillEmptyLayer.h"
#include "app/component/events/CityEvents.h"
#include "app/component/gViewEvent.h"
#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/config/world/WorldMapLT.h"
#include "app/constant/DrawingOrder.h"
#include "app/constant/StateDefine.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UIViewController.h"
#include "app/models/city/CityMgr.h"
#include "app/util/Scenes.h"
#include "app/util/Sounds.h"
#include "app/views/city/scene/MainCityLayer.h"
#include "engine/effect/Particles.h"
#include "engine/effect/Effect.h"
#include "engine/layout/Layout.h"
#include "engine/node/Action.h"
#include "engine/node/Input.h"
#include "engine/node/Pace.h"
#include "engine/node/Screen.h"
#include "engine/widget/ColorLayer.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>

using namespace std::chrono_literals;

namespace {

const app::SceneLayer film{"MovieScene", [] { return std::make_unique<MovieLayer>(); }};

constexpr ObjectId filmCity{1, 1};
constexpr int dragon = 99999999, steward = 10004, knight = 10000;
constexpr int prefaceTexts = 5;
// Pictures, sentences and the script's wait are all reckoned from this, so they stay together when
// it changes.
constexpr Duration textTime = 3s;

} // namespace

// The player's city is noted before addCity() makes the film's city the current one; removeCity()
// gives it back.
MovieLayer::MovieLayer()
    : ownCity_(cityMgr().id()),
      blocker_(addChild(std::make_unique<Node>(), SceneOrder::Order_Window)),
      film_(addChild(std::make_unique<GuideMovie>(), SceneOrder::Order_MovieSkip))
{
    setName("film");
    setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    blocker_.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    // Keeps fingers off the city while the film runs; fight() lifts this.
    blocker_.setTouchable(true);
    blocker_.setSwallows(true);
    addCity();
    functionCommon::playMovieBackgroudMusic();
    keep(gViewEvent.addEventListener<event_movie_callback>([this](const auto& event) { movieCallback(event.param); }));
    keep(gViewEvent.addEventListener<event_enter_background>([this] { engine::setPace(*this, 0); }));
    keep(gViewEvent.addEventListener<event_enter_foreground>([this] { engine::setPace(*this, 1); }));
    run(call([this] { film_.playeMovie(guideID::op_Welcome, script(), [this] { enterMainScene(); }); }));  // once it has its size
    keep(input().onBack([] {
        gViewEvent.dispatchSecondLastEvent();  // a question that lies over it, or the film itself
        return true;
    }));
}

// Covers a film that is torn down before its end. After enterMainScene() the city is already gone
// and the call does nothing.
MovieLayer::~MovieLayer()
{
    removeCity();
}

void MovieLayer::initNavigationController(engine::NodePtr<UIViewController>) {}

// A callback step takes no time unless movieCallback() holds it, so whatever moves by itself needs
// a wait behind it that is long enough.
std::vector<MovieStep> MovieLayer::script()
{
    std::vector<MovieStep> steps;
    const auto show = [&](MovieParam param) { steps.push_back({.type = GuideStepType::type_movie_callback, .param = std::move(param)}); };
    const auto wait = [&](Duration time) { show({.name = "delay", .time = time}); };
    // The dragon's wing ends where the screen does.
    const auto say = [&](int model, int line) {
        steps.push_back({.type = GuideStepType::type_dialogue_movie,
                         .time = 3s,
                         .language_packs = "movie_guide_dialog_0" + std::to_string(line),
                         .modelID = model,
                         .isRight = model == steward,
                         .soundInfo = model == dragon ? "dragon_speaks" : ""});
    };
    // The stage is exchanged between the two fades, while the screen is black, so nobody sees one
    // go and the next being built.
    const auto part = [&](std::string name) {
        steps.push_back({.type = GuideStepType::type_fadein_black_screen, .time = 1s});
        show({.name = std::move(name)});
        steps.push_back({.type = GuideStepType::type_fadein_screen, .time = 1s});
    };

    show({.name = "showPrefaceLayer"});
    show({.name = "showDialoguePreface"});
    steps.push_back({.type = GuideStepType::type_fadein_screen, .time = 1s});
    // Five sentences of 3 s and 1.5 s for the dragon that follows them: 16.5 s.
    wait(prefaceTexts * textTime + 1500ms);

    part("showMainCityLayer");
    wait(1s);
    // This doesn't hold the film. The view glides for 10 s while the fire begins, 2 s pass and the
    // two flights take 4 s each, so it arrives as the second one ends and the talking starts.
    show({.name = "moveTo", .time = 10s, .pos = {70, 50}});
    show({.name = "begainFire"});
    wait(2s);
    show({.name = "showDargon", .time = 4s, .number = 1});
    show({.name = "showDargon", .time = 4s, .number = 2});
    say(dragon, 1);
    say(steward, 2);
    say(knight, 3);

    part("pvpScene");
    wait(8s);
    say(steward, 4);
    say(dragon, 5);

    part("pveScene");
    wait(12s);
    say(dragon, 6);
    say(knight, 7);
    show({.name = "dragonFlees"});
    wait(2500ms);
    say(steward, 8);
    say(steward, 9);
    steps.push_back({.type = GuideStepType::type_fadein_black_screen, .time = 1s});
    return steps;
}

// What goes on by itself lets the film go on at once.
void MovieLayer::movieCallback(const MovieParam& param)
{
    // Stays zero unless a branch wants the film held. A time in the param isn't enough: moveTo has
    // one and still lets the film go on.
    Duration until{};
    if (param.name == "delay")
        until = param.time;
    else if (param.name == "showPrefaceLayer")
        showPreface();
    else if (param.name == "showDialoguePreface")
        showDialoguePreface();
    else if (param.name == "showMainCityLayer")
        showCity();
    else if (param.name == "moveTo")
        city_->moveToPos(param.pos, param.time);
    else if (param.name == "begainFire")
        beginFire();
    else if (param.name == "showDargon") {
        // The flight and the wait share one time, so the first flight is over before the second
        // begins.
        flyOver(param.number, param.time);
        until = param.time;
    } else if (param.name == "pvpScene")
        fight("BattleLayerMoviePVP");
    else if (param.name == "pveScene")
        fight("BattleLayerMoviePVE");
    // Each callback must lead to exactly one playeMovieNext(), now or later. A name that no branch
    // knows, such as dragonFlees, changes nothing here but still gets it, or the film would stand
    // still.
    if (until > 0s)
        film_.run(sequence(delay(until), call([this] { film_.playeMovieNext(); })));
    else
        film_.playeMovieNext();
}

// The stage goes before the city's data, since it may still be the layer that shows that city.
void MovieLayer::enterMainScene()
{
    if (stage_)
        stage_->remove();
    removeCity();
    // The button that ends it goes with it.
    run(call([] { app::enterScene("MainScene"); }));
}

// Fills the same kind of record that a city is updated with, one building for each row of the
// simulation table, where the row's tag becomes the x of the position. The city is made current
// only when its data is in.
void MovieLayer::addCity()
{
    const auto record = std::make_shared<tutorial::CityDataPB>();
    record->mutable_cityid()->set_objectid(filmCity.ObjectID);
    record->mutable_cityid()->set_privateid(filmCity.PrivateID);
    for (const CitySimulation& row : L_CitySimulations()) {
        auto& building = *record->add_buildinglist();
        building.mutable_buildingid()->set_objectid(row.ObjectID);
        building.mutable_buildingid()->set_privateid(row.PrivateID);
        building.mutable_mapblock()->set_lv(row.lv);
        building.mutable_mapblock()->mutable_posinfo()->set_x(row.tag);
    }
    cityMgr().AddCityItemByCityID(filmCity).UpdateData(record);
    cityMgr().SetCurrentCityID(filmCity);
}

void MovieLayer::removeCity()
{
    // Makes a second call harmless: enterMainScene() and the destructor both come here, and only
    // the first may set the current city.
    if (!cityMgr().GetCityItemByCityID(filmCity))
        return;
    // Switched back first, so that the current city is never one that has been removed.
    cityMgr().SetCurrentCityID(ownCity_);
    cityMgr().ReduceCityItemByCityID(filmCity);
}

void MovieLayer::showPreface()
{
    Node& stage = add<ColorLayer>(Color::hex(0x14242A));  // into which the pictures fade
    stage.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    // Pictures, sentences and dragon become children of this node, so removing the stage clears
    // the whole preface.
    stage_ = stage;
}

// Needs the stage of showPreface(). Sentences start at 0, 3, 6, 9 and 12 s, the dragon at 15 s.
// The delays run on the stage itself, so they end with it and can't reach for a stage that is
// gone.
void MovieLayer::showDialoguePreface()
{
    for (int text = 0; text < prefaceTexts; ++text)
        stage_->run(sequence(delay(text * textTime), call([this, number = text + 1] {
                                 // The picture is added before its text, so that the words lie
                                 // over it.
                                 showPrefacePicture(number);
                                 showPrefaceText(number);
                             })));
    stage_->run(sequence(delay(prefaceTexts * textTime), call([this] { showDragon(); })));
}

// Each sentence has its own picture, which comes slowly nearer while the one before fades. The words always stand on the same
// part of it: displays show it larger or smaller, but never less wide than they are.
void MovieLayer::showPrefacePicture(int number)
{
    constexpr int drowned = 1, keys = 4;
    constexpr Duration blend = 700ms;
    constexpr Size whole{720, 1136};
    constexpr float centre = 0.6f;
    // The larger ratio makes the picture cover the display. At 1080 by 1920 these are 1.5 and
    // 1.69, so it becomes 1217 wide and loses about 68 on either side.
    const float scale = std::max(screen().size().width / whole.width, screen().size().height / whole.height);
    Node& view = stage_->add<Node>();
    view.setSize(whole);
    view.setAnchor({0.5f, centre});
    // The anchor lies 0.6 up the picture and is put 0.6 of the scaled height up the display, so
    // the picture's foot meets the display's foot at any scale, and what is too high is cut off at
    // the top. The slow growth also starts from this point.
    view.setPosition({screen().size().width / 2, whole.height * centre * scale});
    view.setScale(scale);
    Image& land = view.add<Image>("film_" + std::to_string(number));
    land.setPlacement({.top = 0, .middleX = true});
    if (number == keys) {
        // The portrait reaches from 70 to 830 below the top and the shade from 560 to the foot, so
        // the lowest 270 of the portrait lie under it.
        constexpr float side = 760, waist = 560;
        Image& keeper = view.add<Image>("portrait_" + std::to_string(steward));
        keeper.setSize({side, side});
        keeper.setPlacement({.top = 70, .middleX = true});
        Image& shade = view.add<Image>("film_shade");
        shade.setPlacement({.left = 0, .right = 0, .top = waist});
        shade.setHeight(whole.height - waist);
    }
    if (number == drowned)
        view.add<Particles>("xiayu").setPosition({whole.width / 2, whole.height + 40});
    view.setOpacity(0);
    // Growth and fading run side by side and both last 3.7 s. The next picture comes after 3 s, so
    // its fade in falls together with this one's fade out.
    view.run(scaleTo(textTime + blend, 1.08f * scale));
    view.run(sequence(fadeIn(blend), delay(textTime - blend), fadeOut(blend), removeSelf()));
}

void MovieLayer::showDragon()
{
    Node& stage = stage_->add<Node>();
    stage.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    stage.setOpacity(0);
    stage.run(fadeIn(700ms));
    const Size whole = screen().size();
    Image& land = stage.add<Image>("film_dragon");
    land.setPlacement({.top = 0, .middleX = true});
    land.setSize({720 * whole.height / 1136, 1240 * whole.height / 1136});
    const auto burn = [&](std::string_view what, float height) { stage.add<Particles>(what).setPosition({whole.width / 2, height}); };
    // Order of adding is order of drawing: these two burn behind the dragon, and those added after
    // him in front.
    burn("burning_smoke", 420);
    burn("dusk_sparks", 420);

    // He rises out of the smoke, and breathes.
    constexpr float side = 740, foot = 170;
    Image& beast = stage.add<Image>("portrait_" + std::to_string(dragon));
    beast.setSize({side, side});
    // He starts 60 too low, which the move makes up for: his lower edge climbs from 110 to 170,
    // behind the smoke, which is 520 high.
    beast.setPosition({whole.width / 2, foot + side / 2 - 60});
    beast.run(moveBy(4s, {0, 60}));
    beast.run(forever(sequence(scaleTo(2s, 1.03f), scaleTo(2s, 1))));
    Image& smoke = stage.add<Image>("film_smoke");
    smoke.setPlacement({.left = 0, .right = 0, .bottom = 0});
    smoke.setHeight(2 * foot + 180);
    burn("burning_smoke", 90);
    burn("burning_land", 30);
    burn("dusk_sparks", 60);
    // Measured from the middle of the display. Opposite sides get the same offset with opposite
    // signs, which shifts the layer without resizing it, so its middle comes to lie on the mouth.
    // At 720 by 1280 that is 187 to the right and 30 up.
    const Vec2 mouth = Vec2{0.76f * whole.width, foot + 500} - Vec2{whole.width, whole.height} * 0.5f;
    stage.add<SkillEmptyLayer>().setPlacement({.left = mouth.x, .right = -mouth.x, .top = -mouth.y, .bottom = mouth.y});
}

void MovieLayer::showPrefaceText(int number)
{
    constexpr float width = 580;
    Node& block = stage_->add<Node>();
    block.setPlacement({.left = 0, .right = 0, .bottom = screen().size().height / 16});
    block.setHeight(240);
    const auto addLine = [&](std::string_view style, int line, float size, float top) -> Label& {
        Label& label = block.add<Label>(textOf("movie_guide_preface_" + std::to_string(number) + "_" + std::to_string(line)));
        applyStyle(label, style);
        label.setFontSize(size);
        label.setOutline(2);
        label.setColor(line == 1 ? Color::hex(0xF7E3AE) : Color{});
        label.setMaxLines(2);
        label.setShrinks(true);
        label.setPlacement({.top = top, .middleX = true});
        label.setWidth(width);
        return label;
    };
    const Label& first = addLine("label.title", 1, 44, 0);
    // The first line may wrap into two, so the rest is placed by its real height. A height of 100
    // puts the rule at 116 and the second line at 138; a low one leaves them at 70 and 92.
    const float below = std::max(70.0f, first.height() + 16);
    Node& rule = block.add<Image>("rule");
    rule.setPlacement({.top = below, .middleX = true});
    Label& second = addLine("label.outlined", 2, 28, below + 22);  // the point of the joke takes its time
    for (Node* const late : std::initializer_list<Node*>{&rule, &second}) {
        late->setOpacity(0);
        late->run(sequence(delay(late == &rule ? 400ms : 700ms), fadeIn(400ms)));
    }
    block.setOpacity(0);
    // Half a second in, two standing, half a second out: 3 s, so the block is gone when the next
    // sentence comes. The late parts are fully visible after 1.1 s at the latest.
    block.run(sequence(fadeIn(500ms), delay(textTime - 1s), fadeOut(500ms), removeSelf()));
}

// Must come before moveTo, begainFire and showDargon, which use city_ unchecked. Removing the
// preface's stage also drops whatever it had still scheduled.
void MovieLayer::showCity()
{
    if (stage_)
        stage_->remove();
    city_ = &add<MainCityLayer>(*this);
    stage_ = *city_;
    city_->blocks().hideBuildingStatus();
    // No duration: the view is put there at once, as the start of the later glide.
    city_->moveToPos({25, 35}, {});
}

void MovieLayer::beginFire()
{
    if (CityItem* const city = cityMgr().GetCityItemByCityID(filmCity)) {
        // A copy is changed and set again. The data has the new state before the layer is told to
        // show it.
        tutorial::CityBlockPB block = city->mapBlock();
        block.set_blockstate(BlockState::MovieFired);
        city->setMapBlock(block);
    }
    city_->setCityState();
    city_->addSoldierDeadMovie();
}

void MovieLayer::flyOver(int flight, Duration time)
{
    const bool isFirst = flight == 1;  // from the right over the upper city, then back over the lower one
    city_->showDargon({.time = time, .pos = isFirst ? Vec2{1700, 900} : Vec2{100, 1250}, .targetPos = isFirst ? Vec2{400, 1250} : Vec2{1750, 800}});
    city_->setBuildingFired(flight);
}

// Serves both battles, the second replacing the first as the stage.
void MovieLayer::fight(std::string_view battle)
{
    if (stage_)
        stage_->remove();
    // The city layer was the stage and has just been removed, so the pointer must not outlive it.
    city_ = nullptr;
    blocker_.setTouchable(false);  // there is nothing left to tap, and a finger may drag the view over the armies
    stage_ = addChild(screenList().make(battle));
}
