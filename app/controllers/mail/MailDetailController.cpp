/*
 * Shows one letter, whatever its kind, and what can be done with it. The message type and the
 * parts that the letter carries decide everything: title, background, the sheet of words or the
 * battle head, the sections of the report and the buttons. The constructor builds the layout,
 * viewDidLoad() marks the letter as read, sets up the buttons and fills the head once, and
 * refreshViewdata() redraws the rest as often as mail or player data change. Letters shared by
 * others and trial results use the same screen without the button bar.
 */
#include "app/controllers/mail/MailDetailController.h"

#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineMail.h"
#include "app/controllers/base/MakerOf.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/controllers/base/TitleBar.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/mail/MailSections.h"
#include "app/controllers/mail/MailSendController.h"
#include "app/logic/mail/MailRules.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/httpnet/ServerMgr.h"
#include "app/models/mail/MailTexts.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Translation.h"
#include "app/util/Windows.h"
#include "app/views/battle/TroopBattleSides.h"
#include "app/views/battle/WatchBattle.h"
#include "app/views/mail/BattleHead.h"
#include "app/views/mail/ExampleLetters.h"
#include "app/views/mail/MailEarlywarnLayer.h"
#include "app/views/mail/Report.h"
#include "app/views/mail/ShareWarSelectWin.h"
#include "app/views/march/WarViews.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/Sheet.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Label.h"
#include "launcher/Launcher.h"
#include "native/NativeServices.h"

#include <algorithm>
#include <optional>
#include <utility>

namespace {

// The example is a template argument, so each letter gets a plain function of its own without
// captures, which the list below can take by name.
template <MailPtr (*Example)()>
std::unique_ptr<MailDetailController> show()
{
    return std::make_unique<MailDetailController>(Example());
}
// Opens a letter that somebody has shared. The sharer travels with it because watchSharedBattle()
// asks for him later.
const MakerOf<SharedLetterWish, UIViewController> sharedLetter{[](const SharedLetterWish& wish) {
    return std::make_unique<MailDetailController>(wish.letter, MailDetailController::From::Others, wish.sharer);
}};
const ListedScreens mailDetail{[](ScreenList& list) {
    list.add<MailDetailController>("MailBattleResultController", show<exampleLetters::battle>);
    list.add<MailDetailController>("MailNoticeController", show<exampleLetters::gift>);
    list.add<MailDetailController>("MailMessageController", show<exampleLetters::message>);
    list.add<MailDetailController>("MailInvestigateController", show<exampleLetters::scouted>);
    list.add<MailDetailController>("MailEarlywarnController", show<exampleLetters::warning>);
    list.add<MailDetailController>("MailHelpController", show<exampleLetters::help>);
    list.add<MailDetailController>("MailGatherController", show<exampleLetters::gathered>);
    list.add<MailDetailController>("MailTroopDeathController", show<exampleLetters::fallen>);
    list.add<MailDetailController>("MailDiamondController", show<exampleLetters::ranking>);
}};

// A chat letter takes its title from its own texts, which can change once the writer's name is
// known; refreshViewdata() compares for that reason. The other kinds have a fixed text, and a kind
// without a case is called a notice.
std::string titleOf(const tutorial::Mail& letter)
{
    switch (letter.messagetype()) {
    case MessageType::MAIL_CHAT: return textsOf(letter).title;
    case MessageType::MAIL_BATTLE_RESULT:
    case MessageType::MAIL_BATTLE_MONSTER: return textOf("mail_battleresult");
    case MessageType::MAIL_INVESTIGATE: return textOf("text_email_investigate_report");
    case MessageType::MAIL_EARLYWARN: return textOf("mail_earlywarn");
    case MessageType::MAIL_ALLIANCE_HELP:
    case MessageType::MAIL_CANCEL_ALLIANCE_HELP:
    case MessageType::MAIL_RECALL_ALLIANCE_HELP:
    case MessageType::MAIL_SENDBACK_ALLIANCE_HELP:
    case MessageType::MAIL_SYN_BATTLE: return textOf("mail_help");
    case MessageType::MAIL_GATHER: return textOf("mail_gather");
    case MessageType::MAIL_TROOP_DEATH: return textOf("mail_troop_death");
    default: return textOf("notice");
    }
}

// What the letter tells about, below its words.
std::string_view sceneOf(const tutorial::Mail& letter)
{
    switch (letter.messagetype()) {
    case MessageType::MAIL_CHAT: return "letter_friend";
    case MessageType::MAIL_INVESTIGATE:
    case MessageType::MAIL_INVESTIGATE_EARLYWAPEN:
    case MessageType::MAIL_EARLYWARN: return "letter_scouts";  // who saw the enemy
    // Help without any army in it is shown with the carts, help with troops with the friends.
    case MessageType::MAIL_ALLIANCE_HELP: return letter.earlywarn().armydata().armydata().empty() ? "letter_carts" : "letter_friends";
    case MessageType::MAIL_CANCEL_ALLIANCE_HELP:
    case MessageType::MAIL_RECALL_ALLIANCE_HELP:
    case MessageType::MAIL_SENDBACK_ALLIANCE_HELP:
    case MessageType::MAIL_SYN_BATTLE: return "letter_friends";
    case MessageType::MAIL_GATHER: return "letter_carts";
    case MessageType::MAIL_TROOP_DEATH:
    case MessageType::MAIL_HERO_DEATH: return "letter_fallen";
    case MessageType::MAIL_HERO_BECAPTURED:
    case MessageType::MAIL_HERO_CAPTURED:
    case MessageType::MAIL_RANSOM:
    case MessageType::MAIL_HERORASOM: return "place_20005";  // the prison
    default: return "letter_herald";
    }
}

std::string avatarOf(std::int64_t player)
{
    // Looked up at every call, because the player's data may arrive after the letter has been
    // opened.
    return PlayerLT::GetIcon(otherMgr().GetPlayerData(player).player->icon());
}

// The place that a letter's words lead to.
std::optional<tutorial::MapPointPB> placeOf(const tutorial::Mail& letter)
{
    // Empty as long as no city of that player is known. The link then stays hidden until a later
    // refresh finds one.
    const auto cityOf = [](std::int64_t player) -> std::optional<tutorial::MapPointPB> {
        const auto city = otherMgr().getCityPoint(player);
        return city ? std::optional{city->point} : std::nullopt;
    };
    switch (letter.messagetype()) {
    case MessageType::MAIL_INVESTIGATE: return letter.investigate().point();
    case MessageType::MAIL_INVESTIGATE_EARLYWAPEN: return cityOf(letter.investigate().playerid());
    case MessageType::MAIL_HERO_BECAPTURED: return cityOf(letter.herorelease().playerid());
    default: return std::nullopt;
    }
}

// Whom a letter wants gold for, as long as he is held.
const HeroItem* heldFor(const tutorial::Mail& letter)
{
    // A ransom that is already paid leads nowhere, and neither does any other kind of letter.
    if (letter.messagetype() != MessageType::MAIL_RANSOM || letter.ransom().status() == MailRules::ransomPaid)
        return nullptr;
    const auto held = heroMgr().GetHeroListByState(HeroState::BeCaptured);
    // The hero is found by his captor and his price. If player 42 asks 500, a hero held by 42 for
    // 500 fits, one held by 42 for 800 doesn't. The list of items is checked before its first
    // entry is read, and of several that fit the first one counts.
    const auto found = std::ranges::find_if(held, [&ransom = letter.ransom()](const HeroItem* hero) {
        const auto& base = hero->data().baseproperty();
        return base.capturedplayerid() == ransom.playerid() && !ransom.item().empty() && base.blackmailmoney() == ransom.item(0).value();
    });
    return found == held.end() ? nullptr : *found;
}

}

// Wraps a bare battle result in a letter made on the spot, so that the ordinary screen can show
// it. The letter has no id and counts as read, which keeps viewDidLoad() from reporting it to the
// mail manager.
void showTrialReport(const tutorial::MailBattleResultPB& result, Node* above)
{
    auto letter = std::make_shared<tutorial::Mail>();
    letter->set_messagetype(MessageType::MAIL_BATTLE_RESULT);
    letter->set_mailstatus(MailStatus::READ_MAIL);
    *letter->mutable_battleresult() = result;
    auto& screen = gNavigationController->pushNew<MailDetailController>(std::move(letter), MailDetailController::From::Trial);
    // Nothing has to make room, so there is nothing to bring back either.
    if (!above)
        return;
    above->setVisible(false);
    // The page may be gone by the time the report is closed. The NodeRef is therefore tested
    // before the page is shown again.
    screen.whenCleanedUp([page = engine::NodeRef<>{*above}] {
        if (page)
            page->setVisible(true);
    });
}

MailDetailController::MailDetailController(MailPtr letter, From from, std::int64_t sharer) : letter_(std::move(letter)), from_(from), sharer_(sharer)
{
    title = titleOf(*letter_);
    // A letter with a battle result gets no scene from here; its upper part is filled by the
    // battle head.
    if (!letter_->has_battleresult())
        setHorizon(sceneOf(*letter_));
    addChild(loadLayout("mail_detail"));
    bindNodes(*this, {{"head", head}, {"sheet", sheet}, {"report", report}});
    // Without the button bar the scroll area takes over its room, down to the lower edge.
    if (from_ != From::Mailbox) {
        get("panel_bar").setVisible(false);
        get("scroll").setPlacement({.left = 0, .right = 0, .top = titleBarHeight, .bottom = 0});
    }
}

void MailDetailController::viewDidLoad()
{
    auto& letters = mailMgr();
    // An id of 0 is what a letter has that was made on the spot and lies in no box, so there is
    // nothing to mark.
    if (letter_->mailstatus() == MailStatus::UNREAD_MAIL && letter_->mailid() != 0)
        letters.MakeReadMail({letter_->mailid()});
    // Noted once, before the first refresh. A letter that was never in the box, like an example,
    // would otherwise look as if it had just been deleted, and the screen would close at once.
    isInBox_ = from_ == From::Mailbox && letters.GetMailItem(letter_->mailid()) != nullptr;
    redrawOn(letters);
    redrawOn(otherMgr());
    get<Button>("btn_take").onTap([this, &letters] {
        WaitingView::startWaiting(&get<Button>("btn_take"));
        letters.GetItemMail(letter_->mailid());
    });
    get<Button>("btn_reply").onTap([this] {
        gNavigationController->pushNew<MailSendController>(MailSendController::Param{.receiveList = {letter_->sender()}, .isAnswer = true});
    });
    get<Button>("btn_colect").onTap([this, &letters] {
        WaitingView::startWaiting(&get<Button>("btn_colect"));
        letters.AddCollectMail(letter_->mailid());
    });
    get<Button>("btn_delect").onTap([this, &letters] {
        // The box to delete from comes from the letter itself, not from the screen that opened it.
        // This screen then closes, as its letter is gone.
        letters.DeleteMail(MailType(letter_->mailtype()), {letter_->mailid()});
        gNavigationController->popViewControllerAnimated();
    });
    get<Button>("btn_share").onTap([this] { share(); });
    get<Button>("btn_translate").onTap([this] { translate(); });
    // The head is filled here and not in refreshViewdata(), which empties the report but leaves
    // the head alone. Added there, a new head would pile up with every redraw.
    if (letter_->has_battleresult())
        showBattle();
    else if (letter_->messagetype() == MessageType::MAIL_EARLYWARN)
        head->add<MailEarlywarnLayer>(letter_->earlywarn().armydata(), mailSections::seesKinds(letter_->earlywarn()));
    refreshViewdata();
}

// Can run any number of times: the words are set again and the report is emptied before tell()
// fills it. The order matters, because the seal depends on both the sheet and the finished report.
void MailDetailController::refreshViewdata()
{
    if (isInBox_ && !mailMgr().GetMailItem(letter_->mailid())) {  // the host has thrown it away
        // A pop takes away the top screen. If another one covers this letter, it must not be
        // closed in its place.
        if (gNavigationController->topViewController() == this)
            gNavigationController->popViewControllerAnimated();
        // There is no use in drawing a letter that has left the box.
        return;
    }
    if (const std::string now = titleOf(*letter_); now != title && gNavigationController->topViewController() == this)
        gNavigationController->SetTopTitle(now);  // the writer's name has come
    if (!letter_->has_battleresult())
        showWords();
    sheet->setVisible(!letter_->has_battleresult());
    report->removeChildren();
    // Has to come before the seal is decided, which appears when the report has stayed empty and
    // the sheet is visible.
    tell();
    get("panel_seal").setVisible(report->children().empty() && sheet->isVisible());  // of mere words
    showButtons();
}

// Once: whoever comes back from the field has seen the outcome already.
void MailDetailController::showBattle()
{
    const auto& battle = letter_->battleresult();
    // To a stranger the head names the winner, since "victory" or "defeat" would have no meaning
    // for him. To the player's own battle it says how he fared. A trial has no places to show.
    head->add<BattleHead>(
        battle, BattleHead::Param{.outcome = from_ == From::Others ? winnerOf(battle) : textOf(battle.win() ? "battle_victory" : "battle_defeat"),
                                  .isNew = from_ != From::Others,
                                  .hasPlaces = from_ != From::Trial});
    Button& btn_watch = head->get<Button>("btn_watch");
    // Without a record id there is nothing to replay.
    btn_watch.setVisible(!battle.battlerecordid().empty());
    btn_watch.onTap([this] {
        // A shared battle is fetched with the help of the player who shared it, the player's own
        // without.
        if (from_ == From::Others)
            watchSharedBattle(letter_->battleresult(), sharer_);
        else
            watchBattle(letter_->battleresult());
    });
}

void MailDetailController::showWords()
{
    constexpr int herald = 7030;
    const MailTexts texts = textsOf(*letter_);
    // A warning that the watchtower is too weak to make out gets a general notice in place of its
    // content.
    const bool isBlind = letter_->messagetype() == MessageType::MAIL_EARLYWARN && mailSections::isBlind(letter_->earlywarn());
    sheet->setTitle(texts.subtitle);
    // A translation goes first, then the notice for a blind tower, then the words as written.
    sheet->setText(!translated_.empty() ? translated_ : isBlind ? textOf("mail_earlywarn_notice") : texts.content);
    // Translation is offered for chat letters that somebody else has written, not for the player's
    // own.
    const bool isForeign = letter_->messagetype() == MessageType::MAIL_CHAT && letter_->sender() != playerMgr().GetPlayerid();
    get("panel_translate").setVisible(isForeign && translation::isOffered());
    // The hero of a release goes before the one of an exploration. If the letter has neither,
    // protobuf hands out an empty id, whose objectid is 0, and the herald's picture is used.
    const auto& heroID = letter_->has_herorelease() ? letter_->herorelease().heroid() : letter_->heroexploreattachment().heroid();
    const int hero = heroID.objectid();
    const bool isAboutMarch = letter_->has_earlywarn() && !isBlind;
    // A march shows the face of the player who leads it, a chat letter that of its writer. Where
    // the tower is blind the face stays hidden as well, as it would give away who is coming.
    if (isAboutMarch || letter_->messagetype() == MessageType::MAIL_CHAT)
        sheet->setAvatar(avatarOf(isAboutMarch ? letter_->earlywarn().armydata().playerid() : letter_->sender()));
    else
        sheet->setPicture(hero != 0 ? hero : herald);
    showPlace();
}

// A second tap brings the words back as they were written.
void MailDetailController::translate()
{
    // An empty translated_ means that the original is on show, so it serves as the switch too. The
    // placeholder fills it at once, and a second tap before the answer arrives already counts as
    // going back.
    const bool isAsked = translated_.empty();
    translated_ = isAsked ? textOf("chat_translate") : "";
    refreshViewdata();
    if (!isAsked)
        return;
    // The answer can come late. It is dropped when the screen is gone or when the player has gone
    // back to the original in the meantime.
    translation::ask(letter_->content(), [screen = engine::NodeRef<MailDetailController>(*this)](const std::string& text) {
        if (!screen || screen->translated_.empty())
            return;
        screen->translated_ = text;
        screen->refreshViewdata();
    });
}

// One label serves both goals. They can't collide: heldFor() answers for ransom letters alone, and
// placeOf() has no place for those.
void MailDetailController::showPlace()
{
    const auto place = placeOf(*letter_);
    Label& lab_place = get<Label>("lab_place");
    const HeroItem* const held = heldFor(*letter_);
    lab_place.setVisible(place || held);
    if (held) {
        lab_place.setText(textOf("btn_title_goto"));
        // Keeps the hero's id and not the pointer, since the list of heroes may have changed by
        // the time of the tap.
        lab_place.onTap([hero = held->id()] { functionCommon::openFor(LeaderWish{hero}); });
    }
    if (!place)
        return;
    // For a captured hero the label spells out the coordinates and the tap shows them on the map;
    // a scouted place is jumped to directly.
    const bool isPrison = letter_->messagetype() == MessageType::MAIL_HERO_BECAPTURED;
    lab_place.setText(
        isPrison ? textOf("captured_coordinate", {{"K", place->kingdom()}, {"X", place->x()}, {"Y", place->y()}}) : textOf("btn_title_goto"));
    // The point is copied into the handler, because the local value ends with this method.
    lab_place.onTap([point = *place, isPrison] { isPrison ? showOnMap(point) : jumpTo(point); });
}

// Adds the sections in the order in which they are read. They depend on what the letter carries,
// so one letter can have several, such as gifts followed by a battle.
void MailDetailController::tell()
{
    const tutorial::Mail& letter = *letter_;
    if (letter.messagetype() == MessageType::MAIL_VERSION) {
        Button& btn_goto = report->add<Button>();
        applyStyle(btn_goto, "button.green");
        btn_goto.setTitle(textOf("btn_title_goto"));
        // The handler holds the letter itself, so the links stay valid however long the button
        // lives.
        btn_goto.onTap([letter = letter_] {
            const auto& version = letter->version();
            nativeServices().openURL(Launcher::isIos() ? version.iosdownloadlink() : version.androiddownloadlink());
        });
    }
    mailSections::tellGifts(*report, letter);
    if (letter.has_battleresult())
        mailSections::tellBattle(*report, letter.battleresult(), from_ == From::Others);
    // A scouting letter without data has nothing to list and is left with its words.
    if (letter.messagetype() == MessageType::MAIL_INVESTIGATE && letter.investigate().has_invdata())
        mailSections::tellScouted(*report, letter.investigate());
    // The kind is asked first because a warning and a friend's march lie in the same field. A
    // warning goes through the limits of the watchtower, a friend's march is told in full.
    if (letter.messagetype() == MessageType::MAIL_EARLYWARN)
        mailSections::tellWarning(*report, letter.earlywarn());
    else if (letter.has_earlywarn())
        mailSections::tellFriends(*report, letter.earlywarn().armydata());
    if (letter.has_gatherdata())
        mailSections::tellGathered(*report, letter.gatherdata());
    if (letter.has_deathtroop())
        mailSections::tellFallen(*report, letter.deathtroop());
    if (letter.messagetype() == MessageType::MAIL_DIAMOND_RANK)
        mailSections::tellRanking(*report, letter.rankinfo());
}

void MailDetailController::showButtons()
{
    // Take and delete exclude each other: as long as a gift is inside, the button to delete is
    // hidden.
    const bool isHolding = letter_->attachmentstatus() == AttachmentStatus::UNPROCESSOR;
    const bool isKept = letter_->mailtype() == MailType::COLLECT_MAIL;
    get("btn_take").setVisible(isHolding);
    get("btn_delect").setVisible(!isHolding);
    get("btn_reply").setVisible(letter_->messagetype() == MessageType::MAIL_CHAT && letter_->sender() != ownID());
    // A battle can be shared while the player is on the server of his own kingdom.
    const bool isAtHome = serverMgr().GetCurrentServerID() == playerMgr().GetKingdom();
    get("btn_share").setVisible(letter_->messagetype() == MessageType::MAIL_BATTLE_RESULT && isAtHome);
    get("btn_colect").setVisible(!isKept);
    // A letter that has been collected keeps the button, but greyed out. In the box of kept
    // letters the button is hidden altogether.
    get<Button>("btn_colect").setEnabled(!letter_->iscollected());
}

void MailDetailController::share()
{
    // With an aid above 0 a window opens for the choice; otherwise the battle goes straight to
    // COUNTRY_CHAT.
    if (otherMgr().GetPlayerData().player->aid() > 0)
        openWindow<ShareWarSelectWin>(letter_->mailid());
    else
        shareBattle(letter_->mailid(), ChatType::COUNTRY_CHAT);
}
