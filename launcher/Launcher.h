#pragma once

#include "launcher/Version.h"

#include <cstdint>
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

// The launcher starts the game and stays beside it: channel, versions, folders and updates.
namespace Launcher {

// The distribution channel of this build. Everything that differs by channel compares `channel` with one of these.
namespace PlatformType {
inline constexpr std::string_view kiv2_brisaplay_arb_google = "kiv2_brisaplay_arb_google";
inline constexpr std::string_view kiv2_yarp_android = "kiv2_yarp_android";
inline constexpr std::string_view kiv2_tollan_cn_android = "kiv2_tollan_cn_android";
inline constexpr std::string_view kiv2_tollan_cn_ios = "kiv2_tollan_cn_ios";
inline constexpr std::string_view kiv2_ombrasdk_arab_ios = "kiv2_ombrasdk_arab_ios";
inline constexpr std::string_view kiv2_dorvo_arb_android = "kiv2_dorvo_arb_android";
inline constexpr std::string_view huawei_arb_android = "huawei_arb_android";
inline constexpr std::string_view noct_yyb_android = "noct_yyb_android";
}

inline std::string channel;
inline std::string platform = "mac";  // "android", "ios", or the desktop, which the game calls "mac"
inline bool isAndroid()
{
    return platform == "android";
}
inline bool isIos()
{
    return platform == "ios";
}
inline bool isDesktop()
{
    return platform == "mac";
}

inline std::string gameVersion{builtVersion};
inline int newBaseVersion = 1;
inline bool isUpdate = true;
inline int errorTimes = 0;
inline int height = 1136;
inline std::string lastOpenid;  // an account that a restart carries over

inline constexpr std::string_view upd = "upd";
inline constexpr std::string_view tempfile = "temp";
std::filesystem::path writablePath();

// The files of a list under data/, and the folders that they need. Names that lead out of their folder are refused.
// A line of the list is the name, and for a file that belongs to the extra resources its size and SHA-256 after it.
struct FileInfo {
    std::string name;
    std::int64_t size = 0;
    std::string sha256{};
};
struct FileList {
    std::vector<std::string> dirPaths;
    std::vector<FileInfo> fileInfoList;
};
FileList doFile(std::string_view name);

// Extra resources: pictures and sounds that a channel leaves out of the game, and without which the world map and the arena
// stay closed. They come one after the other from the address in the setting "extraFiles", while the game goes on; each is
// taken only if it is what the list says. A desktop has everything from the beginning.
inline std::int64_t extraZipAllSize = 0;
inline std::int64_t extraZipCurSize = 0;
inline bool _isExtraFileLoaded = true;
inline bool forceappay = false;
void needExtraFiles(std::vector<FileInfo> files);  // at the start: what isn't there yet is missing from now on
bool GetIsForceDownloadExtraFile();
bool GetIsBackgroundDownloadExtraFile();
void downloadExtraBackground(std::function<void()> finished);  // nothing new while it runs
void cancelExtraDownload();

void mkDir(const std::filesystem::path& folder);
int getAppVersionCode();
bool compareVersion(std::string_view installed, std::string_view server);  // must the installed one be replaced?
inline void SetPlayerLevel(int /*castleLevel*/) {}  // told at each change; nothing here depends on it

void performWithDelayGlobal(std::function<void()> call, double seconds);

// A notice of the system rather than of the game; `closed` hears of its button.
void showAlert(const std::string& title, const std::string& text, const std::vector<std::string>& buttons, std::function<void()> closed);

// Settings that don't belong into a build: hosts, keys, the developer's account. One line each, NAME=VALUE, in
// settings.txt in the writable folder.
std::string setting(const std::string& name, const std::string& otherwise = {});
void setSetting(const std::string& name, const std::string& value);  // for this run

} // namespace Launcher
