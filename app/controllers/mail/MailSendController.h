#pragma once

#include "app/controllers/base/SimpleControllerBase.h"

#include <cstdint>
#include <string>
#include <vector>

// Writes to players. What is written stays until the host has taken the letter.
class MailSendController final : public SimpleControllerBase {
public:
    struct Param {
        std::vector<std::int64_t> receiveList;
        bool isToAll = false;  // the whole alliance: nobody reads fifty names
        bool isAnswer = false;
        std::string mailTittle{};
    };
    explicit MailSendController(Param param);
    explicit MailSendController(std::int64_t receiver) : MailSendController(Param{.receiveList = {receiver}}) {}

    bool isWriting() const override;

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void showCount();
    void btnSendClick();

    const Param param_;
    const std::string about_;  // as a draft
};
