/*
 * Turns an alliance's badge, member count and language into what the player reads.
 */
#include "app/views/alliance/AllianceTexts.h"

#include "app/config/alliance/AllianceLT.h"
#include "app/util/Languages.h"
#include "launcher/Launcher.h"

namespace AllianceLogic {

std::string badgePicture(int badge)
{
    // On this one channel every alliance shows the first badge, whatever it has chosen.
    const bool hasOnlyOne = Launcher::channel == Launcher::PlatformType::huawei_arb_android;
    return std::to_string(isBadge(badge) && !hasOnlyOne ? badge : firstBadge);
}

std::string memberCount(int members, int technologyLv)
{
    return std::to_string(members) + "/" + std::to_string(AllianceLT::HeadCount(technologyLv));
}

std::string languageName(int language)
{
    const auto names = functionCommon::getAllianceLanguage();
    // The language is an index into the list of names; a negative one or one past its end gives an
    // empty text.
    return language >= 0 && language < std::ssize(names) ? std::string{names[static_cast<std::size_t>(language)]} : std::string{};
}

}
