/*
 * Shows whose city stands on a tile and what the player can do about it. Each refresh() writes the
 * lord's facts through showLord() and then hands a newly built list of acts to showActs(). For the
 * own city that is entering it; for another's it depends on friendship, on the throne and on
 * whether the opener gave a way to go there.
 */
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/MainView.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/ThroneWishes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/base/Wishes.h"
#include "app/logic/general/TextRules.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/march/EmbassyMgr.h"
#include "app/models/player/FirstNames.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/throne/ThroneMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/march/MarchParam.h"
#include "app/views/march/Reinforcing.h"
#include "app/views/world/AllianceDeclareWindow.h"
#include "app/views/world/DetectCostWindow.h"
#include "app/views/march/PlaceView.h"
#include "app/views/world/TileWindows.h"
#include "engine/widget/Label.h"

namespace {

// The kingdom's number is added just for lords of other kingdoms.
std::string lordText(const tutorial::NotityPlayerPB& player)
{
    const std::string name = functionCommon::KillSign(player.playername());
    if (player.kingdom() == playerMgr().GetKingdom())
        return name;
    return textOf("cross_server_player_name", {{"kingdom", player.kingdom()}, {"name", name}});
}

void sendGoods(std::int64_t lord, const tutorial::MapPointPB& point)
{
    // Having no current city counts like having no market: the player is told that the building is
    // missing.
    const CityItem* const city = cityMgr().GetCurrentCityItem();
    if (city && city->IsBuildingExist(Build_Cate::Build_Market))
        functionCommon::openFor(GoodsForFriendWish{lord, point});
    else
        functionCommon::noBuildPopWindow(Build_Cate::Build_Market);
}

}

OwnCityInfoLayer::OwnCityInfoLayer(const tutorial::MapPointPB& point) : TileWindow(point, "city_info")
{
    offerToShare(ChatCate::Chat_Share_City, cityName());
}

OtherCityInfoLayer::OtherCityInfoLayer(const tutorial::MapPointPB& point, std::int64_t lord, std::function<void()> go)
    : TileWindow(point, "city_info", lord), go_(std::move(go))
{
    offerBookmark(cityName());
    // An embassy event runs refresh(), which for a friend asks helpFor() again and so renews the
    // title, colour and state of the reinforcement button.
    keep(embassyMgr().addModuleEventListener([this](const EmbassyEvent&) { refresh(); }));
    offerToShare(ChatCate::Chat_Share_City, cityName());
}

std::string TileWindow::cityName() const
{
    // Falls back step by step: without a city record the position serves as name, without a lord
    // the city's own name. With both, firstNames::cityOf() picks the name from the owner's id, his
    // name and the city's.
    const CityRecordPtr city = block().GetCityData();
    if (!city)
        return positionText(point());
    const PlayerRecordPtr lord = block().GetBlongPlayer();
    return functionCommon::KillSign(lord ? firstNames::cityOf(block().ownerID(), lord->playername(), city->cityname()) : city->cityname());
}

void TileWindow::showLord()
{
    // Without a player record the title and facts stay as they were; the caller still goes on to
    // the acts.
    const PlayerRecordPtr player = block().GetBlongPlayer();
    if (!player)
        return;
    if (block().GetCityData()) {
        setWindowTitle(cityName());
        // The cast yields null both when the node is missing and when it isn't a Label, so a
        // layout may do without "lab_level".
        if (auto* const level = dynamic_cast<Label*>(content().find("lab_level")))
            level->setText(std::to_string(cityLevel(block())));
    }
    const std::string alliance = functionCommon::KillSign(player->alliancename());
    showFacts({{"sign_account", lordText(*player)},
               {"sign_swords", functionCommon::convertkDecimalStyle(player->power())},
               {"sign_target", functionCommon::convertkDecimalStyle(player->kills())},
               {"sign_flag_variant", alliance.empty() ? "-" : alliance},
               {"sign_map", positionText(point())}});
}

void OwnCityInfoLayer::refresh()
{
    showLord();
    showActs({{"btn_enter", textOf("btn_title_enter"), [] { gNavigationController->mainLayer->EnterMainHome(); }, "button.green"}});
}

TileWindow::Act OtherCityInfoLayer::reinforce(std::int64_t lord)
{
    // The act keeps the city record of this moment, as it runs later, on a tap. If there was none,
    // the tap sends nothing.
    const HelpForFriend help = helpFor(lord, [lord, city = block().GetCityData()] {
        if (city)
            sendReinforcement(lord, *city);
    });
    return {"btn_save", help.title, help.act, help.isThere ? "button.slate" : "button.green", help.isOn};
}

// Who thinks better of it is back at the city.
void OtherCityInfoLayer::askForTax(std::int64_t lord)
{
    // The question may outlast this window, so the answer holds a NodeRef that can be tested
    // instead of a bare `this`. The tax is requested either way; the reference matters just for
    // closing.
    const auto take = [window = NodeRef<OtherCityInfoLayer>(*this), lord] {
        throneMgr().ReqThroneWarTax(lord);
        if (window)
            window->closeWindow();
    };
    ErrHandle::SureTip({.title = textOf("throne_tax"), .content = textOf("throne_tax_tip"), .lBtnCallback = take});
}

// What only a king can do: titles for everybody, taxes from those who aren't his friends.
std::vector<TileWindow::Act> OtherCityInfoLayer::royalActs(std::int64_t lord, bool isFriend)
{
    const PlayerRecordPtr subject = block().GetBlongPlayer();
    // Three things must hold: the throne check passes, the lord's record is there, and he belongs
    // to the player's own kingdom. Otherwise the list is empty and refresh() adds nothing.
    if (!throneMgr().checkThroneKingdom() || !subject || subject->kingdom() != playerMgr().GetKingdom())
        return {};
    std::vector<Act> acts{{"btn_title", textOf("throne_grant"), [lord] { functionCommon::openFor(ThroneTitleWish{lord}); }, "button.gold"}};
    // The tax act is marked to stay because askForTax() first asks and closes the window itself
    // once the player agrees. The title act above has no such mark.
    if (!isFriend)
        acts.push_back(
            {.name = "btn_tax", .title = textOf("throne_tax"), .tap = [this, lord] { askForTax(lord); }, .style = "button.gold", .stays = true});
    return acts;
}

void OtherCityInfoLayer::refresh()
{
    showLord();
    const std::int64_t lord = block().ownerID();
    // The lord's id is captured by value, so the act doesn't depend on this function's locals when
    // it is tapped.
    const Act about{"btn_data", textOf("btn_title_data"), [lord] { functionCommon::openFor(PlayerInfoWish{lord}); }};
    const PlayerRecordPtr player = block().GetBlongPlayer();
    std::vector<Act> acts{about};
    // Friends are offered goods and reinforcement; others can be scouted, rallied against or
    // attacked. The rally is listed without an alliance, too, but its last field, the one that
    // help.isOn fills in reinforce(), is then false.
    if (isFriend(player.get()))
        acts.insert(acts.end(), {{"btn_help", textOf("alliance_resource_help"), [this, lord] { sendGoods(lord, point()); }}, reinforce(lord)});
    else
        acts.insert(acts.end(),
                    {{"btn_detect", textOf("btn_title_detect"), [this] { askForScout(point()); }},
                     {"btn_assembly", textOf("btn_title_assembly"), [this] { callRally(point()); }, "button.slate", ownAlliance::id() > 0},
                     {"btn_attack", textOf("btn_title_attack"), [this] { functionCommon::openFor(MarchParam{.point = point()}); }, "button.red"}});
    // The loop keeps the returned vector alive until its end, so the acts can be moved out of it.
    for (Act& act : royalActs(lord, isFriend(player.get())))
        acts.push_back(std::move(act));
    // go_ is copied into the act, not moved, because the next refresh() needs it again.
    if (go_)
        acts.push_back({"btn_go", textOf("market_jumpto_title"), go_, "button.green"});
    showActs(acts);
}
