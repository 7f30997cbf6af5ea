/*
 * Builds the common ground of a screen and closes its page with a place. setHorizon() stores the
 * picture and asks for a new layout; once the page has settled, settled() lets the Horizon measure
 * and fill what is free. CommonController adds a header with a picture and a description on top of
 * that.
 */
#include "app/controllers/base/SimpleControllerBase.h"

#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <array>

namespace {

struct Resident {
    std::string_view place, speaker;
};
// A player learns where he is from who sits there.
constexpr std::array residents{
    Resident{"place_council", WhoSpeaks::knight}, Resident{"idle_table", WhoSpeaks::knight},   Resident{"horizon_camp", WhoSpeaks::officer},
    Resident{"place_20014", WhoSpeaks::officer},  Resident{"place_20001", WhoSpeaks::officer}, Resident{"place_market", WhoSpeaks::goblin},
    Resident{"place_goblin", WhoSpeaks::goblin},  Resident{"place_smithy", WhoSpeaks::smith},  Resident{"place_study", WhoSpeaks::scholar}};

}

SimpleControllerBase::SimpleControllerBase()
{
    img_top_banner = &addChild(loadLayout("common_bk")).get("img_top_banner");
}

void SimpleControllerBase::setHorizon(std::string_view picture)
{
    horizon_.setPicture(picture);
    // A picture without a resident leaves the speaker as it was.
    if (const auto* const resident = std::ranges::find(residents, picture, &Resident::place); resident != residents.end())
        speaker = resident->speaker;
    invalidateLayout();
}

void SimpleControllerBase::settled()
{
    horizon_.fill();
}

CommonController::CommonController(std::string_view img)
{
    Node& header = addChild(loadLayout("exchange_shop_main"));
    // The layout brings a countdown that this header has no use for.
    header.get("lab_countdown").setVisible(false);
    header.get<Image>("img_icon").setPicture(img);
}

void CommonController::setDescription(const std::string& text)
{
    get<Label>("lab_desc").setText(text);
}
