/*
 * Buys the same good 400 times while files may hardly grow, and checks after each try that
 * receipts, goods and gold agree. Each round limits the size of files, sends the wish, lifts the
 * limit and then counts the receipts. A buyer without a receipt must have lost his connection and
 * logs in again, while a second player who asks for nothing must stay connected throughout.
 */
#include "TestCity.h"

#include "app/constant/objectCateID.h"
#include "engine/base/Errors.h"
#include "host/shop/Shops.h"
#include "proto/ShopPB.pb.h"
#include "tests/TemporaryFolder.h"

#include <csignal>
#include <random>
#include <sys/resource.h>
#include <unistd.h>

namespace {

// Files can't grow beyond a size, as on a full disk. Whoever tries is told instead of killed.
class FullDisk {
public:
    explicit FullDisk(rlim_t size)
    {
        // Writing past the limit raises this signal, which kills the process by default. When it
        // is ignored, the write fails with an error instead.
        std::signal(SIGXFSZ, SIG_IGN);
        ::getrlimit(RLIMIT_FSIZE, &before_);
        // Only the soft limit sinks. The hard one stays, since an ordinary process couldn't raise
        // it again in the destructor.
        const rlimit full{std::min(size, before_.rlim_max), before_.rlim_max};
        ::setrlimit(RLIMIT_FSIZE, &full);
    }
    ~FullDisk() { ::setrlimit(RLIMIT_FSIZE, &before_); }

private:
    rlimit before_{};
};

struct WorldFile {
    TemporaryFolder folder;
    std::filesystem::path path = folder.path / "world.db";
    rlim_t log() const
    {
        std::error_code none;
        const auto size = std::filesystem::file_size(path.string() + "-wal", none);
        return none ? 0 : size;
    }
};

} // namespace

TEST_CASE("on a full disk no purchase is confirmed that isn't kept, and whoever was silent stays in")
{
    constexpr int good = 126600;
    constexpr int item = 102019;
    constexpr double price = 15;

    const WorldFile file;
    TestHost host{file.path};
    TestPlayer buyer{host, "anna"};
    TestPlayer silent{host, "bert"};
    REQUIRE(buyer.login() == 0);
    REQUIRE(silent.login() == 0);
    host.host->perform(buyer.id, [](Request& request) { Goods{request}.change(objectCateID::GOLD, 1e6); });
    const auto owned = [&](int object) { return host.owned(buyer.id, object); };
    // A purchase turns 15 gold into one item, so this sum must stay the same.
    const double wealth = owned(objectCateID::GOLD) + price * owned(item);

    std::mt19937 random{1};
    int failed = 0;
    int bought = 0;
    for (int i = 0; i < 400; ++i) {
        buyer.listen();
        buyer.heard.clear();
        {
            const rlim_t log = file.log();
            // With a log of 100,000 bytes the limit lies between 50,000 and 159,999.
            const FullDisk disk{log / 2 + random() % (log / 2 + 60'000)};
            tutorial::ShopPB wish;
            wish.set_shopid(good);
            wish.set_count(1);
            buyer.send(CMD_SHOP_MODULE, CTS_REQUEST_SHOP_BUY, wish);
            host.turn();
            host.turn();
        }
        buyer.listen();
        const auto receipts = buyer.all<tutorial::ShopPB>(answerOf(CTS_REQUEST_SHOP_BUY));
        bought += static_cast<int>(receipts.size());
        host.turn(std::chrono::seconds{1});
        REQUIRE(owned(item) == bought);
        REQUIRE(owned(objectCateID::GOLD) + price * bought == wealth);
        if (receipts.empty()) {
            ++failed;
            REQUIRE(buyer.net().getState() == SOCKETDIE);
            REQUIRE(buyer.login() == 0);
        }
        silent.listen();
        REQUIRE(silent.net().getState() == SOCKETCONNECTED);
    }
    CHECK(failed > 400 / 3);
    CHECK(bought > 0);
    CHECK(host.host->isOnline(silent.id));
}
