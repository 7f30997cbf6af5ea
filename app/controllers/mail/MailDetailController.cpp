#include "app/controllers/mail/MailDetailController.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/constant/WholeDefineMail.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/battle/WatchBattle.h"
#include "app/controllers/mail/MailController.h"
#include "app/controllers/mail/MailSendController.h"
#include "app/core/Landscape.h"
#include "app/logic/mail/MailRules.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/mail/MailTexts.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/overlay/WaitingView.h"
#include "app/views/widget/RewardLine.h"
#include "app/views/widget/Sheet.h"
#include "app/views/widget/TitleNewLayer.h"
#include "engine/effect/Figure.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Image.h"
#include "engine/widget/Label.h"

#include <algorithm>
#include <functional>
#include <map>
#include <utility>
#include <vector>

namespace {

MailPtr exampleBattle()
{
    auto letter = std::make_shared<tutorial::Mail>();
    letter->set_messagetype(MessageType::MAIL_BATTLE_RESULT);
    letter->set_sendtime("2026-12-31 18:20:00");
    auto& battle = *letter->mutable_battleresult();
    battle.set_win(true);
    battle.set_battlerecordid("example");
    battle.mutable_atkinfo()->set_name("Aldric");
    battle.mutable_definfo()->set_name("Gorm Ironjaw");
    for (auto* const side : {battle.add_atkarmylist(), battle.add_defarmylist()}) {
        side->set_name(side == &battle.atkarmylist(0) ? "Aldric" : "Gorm Ironjaw");
        auto* const troop = side->add_troopdetaillist();
        troop->set_troopid(80000);
        troop->set_trooplv(1);
        troop->set_count(1200);
        troop->set_death(40);
        troop->set_wounded(160);
    }
    auto* const food = battle.add_resourcelist();
    food->set_key(357);
    food->set_value(148'200);
    return letter;
}

MailPtr exampleGift()
{
    auto letter = std::make_shared<tutorial::Mail>();
    letter->set_messagetype(MessageType::MAIL_ITEM);
    letter->set_title("The harvest feast");
    letter->set_content("All granaries are full, and the crown remembers who filled them.");
    letter->set_attachmentstatus(AttachmentStatus::UNPROCESSOR);
    auto* const gold = letter->add_item();
    gold->set_key(342);
    gold->set_value(250);
    return letter;
}

const ListedScreens listed{[](ScreenList& list) {
    list.add<MailDetailController>("MailBattleResultController", [] { return std::make_unique<MailDetailController>(exampleBattle()); });
    list.add<MailDetailController>("MailNoticeController", [] { return std::make_unique<MailDetailController>(exampleGift()); });
}};

template <class Pairs>
std::int64_t sumOf(const Pairs& pairs)
{
    std::int64_t sum = 0;
    for (const auto& pair : pairs)
        sum += static_cast<std::int64_t>(pair.value());
    return sum;
}

// Up to nine soldiers a side, from the kinds of which there were most: the attackers on the left, the player's own in blue.
void drawUp(Node& field, const google::protobuf::RepeatedPtrField<tutorial::MailArmyPB>& armies, bool isLeft, bool isOwn)
{
    std::map<int, std::int64_t> counts;
    for (const auto& army : armies)
        for (const auto& troop : army.troopdetaillist())
            counts[troop.troopid()] += troop.count();
    std::vector<std::pair<std::int64_t, int>> kinds;
    for (const auto& [troop, count] : counts)
        kinds.emplace_back(count, troop);
    std::ranges::sort(kinds, std::greater{});
    for (std::size_t column = 0; column < std::min<std::size_t>(kinds.size(), 3); ++column)
        for (int row = 0; row < 3; ++row) {
            auto& soldier = field.add<Figure>(std::to_string(kinds[column].second) + (isOwn ? "" : "_red"));
            const float aside = 62 + 62 * float(column) + 12 * float(row);
            soldier.setScale(1.15f);
            soldier.setPosition({field.width() / 2 + (isLeft ? -aside : aside), 44 + 44 * float(row)});
            soldier.setOrder(10 - row);
            soldier.lookLeft(!isLeft);
        }
}

std::string numberOf(std::int64_t number)
{
    return functionCommon::convertkDecimalStyle(number);
}

}

MailDetailController::MailDetailController(MailPtr letter) : letter_(std::move(letter))
{
    title = MailController::nameOf(MailRules::boxOf(letter_->messagetype()));
    addChild(loadLayout("mail_detail"));
    bindNodes(*this, {{"sections", sections}, {"sheet", sheet}});
}

void MailDetailController::viewDidLoad()
{
    auto& letters = gModuleMgr.sharedMgr<MailMgr>();
    if (letter_->mailstatus() == MailStatus::UNREAD_MAIL && letter_->mailid() != 0)
        letters.MakeReadMail({letter_->mailid()});
    redrawOn(letters);
    redrawOn(gModuleMgr.sharedMgr<OtherMgr>());
    get<Button>("btn_take").onTap([this, &letters] {
        WaitingView::startWaiting(&get<Button>("btn_take"));
        letters.GetItemMail(letter_->mailid());
    });
    get<Button>("btn_answer").onTap([this] { gNavigationController->pushNew<MailSendController>(letter_->sender(), letter_->title()); });
    get<Button>("btn_keep").onTap([this, &letters] {
        WaitingView::startWaiting(&get<Button>("btn_keep"));
        letters.AddCollectMail(letter_->mailid());
    });
    get<Button>("btn_delete").onTap([this, &letters] {
        letters.DeleteMail(MailType(letter_->mailtype()), {letter_->mailid()});
        gNavigationController->popViewControllerAnimated();
    });
    get<Button>("btn_watch").onTap([this] { watchBattle(letter_->battleresult()); });
    refreshViewdata();
}

void MailDetailController::refreshViewdata()
{
    const MailTexts texts = textsOf(*letter_);
    const bool isBattle = letter_->has_battleresult();
    get("panel_battle").setVisible(isBattle);
    if (isBattle) {
        Label& lab_outcome = get<Label>("lab_outcome");
        lab_outcome.setText(texts.title);
        get("btn_watch").setVisible(!letter_->battleresult().battlerecordid().empty());
        showField();
    }
    sheet->setTitle(texts.subtitle);
    sheet->setText(texts.content.empty() ? letter_->sendtime().substr(0, 16) : texts.content);
    sections->removeChildren();
    showEnclosures();
    if (isBattle)
        showBattle();
    if (letter_->has_investigate())
        showScouted();
    if (letter_->has_earlywarn())
        showMarch();
    if (letter_->has_gatherdata())
        showGathered();
    if (letter_->has_deathtroop())
        showFallen();
    showButtons();
}

void MailDetailController::showButtons()
{
    const bool isHolding = letter_->attachmentstatus() == AttachmentStatus::UNPROCESSOR;
    const bool isKept = letter_->mailtype() == MailType::COLLECT_MAIL;
    get("btn_take").setVisible(isHolding);
    get("btn_answer").setVisible(letter_->messagetype() == MessageType::MAIL_CHAT && !isKept);
    get("btn_keep").setVisible(!isKept);
    get<Button>("btn_keep").setEnabled(!letter_->iscollected());
    get("btn_delete").setVisible(!isHolding);
}

void MailDetailController::addHeading(const std::string& text)
{
    Node& head = sections->add<Node>();
    head.setHeight(44);
    auto& heading = head.add<TitleNewLayer>(TitleNewLayer::Param{.title = text});
    heading.setPlacement({.middleX = true, .middleY = true});
}

void MailDetailController::addFacts(const std::string& heading, std::span<const Fact> facts)
{
    if (facts.empty())
        return;
    addHeading(heading);
    for (const Fact& fact : facts) {
        Node& row = sections->addChild(loadLayout("mail_fact"));
        row.get<Label>("lab_what").setText(fact.what);
        row.get<Label>("lab_how").setText(fact.how);
    }
}

void MailDetailController::showEnclosures()
{
    const auto& goods = MailRules::enclosures(*letter_);
    if (goods.empty())
        return;
    addHeading(textOf("mail_attachment"));
    sections->add<RewardLine>(76.0f, 6).show(gainsOf(goods));
}

void MailDetailController::addArmy(const tutorial::MailArmyPB& army)
{
    std::vector<Fact> facts;
    for (const auto& troop : army.troopdetaillist()) {
        const std::int64_t lost = troop.death() + troop.wounded();
        facts.push_back({DescriptionLT::GetName(troop.troopid()), lost > 0 ? numberOf(troop.count()) + "  -" + numberOf(lost) : numberOf(troop.count())});
    }
    addFacts(army.name().empty() ? textOf("mail_army") : army.name(), facts);
}

void MailDetailController::showField()
{
    Node& field = get("panel_field");
    if (!field.children().empty())
        return;
    settle();
    const auto& battle = letter_->battleresult();
    Image& land = field.add<Image>(landscapePicture(1));
    land.setPosition({field.width() / 2, field.height() / 2});
    const std::int64_t own = gModuleMgr.sharedMgr<PlayerMgr>().GetPlayerid();
    const bool isDefender = std::ranges::any_of(battle.defarmylist(), [own](const auto& army) { return army.id() == own; });
    drawUp(field, battle.atkarmylist(), true, !isDefender);
    drawUp(field, battle.defarmylist(), false, isDefender);
}

void MailDetailController::showBattle()
{
    const auto& battle = letter_->battleresult();
    std::vector<Fact> found;
    for (const auto& resource : battle.resourcelist())
        found.push_back({DescriptionLT::GetName(resource.key()), numberOf(static_cast<std::int64_t>(resource.value()))});
    addFacts(textOf("mail_getitem"), found);
    for (const auto* const armies : {&battle.atkarmylist(), &battle.defarmylist()})
        for (const auto& army : *armies)
            addArmy(army);
    const auto named = [](const auto& list) {
        std::vector<Fact> facts;
        for (const auto& entry : list)
            facts.push_back({DescriptionLT::GetName(entry.key()), {}});
        return facts;
    };
    addFacts(textOf(battle.win() ? "mail_kill_building" : "mail_killby_building"), named(battle.buildlist()));
    addFacts(textOf("mail_slow_building"), named(battle.slowlist()));
    std::vector<Fact> sealed;
    for (const int technology : battle.techlist())
        sealed.push_back({DescriptionLT::GetName(technology), {}});
    addFacts(textOf("sealed_tech"), sealed);
}

void MailDetailController::showScouted()
{
    const auto& report = letter_->investigate();
    std::vector<Fact> goods;
    for (const auto& resource : report.resource())
        goods.push_back({DescriptionLT::GetName(resource.key()), numberOf(static_cast<std::int64_t>(resource.value()))});
    addFacts(textOf("mail_help_resource"), goods);
    for (const auto& army : report.armydata()) {
        std::vector<Fact> troops;
        for (const auto& troop : army.troop())
            troops.push_back({DescriptionLT::GetName(troop.key()), numberOf(static_cast<std::int64_t>(troop.value()))});
        addFacts(textOf(army.playerid() == report.invplayerid() || army.playerid() == 0 ? "mail_defarmy" : "mail_helparmy"), troops);
    }
    std::vector<Fact> heroes;
    for (const auto& hero : report.herodata())
        heroes.push_back({hero.heroname().flag() ? hero.heroname().namestr() : DescriptionLT::GetName(hero.heroid().objectid()), {}});
    addFacts(textOf("text_moreinfo_castle_hero"), heroes);
}

void MailDetailController::showMarch()
{
    const auto& march = letter_->earlywarn().armydata();
    std::vector<Fact> troops;
    for (const auto& army : march.armydata())
        for (const auto& troop : army.troopdetaillist())
            troops.push_back({DescriptionLT::GetName(troop.troopid()), numberOf(troop.count())});
    addFacts(textOf("mail_army"), troops);
}

void MailDetailController::showGathered()
{
    std::vector<Fact> goods;
    for (const auto& resource : letter_->gatherdata().resource())
        goods.push_back({DescriptionLT::GetName(resource.key()), numberOf(static_cast<std::int64_t>(resource.value()))});
    addFacts(textOf("mail_getitem"), goods);
}

void MailDetailController::showFallen()
{
    const auto& fallen = letter_->deathtroop();
    std::vector<Fact> troops;
    for (const auto& troop : fallen.troop())
        troops.push_back({DescriptionLT::GetName(troop.key()), numberOf(static_cast<std::int64_t>(troop.value()))});
    addFacts(textOf("mail_destroyed"), troops);
    if (const std::int64_t others = sumOf(fallen.othertroop()); others > 0)
        addFacts(textOf("mail_troop_death_embassy"), std::vector<Fact>{{textOf("mail_army"), numberOf(others)}});
}
