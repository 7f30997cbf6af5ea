"""Equipment, suits, gems and crafting materials, and the pieces that heroes own from the start."""

from heroes import HEROES
from keys import *
from leaders import (ATTACK, CONSTRUCTION, CRAFTING, DEFENCE, FARMING, GATHER, HEALING, HEALTH, HIDING, LOAD, MARCH_SIZE,
                     MARCH_SPEED, MINING, QUARRYING, RESEARCH, TAXES, TRAINING, TRAP_ATTACK, TRAP_BUILDING, TRAP_DEFENCE,
                     UPKEEP, WALL_HEALTH, WOODCUTTING)
from tables import LANGUAGES, phrase, texts, write
from things import SILVER

COLOURS = range(5)  # white, green, blue, purple, orange
WEAPON, HELMET, ARMOUR, BOOTS, ACCESSORY = range(5)
FIELD, CITY, WALL = range(3)  # whose equipment it is

# Sets of six pieces: whose name they bear, the level to wear them, for whom, and their weapon.
SETS = [
    ("Recruit's", 1, FIELD, "Knife"), ("Carter's", 2, CITY, "Whip"), ("Hunter's", 3, FIELD, "Bow"), ("Watchman's", 4, FIELD, "Halberd"),
    ("Squire's", 1, FIELD, "Short Sword"), ("Miller's", 5, CITY, "Flail"), ("Sergeant's", 5, FIELD, "Sword"),
    ("Baker's", 7, CITY, "Rolling Pin"), ("Raider's", 8, FIELD, "Axe"), ("Forester's", 9, CITY, "Hatchet"),
    ("Borderer's", 10, FIELD, "Spear"), ("Mason's", 10, CITY, "Hammer"), ("Sapper's", 11, FIELD, "Pick"),
    ("Horseman's", 12, FIELD, "Sabre"), ("Smith's", 13, CITY, "Sledge"), ("Bellman's", 14, CITY, "Hand Bell"), ("Captain's", 15, FIELD, "Long Sword"),
    ("Merchant's", 20, CITY, "Walking Stick"), ("Champion's", 20, FIELD, "Greatsword"), ("Rampart", 25, WALL, "Pike"),
    ("Architect's", 30, CITY, "Measuring Rod"), ("Knight's", 30, FIELD, "Lance"), ("Castellan's", 35, WALL, "Morning Star"),
    ("Saltrider's", 40, FIELD, "Scimitar"), ("Scholar's", 40, CITY, "Staff"), ("Stormtusk", 45, FIELD, "Maul"),
    ("Runesmith's", 50, CITY, "Rune Hammer"), ("Greenwood", 50, FIELD, "Leaf Blade"), ("Vault", 55, WALL, "Key Mace"),
    ("Chancellor's", 60, CITY, "Sceptre"), ("Gryphon", 60, FIELD, "Talon Spear"), ("Drowned Court", 65, FIELD, "Tide Blade"),
    ("Lord Steward's", 70, CITY, "Golden Rod"), ("Cairn King's", 70, FIELD, "Sword"),
]
SUITS = [6, 5, *range(7, len(SETS))]  # the soldier's is the first of all; the first five sets are single pieces
PARTS = [None, ["Cap", "Helmet", "Great Helm"], ["Coat", "Mail", "Plate"], ["Shoes", "Boots", "Greaves"],
         [("Ring", "Belt"), ("Signet", "Cloak"), ("Seal Ring", "Mantle")]]

# What each piece raises, and how much of the measure.
RAISES = {
    FIELD: [[(ATTACK, 1), (402, 0.6)], [(HEALTH, 0.8)], [(DEFENCE, 0.8)], [(MARCH_SPEED, 1)], [(403, 1)], [(404, 1)]],
    CITY: [[(CONSTRUCTION, 0.6)], [(RESEARCH, 0.6)], [(FARMING, 1), (WOODCUTTING, 1)], [(TRAINING, 0.8)], [(QUARRYING, 1), (MINING, 1)], [(TAXES, 1)]],
    WALL: [[(TRAP_ATTACK, 1)], [(TRAP_DEFENCE, 1)], [(DEFENCE, 0.8)], [(TRAP_BUILDING, 1)], [(WALL_HEALTH, 1)], [(HEALING, 1)]],
}
BETTER = (1, 1.6, 2.6, 4.2, 6.5)  # by colour
SUIT_BETTER = (1, 2, 3.75, 7.5, 15)
SUIT_BONUSES = {
    FIELD: [(2, ATTACK, 0.004), (4, DEFENCE, 0.004), (6, MARCH_SIZE, 0.004), (6, HEALTH, 0.004)],
    CITY: [(2, FARMING, 0.013), (4, QUARRYING, 0.013), (6, WOODCUTTING, 0.013), (6, MINING, 0.013)],
    WALL: [(2, TRAP_ATTACK, 0.008), (4, WALL_HEALTH, 0.008), (6, DEFENCE, 0.005)],
}

# The crafting materials that chests and monsters carry; the other sixteen exist for collectors only.
MATERIALS = ["Iron Bar", "Oak Plank", "Horn", "Boiled Leather", "Whetstone", "Linen Thread", "Brass Wire", "Resin",
             "Charcoal", "Felt", "Hardened Nail", "Copper Sheet", "Raven Feather", "Steel Ring", "Tanned Hide", "Flint",
             "Hemp Rope", "Glass Bead", "Bone Button", "Silver Thread", "River Sand", "Beeswax", "Bog Iron", "Sinew",
             "Tin Ingot", "Boar Bristle", "Mica", "Amber"]
QUALITY = ["", "Good", "Fine", "Masterly", "Flawless"]


def measure(level):
    return 0.008 * (1 + 0.045 * max(0, level - 5))


def piece_id(kind, number, colour=0):
    return 1000000 + 100000 * kind + number + 10000 * colour


def pieces():
    """Every white piece: kind, number, its set and its place in it. A set has two accessories."""
    for number, entry in enumerate(SETS):
        for place in range(6):
            kind = min(place, ACCESSORY)
            yield kind, 2 * number + place - 4 if kind == ACCESSORY else number, number, place


FEMININE = ("عصا", "ميكا")  # besides the words that end like it


def named(owner, thing, language, quality=""):
    """"Good Hunter's Bow". Chinese writes it in one word. Arabic says the bow of the hunter, the good one; where the owner stands
    inside the thing's own words, they have a place for it."""
    quality, owner, thing = (part and phrase(part, language) for part in (quality, owner, thing))
    if language != "arab":
        return (" " if language == "en_us" else "").join(part for part in (quality, owner, thing) if part)
    if quality and " " not in quality:
        first = thing.split()[0]
        quality = ("ال" if owner else "") + quality + ("ة" if first.endswith("ة") or first in FEMININE else "")
    found = thing.format(owner) if "{}" in thing else " ".join(filter(None, (thing, owner)))
    return f"{found} {quality}".strip()


def piece_name(number, place, language):
    name, level, _, weapon = SETS[number]
    if place == 0:
        return named(name, weapon, language)
    rank = 0 if level < 12 else 1 if level < 40 else 2
    word = PARTS[min(place, ACCESSORY)][rank]
    return named(name, word[place - 4] if place >= 4 else word, language)


def needed_level(number):
    return 5 if number == 4 else SETS[number][1]  # a squire's things come early and fit late


def raised(number, place):
    """Weapons of the field favour one arm after the other."""
    whom = SETS[number][2]
    return [(402 + number % 4 if addition == 402 else addition, share) for addition, share in RAISES[whom][place]]


def info_rows():
    for colour in COLOURS:
        for kind, index, number, place in pieces():
            _, level, whom, _ = SETS[number]
            yield {"EquipmentID": piece_id(kind, index, colour), "Lv": level, "Limit": [(351, needed_level(number))],
                   "Property": [(addition, round(measure(level) * share * BETTER[colour], 3))
                                for addition, share in raised(number, place)], "HeroCate": whom, "Point": level}


def suit_rows():
    for suit, number in enumerate(SUITS):
        _, level, whom, _ = SETS[number]
        suits = [350000 + 1000 * colour + suit for colour in COLOURS]
        more = 1 + 0.02 * (level - 5)
        for colour in COLOURS:
            ids = [piece_id(kind, index, colour) for kind, index, owner, _ in pieces() if owner == number]
            yield {"SuitID": suits[colour], "HeroCate": whom, "EquipID": ids,
                   "Property": [(count, addition, round(value * more * SUIT_BETTER[colour], 4))
                                for count, addition, value in SUIT_BONUSES[whom]],
                   "Lv": level, "MergeResult": [(210 + step, suits[step]) for step in COLOURS]}


# Gems: a family of thirteen for the army, one of eighteen for everything else. Each level doubles.
ARMY_GEMS = [("Garnet", TRAP_ATTACK, 0.01), ("Onyx", TRAP_DEFENCE, 0.006), ("Ruby", ATTACK, 0.005), ("Sapphire", 452, 0.006),
             ("Emerald", HEALTH, 0.006), ("Carnelian", 402, 0.01), ("Topaz", 403, 0.01), ("Citrine", 404, 0.01), ("Jasper", 405, 0.01),
             ("Opal", 406, 0.006), ("Moonstone", 407, 0.006), ("Agate", 408, 0.006), ("Obsidian", 409, 0.006)]
CITY_GEMS = [("Wheat Stone", FARMING, 0.01), ("Bark Stone", WOODCUTTING, 0.01), ("Chalk Stone", QUARRYING, 0.01), ("Rust Stone", MINING, 0.01),
             ("Coin Stone", TAXES, 0.01), ("Mortar Stone", CONSTRUCTION, 0.005), ("Ink Stone", RESEARCH, 0.005),
             ("Drum Stone", TRAINING, 0.006), ("Balm Stone", HEALING, 0.01), ("Forge Stone", CRAFTING, 0.01),
             ("Wire Stone", TRAP_BUILDING, 0.01), ("Cellar Stone", HIDING, 0.01), ("Sack Stone", LOAD, 0.01),
             ("Basket Stone", GATHER, 0.008), ("Bread Stone", 443, 0.008), ("Oat Stone", 444, 0.008), ("Reed Stone", 445, 0.008),
             ("Wheel Stone", 446, 0.008)]
CUTS = ["Rough", "Cut", "Clear", "Bright", "Flawless", "Royal"]
ARMY_LEVELS = (75000, 75013, 75500, 75513, 76000, 76500)
CITY_LEVELS = (75050, 75068, 75550, 75568, 76050, 76550)


def gems():
    for kinds, levels in ((ARMY_GEMS, ARMY_LEVELS), (CITY_GEMS, CITY_LEVELS)):
        for level, first in enumerate(levels, 1):
            for kind, (name, addition, value) in enumerate(kinds):
                below = levels[level - 2] + kind if level > 1 else None
                yield first + kind, level, f"{CUTS[level - 1]} {name}", addition, value * 2 ** (level - 1), below


def gem_rows():
    return [{"GemID": gem, "Lv": level, "Property": [(addition, round(value, 5))], "Pow": 100 * level}
            for gem, level, _, addition, value, _ in sorted(gems())]


def combination_rows():
    """Four gems make the next; so do four materials of a colour."""
    made = [{"Index": gem, "Cond": [(below, 4)], "Rate": 1} for gem, _, _, _, _, below in sorted(gems()) if below]
    return made + [{"Index": white + 500 * colour, "Cond": [(white + 500 * (colour - 1), 4)], "Rate": 1}
                   for white in range(70000, 70028) for colour in range(1, 5)]


# What heroes own from the start: set 1 for the city, 2 for the field, 3 for the wall; seven steps, five colours.
OWN_SETS = {1: "Steward's", 2: "Marshal's", 3: "Warden's"}
OWN_PARTS = {WEAPON: ("Staff of Office", "Baton", "Keyring"), HELMET: ("Cap", "Crest", "Hood"), ARMOUR: ("Robe", "Breastplate", "Long Coat"),
             BOOTS: ("Slippers", "Riding Boots", "Watch Boots"), ACCESSORY: (("Chain", "Purse"), ("Sash", "Spurs"), ("Lantern", "Whistle"))}
OWN_RANKS = ["Plain", "Mended", "Good", "Fine", "Noble", "Royal", "Legendary"]
OWN_RAISES = {
    1: {WEAPON: CONSTRUCTION, HELMET: RESEARCH, ARMOUR: TRAINING, BOOTS: HEALING, ACCESSORY: (TAXES, UPKEEP)},
    2: {WEAPON: ATTACK, HELMET: HEALTH, ARMOUR: DEFENCE, BOOTS: MARCH_SPEED, ACCESSORY: (LOAD, MARCH_SIZE)},
    3: {WEAPON: TRAP_ATTACK, HELMET: TRAP_DEFENCE, ARMOUR: DEFENCE, BOOTS: HEALTH, ACCESSORY: (WALL_HEALTH, ATTACK)},
}
POLISH = {1: (TAXES, FARMING, QUARRYING, WOODCUTTING, MINING), 2: (402, 403, 404, 405, HEALTH), 3: (TRAP_ATTACK, TRAP_DEFENCE, WALL_HEALTH, DEFENCE, HEALTH)}
FIRST_STEP = {WEAPON: 20, HELMET: 14, ARMOUR: 16, BOOTS: 18}
STEP_NEEDS = {(WEAPON, 0): (70008, 70013), (HELMET, 0): (70000, 70005), (ACCESSORY, 0): (70005, 70001), (ACCESSORY, 1): (70011, 70010)}
POLISHED = {213: 0.06, 214: 0.12}  # only these can be polished
EVOLVE = {210: (2, 50000, 17280), 211: (3, 120000, 34560), 212: (2, 250000, 69120), 213: (1, 500000, 138240)}


def chain(kind, own_set, which=0):
    """The seven ids of a chain; the two accessories take turns."""
    first = 1000000 + 100000 * kind + 1000 * own_set
    return [first + (2 * step + which if kind == ACCESSORY else step) for step in range(7)]


def chains():
    for own_set in OWN_SETS:
        for kind in range(5):
            for which in range(2 if kind == ACCESSORY else 1):
                yield own_set, kind, which, chain(kind, own_set, which)


# What its steps ask for; the smith's own recipes take others.
COMMON = [70000, 70001, 70003, 70005, 70008, 70010, 70011, 70013, 70014, 70015, 70016, 70020]


def two_needs(kind, which, step):
    given = STEP_NEEDS.get((kind, which))
    if given and step == 0:
        return given
    first = 3 * kind + 2 * which + step
    return COMMON[first % len(COMMON)], COMMON[(first + 5) % len(COMMON)]


def step_rows():
    for own_set, kind, which, ids in chains():
        level = 1
        for step, piece in enumerate(ids):
            next_level = (FIRST_STEP[kind] if kind != ACCESSORY else 10 + 2 * which) + 10 * step
            last = step == len(ids) - 1
            cost = None if last else [(351, next_level), *((need, 1 + step) for need in two_needs(kind, which, step)),
                                      (SILVER, 20000 * (1 + step) ** 2)]
            yield {"EquipmentID": piece, "Lv": level, **{f"{colour}NeedCond": cost for colour in
                                                         ("White", "Green", "Blue", "Purple", "Orange")},
                   "NeedTime": 0 if last else 200 * next_level, "NextEquipmentID": None if last else ids[step + 1]}
            level = next_level


def colour_rows():
    for own_set, kind, which, ids in chains():
        addition = OWN_RAISES[own_set][kind]
        addition = addition[which] if kind == ACCESSORY else addition
        for step, piece in enumerate(ids):
            for colour in range(210, 215):
                count, silver, time = EVOLVE.get(colour, (0, 0, 0))
                better = [need + 500 * (colour - 209) for need in two_needs(kind, which, step)]
                value = 0.005 * (1 + 0.35 * step) * 2 ** (colour - 210) * (0.4 if addition == UPKEEP else 1)
                yield {"EquipmentID": piece, "Layer": colour,
                       "NeedCond": [*((need, count) for need in better), (SILVER, silver)] if count else None, "NeedTime": time,
                       "Property": [(addition, round(value, 5))], "Power": (10 if colour == 210 else 120 * (colour - 210)) * (1 + step),
                       "RefineProp": [(polish, POLISHED.get(colour, 0.01 * (colour - 209)), 0.2) for polish in POLISH[own_set]]}


def owner_rows():
    own_set = {COMMANDER: 2, AEDILES: 1, VINDICATOR: 3}
    for hero in HEROES:
        own = own_set[hero.post]
        yield {"HeroID": hero.id, "SlotI": chain(HELMET, own), "SlotII": chain(ARMOUR, own), "SlotIII": chain(BOOTS, own),
               "SlotIV": chain(WEAPON, own), "SlotV": chain(ACCESSORY, own, 0), "SlotVI": chain(ACCESSORY, own, 1)}


def said(language):
    found = {}
    for colour in COLOURS:
        for kind, index, number, place in pieces():
            found[f"name.{piece_id(kind, index, colour)}"] = piece_name(number, place, language)
    for own_set, kind, which, ids in chains():
        part = OWN_PARTS[kind][own_set - 1]
        for step, piece in enumerate(ids):
            found[f"name.{piece}"] = named(OWN_SETS[own_set], part[which] if kind == ACCESSORY else part, language, OWN_RANKS[step])
    for suit, number in enumerate(SUITS):
        for colour in COLOURS:
            found[f"name.{350000 + 1000 * colour + suit}"] = named(SETS[number][0], "Suit", language)
    for number, name in enumerate(MATERIALS):
        for colour in COLOURS:
            material = 70000 + 500 * colour + number
            found |= {f"name.{material}": named("", name, language, QUALITY[colour]),
                      f"des.{material}": phrase("For the smithy. Four of a kind make a better one.", language)}
    for gem, level, name, *_ in gems():
        cut, stone = name.split(" ", 1)
        found |= {f"name.{gem}": named("", stone, language, cut),
                  f"des.{gem}": phrase("Set it into equipment. Four alike make the next cut.", language)}
    return found


def generate():
    write("L_EquipmentInfo", list(info_rows()))
    write("L_EquipmentSuit", list(suit_rows()))
    write("L_GemInfo", gem_rows())
    write("L_MergeGem", combination_rows())
    write("L_PVPEquipLvData", list(step_rows()))
    write("L_PVPEquipLayerData", list(colour_rows()))
    write("L_PVPHeroEquipSlotData", list(owner_rows()))
    for language in LANGUAGES:
        texts("equipment", said(language), language)
