/*
 * Shows one lord's page, with his icon, name, city, introduction and four facts, and buttons that
 * lead to a letter, his heroes or his city. The page keeps no more of him than his id: refresh()
 * reads record and city anew from OtherMgr, first from viewDidLoad() and then whenever an event
 * names this player. It can be opened by a PlayerInfoWish for a given player, or by its name in
 * the screen list for one's own.
 */
#include "app/controllers/world/PlayerInfoController.h"

#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/base/Wishes.h"
#include "app/controllers/hero/HeroPage.h"
#include "app/controllers/mail/MailSendController.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/widget/ItemIcon.h"
#include "app/views/world/TileWindow.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

namespace {

const MakerOf<PlayerInfoWish, UIViewController> infos{
    [](const PlayerInfoWish& wish) { return std::make_unique<PlayerInfoController>(wish.player); }};
// The own id is read inside the maker, when the page is wanted, and not while this constant is set
// up at program start.
const ListedScreens listed{[](ScreenList& list) {
    list.add<PlayerInfoController>("PlayerInfoController", [] {
        return std::make_unique<PlayerInfoController>(gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid());
    });
}};

}

PlayerInfoController::PlayerInfoController(std::int64_t player) : player_(player)
{
    title = textOf("btn_title_data");
    addChild(loadLayout("lord_info"));
    get<ItemIcon>("icon").closeTip();
    get<Button>("btn_mail").onTap([this] { gNavigationController->pushNew<MailSendController>(player_); });
    get<Button>("btn_heroes").onTap([this] {
        gModuleMgr.sharedMgr<HeroMgr>().forgetOthers(player_);  // they may have grown
        // One's own heroes have a screen of their own; another lord's open in a HeroPage that is
        // told whose they are.
        const bool isOwn = player_ == gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid();
        gNavigationController->pushViewController(isOwn ? GetHeroControllerType() : std::make_unique<HeroPage>(HeroLine::Leader, ObjectId{}, player_));
    });
    get<Button>("btn_goto").onTap([this] {
        // The city is looked up again at the tap, since it may have changed after the last
        // refresh(). Without one the tap does nothing.
        if (const auto city = gModuleMgr.sharedMgr<OtherMgr>().getCityPoint(player_)) {
            functionCommon::popToMain();
            gNavigationController->mainLayer->gotoWorldMapPos(city->point);
        }
    });
}

void PlayerInfoController::viewDidLoad()
{
    keep(gModuleMgr.sharedMgr<OtherMgr>().addModuleEventListener([this](const PlayerEvent& event) {
        if (event.PlayerID == player_)
            refresh();
    }));
    refresh();
}

void PlayerInfoController::refresh()
{
    auto& others = gModuleMgr.sharedMgr<OtherMgr>();
    const tutorial::NotityPlayerPB& lord = *others.GetPlayerData(player_).player;
    const auto city = others.getCityPoint(player_);
    get<ItemIcon>("icon").setIconName(PlayerLT::GetIcon(lord.icon()));
    get<Label>("lab_name").setText(ownerName(lord));
    get<Label>("lab_city").setText(city ? city->name : "");
    get<Label>("lab_about").setText(lord.introduction());
    struct Fact {
        std::string_view sign;
        std::string text;
    };
    Node& facts = get("facts");
    // The rows are built afresh; without this a second refresh() would leave eight of them instead
    // of four.
    facts.removeChildren();
    for (const Fact& fact : {Fact{"sign_flash", textOf("worldmap_power", {{"power", functionCommon::convertkDecimalStyle(lord.power())}})},
                             Fact{"sign_swords", textOf("worldmap_record", {{"num", functionCommon::convertkDecimalStyle(lord.kills())}})},
                             Fact{"sign_flag_variant", lord.alliancename().empty() ? "-" : lord.alliancename()},
                             Fact{"sign_map", city ? positionText(city->point) : "-"}}) {
        Node& row = facts.addChild(loadLayout("tile_fact"));
        row.get<Image>("img_sign").setPicture(fact.sign);
        row.get<Label>("lab_text").setText(fact.text);
        // The fact's text already contains its number, so the row's second label stays empty.
        row.get<Label>("lab_value").setText("");
    }
    // A lord whose city isn't known can't be visited, and nobody is offered to write to himself.
    get<Button>("btn_goto").setEnabled(city.has_value());
    get("btn_mail").setVisible(player_ != gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid());
}
