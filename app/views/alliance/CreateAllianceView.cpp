/*
 * Runs the form in which an alliance is founded or the player's own is changed. Each edit passes
 * through testName or testSign, which refuse what breaks the rules and ask the host whether the
 * rest is taken; the reply comes back as an event and goes to answer. All of these end in tell,
 * which sets the field's isGood, and showState turns that into the state of the main button. When
 * changing, the own values are what the alliance has now, and the differences from them decide
 * what is sent and whether it needs an item.
 */
#include "app/views/alliance/CreateAllianceView.h"

#include "app/component/Language.h"
#include "app/component/events/AllianceEvents.h"
#include "app/component/gViewEvent.h"
#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/constant/ShopGoods.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/alliance/AllianceBaseMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Taps.h"
#include "app/util/Windows.h"
#include "app/util/WrittenTexts.h"
#include "app/views/alliance/AllianceTexts.h"
#include "app/views/bag/PropWindow.h"
#include "app/views/overlay/WaitingView.h"
#include "engine/layout/Layout.h"

#include <numeric>
#include <random>

namespace {

using namespace AllianceLogic;

// One generator lives on between calls. Both ends of the range can be drawn.
int anyFlag()
{
    static std::mt19937 random{std::random_device{}()};
    return std::uniform_int_distribution{firstFlag, lastFlag}(random);
}

std::string nameRule()
{
    return textOf("alliance_create_name_desc", {{"num", int{longestName}}});
}

struct Badge {
    int id;
    bool isChosen;
    std::function<void(int)> choose;
};

class BadgeCell final : public Node {
public:
    BadgeCell()
    {
        addChild(loadLayout("alliance_badge_cell"));
        setSize({72, 88});
        // The tap reads badge_ when it happens, so a cell that the list fills with another badge
        // reports the new one.
        get<Button>("btn_badge").onTap([this] { badge_.choose(badge_.id); });
    }
    static int rowId(const Badge& badge) { return badge.id; }
    void setData(const Badge& badge)
    {
        badge_ = badge;
        get<Image>("img_badge").setPicture(badgePicture(badge.id));
        get("img_chosen").setVisible(badge.isChosen);
    }

private:
    Badge badge_{};
};

}

CreateAllianceView::CreateAllianceView(bool isChange)
    : isChange_(isChange), badge_(firstBadge), flag_(anyFlag()), language_(functionCommon::getGameLanguage())
{
    addChild(loadLayout("alliance_form"));
    // The nodes have to be bound first: everything below, tell and showState included, uses these
    // pointers unchecked.
    bindNodes(*this, {{"edit_name", name_.edit},
                      {"img_name_notice", name_.img_notice},
                      {"lab_name_notice", name_.lab_notice},
                      {"edit_sign", sign_.edit},
                      {"img_sign_notice", sign_.img_notice},
                      {"lab_sign_notice", sign_.lab_notice},
                      {"list_badges", list_badges},
                      {"btn_create", btn_create}});
    keep(name_.edit->changed().connect([this] { testName(); }));
    keep(sign_.edit->changed().connect([this] { testSign(); }));
    // The arrows go round: before the first badge comes the last, and after the last the first.
    get<Button>("btn_left").onTap([this] { chooseBadge(badge_ == firstBadge ? lastBadge : badge_ - 1); });
    get<Button>("btn_right").onTap([this] { chooseBadge(badge_ == lastBadge ? firstBadge : badge_ + 1); });
    // Adding languages before the remainder keeps the number from going negative: from 0 the step
    // back leads to languages - 1.
    get<Button>("btn_select_language_left").onTap([this] { chooseLanguage((language_ + languages - 1) % languages); });
    get<Button>("btn_select_language_right").onTap([this] { chooseLanguage((language_ + 1) % languages); });
    btn_create->onTap([this] { isChange_ ? change() : create(); });
    get<Button>("btn_reset").onTap([this] { reset(); });
    keep(gViewEvent.addEventListener<event_get_alliance_by_name>([this](const auto& event) {
        answer(name_, event.name, event.aid, "alliance_name_repeat");
    }));
    keep(gViewEvent.addEventListener<event_get_alliance_by_sign>([this](const auto& event) {
        answer(sign_, event.sign, event.aid, "alliance_tag_repeat");
    }));
    get("panel_price").setVisible(!isChange);
    get("panel_desc").setVisible(!isChange);
    get<Label>("lab_create").setText(textOf(isChange ? "alliance_change" : "create_alliance"));
    functionCommon::setPrice(*btn_create, objectCateID::GOLD, isChange ? 0 : foundingPrice);
    // Both fields start as not good, so a new alliance can't be founded before the two have been
    // tested.
    tell(name_, false, isChange ? textOf("tip_rename_alliance", {{"name", DescriptionLT::GetName(GoodsID::AllianceRename)}}) : nameRule(),
         "label.small");
    tell(sign_, false, textOf("alliance_create_sign_desc", {{"num", int{tagLength}}}), "label.small");
    // This comes after the calls to tell above, which would otherwise mark the alliance's own name
    // and tag as not good. Without alliance data the form stays empty.
    if (isChange && allianceBaseMgr().GetAllianceInfo()) {
        startFromOwn();
        keep(allianceBaseMgr().addModuleEventListener([this] { takeOwn(); }));
    }
    // Called even when nothing has changed, because these two also draw the badge, its list and
    // the language for the first time.
    chooseBadge(badge_);
    chooseLanguage(language_);
}

// What the player's rank may not change stays as it is.
void CreateAllianceView::startFromOwn()
{
    takeOwn();
    name_.edit->setText(name_.own);
    sign_.edit->setText(sign_.own);
    // What the alliance has already is valid without asking the host.
    name_.isGood = sign_.isGood = true;
    badge_ = ownBadge_;
    language_ = ownLanguage_;
    const bool mayRename = allianceBaseMgr().CheckPositionAuthority(Operation::ModifyLabel);
    name_.edit->setEnabled(mayRename);
    sign_.edit->setEnabled(mayRename);
    const bool mayPaint = allianceBaseMgr().CheckPositionAuthority(Operation::SetBadge);
    get<Button>("btn_left").setEnabled(mayPaint);
    get<Button>("btn_right").setEnabled(mayPaint);
    list_badges->setVisible(mayPaint);
}

// What the alliance has already can't be changed to, nor paid for, again.
void CreateAllianceView::takeOwn()
{
    const auto* const own = allianceBaseMgr().GetAllianceInfo();
    if (!own)
        return;
    // This is asked before the own values are replaced. At the first call the own name is still
    // empty, so opening the page can't close it again.
    const bool hadOtherName = !name_.own.empty() && hasNewName();
    name_.own = own->info.name();
    sign_.own = own->info.sign();
    // A badge out of range counts as the first one, while an invalid flag leaves the one that was
    // drawn at random. The player's chosen badge and language aren't touched here, so an update
    // doesn't undo his choices.
    ownBadge_ = isBadge(own->info.topurl()) ? own->info.topurl() : firstBadge;
    if (isFlag(own->info.bottomurl()))
        flag_ = own->info.bottomurl();
    ownLanguage_ = own->info.language();
    showState();
    if (hadOtherName && !hasNewName())  // it is called now as he has written here
        gNavigationController->popViewControllerAnimated();
}

void CreateAllianceView::reset()
{
    name_.edit->setText(name_.own);
    sign_.edit->setText(sign_.own);
    // With the own texts back in place both tests end at once as good, without a request.
    testName();
    testSign();
    chooseBadge(ownBadge_);
    chooseLanguage(ownLanguage_);
}

// Every verdict on a field goes through here, so its text, its sign and isGood can't drift apart.
// Without a picture the sign is hidden.
void CreateAllianceView::tell(Field& field, bool isGood, const std::string& text, std::string_view style, std::string_view picture)
{
    field.isGood = isGood;
    field.lab_notice->setText(text);
    applyStyle(*field.lab_notice, style);
    field.img_notice->setVisible(!picture.empty());
    if (!picture.empty())
        field.img_notice->setPicture(picture);
    showState();
}

void CreateAllianceView::refuse(Field& field, const std::string& why)
{
    tell(field, false, why, "label.missing", "sign_close_red");
}

void CreateAllianceView::testName()
{
    const std::string typed = name_.edit->text();
    // An empty name is an error when changing, but when founding it only brings back the rule,
    // since the player may not have begun yet.
    if (typed.empty())
        return isChange_ ? refuse(name_, textOf("alliance_name_nil")) : tell(name_, false, nameRule(), "label.small");
    const std::string cleaned = functionCommon::ReplaceSpecialCharacters(typed);
    const auto [masked, isRude] = PlayerLT::CheckLeachKeyWord(cleaned);
    name_.edit->setText(masked);
    // This looks at the text as typed, because the cleaning above may already have altered such
    // characters in the field.
    if (typed.find_first_of(" %\t") != std::string::npos)
        return refuse(name_, textOf("tip_error_hero_name"));
    // The field already shows the masked text, yet this edit is still refused.
    if (isRude)
        return refuse(name_, textOf("reenter_because_of_shielded"));
    if (!isName(masked))
        return refuse(name_, nameRule());
    if (masked == name_.own)
        return tell(name_, true, "", "label.small", "sign_check_green");
    // The dots stand for an open question: the field isn't good until the answer comes, so the
    // main button stays grey meanwhile.
    tell(name_, false, "...", "label.small");
    allianceBaseMgr().ReqAllianceInfoByAName(masked);
}

void CreateAllianceView::testSign()
{
    const std::string sign = functionCommon::ReplaceSpecialCharacters(sign_.edit->text());
    sign_.edit->setText(sign);
    if (sign.empty() && isChange_)
        return refuse(sign_, textOf("alliance_tag_nil"));
    // The tag must have exactly this length, so a shorter one is refused too. When founding, an
    // empty tag also ends here.
    if (sign.size() != tagLength)
        return refuse(sign_, textOf("tip_error_alliance_sign_len", {{"num", int{tagLength}}}));
    if (!isTag(sign))
        return refuse(sign_, textOf("tip_error_alliance_sign"));
    if (sign == sign_.own)
        return tell(sign_, true, "", "label.small", "sign_check_green");
    tell(sign_, false, "...", "label.small");
    allianceBaseMgr().ReqAllianceInfoByASign(sign);
}

// An answer counts for the text that it was asked for. The alliance's own name in other capitals is free to itself.
void CreateAllianceView::answer(Field& field, const std::string& text, std::int64_t aid, std::string_view taken)
{
    if (text != field.edit->text())
        return;
    // An id of 0 means that no alliance has the text.
    if (aid == 0 || (isChange_ && aid == allianceBaseMgr().GetAllianceID()))
        tell(field, true, "", "label.small", "sign_check_green");
    else
        refuse(field, textOf(taken));
}

void CreateAllianceView::chooseBadge(int badge)
{
    badge_ = badge;
    get<Image>("img_badge").setPicture(badgePicture(badge));
    std::vector<Badge> badges;
    // The whole list is made anew with each choice, as each entry carries whether it is the chosen
    // one.
    for (int id = firstBadge; id <= lastBadge; ++id)
        badges.push_back({id, id == badge, [this](int chosen) { chooseBadge(chosen); }});
    list_badges->show<BadgeCell>(std::move(badges));
    showState();
}

void CreateAllianceView::chooseLanguage(int language)
{
    language_ = language;
    get<Label>("lab_language").setText(languageName(language));
    showState();
}

void CreateAllianceView::showState()
{
    const std::string name = name_.edit->text(), sign = sign_.edit->text();
    get<Label>("lab_preview").setText(nameWithTag(sign, name));
    // Founding needs two good fields. Changing also needs a difference from what the alliance has,
    // so a form just opened or reset can't be sent.
    btn_create->setEnabled(name_.isGood && sign_.isGood && (!isChange_ || isOther()));
    get("btn_reset").setVisible(isChange_ && isOther());
}

void CreateAllianceView::create()
{
    WaitingView::startWaiting(btn_create);
    allianceBaseMgr().CreateAlliance(name_.edit->text(), sign_.edit->text(), badge_, flag_, language_);
}

void CreateAllianceView::changeLooks()
{
    // Only what differs is sent, so the comparisons have to come before the own values are
    // overwritten below.
    if (badge_ != ownBadge_)
        allianceBaseMgr().SetBadge(badge_, flag_);
    if (language_ != ownLanguage_)
        allianceBaseMgr().setAllianceLanguage(language_);
    // The new looks count as the alliance's own at once, without waiting for the host. The button
    // goes grey again and a second tap doesn't send them twice; the next takeOwn puts in what the
    // host says.
    ownBadge_ = badge_;
    ownLanguage_ = language_;
    showState();
}

// Only a name costs something. Who won't pay for it has changed nothing.
void CreateAllianceView::change()
{
    if (!hasNewName())
        return changeLooks();
    // The item window may outlast this page, so the callback holds a reference that can be tested
    // and its own copies of the name and tag. If the page is gone, the name and tag are still sent
    // but the looks aren't.
    const auto rename = [view = NodeRef<CreateAllianceView>(*this), name = name_.edit->text(), sign = sign_.edit->text()] {
        if (view)
            view->changeLooks();
        allianceBaseMgr().EditNameAndSign(name, sign);
    };
    // Badge and language wait for the item as well: they are sent only from the callback, together
    // with the name and tag.
    openWindow<PropWindow>({.item = GoodsID::AllianceRename, .use = rename});
}
