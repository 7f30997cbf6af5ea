#include "programs/realm/Session.h"

#include "app/component/Screens.h"
#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/models/httpnet/HttpCmd.h"
#include "app/scenes/ZeqApp.h"
#include "engine/base/Files.h"
#include "engine/base/Scheduler.h"
#include "host/core/Goods.h"
#include "host/login/Accounts.h"
#include "host/web/WebPage.h"
#include "launcher/Launcher.h"
#include "native/NativeLogin.h"
#include "net/CuttablePipe.h"
#include "net/Tcp.h"

#include <algorithm>
#include <cstdlib>

namespace {

// The one service that no world has an answer for.
bool isTranslator(const std::string& address)
{
    const std::string service = Launcher::setting("translate2");
    return !service.empty() && address.starts_with(gNetAddress::address(service, {}));
}

} // namespace

void GameAlert::show(const std::string& title, const std::string& text, const std::vector<std::string>& buttons, std::function<void()> closed)
{
    screens().showTip({.title = title,
                       .content = text,
                       .btnTitle = buttons.empty() ? "" : buttons.front(),
                       .callback = std::move(closed),
                       .needCloseCallback = true});
}

Session::Session(const Options& options) : options_(options), world_(engine::writableFolder() / "world.db")
{
    std::filesystem::create_directories(world_.parent_path());
    if (options_.server.empty())
        restartHost();
    // A world that was put back on another device, or beside a new game, is still that of its player.
    if (const auto player = local_ ? accounts::onlyAccount(local_->host().db()) : std::nullopt)
        nativeLogin().PlayAs(*player);
    answerServices();
    net_.emplace(opener(), engine::scheduler());
    game_ = std::make_unique<ZeqApp>(*net_);
    useNativeAlert(&alert_);
    game_->run();
    if (local_)
        watching_ = engine::scheduler().every(std::chrono::seconds{5}, [this] { watchRoom(); });
}

Session::~Session()
{
    useNativeAlert(nullptr);
    game_.reset();
    net_->close();  // else the host waits a minute for the player to come back, and takes him for present
    HttpCmd::useService({});
}

void Session::restartHost()
{
    local_.reset();
    local_.emplace(world_, engine::scheduler());
    local_->host().firstCity = options_.firstCity;
    local_->host().teaches = options_.firstCity == FirstCity::New;
    local_->host().lordsSpeak = true;
    local_->host().lordsAttack = true;
    local_->host().cipherKey = Launcher::setting("cipherKey");
}

// A world that can't be kept looks like a lost line: the player should know what helps.
void Session::watchRoom()
{
    constexpr std::uintmax_t least = 1 << 20;
    std::error_code error;
    const auto room = std::filesystem::space(world_.parent_path(), error);
    const bool isFull = !error && room.available < least;
    if (!std::exchange(isFull_, isFull) && isFull)
        screens().showTip({.title = textOf("tip_error_title"), .content = textOf("tip_disk_full"), .order = SceneOrder::Order_Waiting});
}

void Session::give(int object, double count)
{
    if (!local_)
        throw std::invalid_argument("the host is elsewhere");
    for (const PlayerId player : local_->host().online())
        local_->host().perform(player, [=](Request& request) { Goods{request}.change(object, count); });
}

PipeOpener Session::opener()
{
    const PipeOpener far = local_ ? PipeOpener{} : tcpOpener(engine::writableFolder() / "known_hosts");
    return [this, far](const std::string& host, int port) -> std::unique_ptr<Pipe> {
        return std::make_unique<CuttablePipe>(local_ ? local_->opener()(host, port) : far(host, port), isCut_);
    };
}

// A host elsewhere does everything over the game's own line, so nobody waits for an answer of it over HTTP: only services
// of others, which the settings name, are asked.
void Session::findServer()
{
    const bool hasPort = std::count(options_.server.begin(), options_.server.end(), ':') == 1;
    const std::string address = options_.server.substr(0, hasPort ? options_.server.find(':') : std::string::npos);
    Launcher::setSetting("gameServer", hasPort ? options_.server : address + ":18081");
    Launcher::setSetting("services", address);
    HttpCmd::useService([](const std::string& wanted) { return gNetAddress::isOfHost(wanted) ? std::optional{HttpCmd::Reply{}} : std::nullopt; });
}

void Session::answerServices()
{
    if (!options_.server.empty())
        return findServer();
    HttpCmd::useService([this](const std::string& address) -> std::optional<HttpCmd::Reply> {
        if (isTranslator(address))
            return std::nullopt;
        const std::size_t path = address.find('/', address.find("//") + 2);
        const WebReply reply = isCut_ ? WebReply{0, {}} : answerWeb(local_->host(), address.substr(path));
        return HttpCmd::Reply{reply.status, reply.body};
    });
}
