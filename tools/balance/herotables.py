"""Writes the tables and English texts of everything about heroes and trials."""

import growth
import heroes
import leaders
import monsters
import names
import trials
import troops
from skills import Book
from tables import LANGUAGES, texts, translated, write


def generate():
    book = Book()
    firsts = monsters.write_skills(book)
    heroes.write_skills(book)
    troops.write_skills(book)

    write("L_HBattle_Hero", heroes.fighters())
    write("L_HBattle_HeroOrder", heroes.orders())
    write("L_HBattle_HeroStar", heroes.stars())
    write("L_HBattle_Monster", monsters.fighters(firsts))
    write("L_HBattle_Summon", monsters.summons())
    write("L_Troop", list(troops.fighter_rows()))
    write("L_TroopStar", list(troops.star_rows()))
    screens, battles = troops.trial_zones()
    write("L_ZoneChapter", screens)
    write("L_HBattle_ZoneChapter", battles)
    write("L_PVEZoneChapter", trials.hero_zones())
    write("L_HBattle_Skill", sorted(book.skills, key=lambda row: row["SkillID"]))
    write("L_HBattle_SkillCell", sorted(book.cells, key=lambda row: row["CellID"]))

    write("L_PVEHeroExpLv", growth.level_rows())
    write("L_PVEHeroLayer", list(growth.layer_rows()))
    write("L_PVEHeroStar", list(growth.star_rows()))
    write("L_PVEHeroSkill", list(growth.skill_rows()))
    write("L_PVESlotData", growth.slot_rows())
    write("L_PveEquipmentInfo", list(growth.piece_rows()))

    write("L_HeroProperty", leaders.hero_rows())
    write("L_HeroSkill", list(leaders.tree_rows()))
    write("L_SkillData", list(leaders.skill_rows()))
    write("L_SkillSlotConfig", leaders.slot_rows())
    write("L_SkillUpCond", list(leaders.upgrade_rows()))
    write("L_HeroTarvenDraw", list(leaders.draw_rows()))
    write("L_HeroExchangeShop", leaders.exchange_rows())

    texts("heroes", names.hero_texts())
    texts("trials", names.trial_texts())
    skills = dict(sorted(book.texts.items(), key=lambda entry: (int(entry[0][-6:]), entry[0])))
    for language in LANGUAGES:
        texts("battleskills", translated(skills, language), language)
