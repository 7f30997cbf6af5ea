/*
 * Puts up the line where a player writes, and sends what he wrote either through the caller's
 * `send` or, with the horn switched on, through the herald. The return key and the button both end
 * in send(), which asks refuseToSay, tells the pace of the talk and then picks the way by
 * isMarqueeChat_. The draft is kept under `param_.about` and is forgotten when the line goes out.
 * The castle's level decides whether one may write at all, and it is read anew at each use because
 * the city can grow meanwhile.
 */
#include "app/views/chat/InputFieldLayer.h"

#include "app/component/DeviceTime.h"
#include "app/component/events/ChatEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/Text.h"
#include "app/constant/ShopGoods.h"
#include "app/logic/chat/ChatRules.h"
#include "app/logic/general/TextRules.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/chat/ChatMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Drafts.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/bag/PropWindow.h"
#include "app/views/chat/SendRules.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"

namespace {

int castleLevel()
{
    return cityMgr().GetBuildCastleLv();
}

}

InputFieldLayer::InputFieldLayer(Param param) : param_(std::move(param))
{
    Node& layout = addChild(loadLayout("talk_input"));
    setHeight(layout.height());
    bindNodes(*this, {{"edit", edit}});
    edit->setFilter(functionCommon::KillSign);  // one sees what isn't said
    functionCommon::keepDraft(*edit, param_.about);
    showWhetherHeard();
    // The castle may reach the speaking level while this layer stands, so news from the city opens
    // the field without the layer being built again.
    keep(cityMgr().addModuleEventListener([this] { showWhetherHeard(); }));
    get<Button>("btn_send").onTap([this] { send(); });
    keep(edit->returned().connect([this] { send(); }));
    get("btn_voice_change").setVisible(param_.hasHorn);
    // Nothing else changes isMarqueeChat_, so where the button is hidden for want of a horn,
    // send() can't end in cry().
    get<Button>("btn_voice_change").onTap([this] { toggleHorn(); });
    get("btn_expression").setVisible(param_.openFaces != nullptr);
    // The button is hidden when openFaces is empty. That matters, because calling an empty
    // std::function throws.
    get<Button>("btn_expression").onTap([this] {
        // A face would be put into a field that is still shut, so the same level counts here as in
        // showWhetherHeard().
        if (castleLevel() < ChatRules::speakingCastle)
            return ErrHandle::PopupTip({.title = textOf("tip_error_title"), .content = textOf("lab_low_lv")});
        param_.openFaces();
    });
    // The event may tell of anybody's ban, so those of other players are passed over. The times
    // come from chatMgr, not from the event, so the ban has to stand there before the event goes
    // out.
    keep(gViewEvent.addEventListener<event_chat_ban>([](const event_chat_ban& event) {
        if (event.playerID != playerMgr().GetPlayerid())
            return;
        const ChatBan& ban = chatMgr().GetChatBan();
        ErrHandle::PopupTip(
            {.content =
                 textOf("chat_ban", {{"begintime", functionCommon::localTime(ban.beginTime)}, {"endtime", functionCommon::localTime(ban.endTime)}})});
    }));
}

// Nobody writes a line before he learns that it can't be said yet.
void InputFieldLayer::showWhetherHeard()
{
    const bool isHeard = castleLevel() >= ChatRules::speakingCastle;
    edit->setEnabled(isHeard);
    edit->setPlaceholder(isHeard ? textOf("chat_input_default") : textOf("chat_input_castle", {{"lv", ChatRules::speakingCastle}}));
}

void InputFieldLayer::setFacesOpen(bool isOpen)
{
    // Changes the sign alone. Whoever gave openFaces shows and hides the faces, and has to call
    // this each time so that the sign agrees with them.
    get<Image>("img_expression").setPicture(isOpen ? "sign_face_down" : "sign_emoticon");
}

void InputFieldLayer::toggleHorn()
{
    isMarqueeChat_ = !isMarqueeChat_;
    get<Image>("img_horn_sign").setPicture(isMarqueeChat_ ? "sign_volume_high" : "sign_volume_off");
}

void InputFieldLayer::send()
{
    // A copy, because refuseToSay rewrites what it lets through. After a refusal the field still
    // holds the player's own words, and he can mend them.
    std::string text = edit->text();
    if (const auto refusal = refuseToSay(text, castleLevel(), isMarqueeChat_))
        return ErrHandle::PopupTip({.title = refusal->title, .content = refusal->text});
    // A line for the herald counts here too, although refuseToSay doesn't ask the pace about it.
    chatMgr().pace.said(waitingTime());
    if (isMarqueeChat_)
        return cry(text);
    // The field is emptied before the line is handed on. `text` is a copy, so nothing is lost by
    // it.
    edit->setText("");
    functionCommon::forgetDraft(param_.about);
    edit->beginEditing();  // for the next line
    param_.send(text);
}

void InputFieldLayer::cry(const std::string& text)
{
    // The window may still stand when this layer is gone. So the text and the draft's name are
    // copied, and the layer is held by a NodeRef that is asked before the field is touched. The
    // line is sent and the draft forgotten in either case.
    const auto sendWith = [bar = engine::NodeRef<InputFieldLayer>(*this), text, about = param_.about](int good) {
        if (bar)
            bar->edit->setText("");
        functionCommon::forgetDraft(about);
        chatMgr().SendMarqueeChatMsg(text, good);
    };
    // Nothing is cleared until one of the two ways is taken, so who closes the window finds his
    // line still in the field. A horn from the bag sends 0 as the good, a horn bought on the spot
    // sends hornGood.
    openWindow<PropWindow>({.item = GoodsID::MarqueeHorn, .use = [=] { sendWith(0); }, .buyAndUse = [=] { sendWith(ChatRules::hornGood); }});
}
