#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/models/mail/MailMgr.h"
#include "engine/widget/ScrollView.h"

#include <span>
#include <string>

class Sheet;

// One letter: what it says on vellum, then what it tells of in sections, and what can be done with it.
class MailDetailController final : public SimpleControllerBase {
public:
    explicit MailDetailController(MailPtr letter);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void showButtons();

    void showEnclosures();
    void showField();
    void showBattle();
    void showScouted();
    void showMarch();
    void showGathered();
    void showFallen();

    struct Fact {
        std::string what, how;
    };
    void addHeading(const std::string& text);
    void addFacts(const std::string& heading, std::span<const Fact> facts);
    void addArmy(const tutorial::MailArmyPB& army);

    MailPtr letter_;
    Node* sections = nullptr;
    Sheet* sheet = nullptr;
};
using MailMessageController = MailDetailController;
using MailBattleResultController = MailDetailController;
using MailInvestigateController = MailDetailController;
using MailEarlywarnController = MailDetailController;
using MailHelpController = MailDetailController;
using MailGatherController = MailDetailController;
using MailNoticeController = MailDetailController;
using MailDiamondController = MailDetailController;
using MailTroopDeathController = MailDetailController;
