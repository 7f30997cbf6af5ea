/*
 * Members of the alliance are listed here with the goods they ask for, and the player can help
 * them or ask for goods himself. refreshViewdata joins the data of warMgr, otherMgr and
 * goodsRequestMgr into rows and ends with showOwn, which a timer also runs every second for the
 * player's own request. Picks live in wanted_ until ask sends them; while a request is open, the
 * buttons follow it instead. Without an alliance the constructor shows only an invitation, and
 * viewDidLoad and refreshViewdata return at once, since list and kinds_ were never filled.
 */
#include "app/controllers/march/MarketController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/alliance/AllianceLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/WholeDefineMap.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/march/AllianceHouse.h"
#include "app/controllers/march/MarketHelpController.h"
#include "app/logic/march/MarchLogic.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/alliance/OwnAlliance.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/march/GoodsRequestMgr.h"
#include "app/models/march/WarMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/models/world/CrossServerMgr.h"
#include "app/models/world/BattleLogic.h"
#include "app/util/TimeTexts.h"
#include "app/views/city/BuildingPlace.h"
#include "app/views/march/WarViews.h"
#include "app/views/player/PlayerRow.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"

#include <algorithm>
#include <array>

using namespace std::chrono_literals;

namespace {

// This order is used twice: for the row of buttons and for the kinds in a request that is sent.
constexpr std::array resources{objectCateID::SILVER, objectCateID::FOOD, objectCateID::ORE, objectCateID::STONE, objectCateID::WOOD};

const BuildingScreen markets{Build_Cate::Build_Market, building<MarketController>, {"icon_function_resource_help", "help"}};
// The constructor needs a market, so a screen opened from the list is given the one numbered 1.
const ListedScreens marketScreen{[](ScreenList& list) {
    list.add<MarketController>("MarketController", [] { return std::make_unique<MarketController>(ObjectId{Build_Cate::Build_Market, 1}); });
}};

// A member with the goods that he has asked for.
class MarketCellLayer final : public engine::Row {
public:
    // The request is empty for a member who asks for nothing. The city must not be null, as the
    // row reads its point unchecked; refreshViewdata leaves out members without a record. The way
    // is a time in seconds.
    struct Entry {
        std::int64_t player;
        CityRecordPtr city;
        double way;
        GoodsRequestMgr::Request request;
    };
    MarketCellLayer() : Row("market_row")
    {
        get<Button>("btn_help").setTitle(textOf("help"));
        get<Button>("btn_help").onTap([this] {
            if (!isExiled())
                MarketHelpController::Show(entry_.player, entry_.city->point());
        });
        get("lab_time").onTap([this] {
            if (!isExiled())
                jumpTo(entry_.city->point());
        });
    }
    static std::int64_t rowId(const Entry& entry) { return entry.player; }
    void setData(const Entry& entry)
    {
        entry_ = entry;
        showPlayer(get<ItemIcon>("icon"), get<Label>("lab_name"), entry.player);
        // A negative x marks a city that has no place on the map. Its travel time is then shown as
        // 0 and the label takes the style for missing things.
        const auto& point = entry.city->point();
        get<Label>("lab_time")
            .setText(textOf("worldmap_position_time",
                            {{"K", point.kingdom()},
                             {"X", point.x()},
                             {"Y", point.y()},
                             {"time", functionCommon::getTimeStringBySeconds(point.x() < 0 ? 0 : std::int64_t(entry.way))}}));
        applyStyle(get<Label>("lab_time"), point.x() < 0 ? "label.small.missing" : "label.small");
        for (const auto* const line : {"lab_name", "lab_time"}) {
            // Changes only the right edge and keeps the rest of the layout's placement. Both
            // labels need a placement there, since the pointer is dereferenced.
            engine::Placement place = *get(line).placement();
            place.right = entry.request ? 320 : 156;  // beside the goods, or the button
            get(line).setPlacement(place);
        }
        get<Image>("img_rank").setPicture(pictureOfPost(otherMgr().GetPlayerData(entry.player).player->alliancepost()));
        Node& res = get("res");
        res.removeChildren();
        if (entry.request)
            for (const int kind : entry.request->resourceidlist()) {
                Image& icon = res.add<Image>(DescriptionLT::GetIcon(kind));
                icon.setSize({42, 42});
            }
        showTime();
        // Only rows with a request need to tick. The direct call before it fills in the time
        // without a second's delay.
        timer_ = entry.request ? engine::scheduler().every(1s, [this] { showTime(); }) : Listener{};
    }

private:
    void showTime()
    {
        const std::int64_t left = entry_.request ? entry_.request->remaining() : 0;
        get("Panel_res").setVisible(left > 0);
        get<Label>("lab_restime").setText(functionCommon::getTimeStringBySeconds(left));
        // At zero the goods are hidden and the ticking stops, but the row keeps its place until
        // refreshViewdata sorts the list anew.
        if (left <= 0)
            timer_.end();
    }
    // Besides answering, this tells the player why nothing happens, so it belongs in tap handlers
    // and not in code that draws.
    bool isExiled() const
    {
        const bool is = entry_.city->point().x() < 0;
        if (is)
            ErrHandle::PopupTip({.title = textOf("tip_default_title"), .content = textOf("exile_err")});
        return is;
    }

    Entry entry_{};
    Listener timer_;
};

}

// Membership is read once, so an open screen keeps the form it was built with. The early return
// leaves list null and kinds_ empty, which is why the other methods test isMember_ first.
MarketController::MarketController(ObjectId market) : BuildingBaseController(market), isMember_(ownAlliance::id() != 0)
{
    title = DescriptionLT::GetName(market.ObjectID);
    setHorizon("place_market");
    hasMoreInfo = true;
    if (!isMember_) {
        inviteToAlliance(*this, market.ObjectID);
        return;
    }
    addChild(loadLayout("market"));
    bindNodes(*this, {{"list", list}});
    get<BuildingPlace>("place").show(market);
    for (const int resource : resources) {
        Button& kind = get("kinds").add<Button>();
        kind.setName("btn_" + std::to_string(resource));
        kind.setPlacement({.grow = 1});
        kind.setHeight(84);
        Image& icon = kind.add<Image>(DescriptionLT::GetIcon(resource));
        icon.setSize({56, 56});
        icon.setPlacement({.middleX = true, .middleY = true});
        kind.onTap([this, resource] { choose(resource); });
        // Kept so that showOwn can restyle each button by its resource; the node tree owns the
        // button.
        kinds_[resource] = &kind;
    }
    get<Button>("btn_help").onTap([this] { ask(); });
}

void MarketController::viewDidLoad()
{
    if (!isMember_)
        return;
    auto& wars = warMgr();
    auto& requests = goodsRequestMgr();
    keep(invitesWhoIsSentAway(Build_Cate::Build_Market));
    redrawOn(wars);
    redrawOn(requests);
    redrawOn(otherMgr());
    // A change in the alliance makes the member cities be asked for again.
    keep(allianceBaseMgr().addModuleEventListener([&wars] { wars.AllianceSupportList(); }));  // members come and go
    wars.AllianceSupportList();
    requests.AllianceResList();
    // Only the player's own part is redrawn each second; rows with a request run their own timers,
    // so the list need not be rebuilt.
    timer_ = engine::scheduler().every(1s, [this] { showOwn(); });
    refreshViewdata();
}

void MarketController::refreshViewdata()
{
    if (!isMember_)
        return;
    const auto& wars = warMgr();
    const auto& requests = goodsRequestMgr();
    std::vector<MarketCellLayer::Entry> entries;
    for (const auto& [player, city] : wars.GetAllMemberCityList()) {
        const CityRecordPtr record = otherMgr().GetCityData(player, city);
        // The record is tested first because the last condition reads it. The player himself and
        // cities in other kingdoms are left out.
        if (record && player != ownID() && record->point().kingdom() == playerMgr().GetKingdom())
            entries.push_back(
                {player, record, BattleLogic::GetMoveTime({}, record->point(), BattleQueue_Cate::BattleQueue_Business), requests.requestOf(player)});
    }
    // False sorts before true, so those who ask come first, each group by nearness. Members asking
    // at 300 and 120 seconds and one without a request at 60 come out as 120, 300, 60.
    std::ranges::stable_sort(entries, {}, [](const auto& entry) { return std::pair{!entry.request, entry.way}; });
    // A guest counts as abroad only if no member is left in the list. This must be set before
    // showOwn, which disables the buttons by it.
    isAbroad_ = crossServerMgr().isGuest() && entries.empty();
    constexpr float heightOfMember = 104;
    // Five members make 520, with 104 as the height of one row. The size has to be read here,
    // before the entries are moved into the list.
    get<BuildingPlace>("place").shareRoom(*list, float(entries.size()) * heightOfMember, heightOfMember);
    list->show<MarketCellLayer>(std::move(entries));
    showOwn();
}

// While a request is open its kinds stay chosen.
void MarketController::showOwn()
{
    const auto open = goodsRequestMgr().requestOf(ownID());
    for (const auto& [resource, button] : kinds_) {
        const bool isWanted = open ? std::ranges::count(open->resourceidlist(), resource) > 0 : wanted_.contains(resource);
        applyStyle(*button, isWanted ? "button.green.small" : "button.slate.small");
        button->setHeight(84);
        // With an open request for wood alone, only wood stays enabled, and choose ignores a tap
        // on it. Without a request all kinds can be tapped, unless the player is abroad.
        button->setEnabled(!isAbroad_ && (!open || isWanted));
    }
    // Without an open request this is the full duration from the config, not a time left.
    const std::int64_t time = open ? open->remaining() : AllianceLT::ResourceHelpTime().count();
    const char* const state = isAbroad_ ? "friends_abroad" : open ? "lab_already_request_res_time" : "lab_res_desc";
    get<Label>("lab_desc").setText(textOf(state, {{"time", functionCommon::getTimeStringBySeconds(time)}}));
    get<Button>("btn_help").setEnabled(!isAbroad_ && !open && !wanted_.empty());
}

void MarketController::choose(int resource)
{
    if (goodsRequestMgr().requestOf(ownID()))
        return;
    // A second tap takes a pick back: erase returns 0 only if the resource was not among the
    // picks. No upper limit applies here; ask checks it.
    if (wanted_.erase(resource) == 0)
        wanted_.insert(resource);
    showOwn();
}

void MarketController::ask()
{
    // With too many picks nothing is sent and wanted_ stays as it is, so the player can take some
    // back and try again.
    if (wanted_.size() > MarchLogic::mostWishes)
        return ErrHandle::PopupTip({.title = textOf("tip_default_title"), .content = textOf("tip_resnum_over")});
    std::vector<int> kinds;
    for (const int resource : resources)
        if (wanted_.contains(resource))
            kinds.push_back(resource);
    // The picks are dropped without waiting for an answer. The buttons follow at the next showOwn,
    // which the timer runs within about a second.
    wanted_.clear();
    goodsRequestMgr().AlliancePlayerRequestResList(kinds);
}
