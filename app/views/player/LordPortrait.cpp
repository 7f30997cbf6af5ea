/*
 * Derives a large portrait's name from that of the icon's picture, with a common portrait where
 * none is found.
 */
#include "app/views/player/LordPortrait.h"

#include "app/config/player/PlayerLT.h"
#include "engine/Canvas.h"

std::string portraitOf(int icon)
{
    const std::string face = PlayerLT::GetIcon(icon);
    // "face_1.png" becomes "portrait_face_1"; a name without a dot is kept whole.
    const std::string portrait = "portrait_" + face.substr(0, face.find('.'));
    return engine::pictures().has(portrait) ? portrait : "portrait_player_avatar_10000";
}
