/*
 * Handles what a player asks for his heroes: raising layers, stars and skills, reading books,
 * calling back the dead and giving names. The handlers share one course: load a copy of the hero,
 * check, take the price, change the copy, store it with heroes::update() or through teach() and
 * train(), then answer. They rely on refuse() not returning, since the lines after it use what was
 * just tested. Until the hero is stored his changes live only in the copy.
 */
#include "app/config/hero/HeroLT.h"
#include "app/config/object/ObjectLT.h"
#include "app/constant/BuildCate.h"
#include "app/constant/ErrDefine.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineChat.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/WholeDefineMail.h"
#include "app/constant/globalcmd.h"
#include "app/constant/objectCateID.h"
#include "app/logic/city/BuildingLogic.h"
#include "app/logic/hero/HeroFates.h"
#include "host/chat/Chat.h"
#include "host/city/HostCity.h"
#include "host/city/Prison.h"
#include "host/core/Due.h"
#include "host/core/Feature.h"
#include "host/core/Goods.h"
#include "host/hero/Heroes.h"
#include "host/mail/PostOffice.h"
#include "host/shop/Shops.h"
#include "proto/NamePB.pb.h"

#include <cmath>

// How heroes learn: in the trials by layers, stars and skills, as leaders by a tree of skills, everywhere by experience.
namespace {

using tutorial::HeroData;

constexpr std::int64_t mostAtOnce = 9999;

// Sets the level of a skill, adding an entry if there is none. Going through here keeps one entry
// for each skill.
void learn(tutorial::HeroSkillListPB& skills, int skill, int lv)
{
    for (auto& entry : *skills.mutable_skilldata())
        if (entry.key() == skill)
            return entry.set_value(lv);
    auto* const entry = skills.add_skilldata();
    entry->set_key(skill);
    entry->set_value(lv);
}

// Takes the price of one step, or refuses. The hero is told before the answer.
template <class CondOf, class Change>
void step(Request& request, const HeroData& wish, CondOf condOf, Change change)
{
    // Price and change both work on this copy. The price is asked of the hero as he is before the
    // change, and change runs only once it is paid.
    Hero hero = heroes::asked(request, wish.object(), wish);
    if (const int err = heroes::pay(request, hero, condOf(hero.data)))
        request.refuse(wish, err);
    change(hero);
    heroes::update(request, std::move(hero));
    request.reply(wish);
}

void celebrate(Request& request, int kind, int hero, int reached)
{
    chat::announce(request, ChatType::MARQUEE_CHAT, kind, {std::to_string(hero), std::to_string(reached)});
}

void raiseLayer(Request& request, const HeroData& wish)
{
    step(request, wish, HeroLogic::nextLayer, [&](Hero& hero) {
        const int layer = hero.base().pvelayer() + 1;
        hero.base().set_pvelayer(layer);
        // Only purple itself is announced, not the layers after it. Stars are announced at
        // NEW_STAR_B and again at each one above.
        if (layer == ObjectNewColor::NEW_PURPLE)
            celebrate(request, ChatCate::Chat_Hero_UpgradeLayer, hero.id.ObjectID, layer);
        // A skill that he knows already keeps its level; without the test it would fall back to 1.
        for (const int skill : HeroLT::GetPveUpgradeLayerUnlockSkill(hero.id.ObjectID, layer))
            if (HeroLogic::learned(hero.data.pveskilllist(), skill) == 0)
                learn(*hero.data.mutable_pveskilllist(), skill, 1);
    });
}

void raiseStar(Request& request, const HeroData& wish)
{
    step(request, wish, HeroLogic::nextStar, [&](Hero& hero) {
        hero.base().set_pvestar(hero.base().pvestar() + 1);
        if (hero.base().pvestar() >= ObjectHeroStar::NEW_STAR_B)
            celebrate(request, ChatCate::Chat_Hero_UpgradeStar, hero.id.ObjectID, hero.base().pvestar());
    });
}

int skillOf(const tutorial::HeroSkillListPB& asked)
{
    // Only the first skill of the wish counts. An empty list gives 0.
    return asked.skilldata_size() > 0 ? static_cast<int>(asked.skilldata(0).key()) : 0;
}

void raiseTrialSkill(Request& request, const HeroData& wish)
{
    // Trial skills live in pveskilllist, the leader's tree in skilllist. The same key in the other
    // list has nothing to do with it.
    const int skill = skillOf(wish.pveskilllist());
    step(
        request, wish, [skill](const HeroData& hero) { return HeroLogic::nextTrialSkill(hero, skill); },
        [skill](Hero& hero) { learn(*hero.data.mutable_pveskilllist(), skill, HeroLogic::learned(hero.data.pveskilllist(), skill) + 1); });
}

void raiseTreeSkill(Hero& hero, int skill)
{
    // A skill not yet learned counts as 0, so its first step leads to 1.
    learn(*hero.data.mutable_skilllist(), skill, HeroLogic::learned(hero.data.skilllist(), skill) + 1);
}

void study(Request& request, const HeroData& wish)
{
    const int skill = skillOf(wish.skilllist());
    step(
        request, wish, [skill](const HeroData& hero) { return HeroLogic::nextTreeSkill(hero, skill); },
        [skill](Hero& hero) { raiseTreeSkill(hero, skill); });
}

// As far as his points and his level reach.
void studyAll(Request& request, const HeroData& wish)
{
    const int skill = skillOf(wish.skilllist());
    Hero hero = heroes::asked(request, wish.object(), wish);
    // The first step is paid outside the loop, so that a wish which can't be met at all is
    // refused. Later on an error only ends the climb: with means for three steps he rises by
    // three, and the fourth payment stops the loop.
    int err = heroes::pay(request, hero, HeroLogic::nextTreeSkill(hero.data, skill));
    if (err != ErrDefine::Err_None)
        request.refuse(wish, err);
    while (err == ErrDefine::Err_None) {
        // Each round first gives the level already paid for, then asks the price of the next from
        // the raised hero.
        raiseTreeSkill(hero, skill);
        err = heroes::pay(request, hero, HeroLogic::nextTreeSkill(hero.data, skill));
    }
    // However many levels he rose, he is stored and told once.
    heroes::update(request, std::move(hero));
    request.reply(wish);
}

// Works out what the tree has cost by adding the points of each level up to the present one. A
// skill at level 3 whose levels ask for 1, 2 and 3 points gives back 6. A level without a row adds
// nothing.
std::int64_t pointsIn(const HeroData& hero)
{
    double points = 0;
    for (const auto& skill : hero.skilllist().skilldata())
        for (int lv = 1; lv <= skill.value(); ++lv)
            if (const HeroSkillRow* const row = HeroLT::GetHeroSkill(static_cast<int>(skill.key()), lv))
                points += row->ResearchCond.value(objectCateID::SKILL_POINT);
    return std::llround(points);
}

void forget(Request& request, const HeroData& wish)
{
    Hero hero = heroes::asked(request, wish.object(), wish);
    const std::int64_t points = pointsIn(hero.data);
    // Tested before the potion is used up, so that none is spent when there is nothing to give
    // back.
    if (points == 0)
        request.refuse(wish, ErrDefine::Err_Hero_Level);
    if (const int err = shops::useUp(request, SpecialItem::REGRET_PORTIAL, wish.shopid()))
        request.refuse(wish, err);
    auto& skills = *hero.data.mutable_skilllist();
    // Added to the points not yet spent. They are counted above, before the list that they come
    // from is cleared.
    skills.set_skillpoint(skills.skillpoint() + points);
    skills.clear_skilldata();
    heroes::update(request, std::move(hero));
    request.reply(wish);
}

void forgetOwned(Request& request, const HeroData& wish)
{
    // Drops a shopid that the client may have sent, so useUp() gets none, as in read() when
    // nothing is bought. The answer goes out without it too.
    HeroData owned = wish;
    owned.clear_shopid();
    forget(request, owned);
}

void forgetBought(Request& request, const HeroData& wish)
{
    forget(request, wish);
}

// What a book teaches on one of the two lines; 0 for anything that is no such book.
double experienceIn(int item, bool forTrials)
{
    const ResultList* const result = ObjectLT::GetResult(item);
    const int kind = forTrials ? objectCateID::PVE_HERO_EXP : objectCateID::HERO_EXP;
    // A thing with several results, or with experience for the other line only, gives 0, and
    // read() refuses it.
    return result && result->size() == 1 && result->front().key == kind ? result->front().value : 0;
}

void read(Request& request, const tutorial::AddExpPB& wish)
{
    tutorial::AddExpPB answer = wish;
    const auto refuse = [&](int err) { request.refuse(answer, err); };
    Hero hero = heroes::asked(request, wish.heroid(), wish);
    const std::int64_t count = wish.count();
    // The count multiplies both what is used up and what is learned, so 0, negative and huge
    // numbers stop here.
    if (count < 1 || count > mostAtOnce)
        refuse(ErrDefine::Err_Not_Enough);
    // When buying, the shop entry decides which book it is, and the propid of the wish is ignored.
    const int item = wish.buy() ? shops::soldAs(wish.shopid()) : wish.propid().objectid();
    const double exp = experienceIn(item, wish.ispve());
    if (exp <= 0)
        refuse(ErrDefine::Err_Not_Enough);
    // Names the book in the answer even if the wish came with only a shopid.
    setObjectId(answer.mutable_propid(), {item, 0});
    // The two lines end differently: trial levels at a limit set by castle and layer, leader
    // levels at a fixed top. This comes before useUp(), so no book is spent on a hero who can't
    // learn from it.
    const bool isAtTop = wish.ispve() ? hero.base().pvelv() >= heroes::highestTrialLevel(request, hero) : heroes::isAtTop(hero);
    if (isAtTop)
        refuse(ErrDefine::Err_Hero_Exp);
    if (const int err = shops::useUp(request, item, wish.buy() ? wish.shopid() : 0, count))
        refuse(err);
    // All the books are learned in one go: 3 books of 500 arrive as 1500. Both calls store the
    // hero, so no update follows here.
    if (wish.ispve())
        heroes::train(request, std::move(hero), exp * static_cast<double>(count));
    else
        heroes::teach(request, std::move(hero), exp * static_cast<double>(count));
    request.reply(answer);
}

// The altar decides how much of his experience he keeps. Without one nobody calls him.
void callBack(Request& request, const tutorial::ReviveHeroPB& wish)
{
    const auto refuse = [&](int err) { request.refuse(wish, err); };
    auto hero = heroes::find(request, toObjectId(wish.heroid()));
    if (!hero)
        refuse(ErrDefine::Err_Not_Hero);
    if (hero->state() != HeroState::Dead)
        refuse(ErrDefine::Err_HeroIsNotIdle);
    const HostCity city{request};
    if (BuildingLogic::GetBuildingPrivateID(city, Build_Cate::Build_HeroExpAltar).lv == 0)
        refuse(ErrDefine::Err_Not_Found_Building);
    if (const int err = shops::useUp(request, GoodsID::ReviveHero))
        refuse(err);
    // Must come before free(), which clears the number of the countdown. Left running, it would
    // fire later and set him idle whatever had become of him by then.
    due::drop(request, hero->base().revivetime().timeid());
    // Level and experience may shrink, but highestlv is left alone. By that teach() knows which
    // levels have already given their skill points.
    const auto kept = HeroFates::calledBack({hero->lv(), hero->base().exp()}, HeroFates::keptShare(city));
    hero->base().set_lv(kept.lv);
    hero->base().set_exp(kept.exp);
    heroes::free(*hero);
    heroes::update(request, *std::move(hero));
    request.reply(wish);
}

void rename(Request& request, const tutorial::NamePB& wish)
{
    const auto refuse = [&](int err) { request.refuse(wish, err); };
    auto hero = heroes::find(request, toObjectId(wish.objectid()));
    if (!hero)
        refuse(ErrDefine::Err_Not_Hero);
    if (hero->state() == HeroState::BeCaptured)
        refuse(ErrDefine::Err_HeroIsNotIdle);
    // Renames the copy only. If the payment below fails, the stored name stays as it was.
    if (const int err = heroes::rename(*hero, wish.namestr()))
        refuse(err);
    if (!Goods{request}.pay(GoodsID::RenameHero, 1))
        refuse(ErrDefine::Err_ChangeName_Item);
    heroes::update(request, *std::move(hero));
    request.reply(wish);
}

// Whoever holds a hero may call him names.
void renamePrisoner(Request& request, const tutorial::ChangeNamePB& wish)
{
    const auto refuse = [&](int err) { request.refuse(wish, err); };
    const auto prisoner = prison::find(request, wish.index());
    if (!prisoner)
        refuse(ErrDefine::Err_Not_Hero);
    // The hero's record stays with his owner, so he is read and stored as the owner, while the
    // price is taken from the one who holds him.
    Request owner = request.as(prisoner->owner);
    auto hero = heroes::find(owner, prisoner->hero);
    if (!hero)
        refuse(ErrDefine::Err_Not_Hero);
    // A copy, because the renaming below overwrites the name in place.
    const tutorial::NamePB before = hero->data.heroname();
    if (const int err = heroes::rename(*hero, wish.namestr()))
        refuse(err);
    if (!Goods{request}.pay(GoodsID::RenamePrisoner, 1))
        refuse(ErrDefine::Err_ChangeName_Item);
    tutorial::Mail letter;
    auto& change = *letter.mutable_changename();
    change.set_playerid(request.player);
    setObjectId(change.mutable_heroid(), hero->id);
    // The old name is left empty if he never had one of his own.
    change.set_oldname(before.flag() ? before.namestr() : "");
    change.set_newname(hero->data.heroname().namestr());
    // The letter is filled before this line, since the hero is moved away here.
    heroes::update(owner, *std::move(hero));
    // The answer goes to the captor, so the owner's side has to send its changes itself.
    owner.sendGoods();
    mail::send(owner, owner.player, MessageType::MAIL_CHANGENAME, std::move(letter));
    request.reply(wish);
}

const Feature growth{
    "",
    {{{CMD_HERO_MODULE, CTS_UPGRADE_PVEHEROLAYER}, handle(raiseLayer)},
     {{CMD_HERO_MODULE, CTS_UPGRADE_PVEHEROSTAR}, handle(raiseStar)},
     {{CMD_HERO_MODULE, CTS_UPGRADE_PVEHEROSKILL}, handle(raiseTrialSkill)},
     {{CMD_HERO_MODULE, CTS_UPGRADE_SKILL}, handle(study)},
     {{CMD_HERO_MODULE, CTS_UPGRADE_SKILL_ONECLICK}, handle(studyAll)},
     {{CMD_HERO_MODULE, CTS_RESET_SKILL_POINT}, handle(forgetOwned)},
     {{CMD_HERO_MODULE, CTS_BUYUSE_RESET_SKILL_POINT}, handle(forgetBought)},
     {{CMD_HERO_MODULE, CTS_ADD_EXP_OBJECT}, handle(read)},
     {{CMD_HERO_MODULE, CTS_REVIVE_HERO}, handle(callBack)},
     {{CMD_HERO_MODULE, CTS_CHANGE_HERONAME}, handle(rename)},
     {{CMD_HERO_MODULE, CTS_CHANGE_OTHER_HERONAME}, handle(renamePrisoner)}}};

} // namespace
