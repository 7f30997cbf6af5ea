#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/views/widget/CountChooser.h"
#include "engine/widget/Button.h"
#include "engine/widget/Label.h"
#include "proto/SingleDataPB.pb.h"

#include <cstdint>
#include <map>

// Loads the market's carts for a friend. The toll comes on top of what the carts hold.
class MarketHelpController final : public SimpleControllerBase {
public:
    MarketHelpController(std::int64_t player, const tutorial::MapPointPB& point);

    static void Show(std::int64_t player, const tutorial::MapPointPB& point);  // or says that he lives too far away

private:
    void viewDidLoad() override;
    void showOwned();
    void refresh();
    void send();
    std::int64_t total() const;

    std::int64_t player_;
    tutorial::MapPointPB point_;
    double tax_ = 0;
    std::int64_t capacity_ = 0;
    std::int64_t most_ = 0;  // with the toll
    std::map<int, CountChooser*> loads_;
    Button* btn_help = nullptr;
};
