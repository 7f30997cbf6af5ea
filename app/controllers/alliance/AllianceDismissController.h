#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

#include <functional>
#include <string>
#include <string_view>

// A way out that leads back by none: it says what is lost, and asks once more.
class AllianceDismissController : public SimpleControllerBase {
public:
    AllianceDismissController();

protected:
    struct Param {
        std::string title, tips, question;
        std::function<void()> leave;
        std::string_view place;
    };
    explicit AllianceDismissController(const Param& param);

private:
    void viewDidLoad() override;
};

class AllianceExitController final : public AllianceDismissController {
public:
    AllianceExitController();
};
