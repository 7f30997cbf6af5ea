/*
 * Fetches pictures that are missing while the game runs. The constructor learns from a list which
 * ones can be had and hooks into the picture store; when one is missed, an indicator stands in for
 * it while its archive is loaded, unpacked to disk and added to the store. Images already on the
 * screen are then measured again. Failed attempts are repeated after growing waits, and then the
 * picture rests for a while.
 */
#include "app/resmgr/ExtraPictures.h"

#include "app/models/httpnet/HttpCmd.h"
#include "app/resmgr/ZipArchive.h"
#include "engine/Canvas.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"
#include "engine/graphics/Shader.h"
#include "engine/net/Http.h"
#include "engine/node/Screen.h"
#include "engine/widget/Image.h"
#include "launcher/Launcher.h"

#include <filesystem>

using namespace std::chrono_literals;

namespace {

constexpr int mostAttempts = 4;
constexpr auto restTime = 1min;  // after them; then it is asked for when somebody shows it
constexpr auto turnTime = 40ms;
constexpr std::size_t largestPicture = 8 << 20;

std::filesystem::path placeOf(const std::string& path)
{
    return Launcher::writablePath() / Launcher::upd / path;
}

// Whatever shows this picture was measured for its tile.
void measureAgain(engine::Node& node, const engine::Frame& frame)
{
    // Compared by address, so just the images that hold this very frame are set anew.
    if (auto* const image = dynamic_cast<engine::Image*>(&node); image && image->frame() == &frame) {
        image->setFrame(nullptr);
        image->setFrame(&frame);
    }
    for (const auto& child : node.children())
        measureAgain(*child, frame);
}

}

ExtraPictures::ExtraPictures()
{
    for (const Launcher::FileInfo& file : Launcher::doFile("flist_extra").fileInfoList)
        add(file.name);
    engine::whenPictureMissing([this](const std::string& name) {
        const auto known = extraResNameAndPath_.find(name);
        // The indicator is shown just while a download is under way; in other cases the null tells
        // that nothing comes.
        const bool comes = known != extraResNameAndPath_.end() && DownLoadIcon(known->second);
        return comes ? &engine::pictures().frame("indicator") : nullptr;
    });
}

ExtraPictures::~ExtraPictures()
{
    // The hook holds this object's address and must not outlive it.
    engine::whenPictureMissing({});
}

void ExtraPictures::add(const std::string& path)
{
    // Pictures are asked for by bare name: "icons/hero_12.png" is found as "hero_12". Of two paths
    // with the same bare name the later one counts.
    extraResNameAndPath_[std::filesystem::path(path).stem().string()] = path;
}

bool ExtraPictures::DownLoadIcon(const std::string& path)
{
    // An earlier run may have brought it.
    if (std::filesystem::exists(placeOf(path)) && engine::pictures().add(path, placeOf(path)))
        return false;
    if (Launcher::setting("request_res_zip").empty())
        return false;
    const auto failed = failed_.find(path);
    if (failed != failed_.end() && engine::scheduler().now() < failed->second + restTime)
        return false;
    // A path stays in the set through its retries, so showing the picture again meanwhile starts
    // no second request.
    if (downloadList_.insert(path).second)
        request(path, 1);
    // Redraws 25 times a second keep the indicator moving until end() removes the last path.
    turning_ = engine::scheduler().every(turnTime, engine::requestRedraw);
    return true;
}

void ExtraPictures::request(const std::string& path, int attempt)
{
    const auto arrived = [this, path, attempt, alive = std::weak_ptr(alive_)](const HttpCmd::Reply& reply) {
        // The answer may come after this object is gone, so this check stands before any use of a
        // member.
        if (alive.expired())
            return;
        if (reply.succeeded() && take(path, reply.body)) {
            measureAgain(engine::screen().root(), engine::pictures().frame(path));
            end(path);
            return;
        }
        engine::logWarning("{} didn't come, attempt {}", path, attempt);
        if (attempt < mostAttempts) {
            // The waits are 4, 8 and 16 seconds after the first three attempts; the fourth failure
            // gives up.
            retries_[path] = engine::scheduler().after(2s * (1 << attempt), [=, this] { request(path, attempt + 1); });
            return;
        }
        // DownLoadIcon() counts the rest time from here.
        failed_[path] = engine::scheduler().now();
        engine::pictures().add(path, {});  // gives it up
        end(path);
    };
    HttpCmd::request(Launcher::setting("request_res_zip") + engine::encodedPath(path), arrived);
}

void ExtraPictures::end(const std::string& path)
{
    downloadList_.erase(path);
    if (downloadList_.empty())
        turning_.end();
}

// Takes this one file out of the archive, and only if it is a picture.
bool ExtraPictures::take(const std::string& path, const std::string& archive)
{
    const auto picture = readFromZip(archive, path, largestPicture);
    if (!picture)
        return false;
    const std::filesystem::path place = placeOf(path);
    std::filesystem::create_directories(place.parent_path());
    // Written first, since the store loads it from this place, and a later run finds it there.
    engine::writeFile(place, *picture);
    if (engine::pictures().add(path, place))
        return true;
    // Otherwise a file that can't be loaded would stay on disk and be tried again at each request.
    std::filesystem::remove(place);
    return false;
}
