#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/views/TabBar/TabBar.h"

#include <array>

// For a player without an alliance: all there are, a form for one of his own, and who has invited him. As soon as he is in
// one, its own page takes this screen's place.
class AllianceCreateController final : public SimpleControllerBase {
public:
    AllianceCreateController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void open(int tab);

    TabBarThreeBtnLayer& tabs_;
    std::array<Node*, 3> pages_{};  // made when they are first opened, and kept with what was written there
};
