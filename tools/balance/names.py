"""The English texts of everything that the trial generators make. Translations stand beside them in the other languages."""

from chapters import CHAPTERS
from heroes import HEROES
from monsters import CAPTAIN_ID, creature_ids
from trials import ELITE, ELITE_ZONES, FIRST_CHAPTER, FIRST_ELITE, FIRST_ZONE, ZONES


def hero_texts():
    found = {}
    for hero in HEROES:
        number = hero.id - 10000
        within = hero.name.replace("The ", "the ")
        found[f"name.{hero.id}"] = hero.name
        found[f"tip.{hero.id}"] = hero.title
        found[f"des.{hero.id}"] = hero.about
        found[f"name.{58000 + number}"] = f"Seal of {within}"
        found[f"des.{58000 + number}"] = f"{hero.name} follows whoever holds enough of these, and learns for them afterwards."
        found[f"name.{58500 + number}"] = f"Medal of {within}"
        found[f"des.{58500 + number}"] = f"Won in the trials. Medals bring {within} there, and raise new stars."
    return found


def trial_texts():
    found = {}
    for number, chapter in enumerate(CHAPTERS):
        normal, elite = FIRST_CHAPTER + number, FIRST_CHAPTER + ELITE + number
        found |= {f"name.{normal}": chapter.name, f"des.{normal}": chapter.about,
                  f"name.{elite}": f"{chapter.name}, by Night", f"des.{elite}": "The same place after dark, when the captains are at home."}
        for zone, place in enumerate(chapter.places):
            captain = chapter.captains[zone % 3 + 3 * (zone // 9)]
            found[f"name.{FIRST_ZONE + number * ZONES + zone}"] = place
            found[f"des.{FIRST_ZONE + number * ZONES + zone}"] = f"{captain[0]} {'wait' if captain[0].endswith('Twins') else 'waits'} here. {captain[1]}"
        for zone in range(ELITE_ZONES):
            place = chapter.places[3 * zone + 2]
            captain = chapter.captains[(3 * zone + 2) % 3 + 3 * ((3 * zone + 2) // 9)]
            found[f"name.{FIRST_ELITE + number * ELITE_ZONES + zone}"] = f"{place}, by Night"
            found[f"des.{FIRST_ELITE + number * ELITE_ZONES + zone}"] = f"{captain[0]} again, with friends."
        for monster, (name, about, _) in zip(creature_ids(number), chapter.creatures):
            found |= {f"name.{monster}": name, f"des.{monster}": about}
        for index, (name, about, _) in enumerate(chapter.captains):
            found |= {f"name.{CAPTAIN_ID + 6 * number + index}": name, f"des.{CAPTAIN_ID + 6 * number + index}": about}
    found |= {"name.170000": "Painted Likeness", "name.170001": "Drowned Courtier", "name.170002": "Hired Help"}
    return found
