#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "app/models/mail/MailMgr.h"
#include "engine/widget/ScrollView.h"

#include <string>

class Report;
class Sheet;

// One letter of any kind: what it says on vellum or how its battle ended, then what it tells of in sections, and what can be
// done with it.
class MailDetailController final : public SimpleControllerBase {
public:
    enum class From {
        Mailbox,
        Others,  // somebody has shared it: there is nothing to do with it, and the reader may be on neither side
        Trial,   // a result that never was a letter: nobody lives where it was fought
    };
    explicit MailDetailController(MailPtr letter, From from = From::Mailbox, std::int64_t sharer = 0);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;
    void showBattle();
    void showWords();
    void translate();
    void showSeal();
    void showPlace();
    void tell();
    void showButtons();
    void share();

    MailPtr letter_;
    From from_;
    std::int64_t sharer_;
    bool isInBox_ = false;  // and closes when it is thrown away there
    std::string translated_;  // what the letter says in the player's own language, once he has asked for it
    Node* head = nullptr;
    Sheet* sheet = nullptr;
    Report* report = nullptr;
};

// How a trial went, as its report tells it. What `above` shows makes room as long as somebody reads.
void showTrialReport(const tutorial::MailBattleResultPB& result, Node* above = nullptr);
