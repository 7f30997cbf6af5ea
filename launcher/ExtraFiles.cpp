/*
 * Fetches the listed files that the folder under the writable path doesn't have yet, one at a
 * time. needExtraFiles fills the queue `missing`, downloadExtraBackground starts fetchNext, and
 * each reply goes to take, which calls fetchNext again until the queue is empty. The file at the
 * front is the one being fetched and leaves only once it is written. `step` holds the request or
 * the wait, so ending it stops the chain.
 */
#include "engine/base/Files.h"
#include "engine/base/Hexadecimal.h"
#include "engine/base/Log.h"
#include "engine/base/Scheduler.h"
#include "engine/net/Http.h"
#include "launcher/Launcher.h"

#include <openssl/evp.h>

#include <deque>

using namespace std::chrono_literals;

namespace {

std::deque<Launcher::FileInfo> missing;
engine::Listener step;  // the request under way, or the wait before the next attempt
std::function<void()> whenFinished;

std::filesystem::path placeOf(const Launcher::FileInfo& file)
{
    return Launcher::writablePath() / Launcher::upd / file.name;
}

// Compares only the size, so that a start needn't hash every file; the hash is checked once, when
// a file arrives. A file that doesn't exist sets the error code and counts as missing.
bool isThere(const Launcher::FileInfo& file)
{
    std::error_code none;
    return std::filesystem::file_size(placeOf(file), none) == static_cast<std::uintmax_t>(file.size) && !none;
}

std::string sha256(std::string_view content)
{
    unsigned char digest[EVP_MAX_MD_SIZE];
    unsigned int size = 0;
    EVP_Digest(content.data(), content.size(), digest, &size, EVP_sha256(), nullptr);
    return engine::hexadecimal({digest, size});
}

std::int64_t sizeOfMissing()
{
    std::int64_t size = 0;
    for (const Launcher::FileInfo& file : missing)
        size += file.size;
    return size;
}

void take(const engine::HttpReply& reply);

void fetchNext()
{
    // Counted afresh from the queue each time, which also takes back the progress of a failed
    // attempt. With 100 bytes in all and files of 30 and 20 missing, this is 50.
    Launcher::extraZipCurSize = Launcher::extraZipAllSize - sizeOfMissing();
    if (missing.empty()) {
        Launcher::_isExtraFileLoaded = true;
        step.end();
        // Emptied before the call, so that the callback runs once and may itself start another
        // download.
        if (const auto finished = std::exchange(whenFinished, {}))
            finished();
        return;
    }
    const auto progress = [before = Launcher::extraZipCurSize](std::int64_t done, std::int64_t) {
        // Capped at the listed size, since a reply may be longer than the list says.
        Launcher::extraZipCurSize = before + std::min(done, missing.front().size);
    };
    step = engine::sendHttp(
        {.url = Launcher::setting("extraFiles") + engine::encodedPath(missing.front().name), .timeout = 10min, .progress = progress}, take);
}

void take(const engine::HttpReply& reply)
{
    // A reference into the queue: it must not be used after pop_front.
    const Launcher::FileInfo& file = missing.front();
    if (reply.isFine() && sha256(reply.body) == file.sha256) {
        Launcher::mkDir(placeOf(file).parent_path());
        engine::writeFile(placeOf(file), reply.body);
        missing.pop_front();
        fetchNext();
        return;
    }
    engine::logWarning("{} didn't come: status {} {}", file.name, reply.status, reply.error);
    // The same file stays at the front and is tried again, as often as it takes.
    step = engine::scheduler().after(30s, fetchNext);
}

} // namespace

void Launcher::needExtraFiles(std::vector<FileInfo> files)
{
    cancelExtraDownload();
    missing.clear();
    extraZipAllSize = 0;
    for (FileInfo& file : files) {
        if (file.sha256.empty())
            continue;  // comes by itself when it is to be shown
        // Added before the move below, and for files that are already there too, as the total
        // covers both.
        extraZipAllSize += file.size;
        if (!isThere(file))
            missing.push_back(std::move(file));
    }
    extraZipCurSize = extraZipAllSize - sizeOfMissing();
    _isExtraFileLoaded = missing.empty();
}

bool Launcher::GetIsForceDownloadExtraFile()
{
    return false;
}

bool Launcher::GetIsBackgroundDownloadExtraFile()
{
    return !_isExtraFileLoaded;
}

void Launcher::downloadExtraBackground(std::function<void()> finished)
{
    // A second caller's `finished` is dropped here and never called.
    if (step)
        return;
    whenFinished = std::move(finished);
    fetchNext();
}

void Launcher::cancelExtraDownload()
{
    // The queue stays as it is, so a later downloadExtraBackground goes on with the file that was
    // interrupted, from its beginning.
    step.end();
    whenFinished = {};
}
