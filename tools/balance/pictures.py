"""Which picture each object has: portraits of heroes and creatures, what looks.txt says, and what follows from a rule."""

import json
import re

import tasks
from achievements import BATTLE, BUILD, CHAINS, COLLECT, EQUIP, GENERAL, SOLDIER, TECHNOLOGY
from army import first_of_their_kind, own_totem, totem
from chapters import CHAPTERS
from goods import PACKS, contents
from equipment import COLOURS, SETS, chains, gems, piece_id, pieces
from leaders import ACTIVE, COMPANY, OWN, SLOT_SKILLS, TREES
from monsters import CAPTAIN_ID, creature_ids
from tables import project, put, read, write

PORTRAITS = {
    10000: "humans/royal-guard", 10001: "humans/mage-red+female", 10002: "elves/marksman+female", 10003: "humans/mage-arch",
    10004: "humans/mage-white+female", 10010: "humans/grand-knight", 10011: "orcs/sovereign", 10012: "elves/sylph",
    10013: "humans/spearman-2", 10014: "dunefolk/herbalist", 10015: "dwarves/fighter", 10016: "humans/necromancer+female",
    10017: "humans/huntsman", 10018: "orcs/slurbow", 10019: "elves/shaman", 10020: "monsters/jinn", 10021: "dwarves/gryphon-rider",
    10022: "humans/heavy-infantry", 10023: "orcs/grunt-5", 10024: "elves/captain", 10025: "dwarves/thunderer",
    10026: "undead/death-knight", 10027: "trolls/troll-shaman", 10028: "elves/high-lord", 10029: "humans/mage-silver+female",
    10030: "undead/ghoul", 10031: "humans/thief+female", 10032: "trolls/troll-hero", 10033: "dwarves/runemaster",
    10034: "undead/ancient-lich",
}
SUMMONED = {170000: "humans/mage-silver+female", 170001: "undead/skeleton", 170002: "humans/thug"}


# Families that look like another one, each like its counterpart: first, last, first of those. 0: no picture at all.
FAMILIES = (
    (0, 5, 0), (6000, 6063, 0), (40000, 40013, 49000), (42917, 42926, 42017), (57000, 57199, 80000), (57200, 57399, 81000),
    (57400, 57599, 82000), (57600, 57799, 83000), (57900, 57999, 87500), (58000, 58499, 10000), (58500, 58999, 10000),
)
METALS = ("copper", "silver", "gold", "platinum")

# The parts of the smith's sets, from the simple ones to the best; each set has a tone of its own.
TONES = ("", "red", "green", "blue", "gold", "purple", "teal", "orange", "rose", "silver", "brown", "lime", "dark")
PARTS = {
    1: (("icon_helmet_leather_cap", "icon_hat_huntsman"), ("icon_helmet_bascinet", "icon_helmet_conical"), ("icon_helmet_great2", "icon_helmet_frogmouth")),
    2: (("icon_armor_leather", "icon_cuirass_leather_studded"), ("icon_armor_chain", "icon_cuirass_muscled"), ("icon_steel_armor", "icon_breastplate")),
    3: (("icon_sandals", "attack_foot_shoe"), ("icon_boots_elven", "attack_foot_boot"), ("icon_greaves",)),
    4: (("icon_ring_gold",), ("icon_jewelry_ring_prismatic",), ("icon_stone_ring",)),
    5: (("icon_belt",), ("icon_belt_studded",), ("icon_belt_royal",)),
}


def creatures():
    found = dict(SUMMONED)
    for number, chapter in enumerate(CHAPTERS):
        found |= {monster: who[2] for monster, who in zip(creature_ids(number), chapter.creatures)}
        found |= {CAPTAIN_ID + 6 * number + place: who[2] for place, who in enumerate(chapter.captains)}
    return dict(sorted(found.items()))


def write_portraits(name, portraits):
    path = project / "res/art" / f"{name}.json"
    put(path, json.dumps({"portraits": {str(who): file for who, file in portraits.items()}}, indent=4) + "\n")


def portraits():
    """The head that each hero, creature and monster shows."""
    monsters = json.loads((project / "res/art/monsters.json").read_text())["portraits"]
    files = PORTRAITS | creatures() | {int(who): file[0] if isinstance(file, list) else file for who, file in monsters.items()}
    return {who: "head_" + re.sub(r"[^a-z0-9]+", "_", file.lower()) for who, file in files.items()}


def chosen():
    """What looks.txt says."""
    found = {}
    for line in (project / "tools/balance/looks.txt").read_text().splitlines():
        if line and not line.startswith("#"):
            things, picture = line.split()
            first, _, last = things.partition("-")
            for thing in range(int(first), int(last or first) + 1):
                assert thing not in found, f"looks.txt: {thing} has two pictures"
                found[thing] = int(picture) if picture.isdigit() else picture
    return found


def made_by_smiths():
    """Equipment and what it is made of. Better colours look like the white piece, a chain like its first piece, a suit like its armour."""
    found = {}
    for kind, index, number, place in pieces():
        if place:
            rank = 0 if SETS[number][1] < 12 else 1 if SETS[number][1] < 40 else 2
            looks = PARTS[place][rank]
            tone = TONES[number % len(TONES)]
            found[piece_id(kind, index)] = looks[number % len(looks)] + (f"@{tone}" if tone else "")
        found |= {piece_id(kind, index, colour): piece_id(kind, index) for colour in COLOURS[1:]}
    for _, _, _, ids in chains():
        found |= {piece: ids[0] for piece in ids[1:]}
    for row in read("L_EquipmentSuit"):
        found[int(row["SuitID"])] = int(row["EquipID"].split()[2]) % 10000 + 1200000
    for gem, _, name, _, _, below in sorted(gems(), key=lambda entry: entry[1]):
        stone, *is_plain = name.lower().split()[1:]
        found[gem] = below or ("stone_" if is_plain else "jewel_") + stone
    return found | {white + 500 * colour: white for white in range(70000, 70028) for colour in COLOURS[1:]}


def ruled():
    """Objects whose picture follows from what they are."""
    found = {thing: icon + thing - first if icon else 0 for first, last, icon in FAMILIES for thing in range(first, last + 1)}
    found |= portraits() | made_by_smiths()
    # Buildings look as they do at first; castles are known by their keeps.
    found |= {int(row["BuildID"]): f"{row['BuildID']}_1" for row in read("L_BuildList")}
    # Goods look like what they give; packs have a badge of their own.
    found |= {good: item for good, (item, _) in contents().items() if good not in PACKS}
    found |= {137000 + 10 * rank + metal: f"chest_{METALS[metal - 1]}" for rank in range(1, 11) for metal in range(1, 5)}
    # Banners look like the one that they become.
    found |= {own_totem(troop): totem(troop) for troop in first_of_their_kind() if own_totem(troop) != totem(troop)}
    # Skills of leaders look like what they raise.
    for tree in TREES.values():
        found |= {skill: addition for skill, (_, addition, _) in tree.items()}
    for skills in (SLOT_SKILLS, COMPANY, ACTIVE):
        found |= {skill: entry[1] for skill, entry in skills.items()}
    found |= {54800 + hero - 10000: addition for hero, (_, addition) in OWN.items()}
    # Tasks look like what they are about, achievements like their kind.
    for row in read("L_Task"):
        _, goods, thing, _ = map(int, row["Target"].split("="))
        found[int(row["TaskID"])] = goods or thing or 30500
    kinds = {GENERAL: 10000, BUILD: 20000, COLLECT: 90000, SOLDIER: 80000, BATTLE: 30500, EQUIP: 1000006, TECHNOLOGY: 20009}
    for _, _, kind, ids, *_ in CHAINS:
        found |= {achievement: kinds[kind] for achievement in ids}
    # Zones show their captain or their first defender, chapters the last captain.
    for row in read("L_PVEZoneChapter"):
        found[int(row["ZoneID"])] = found[int(row["ChapterID"])] = int(row["MonsterIII"].split(":")[0])
    for row in read("L_ZoneChapter"):
        found[int(row["ZoneID"])] = found[int(row["ChapterID"])] = int(row["TroopList"].split(":")[0])
    return found


def named():
    """All objects that have a name, and so may be shown."""
    files = (project / "data/text/en_us").glob("*.json")
    return sorted({int(key[5:]) for file in files for key in json.loads(file.read_text()) if re.fullmatch(r"name\.\d+", key)})


def looks():
    """Each object with its picture, or with the object that it looks like."""
    found = ruled() | chosen()
    families = {int(row["Index"]) for row in read("L_ShopItems") if row["Index"] != row["Icon"]}
    without = [thing for thing in named() if thing not in found and thing not in families]
    assert not without, f"no picture for {without}: add them to looks.txt"
    return {thing: found[thing] for thing in named() if thing in found}


def rows(found):
    """Neighbours that show the same, or each the next one, share a row."""
    result = []
    for thing, look in sorted(found.items()):
        last = result[-1] if result else None
        if last and thing == last["Last"] + 1:
            length = thing - last["First"]
            step = 0 if look == last["Icon"] else 1 if type(look) is type(last["Icon"]) is int and look == last["Icon"] + length else None
            if step is not None and (length == 1 or step == last["Step"]):
                last |= {"Last": thing, "Step": step}
                continue
        result.append({"First": thing, "Last": thing, "Icon": look, "Step": 0})
    return result


def generate():
    write_portraits("heroes", PORTRAITS)
    write_portraits("creatures", creatures())
    write("L_ObjectIcon", rows(looks()))
