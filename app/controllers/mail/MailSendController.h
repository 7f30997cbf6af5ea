#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

#include <cstdint>
#include <string>

// Writes to a player. It stays, with what is written, until the host has taken the letter.
class MailSendController final : public SimpleControllerBase {
public:
    explicit MailSendController(std::int64_t receiver, const std::string& subject = {});

private:
    void viewDidLoad() override;
    void refreshViewdata() override;

    const std::int64_t receiver_;
};
