"""What the effects of battle skills are made of: `phy(12)` hurts, by 12 more a level."""

from keys import *

# The effects of L_HBattle_CustomSkillCell that the skill screens show two numbers, one or none of.
SHOWN_SCENES = {169000: 2, 169017: 2} | dict.fromkeys((169021, 169022, 169024, 169025, 169029), 0)

MENDS_SLOWLY = 169020  # the only one of them in an attack cycle that hurts nobody

PROPERTIES = range(10000, 10036)

# Slots open late: the third at the blue grade, the fourth at the purple one. So that a skill is worth having on that day,
# its amounts begin where a skill of the first slot would stand by then.
HEAD_START = {1: 1, 2: 1, 3: 21, 4: 41}


class Grows:
    """An amount that grows by `step` a level."""

    def __init__(self, step):
        self.step = step


class Cell:
    def __init__(self, cate, results, duration=0, rate=1):
        self.cate, self.results, self.duration, self.rate = cate, results, duration, rate

    def chance(self, rate):
        self.rate = rate
        return self

    def plus(self, *results):
        self.results = [*self.results, *results]
        return self

    def amounts(self, slot):
        return [(key, round(HEAD_START[slot] * value.step, 6) if isinstance(value, Grows) else value)
                for key, value in self.results]


def phy(step):
    return Cell(DE_DISPOSABLE, [(PHY_DAMAGE, 1), (DAMAGE_BASE, Grows(step)), (DAMAGE_BASE_UP, step)])


def energy(step):
    return Cell(DE_DISPOSABLE, [(ENERGY_DAMAGE, 1), (DAMAGE_BASE, Grows(step)), (DAMAGE_BASE_UP, step)])


def over_time(key, step, seconds):  # each second, without the caster's own attack
    return Cell(DE_DOT, [(key, Grows(step)), (DAMAGE_UP, step), (DAMAGE_BY_ATK, 0)], seconds)


def poison(step, seconds):
    return over_time(POISON, step, seconds)


def bleed(step, seconds):
    return over_time(BLEED, step, seconds)


def burn(step, seconds):
    return over_time(BURN, step, seconds)


def heal(step):
    return Cell(DISPOSABLE, [(REG_HP, Grows(step)), (REG_HP_UP, step)])


def mend(step, seconds):  # each second, without the healer's own attack
    return Cell(DOT, [(REG_HP, Grows(step)), (REG_HP_UP, step), (REG_HP_BY_ATK, 0)], seconds)


def morale(step):
    return Cell(DISPOSABLE, [(REG_MORALE, Grows(step)), (REG_MORALE_UP, step)], -1)


def dishearten(amount, step):
    return Cell(DE_DISPOSABLE, [(REDUCE_MORALE, amount), (REDUCE_MORALE_UP, step)])


def raises(prop, step, seconds=-1):
    return Cell(BUFF, [(prop, Grows(step)), (PROP_UP, step)], seconds)


def lowers(prop, step, seconds):
    return Cell(DEBUFF, [(prop, Grows(step)), (PROP_UP, step)], seconds)


def raises_share(prop, share, step, seconds=-1):  # a share of the fighter's own value
    return Cell(BUFF, [(prop + PERCENT, share), (PROP_PER_UP, step)], seconds)


def lowers_share(prop, share, step, seconds):
    return Cell(DEBUFF, [(prop + PERCENT, share), (PROP_PER_UP, step)], seconds)


def aura(prop, step):
    return Cell(HALO, [(prop, Grows(step)), (PROP_UP, step)], -1)


def gloom(prop, step):
    return Cell(DEHALO, [(prop, Grows(step)), (PROP_UP, step)], -1)


def softens(key, share, step, seconds):
    return Cell(BUFF, [(key, share), (DAMAGE_REDUCE_UP, step)], seconds)


def exposes(key, share, seconds):
    return Cell(DEBUFF, [(key, share)], seconds)


def immune(key, seconds):
    return Cell(BUFF, [(key, 1)], seconds)


def control(key, seconds):
    return Cell(CTRL, [(key, 0)], seconds)


def sleep(seconds):
    return control(SLEEP, seconds)


def daze(seconds):
    return control(CONFUSE, seconds)


def freeze(seconds):
    return control(FREEZE, seconds)


def stun(seconds):
    return control(COMA, seconds)


def silence(seconds):
    return control(SILENT, seconds)


def disarm(seconds):
    return control(DISARM, seconds)


def push(seconds):
    return control(REPULSE, seconds)


def turncoat(seconds):
    return control(CONFUSION, seconds)


def shield(step, seconds, key=SHIELD):
    return Cell(SHIELDING, [(key, Grows(step)), (SHIELD_BASE_UP, step)], seconds)


def guard(seconds):
    return Cell(SPECIAL, [(PROTECTED, 1)], seconds)


def last_guard(step):
    return Cell(SPECIAL, [(DEAD_PROTECTED, Grows(step)), (DEAD_PROTECTED_SHIELD_BASE_UP, step)], -1)


def poison_mark(marks, seconds):
    return Cell(SPECIAL, [(POISON_MARK, marks)], seconds)


def summon(who, number, row):
    return Cell(SUMMON, [(SUMMON_MONSTER, who), (SUMMON_NUM, number), (SUMMON_POS_TYPE, row)])


def clears_ills():
    return Cell(CLEAR, [(CLEAR_DEBUFF, 0)])


def clears_blessings():
    return Cell(CLEAR, [(CLEAR_BUFF, 0)])


def clears_control():
    return Cell(CLEAR, [(CLEAR_CTRL, 0)])


def scene(cell_id):
    """One of the effects with rules of their own, from L_HBattle_CustomSkillCell."""
    return cell_id


def shown_values(effect):
    """How many numbers of an effect the skill screens can tell."""
    if isinstance(effect, int):
        return SHOWN_SCENES.get(effect, 1)
    keys = {key for key, _ in effect.results}
    if keys & {*PROPERTIES}:
        return int(PROP_UP in keys)
    if keys & {PHY_DAMAGE, ENERGY_DAMAGE}:
        return int(DAMAGE_BASE in keys)
    told = {*(prop + PERCENT for prop in PROPERTIES), SHIELD, PHY_SHIELD, ENERGY_SHIELD, REG_MORALE, REG_MORALE_PER, REDUCE_MORALE, REDUCE_MORALE_PER, REG_HP,
            REG_HP_PER, PHY_DAMAGE_REDUCE, PHY_DAMAGE_REDUCE_PER, ENERGY_DAMAGE_REDUCE, ENERGY_DAMAGE_REDUCE_PER, POISON, POISON_PER, BLEED,
            BLEED_PER, BURN, BURN_PER, PHY_DAMAGE_RAISE_PER, ENERGY_DAMAGE_RAISE_PER, SUMMON_MONSTER}
    return int(bool(keys & told))


def hurts(effect):
    if isinstance(effect, int):
        return effect != MENDS_SLOWLY
    return any(key in (PHY_DAMAGE, ENERGY_DAMAGE, POISON, BLEED, BURN) for key, _ in effect.results)
