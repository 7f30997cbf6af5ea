#pragma once

#include "app/constant/WholeDefineMail.h"
#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"

#include <cstdint>
#include <set>
#include <string>

// The letters of one box, the newest first. Ticked ones can be deleted together; gifts are taken all at once.
class MailController final : public SimpleControllerBase {
public:
    explicit MailController(MailType box = MailType::BATTLE_MAIL);

    static std::string nameOf(MailType box);

    bool isTicked(std::int64_t mailID) const { return ticked_.contains(mailID); }
    void tick(std::int64_t mailID, bool isOn);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void showBar();
    bool holdsGifts() const;
    void tellWhatStays(bool isSomethingLeft);
    void clearTicks();

    const MailType box_;
    std::set<std::int64_t> ticked_;
    ListView* list = nullptr;
};
