/*
 * Turns the player's wishes for his heroes into protobuf messages and sends them with CmdPB::ask.
 * Small helpers build a HeroData that holds the hero's id and what is wanted of him, and the
 * public methods choose the command that goes with it. A few requests also follow up the answer:
 * experience and skills end in a toast, a full post in an offer to exchange, a renamed prisoner in
 * a fresh look at him. hasRead_ and called_ are set before their request leaves and are taken back
 * when it is refused.
 */
#include "app/models/hero/HeroMgr.h"

#include "app/component/events/HeroEvents.h"
#include "app/component/gViewEvent.h"
#include "app/component/global.h"
#include "app/config/Text.h"
#include "app/config/object/ObjectLT.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/WholeDefineHero.h"
#include "app/constant/globalcmd.h"
#include "app/models/buff/BuffMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/time/TimeQueueMgr.h"

#include <algorithm>
#include <cmath>
#include <tuple>

// What the player asks of his heroes.
namespace {

// Holds nothing but the id. The callers add a slot, a skill or a good before they send it.
tutorial::HeroData wish(ObjectId hero)
{
    tutorial::HeroData data;
    setObjectId(data.mutable_object(), hero);
    return data;
}

// Answers change nothing: the hero has come before them.
void ask(int question, const tutorial::HeroData& hero)
{
    CmdPB::ask<tutorial::HeroData>(CMD_HERO_MODULE, question, hero);
}

// The slot travels as the single entry of the list that fits its kind: Live with slot 1 gives one
// live slot with index 1 and leaves the other list empty.
void askForSlot(int question, ObjectId hero, int slot, HeroLogic::SlotKind kind)
{
    tutorial::HeroData data = wish(hero);
    (kind == HeroLogic::SlotKind::Live ? data.add_liveskillsoltdatalist() : data.add_skillsoltdatalist())->set_index(slot);
    ask(question, data);
}

// The wanted skill is the only entry in skilllist. The toast takes its value from the hero as he
// stands when the answer comes, so it relies on his new data having arrived by then.
void askToLearn(int question, ObjectId id, int skill)
{
    tutorial::HeroData data = wish(id);
    data.mutable_skilllist()->add_skilldata()->set_key(skill);
    // The callback keeps the id and looks the hero up again, because a pointer could be stale once
    // the answer is here. If he is gone, there is no toast.
    CmdPB::ask<tutorial::HeroData>(CMD_HERO_MODULE, question, data, [id, skill] {
        if (const HeroItem* const hero = heroMgr().GetHeroItemByID(id))
            screens().showToast({.type = InfoType::SkillUp, .objectID = skill, .value = HeroLogic::learned(hero->data().skilllist(), skill)});
    });
}

}  // namespace

void HeroMgr::sendBuyPveSkillPoint()
{
    // Neither a count nor a price goes along with the request.
    CmdPB::ask<tutorial::RecoverSkillPointPB>(CMD_HERO_MODULE, CTS_BUY_PVESKILLPOINT);
}

// isFree goes out just as the caller gave it; nothing here compares it with GetFreeRecruitNum.
void HeroMgr::ReqRecruitOnce(int type, bool isFree)
{
    tutorial::RecruitOnce round;
    round.set_type(type);
    round.set_free(isFree);
    CmdPB::ask<tutorial::RecruitOnce>(CMD_HERO_TARVEN_MODULE, CTS_HERO_TARVEN_RECRUIT_ONCE, round);
}

void HeroMgr::ReqRecruitContinuous(int type)
{
    tutorial::RecruitContinuous rounds;
    rounds.set_type(type);
    CmdPB::ask<tutorial::RecruitContinuous>(CMD_HERO_TARVEN_MODULE, CTS_HERO_TARVEN_RECRUIT_CONTINUOUS, rounds);
}

void HeroMgr::ReqExtraRecruitReward()
{
    CmdPB::ask<tutorial::ExtraRecruitReward>(CMD_HERO_TARVEN_MODULE, CTS_HERO_TARVEN_GET_EXTRA_RECRUIT_REWARD);
}

void HeroMgr::ReqExploreHero(ObjectId hero)
{
    tutorial::ExploreHero adventure;
    setObjectId(adventure.mutable_heroid(), hero);
    CmdPB::ask<tutorial::ExploreHero>(CMD_HERO_TARVEN_MODULE, CTS_HERO_TARVEN_HERO_EXPLORE, adventure);
}

// An adventure runs as a time queue, so it is ended by cancelling that queue by its timeid. For an
// unknown hero, or one without an adventure, nothing is sent.
void HeroMgr::cancelAdventure(ObjectId id)
{
    const HeroItem* const hero = GetHeroItemByID(id);
    if (const TimeInfoPtr time = hero ? hero->adventure() : nullptr)
        timeQueueMgr().CancelTimeQueue(time->timeid());
}

void HeroMgr::UpgradeSkill(ObjectId hero, int skill)
{
    askToLearn(CTS_UPGRADE_SKILL, hero, skill);
}

void HeroMgr::UpgradeAllSkill(ObjectId hero, int skill)
{
    askToLearn(CTS_UPGRADE_SKILL_ONECLICK, hero, skill);
}

// goodToBuy decides two things that must agree: with 0 the plain reset goes out without a shop id,
// with anything else the shop id is set and the command is the one that buys and uses in one step.
void HeroMgr::ResetSkillPoint(ObjectId hero, int goodToBuy)
{
    tutorial::HeroData data = wish(hero);
    if (goodToBuy != 0)
        data.set_shopid(goodToBuy);
    ask(goodToBuy != 0 ? CTS_BUYUSE_RESET_SKILL_POINT : CTS_RESET_SKILL_POINT, data);
}

void HeroMgr::ReqUnlockSkill(ObjectId hero)
{
    ask(CTS_UNLOCK_SKILL_SLOT, wish(hero));
}

void HeroMgr::ReqRefreshSkill(ObjectId hero, int slot, HeroLogic::SlotKind kind)
{
    askForSlot(CTS_REFRESH_SKILL, hero, slot, kind);
}

void HeroMgr::ReqReplaceSkill(ObjectId hero, int slot, HeroLogic::SlotKind kind)
{
    askForSlot(CTS_REPLACE_SKILL, hero, slot, kind);
}

void HeroMgr::ReqUpdateSkill(ObjectId hero, int slot, HeroLogic::SlotKind kind)
{
    askForSlot(CTS_UP_SKILL, hero, slot, kind);
}

void HeroMgr::ReqAliveSkill(ObjectId hero)
{
    // The live skill is addressed as slot 1 of the live list, here and in ReqCancelSkill.
    askForSlot(CTS_ALIVE_SKILL, hero, 1, HeroLogic::SlotKind::Live);
}

void HeroMgr::ReqCancelSkill(ObjectId hero)
{
    askForSlot(CTS_CANCEL_SKILL, hero, 1, HeroLogic::SlotKind::Live);
}

void HeroMgr::ReqBuymagic(ObjectId hero)
{
    ask(CTS_BUY_MAGIC, wish(hero));
}

void HeroMgr::sendUpgradePveHerolayer(ObjectId hero)
{
    ask(CTS_UPGRADE_PVEHEROLAYER, wish(hero));
}

void HeroMgr::sendUpgradePveHerostar(ObjectId hero)
{
    ask(CTS_UPGRADE_PVEHEROSTAR, wish(hero));
}

// The skill goes into pveskilllist, while askToLearn fills skilllist. No toast follows this one.
void HeroMgr::sendUpgradePveHeroSkill(ObjectId hero, int skill)
{
    tutorial::HeroData data = wish(hero);
    data.mutable_pveskilllist()->add_skilldata()->set_key(skill);
    ask(CTS_UPGRADE_PVEHEROSKILL, data);
}

// Either an item or a good is sent. With goodToBuy 0 the message carries propid {item, 0} and buy
// is false; otherwise it carries the shop id, buy is true and item is left out.
void HeroMgr::UsePropAddHeroEXP(ObjectId hero, HeroLine line, int item, std::int64_t count, int goodToBuy)
{
    tutorial::AddExpPB use;
    setObjectId(use.mutable_heroid(), hero);
    if (goodToBuy != 0)
        use.set_shopid(goodToBuy);
    else
        setObjectId(use.mutable_propid(), {item, 0});
    use.set_buy(goodToBuy != 0);
    use.set_count(count);
    use.set_ispve(line == HeroLine::Trials);
    // Raised before the request leaves, because the risen hero may arrive before the answer does.
    // Of the two callbacks, the one for a refusal lowers it again.
    hasRead_ = true;
    CmdPB::ask<tutorial::AddExpPB>(
        CMD_HERO_MODULE, CTS_ADD_EXP_OBJECT, use, [this](const tutorial::AddExpPB& reply) { tellExperience(reply); },
        [this](const tutorial::AddExpPB& reply) {
            hasRead_ = false;
            ErrHandle::Handle(reply.err());
        });
}

// Works out the gain from the reply: a prop worth 500, used 3 times with an addition of 0.2, shows
// 500 * 3 * 1.2 = 1800. The toast is left out when the hero is unknown or the prop has no result.
void HeroMgr::tellExperience(const tutorial::AddExpPB& reply) const
{
    const HeroItem* const hero = GetHeroItemByID(toObjectId(reply.heroid()));
    const ResultList* const result = ObjectLT::GetResult(reply.propid().objectid());
    // The addition from buffs counts for the leaders' line alone; for the trials the factor stays
    // 1.
    const double more = reply.ispve() ? 0 : buffMgr().GetAdditionPercentage(PropertyAdditionID::HeroExpAdd);
    if (hero && result && !result->empty())
        screens().showToast({.type = InfoType::HeroExp,
                             .objectID = reply.propid().objectid(),
                             .value = std::llround(result->front().value * double(reply.count()) * (1 + more)),
                             .name = hero->name()});
}

// No callback is handed over here. takePost is the method that reads a HeroPostPB reply, with its
// error and position.
void HeroMgr::SetHeroPosition(ObjectId hero, int post)
{
    tutorial::HeroPostPB appointment;
    setObjectId(appointment.mutable_heroid(), hero);
    appointment.set_position(post);
    CmdPB::ask(CMD_CITY_MODULE, CTS_SET_CITY_POSITION, appointment);
}

// Whoever is at home, has no skill at work and is weakest could make room.
void HeroMgr::offerExchange(ObjectId hero, int post)
{
    // Heroes who are away, dead or captured are no candidates, even if they hold the post.
    Heroes holders = GetHeroListByState(HeroState::Idle);
    std::erase_if(holders, [post](const HeroItem* item) { return item->post() != post; });
    // Tuples compare from left to right and false comes before true. So a hero of level 40 without
    // a skill at work is chosen before one of level 30 who has one; level and then power decide
    // between equals.
    const auto loss = [](const HeroItem* item) {
        return std::tuple{item->needsPost(City_Position::Civilian), item->lv(HeroLine::Leader), item->power(HeroLine::Leader)};
    };
    // Without candidates this is the end iterator, which must not be read; the next line turns it
    // into a null pointer.
    const auto weakest = std::ranges::min_element(holders, {}, loss);
    const HeroItem* const holder = weakest == holders.end() ? nullptr : *weakest;
    const std::string reason = textOf("tip_error_city_position_max");
    if (!holder)
        return ErrHandle::Handle(ErrDefine::Err_City_Position_Max, reason);
    // Since such heroes sort last, this warning appears only when every candidate would lose a
    // skill.
    const std::string skill = holder->needsPost(City_Position::Civilian) ? textOf("hero_skill_needs_post", {{"name", holder->name()}}) + "\n" : "";
    // The window may stay open for long, so its callback keeps ids and no pointers to heroes.
    ErrHandle::SureTip({.content = reason + "\n" + skill + textOf("hero_make_room", {{"name", holder->name()}}),
                        .lBtnCallback = [this, hero, post, leaving = holder->id()] {
                            // The holder has to leave first. In the opposite order the post would
                            // still be full when the second request is handled.
                            SetHeroPosition(leaving, City_Position::Civilian);
                            SetHeroPosition(hero, post);
                        }});
}

// Ends in one of three ways: a success is written into the city and announced, a full post leads
// to offerExchange, and another error is shown.
void HeroMgr::takePost(const tutorial::HeroPostPB& reply)
{
    const ObjectId id = toObjectId(reply.heroid());
    const HeroItem* const hero = GetHeroItemByID(id);
    if (reply.err() == ErrDefine::Err_None) {
        if (CityItem* const city = cityMgr().GetCurrentCityItem())
            city->SetHeroPosition(id, reply.position());
        return dispatchModuleEvent({HeroEvent::Changed, id});
    }
    if (reply.err() == ErrDefine::Err_City_Position_Max)
        return offerExchange(id, reply.position());
    // Err_HeroIsNotIdle alone gets a text of its own, chosen by what the hero is doing. Other
    // errors are handed on with an empty reason.
    const auto reason = [&]() -> std::string {
        if (reply.err() != ErrDefine::Err_HeroIsNotIdle)
            return {};
        // A hero who isn't the player's counts as idle and so ends in the default text.
        switch (hero ? hero->state() : HeroState::Idle) {
        case HeroState::Dead: return textOf("tip_error_hero_dead");
        case HeroState::BeCaptured: return textOf("tip_error_hero_captured");
        case HeroState::Expore: return textOf("pub_change_position");
        default: return textOf("tip_error_hero_not_idle");
        }
    };
    ErrHandle::Handle(reply.err(), reason());
}

void HeroMgr::ReqReviveHero(ObjectId hero)
{
    tutorial::ReviveHeroPB call;
    setObjectId(call.mutable_heroid(), hero);
    // Remembered before the answer, so that his return can be told apart as the player's own wish.
    // A refusal clears it.
    called_ = hero;
    CmdPB::ask<tutorial::ReviveHeroPB>(
        CMD_HERO_MODULE, CTS_REVIVE_HERO, call, [hero] { gViewEvent.dispatchEvent(event_relive_hero_success{hero}); },
        [this](const tutorial::ReviveHeroPB& refusal) {
            called_ = {};
            ErrHandle::Handle(refusal.err());
        });
}

void HeroMgr::NameHero(ObjectId hero, const std::string& name)
{
    tutorial::NamePB wished;
    setObjectId(wished.mutable_objectid(), hero);
    wished.set_namestr(name);
    wished.set_playerid(global.playerid);
    CmdPB::ask<tutorial::NamePB>(CMD_HERO_MODULE, CTS_CHANGE_HERONAME, wished);
}

// The prisoner is named by his index in the city's prison, together with the city's id.
void HeroMgr::NamePrisoner(int index, const std::string& name)
{
    tutorial::ChangeNamePB wished;
    wished.set_index(index);
    setObjectId(wished.mutable_cityid(), cityMgr().id());
    wished.set_namestr(name);
    // He belongs to somebody else, so after a success his owner and id are looked up in the prison
    // as it is then, and his data is asked for again through askForOther.
    CmdPB::ask<tutorial::ChangeNamePB>(CMD_HERO_MODULE, CTS_CHANGE_OTHER_HERONAME, wished, [this, index] {
        if (const CityItem* const city = cityMgr().GetCurrentCityItem())
            for (const auto& prisoner : city->GetPrisonData().prisondata())
                if (prisoner.index() == index)
                    askForOther(prisoner.playerid(), toObjectId(prisoner.heroid()));
    });
}
