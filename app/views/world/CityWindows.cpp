#include "app/config/Text.h"
#include "app/controllers/base/MainView.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/Wishes.h"
#include "app/controllers/march/MarchController.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/base/Neighbours.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NotBuilt.h"
#include "app/util/NumberTexts.h"
#include "app/views/world/DetectCostWindow.h"
#include "app/views/world/TileWindows.h"
#include "engine/widget/Label.h"

namespace {

std::string lordText(const tutorial::NotityPlayerPB& player)
{
    const std::string name = functionCommon::KillSign(player.playername());
    if (player.kingdom() == gModuleMgr.sharedMgr<PlayerMgr>().GetKingdom())
        return name;
    return textOf("cross_server_player_name", {{"kingdom", player.kingdom()}, {"name", name}});
}

}

OwnCityInfoLayer::OwnCityInfoLayer(const tutorial::MapPointPB& point) : TileWindow(point, "city_info") {}
OtherCityInfoLayer::OtherCityInfoLayer(const tutorial::MapPointPB& point) : TileWindow(point, "city_info")
{
    const CityRecordPtr city = block().GetCityData();
    offerBookmark(city ? functionCommon::KillSign(city->cityname()) : positionText(point));
}

void TileWindow::showLord()
{
    const PlayerRecordPtr player = block().GetBlongPlayer();
    if (!player)
        return;
    if (const CityRecordPtr city = block().GetCityData()) {
        setWindowTitle(functionCommon::KillSign(city->cityname()));
        if (auto* const level = dynamic_cast<Label*>(content().find("lab_level")))
            level->setText(std::to_string(city->citylv()));
    }
    const std::string alliance = functionCommon::KillSign(player->alliancename());
    showFacts({{"sign_account", lordText(*player)},
               {"sign_flash", functionCommon::convertkDecimalStyle(player->power())},
               {"sign_swords", functionCommon::convertkDecimalStyle(player->kills())},
               {"sign_flag_variant", alliance.empty() ? "-" : alliance},
               {"sign_map", positionText(point())}});
}

void OwnCityInfoLayer::refresh()
{
    showLord();
    showActs({{"btn_enter", textOf("btn_title_enter"), [] { gNavigationController->mainLayer->EnterMainHome(); }, "button.green"}});
}

void OtherCityInfoLayer::refresh()
{
    showLord();
    const std::int64_t lord = block().ownerID();
    const Act about{"btn_data", textOf("btn_title_data"), [lord] { functionCommon::openFor(PlayerInfoWish{lord}); }};
    const PlayerRecordPtr player = block().GetBlongPlayer();
    if (isFriend(player.get()))
        return showActs({about});
    showActs({about,
              {"btn_detect", textOf("btn_title_detect"), [this] { askForScout(point()); }},
              {"btn_assembly", textOf("btn_title_assembly"), [] { functionCommon::tellNotBuilt(); }, "button.slate", neighbours.allianceID() > 0},
              {"btn_attack", textOf("btn_title_attack"), [this] { MarchController::March({.point = point()}); }, "button.red"}});
}
