#include "app/constant/WholeDefineChat.h"
#include "host/chat/Chat.h"
#include "host/world/World.h"

#include <algorithm>
#include <charconv>

// Places of the map that players show to their alliance, as "what, kingdom, x, y". What stands there is looked up: nobody is
// sent after a field that never was.
namespace {

std::optional<Tile> placeIn(std::string_view content)
{
    int numbers[3] = {};
    for (int i = 2; i >= 0; --i) {
        const auto comma = content.rfind(',');
        if (comma == std::string_view::npos)
            return std::nullopt;
        const std::string_view field = content.substr(comma + 1);
        if (std::from_chars(field.data(), field.data() + field.size(), numbers[i]).ec != std::errc{})
            return std::nullopt;
        content = content.substr(0, comma);
    }
    return Tile{numbers[0], numbers[1], numbers[2]};
}

std::string cityName(const Request& request, PlayerId lord)
{
    std::string name = request.db().value<std::string>("SELECT cityName FROM player WHERE id = ?", lord).value_or("");
    std::erase(name, ',');  // would shift the place behind it
    return name;
}

bool isPlace(Request& request, tutorial::ChatDataPB& line)
{
    const auto tile = placeIn(line.content());
    const auto ground = tile && line.chattype() == ChatType::UNION_CHAT ? world::find(request, *tile) : std::nullopt;
    if (!ground)
        return false;
    const bool isCity = line.messageid() == ChatCate::Chat_Share_City;
    if (isCity != (ground->player != 0))
        return false;
    line.set_content((isCity ? cityName(request, ground->player) : std::to_string(ground->block)) + "," + std::to_string(tile->kingdom) + "," +
                     std::to_string(tile->x) + "," + std::to_string(tile->y));
    return true;
}

const ChatKind city{ChatCate::Chat_Share_City, isPlace};
const ChatKind resource{ChatCate::Chat_Share_Resource, isPlace};
const ChatKind monster{ChatCate::Chat_Share_Monster, isPlace};

}
