#include "app/controllers/mail/MailNewController.h"

#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/mail/MailController.h"
#include "app/models/mail/MailMgr.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

namespace {

const ListedScreens mailNew{[](ScreenList& list) { list.add<MailNewController>("MailNewController"); }};

class MailBoxRow final : public engine::Row {
public:
    MailBoxRow() : Row("mail_box_row")
    {
        onTap([this] { gNavigationController->pushNew<MailController>(box_); });
    }

    static int rowId(MailType box) { return box; }
    void setData(MailType box)
    {
        box_ = box;
        get<Image>("img_sign").setPicture(MailController::signOf(box));
        get<Label>("lab_name").setText(MailController::nameOf(box));
        const int unread = MailLogic::GetNewSize(box);
        get("plate_unread").setVisible(unread > 0);
        get<Label>("lab_unread").setText(std::to_string(unread));
    }

private:
    MailType box_ = MailType::PERSON_MAIL;
};

}

MailNewController::MailNewController()
{
    title = textOf("mail_tittle");
    setHorizon("horizon_village");
    addChild(loadLayout("mail_boxes"));
    bindNodes(*this, {{"list", list}});
}

void MailNewController::viewDidLoad()
{
    redrawOn(mailMgr());
    refreshViewdata();
}

void MailNewController::refreshViewdata()
{
    using enum MailType;
    list->show<MailBoxRow>(
        std::vector<MailType>{NOTICE_MAIL, INVESTIGATION_MAIL, BATTLE_MAIL, MONSTER_MAIL, COLLECTION_MAIL, ALLIANCE_MAIL, PERSON_MAIL, COLLECT_MAIL});
}
