/*
 * Shows the wars of the player's alliance in two tabs, attacks and defences, each war as a card
 * with one button. The controller picks the list by tab_ and wraps each war in an Entry; the card
 * reads the side from isDefence and shows either the defender's embassy with an offer of help, or
 * the room among the attackers with a way to the war's own screen. Without an alliance the
 * constructor stops before it makes the widgets, so the other methods have to stop as well.
 */
#include "app/controllers/march/PalaceOfWarController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/BuildCate.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineMap.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/march/AllianceBattleInfoController.h"
#include "app/controllers/march/AllianceHouse.h"
#include "app/logic/general/TextRules.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/march/EmbassyMgr.h"
#include "app/models/player/FirstNames.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/views/city/BuildingPlace.h"
#include "app/views/march/Joining.h"
#include "app/views/march/Reinforcing.h"
#include "app/views/march/WarViews.h"
#include "app/views/world/TileWindow.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace {

const BuildingScreen halls{Build_Cate::Build_WarHalls, building<PalaceOfWarController>, {"icon_function_palace", "items_type_war"}};
const ListedScreens palaceOfWar{[](ScreenList& list) {
    list.add<PalaceOfWarController>("PalaceOfWarController", [] {
        return std::make_unique<PalaceOfWarController>(ObjectId{Build_Cate::Build_WarHalls, 1});
    });
    list.add<PalaceOfWarController>("PalaceOfWarController_defence", [] {
        return std::make_unique<PalaceOfWarController>(ObjectId{Build_Cate::Build_WarHalls, 1}, true);
    });
}};

constexpr float heightOfCard = 226;

class PalaceOfWarCell final : public engine::Row {
public:
    struct Entry {
        WarMgr::War war;
        bool isDefence;
    };
    PalaceOfWarCell() : Row("war_card") {}
    static std::int64_t rowId(const Entry& entry) { return entry.war.declareID(); }
    void setData(const Entry& entry)
    {
        // This has to come first: cityOf(), offerHelp() and offerPlace() read entry_ and not the
        // argument.
        entry_ = entry;
        const auto& war = *entry.war.data;
        showPlayer(get<ItemIcon>("icon_atk"), get<Label>("lab_atk_player"), war.atkdata().playerid());
        applyStyle(get<Label>("lab_atk_player"), entry.isDefence ? "label.enemy" : "label.own");
        get<Label>("lab_status").setText(textOf("sponsor"));
        showTarget(get<ItemIcon>("icon_def"), war.defdata());
        get<Label>("lab_def_player").setText(targetName(war.defdata()));
        applyStyle(get<Label>("lab_def_player"), entry.isDefence ? "label.own" : "label.enemy");
        // Null when the target is no city or its record isn't known. The name then stays empty and
        // the label shows the position alone.
        const CityRecordPtr city = cityOf();
        const std::string place = positionText(war.defdata().point());
        const std::string name = city ? functionCommon::KillSign(firstNames::chosenFor(war.defdata().playerid(), city->cityname())) : "";
        get<Label>("lab_def_city").setText(name.empty() ? place : name + "  " + place);
        showCountdown(get("panel_time"), entry.war.timeInfo(), textOf("marching"));
        if (entry.isDefence) {
            showEmbassy(city);
            offerHelp(city);
        } else {
            showRoom(get<ProgressBar>("bar_room"), entry.war.curTroopCount, war.maxcapacity());
            offerPlace();
        }
    }

private:
    CityRecordPtr cityOf() const
    {
        const auto& target = entry_.war.data->defdata();
        return target.blockcate() == MapBlockCate::Block_City ? otherMgr().GetCityData(target.playerid(), toObjectId(target.city())) : nullptr;
    }
    // How full the defender's embassy is: there is no use in coming when it has no room.
    void showEmbassy(const CityRecordPtr& city)
    {
        const std::int64_t size = city ? city->embassymarchsize() : 0;
        const std::int64_t room = city ? city->embassycapacity() : 0;
        auto& bar = get<ProgressBar>("bar_room");
        // The record holds the free room, the bar wants the used part: a size of 1000 with 400
        // free shows 600 of 1000. The next line reads the text back from the bar, so the bar must
        // be filled before it.
        showRoom(bar, size - room, size);
        bar.setText(valueText(textOf("buiding_function_embassy"), bar.shownText()));  // or they would look like enemies
    }
    void offerHelp(const CityRecordPtr& city)
    {
        const std::int64_t defender = entry_.war.data->defdata().playerid();
        const bool hasRoom = city && city->embassycapacity() > 0;
        const HelpForFriend help = helpFor(defender, [defender, city] { sendReinforcement(defender, *city); });
        // offer() switches the button on, so the narrower rule has to follow it. Where isThere is
        // set, the button works even if the embassy is full; otherwise help must be possible and
        // there must be room. With isOn set but a capacity of 0 it stays off.
        offer(help.title, help.act, !help.isThere);
        get<Button>("btn_act").setEnabled(help.isThere || (help.isOn && hasRoom));
        // The player's own city comes last on purpose: this second offer() replaces the title and
        // act set above and switches the button on again, whatever the embassy's room is.
        if (defender == playerMgr().GetPlayerid())  // nobody attacks whoever hangs out a banner
            offer(textOf("buff_name_455"), [] { functionCommon::openFor(AdditionWish{PropertyAdditionID::WarFreeBuff}); }, true);
    }
    void offerPlace()
    {
        // Both cases lead to the same screen, and only the title and colour tell whether the
        // player can join. The act keeps a copy of the id, so it doesn't depend on what entry_
        // holds when it is tapped.
        const bool canJoin = joiningOf(entry_.war).isOn;
        offer(
            textOf(canJoin ? "alliance_join" : "btn_tittle_look"),
            [id = entry_.war.declareID()] { gNavigationController->pushNew<AllianceBattleInfoController>(id); }, canJoin);
    }
    void offer(const std::string& title, std::function<void()> act, bool isGreen)
    {
        auto& button = get<Button>("btn_act");
        button.setTitle(title);
        applyStyle(button, isGreen ? "button.green.small" : "button.slate.small");
        button.onTap(std::move(act));
        // Visibility and state are set anew each time, so nothing from an earlier offer is left on
        // the button.
        button.setVisible(true);
        button.setEnabled(true);
    }

    Entry entry_{};
};

}

PalaceOfWarController::PalaceOfWarController(ObjectId hall, bool isForDefence)
    : BuildingBaseController(hall),
      isMember_(ownAlliance::id() != 0),
      tab_(isForDefence || (warMgr().GetDeclareList().empty() && !warMgr().GetBeDeclareList().empty()) ? 2 : 1)
{
    title = DescriptionLT::GetName(hall.ObjectID);
    hasMoreInfo = true;
    // place, tabs_ and list stay null from here on. isMember_ is set only in the constructor, so a
    // screen made without an alliance keeps the invitation for as long as it lives.
    if (!isMember_) {
        inviteToAlliance(*this, hall.ObjectID);
        return;
    }
    bindNodes(addChild(loadLayout("war_hall")), {{"place", place}, {"list", list}});
    place->show(hall);
    tabs_ = &add<TabBarTwoBtnLayer>(tab_);
    tabs_->setTitle({textOf("war_atk"), textOf("war_def")}, [this](int tag) {
        tab_ = tag;
        refreshViewdata();
    });
}

void PalaceOfWarController::viewDidLoad()
{
    if (!isMember_)
        return;
    auto& wars = warMgr();
    keep(invitesWhoIsSentAway(Build_Cate::Build_WarHalls));
    // Listening starts before the request below, so its answer finds the screen ready to redraw.
    // otherMgr() is among the sources because the cards take the defender's city from it.
    redrawOn(wars);
    redrawOn(otherMgr());
    redrawOn(embassyMgr());
    wars.AllianceDeclareBattleData();
    refreshViewdata();
}

void PalaceOfWarController::refreshViewdata()
{
    if (!isMember_)
        return;
    const auto& wars = warMgr();
    // Both counts are set whichever tab is open, so the player sees wars waiting on the other
    // side.
    tabs_->setNoticeLeft(static_cast<int>(wars.GetDeclareList().size()));
    tabs_->setNoticeRight(static_cast<int>(wars.GetBeDeclareList().size()));
    const bool isDefence = tab_ == 2;
    std::vector<PalaceOfWarCell::Entry> entries;
    for (const WarMgr::War& war : isDefence ? wars.GetBeDeclareList() : wars.GetDeclareList())
        entries.push_back({war, isDefence});
    get<Label>("lab_none").setText(textOf(isDefence ? "war_none_def" : "war_none_atk"));
    get("lab_none").setVisible(entries.empty());
    // The height follows from the number of cards: three wars ask for 3 * 226 = 678. This and the
    // empty check must come before entries is moved into the list.
    place->shareRoom(*list, float(entries.size()) * heightOfCard);
    list->show<PalaceOfWarCell>(std::move(entries));
}
