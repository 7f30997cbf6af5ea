#include "app/models/chat/VoiceFiles.h"

#include "app/constant/WholeDefineChat.h"
#include "engine/base/Files.h"
#include "proto/ChatDataPB.pb.h"

#include <filesystem>
#include <string>

// The line begins with the name of its file. Others write it, so it must be a plain one.
void forgetVoice(const tutorial::ChatDataPB& line)
{
    const std::size_t end = line.content().find("_time_");
    if (line.messageid() != ChatCate::Chat_Voice || end == std::string::npos)
        return;
    const std::string name = line.content().substr(0, end);
    if (name.find_first_of(std::string_view{"/\\:\0", 4}) != std::string::npos || name.find("..") != std::string::npos)
        return;
    const std::filesystem::path file = engine::writableFolder() / "voice" / name;
    std::error_code error;
    if (std::filesystem::is_regular_file(file, error))
        std::filesystem::remove(file, error);
}
