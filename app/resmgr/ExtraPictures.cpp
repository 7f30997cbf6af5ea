#include "app/resmgr/ExtraPictures.h"

#include "app/command/HttpCmd.h"
#include "app/resmgr/ZipArchive.h"
#include "engine/Canvas.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"
#include "engine/net/Http.h"
#include "launcher/Launcher.h"

#include <filesystem>

using namespace std::chrono_literals;

namespace {

constexpr int mostAttempts = 4;
constexpr std::size_t largestPicture = 8 << 20;

std::filesystem::path placeOf(const std::string& path)
{
    return Launcher::writablePath() / Launcher::upd / path;
}

}

ExtraPictures::ExtraPictures()
{
    for (const Launcher::FileInfo& file : Launcher::doFile("flist_extra").fileInfoList)
        add(file.name);
    engine::whenPictureMissing([this](const std::string& name) {
        if (const auto known = extraResNameAndPath_.find(name); known != extraResNameAndPath_.end())
            DownLoadIcon(known->second);
    });
}

ExtraPictures::~ExtraPictures()
{
    engine::whenPictureMissing({});
}

void ExtraPictures::add(const std::string& path)
{
    extraResNameAndPath_[std::filesystem::path(path).stem().string()] = path;
}

void ExtraPictures::DownLoadIcon(const std::string& path, int attempt)
{
    // An earlier run may have brought it.
    if (std::filesystem::exists(placeOf(path)) && engine::pictures().add(path, placeOf(path)))
        return;
    const std::string address = Launcher::setting("request_res_zip");
    if (address.empty() || (attempt == 1 && !downloadList_.insert(path).second))
        return;
    const auto arrived = [this, path, attempt, alive = std::weak_ptr(alive_)](const HttpCmd::Reply& reply) {
        if (alive.expired() || (reply.succeeded() && take(path, reply.body)))
            return;
        engine::logWarning("{} didn't come, attempt {}", path, attempt);
        if (attempt < mostAttempts)
            retries_[path] = engine::scheduler().after(2s * (1 << attempt), [=, this] { DownLoadIcon(path, attempt + 1); });
    };
    HttpCmd::request(address + engine::percentEncoded(path), arrived);
}

// Takes this one file out of the archive, and only if it is a picture.
bool ExtraPictures::take(const std::string& path, const std::string& archive)
{
    const auto picture = readFromZip(archive, path, largestPicture);
    if (!picture)
        return false;
    const std::filesystem::path place = placeOf(path);
    std::filesystem::create_directories(place.parent_path());
    engine::writeFile(place, *picture);
    if (engine::pictures().add(path, place))
        return true;
    std::filesystem::remove(place);
    return false;
}
