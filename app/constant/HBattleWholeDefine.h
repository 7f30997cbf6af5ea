/*
 * Collects the numbers and enums that battle rules, battle records and skill tables share: step
 * timing, grid size, morale gains, factors for properties, and the codes kept in records and table
 * columns. Time is counted in steps and place in grid positions, so several limits depend on one
 * another. A skill row leads from its fire event and cell target to cells, whose kind and result
 * keys say what happens, and HActionCate labels what is recorded of it. HArmyCate, PosType and
 * HeroProperty come from the global namespace, the last with its enumerators.
 */
#pragma once

#include "app/constant/WholeDefineHero.h"
#include "app/constant/WholeDefineTrials.h"

namespace HBattleWholeDefine {

// Lies inside HBattleServiceSelector::BATTLE_VERSIONS, 33 to 100, and has to stay there to be a
// version the battle service accepts. It isn't the same number as battleVersion, 100, with which
// that service starts.
inline constexpr int HBATTLE_VERSION = 41;
inline constexpr bool HBATTLE_FIGHTPER_MOVE_ENABLE = true;
// The step counts get their length from this: 45 steps are 1.5 seconds, 15 are half a second, 60
// are 2 seconds, and the 2700 of HBATTLE_MAX_STEP are 90 seconds. Changing it alone stretches or
// shortens all of them.
inline constexpr int HBATTLE_STEP_PER_SEC = 30;
inline constexpr int HBATTLE_MAX_ARMY_MEMBER = 5;
inline constexpr int HBATTLE_HIT_INIT_DELAY_STEP = 45;
inline constexpr int HBATTLE_PER_DELAY_STEP = 15;
inline constexpr int HBATTLE_END_SINGLE_DELAY_STEP = 60;
inline constexpr int HBATTLE_MAX_LINE = 5;
inline constexpr int HBATTLE_MAX_ROW = 6;
// Six rows for each side and one between them: 6 + 1 + 6 = 13. GridRows agrees with rows 1 to 6
// and 8 to 13, so row 7 belongs to neither side.
inline constexpr int HBATTLE_MAX_ROW_ALL = 13;
inline constexpr int HBATTLE_MAX_POS = 65;
inline constexpr int HBATTLE_MAX_MORALE = 100;
inline constexpr int HBATTLE_MAX_STEP = 2700;
// Measured against HBATTLE_MAX_MORALE: ten gains of 10 make 100 from zero, and so do three kills
// and one hit, 3 * 30 + 10.
inline constexpr int ADD_MORALE_ATTACK_HIT = 10;
inline constexpr int ADD_MORALE_BEHIT = 1;
inline constexpr int ADD_MORALE_KILL_ENEMY = 30;
inline constexpr int ADD_MORALE_PASSIVE_SKILL_HIT = 10;
inline constexpr int ADD_MAXHP_PER_ARMOR = 13;
inline constexpr int ADD_PHYATK_PER_FIRE = 1;
inline constexpr int ADD_PHYDEF_PER_FIRE1 = 3;
// A double, unlike ADD_PHYDEF_PER_FIRE1, so a product with it can have a fraction: 3 points give
// 7.5 here and 9 there. Storing it in an int would drop the half.
inline constexpr double ADD_PHYDEF_PER_FIRE2 = 2.5;
inline constexpr double ADD_PHYCRIT_PER_FIRE = 0.1;
inline constexpr int ADD_ENERGYATK_PER_TECH = 1;
inline constexpr int ADD_ENERGYDEF_PER_TECH = 2;
inline constexpr double ADD_ENERGYCRIT_PER_TECH = 0.1;
inline constexpr double BASE_PHYHIT_SCALE = 0.01;
inline constexpr double BASE_ENERGYHIT_SCALE = 0.01;
// A tenth of the hit scales: 50 points come to 0.05 here but to 0.5 with BASE_PHYHIT_SCALE, so the
// two must not be swapped.
inline constexpr double BASE_PHYMISS_SCALE = 0.001;
inline constexpr double BASE_ENERGYMISS_SCALE = 0.001;
// Points gained through ADD_PHYCRIT_PER_FIRE shrink twice: 200 fire make 200 * 0.1 = 20 points,
// and 20 * 0.001 = 0.02.
inline constexpr double BASE_PHYCRIT_SCALE = 0.001;
inline constexpr double BASE_ENERGYCRIT_SCALE = 0.001;
inline constexpr double BASE_DUCTILE_SCALE = 0.01;
// A multiplier whose neutral value is 1, not a share to add: 200 * 1.5 = 300, while the 0.5 of
// BASE_PARRYHURT_RATE makes 100 of the same 200.
inline constexpr double BASE_CRITHURT_RATE = 1.5;
inline constexpr double BASE_MUSTKILL_SCALE = 0.01;
inline constexpr double BASE_DEMUSTKILL_SCALE = 0.01;
inline constexpr double BASE_PARRY_SCALE = 0.01;
inline constexpr double BASE_DEPARRY_SCALE = 0.01;
inline constexpr double BASE_PARRYHURT_RATE = 0.5;
inline constexpr double BASE_BACK_SCALE = 0.01;
inline constexpr double BASE_DEBACK_SCALE = 0.01;
inline constexpr double BEAT_BACKHURT_RATE = 0.5;
inline constexpr double BASE_BLOOD_SCALE = 0.01;
inline constexpr double BASE_PHYDEF_SCALE = 0.1;
inline constexpr double BASE_PHYPENETRATION_SCALE = 0.1;
inline constexpr double BASE_ENERGYDEF_SCALE = 0.1;
inline constexpr double BASE_ENERGYPENETRATION_SCALE = 0.1;
inline constexpr double BASE_ATTACK_SPEED_TRANS_RATIO = 1.5;
inline constexpr double BASE_MOVE_SPEED_TRANS_RATIO = 0.5;

// When a skill fires: the first number of a skill row's FireCond.
enum SkillFireEvent : int {
    // 0 and 1 equal SkillType_Attack and SkillType_Active, but the events from 10 up have no equal
    // in FightSkillType, so an event can't simply be cast to a skill type.
    FireEvent_Attack = 0,
    FireEvent_Active = 1,
    FireEvent_BeginBattle = 10,
    FireEvent_Hit = 11,
    FireEvent_BeHit = 12,
    FireEvent_Dead = 13,
};

// Kind of a skill, in cast records.
enum FightSkillType : int {
    SkillType_Attack = 0,
    SkillType_Active = 1,
    SkillType_Passive = 2,
};

// Side that a cell aims at: second number of a skill row's cell target.
enum CellTargetObject : int {
    CTO_Enemy = 0,
    CTO_Our = 1,
    CTO_OurExcludeSelf = 2,
};

// Targets that a cell reaches: third number of a cell target.
enum CellTargetCate : int {
    CTC_NONE = 0,
    CTC_SingleSelf = 1,
    CTC_SelfRound3 = 2,
    CTC_SelfRound5 = 3,
    // From here the hundreds group the targets: 20xx single ones, 21xx rows, 22xx lines, 23xx
    // whole groups and 24xx random picks. The small numbers above are the caster and his
    // surroundings.
    CTC_SingleNormal = 2000,
    CTC_SingleMiddle = 2001,
    CTC_SingleBack = 2002,
    CTC_SinglePropLowest = 2003,
    CTC_SinglePropHighest = 2004,
    CTC_SingleNormalRound3 = 2005,
    CTC_RowFront = 2100,
    CTC_RowMiddle = 2101,
    CTC_RowBack = 2102,
    CTC_RowFrontMiddle = 2103,
    CTC_RowMiddleBack = 2104,
    CTC_RowPropLowest = 2105,
    CTC_RowPropHighest = 2106,
    CTC_Line = 2200,
    CTC_LinePropLowest = 2201,
    CTC_LinePropHighest = 2202,
    CTC_FrontAll = 2300,
    CTC_PartyAll = 2301,
    CTC_All = 2302,
    CTC_FrontRandomOne = 2400,
    CTC_FrontRandomTwo = 2401,
    CTC_FrontRandomThree = 2402,
    CTC_FrontRandomRow = 2403,
    CTC_FrontRandomLine = 2404,
    CTC_FrontRandomFrontMiddle = 2405,
    CTC_FrontRandomMiddleBack = 2406,
    CTC_FrontRandomRound3 = 2407,
    CTC_FrontRandomRound5 = 2408,
    // The last digit matches the FrontRandom entry ten lower: One is 2400 and 2410, Line is 2404
    // and 2414. The pairing ends there, as 2405 to 2408 have no partner and 2409 is free.
    CTC_RandomOne = 2410,
    CTC_RandomTwo = 2411,
    CTC_RandomThree = 2412,
    CTC_RandomRow = 2413,
    CTC_RandomLine = 2414,
};

using ::HArmyCate;

// Kind of fight person, in its opening record.
enum PersonCate : int {
    PerCate_Hero = 0,
    PerCate_MonsterNormal = 1,
    PerCate_MonsterBoss = 2,
    PerCate_Summon = 3,
    PerCate_Troop = 10,
};

// State of a fight person, and the filter for either.
enum HPersonState : int {
    PerState_Normal = 0,
    PerState_Die = 1,
    // Serves only as a filter. No person has this state, so a comparison of state and filter must
    // let this value through first, or it would match nobody.
    PerState_All = 2,
};

// State of a battle.
enum HBattleState : int {
    HBState_BeginBattle = 0,
    HBState_InBattle = 1,
    HBState_EndingSingleBattle = 2,
    HBState_EndSingleBattle = 3,
    HBState_EndBattle = 4,
};

// Why a wave ended.
enum HWinReason : int {
    HReasonNormal = 0,
    HReasonTimeout = 1,
};

// Kind of battle, value of the first record.
enum BattleType : int {
    BattleType_Unknown = 0,
    // These numbers differ from EffectCond, which also splits city battles by side:
    // BattleType_TroopField is 2 but EffectCond_TroopField is 3, and BattleType_HeroArena is 11
    // but EffectCond_HeroArena is 6. Going from one to the other takes a mapping, not a cast.
    BattleType_TroopCity = 1,
    BattleType_TroopField = 2,
    BattleType_TroopCopy = 3,
    BattleType_HeroCopy = 10,
    BattleType_HeroArena = 11,
};

// Numbers start at 1, so 0 is no config type. SingleMaxSecond is named in seconds while
// HBATTLE_MAX_STEP counts steps; at 30 steps a second, 90 of the one are 2700 of the other.
enum BattleConfigType : int {
    BattleConfigType_BaseAttakSpeedTransRatio = 1,
    BattleConfigType_SingleMaxSecond = 2,
    BattleConfigType_AtkArmyLimitDeadNum = 3,
};

// Actions that an interruption stops.
enum InterreptCate : int {
    InterCate_All = 0,
    InterCate_Attack = 1,
    InterCate_Skill = 2,
};

// Movement of a fight person, in records.
enum MoveStateType : int {
    MSType_Halt = 0,
    MSType_Right = 1,
    MSType_Left = 2,
};

// Why a cell missed, in records.
enum DodgeType : int {
    // 0 is already a kind of miss, so "did not miss" can't be expressed by a zero of this type.
    DodgeType_PhyNotHit = 0,
    DodgeType_EnergyNotHit = 1,
    DodgeType_CtrlNotHit = 2,
    DodgeType_PhyDodge = 3,
    DodgeType_EnergyDodge = 4,
    DodgeType_PhyImmune = 5,
    DodgeType_EnergyImmune = 6,
    DodgeType_PhyAbsorption = 7,
    DodgeType_EnergyAbsorption = 8,
    DodgeType_EffectNotHit = 9,
};

// Cause of a morale change, in records.
enum ChangeMoraleType : int {
    ChMorType_Normal = 0,
    ChMorType_ActiveSkill = 1,
    ChMorType_AttackHit = 2,
    ChMorType_BeHit = 3,
    ChMorType_KillEnemy = 4,
    ChMorType_PassiveSkillHit = 5,
};

// Attack type, column AtkType of the fighter rows.
enum AtkType : int {
    AtkType_Phy = 0,
    AtkType_Energy = 1,
    // A second name for AtkType_Energy. Both can be compared freely, but a switch with a case for
    // each doesn't compile, as the values are equal.
    EnergyAtk = 1,
};

// Primary property type, column PropType.
enum PropType : int {
    PropType_Armor = 0,
    PropType_Fire = 1,
    PropType_Tech = 2,
};

using ::PosType;

// Career, column CareerType; the text key "hero_career_define_" ends in the number.
enum CareerType : int {
    CareerType_Def = 0,
    CareerType_Atk = 1,
    CareerType_Assist = 2,
};

// Sex, column Sex; sex masks of cells test bit number SexType.
enum SexType : int {
    // As a bit number, 0 gives the mask 1 << 0 = 1 and SexType_Female gives 1 << 1 = 2, so a mask
    // of 3 covers both. The value itself is not the mask.
    SexType_Male = 0,
    SexType_Female = 1,
};

// Grade of heroes and troops, column OrderLv or Level.
enum ObjectNewColor : int {
    NewColor_None = 0,
    // Below every real grade, and the grades rise without gaps from 310 to 323, so they can be
    // compared by size and a colour tested as a range: blue with its steps is 314 to 317.
    NewColor_White = 310,
    NewColor_Green = 311,
    NewColor_Green_I = 312,
    NewColor_Green_II = 313,
    NewColor_Blue = 314,
    NewColor_Blue_I = 315,
    NewColor_Blue_II = 316,
    NewColor_Blue_III = 317,
    NewColor_Purple = 318,
    NewColor_Purple_I = 319,
    NewColor_Purple_II = 320,
    NewColor_Purple_III = 321,
    NewColor_Purple_IV = 322,
    NewColor_Orange = 323,
};

// Kind of a skill cell, column CellCate.
enum SkillCellCate : int {
    // 0 is a real kind, so an empty or unset CellCate reads as a buff.
    CellCate_Buff = 0,
    CellCate_Debuff = 1,
    CellCate_Dot = 2,
    CellCate_DeDot = 3,
    CellCate_Disposable = 4,
    CellCate_DeDisposable = 5,
    CellCate_Ctrl = 6,
    CellCate_Clear = 7,
    CellCate_Shield = 8,
    CellCate_Special = 9,
    CellCate_Summon = 10,
    CellCate_Scene = 30,
    CellCate_Halo = 31,
    CellCate_Dehalo = 32,
};

// Category of a single battle record.
enum HActionCate : int {
    HA_None = 0,
    // The same value as HA_None under a second spelling; only one of them can be a case label in a
    // switch.
    HA_NONE = 0,
    HA_FightPerInit = 1,
    HA_FightPerLeave = 2,
    HA_NearestEnemyChange = 3,
    HA_FirstHitDelay = 4,
    HA_SkillCasting = 5,
    HA_InterruptCasting = 6,
    HA_SkillChannelling = 7,
    HA_FinishChannelling = 8,
    HA_ActionSkill = 9,
    HA_SkillCellTarget = 11,
    HA_SkillCellNoTri = 12,
    HA_SkillCellTri = 13,
    HA_Dodge = 14,
    HA_BeHit = 15,
    HA_Parry = 16,
    HA_HitBack = 17,
    HA_Displace = 18,
    HA_SummonMonster = 19,
    HA_ChangeMoveState = 20,
    HA_MovePos = 21,
    HA_PersonDie = 30,
    HA_BattleType = 40,
    HA_BattleEnd = 50,
    HA_SingleBattleEnd = 51,
    // Numbers don't follow time here: ending is 52 and the end is 51, whereas
    // HBState_EndingSingleBattle, 2, comes before HBState_EndSingleBattle, 3. Records must not be
    // put in order by this value.
    HA_SingleBattleEnding = 52,
    HA_Log = 60,
    HA_ModifyProp = 70,
    HA_NorDamage = 80,
    HA_CritDamage = 81,
    HA_ReboundDamage = 82,
    HA_NorAddHP = 90,
    HA_BloodAddHP = 91,
    HA_CurHP = 92,
    HA_ModifyMorale = 100,
    HA_CurMorale = 101,
    HA_ModifySurvival = 110,
    HA_CurSurvival = 111,
    HA_AddResultKey = 120,
    HA_DelResultKey = 121,
};

using HPropertyCate = ::HeroProperty;
using enum ::HeroProperty;

// Key of an effect entry of a skill cell, column CellResult. A property, HPropertyCate, is one as well.
enum SkillCellResultKey : int {
    // Properties are keys too and their enumerators are brought into this namespace, so a new
    // entry here must share neither a number nor a name with one of HeroProperty.
    ResultKey_None = 0,
    ResultKey_PropUp = 10100,
    ResultKey_PropFromHalo = 10101,
    ResultKey_PropPerUp = 11100,
    ResultKey_PropPerFromHalo = 11101,
    ResultKey_PhyDamage = 20000,
    ResultKey_EnergyDamage = 20001,
    ResultKey_AtkDamage = 20002,
    ResultKey_DamageBase = 20100,
    ResultKey_DamageBaseUp = 20101,
    ResultKey_DamageScale = 20102,
    ResultKey_DamageByAtk = 20103,
    ResultKey_DamageDecay = 20104,
    ResultKey_DamageInterval = 20105,
    ResultKey_DamageMustHit = 20106,
    ResultKey_DamageMustCrit = 20107,
    ResultKey_DamageCantBeParry = 20108,
    ResultKey_DamageCantBeBack = 20109,
    ResultKey_Poison = 21000,
    ResultKey_Bleed = 21001,
    ResultKey_Burn = 21002,
    // The distance from a flat key to its _Per key isn't uniform: 21000 to 21010 is 10, but 21050
    // to 21051 and 22000 to 22001 are 1. Name the key; don't calculate it.
    ResultKey_Poison_Per = 21010,
    ResultKey_Bleed_Per = 21011,
    ResultKey_Burn_Per = 21012,
    ResultKey_ReduceMorale = 21050,
    ResultKey_ReduceMorale_Per = 21051,
    ResultKey_DamageUp = 21100,
    ResultKey_ReduceMoraleUp = 21150,
    ResultKey_RegHP = 22000,
    ResultKey_RegHP_Per = 22001,
    ResultKey_RegMorale = 22050,
    ResultKey_RegMorale_Per = 22051,
    ResultKey_RegHPUp = 22100,
    ResultKey_RegHPByAtk = 22101,
    ResultKey_RegHPInterval = 22102,
    ResultKey_RegMoraleUp = 22150,
    ResultKey_Sleep = 30000,
    ResultKey_Confuse = 30001,
    ResultKey_Freeze = 30002,
    ResultKey_Coma = 30003,
    ResultKey_Silent = 30004,
    ResultKey_Disarm = 30005,
    ResultKey_Repulse = 30006,
    ResultKey_Confusion = 30007,
    ResultKey_CtrlLvAdd = 30100,
    ResultKey_IgnoreDef = 31000,
    ResultKey_IgnorePhyDef = 31001,
    ResultKey_IgnoreEnergyDef = 31002,
    ResultKey_ImmuneCtrl = 32000,
    ResultKey_ImmuneAtk = 32001,
    ResultKey_ImmunePhyAtk = 32002,
    ResultKey_ImmuneEnergyAtk = 32003,
    ResultKey_ImmuneBuff = 32004,
    ResultKey_ImmuneDebuff = 32005,
    // The three immunities keep the order of the effects: 32006 to 32008 stand for poison, bleed
    // and burn as 21000 to 21002 do.
    ResultKey_ImmunePoison = 32006,
    ResultKey_ImmuneBleed = 32007,
    ResultKey_ImmuneBurn = 32008,
    ResultKey_Shield = 33000,
    ResultKey_PhyShield = 33001,
    ResultKey_EnergyShield = 33002,
    ResultKey_PhyDamageReduce = 33020,
    ResultKey_PhyDamageReduce_Per = 33021,
    ResultKey_EnergyDamageReduce = 33022,
    ResultKey_EnergyDamageReduce_Per = 33023,
    ResultKey_DamageReduce = 33024,
    ResultKey_DamageReduce_Per = 33025,
    // The raise keys repeat the reduce keys 20 higher: 33020 to 33025 become 33040 to 33045, and
    // 33120 to 33122 become 33140 to 33142. A new entry in one block should keep the same place
    // free in the other.
    ResultKey_PhyDamageRaise = 33040,
    ResultKey_PhyDamageRaise_Per = 33041,
    ResultKey_EnergyDamageRaise = 33042,
    ResultKey_EnergyDamageRaise_Per = 33043,
    ResultKey_DamageRaise = 33044,
    ResultKey_DamageRaise_Per = 33045,
    ResultKey_ShieldBaseUp = 33101,
    // Its value is a ShieldEffect from HBattleRules.h, a choice between kinds and not an amount,
    // so adding up the values of two cells would name another kind.
    ResultKey_ShieldEffect = 33102,
    ResultKey_ShieldTransferPer = 33103,
    ResultKey_ShieldTransferPerUp = 33104,
    ResultKey_DamageReduceUp = 33120,
    ResultKey_DamageReducePos = 33121,
    ResultKey_DamageReduceSex = 33122,
    ResultKey_DamageRaiseUp = 33140,
    ResultKey_DamageRaisePos = 33141,
    ResultKey_DamageRaiseSex = 33142,
    ResultKey_Protected = 34000,
    ResultKey_PoisonMark = 34001,
    ResultKey_DeadProtected = 34002,
    ResultKey_DeadProtectedShieldBaseUp = 34100,
    ResultKey_SummonMonster = 35000,
    ResultKey_SummonNum = 35100,
    // Its value is a SummonPosType. For the two random types SummonRow holds no positions, so
    // those need a case of their own.
    ResultKey_SummonPosType = 35101,
    ResultKey_ClearBuff = 36000,
    ResultKey_ClearCtrl = 36001,
    ResultKey_ClearDebuff = 36002,
    ResultKey_EffectCond = 40100,
    ResultKey_UniqueExist = 40101,
    ResultKey_LvHitJudge = 40102,
    ResultKey_LvHitLvAdd = 40103,
};

}
