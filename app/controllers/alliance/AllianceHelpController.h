/*
 * Declares the page of help requests and its row, which keeps the request it shows and looks up
 * the friend behind it separately.
 */
#pragma once

#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"
#include "proto/AllianceHelp.pb.h"

class ItemIcon;

// Friends whose work could go faster.
class AllianceHelpController final : public SimpleControllerBase {
public:
    AllianceHelpController();

private:
    void viewDidLoad() override;
    void refreshViewdata() override;

    ListView* list = nullptr;
    Label* lab_none = nullptr;
    Button* btn_help_all = nullptr;
};

class AllianceHelpCell final : public engine::Row {
public:
    AllianceHelpCell();

    static std::int64_t rowId(const tutorial::AllianceHelpDataPB& wish) { return wish.timeid(); }
    void setData(const tutorial::AllianceHelpDataPB& wish);

private:
    void showFriend();

    // A copy, since the button and the player listener need it long after setData() has returned.
    tutorial::AllianceHelpDataPB wish_;
    ItemIcon* icon = nullptr;
};
