"""Quests that run by themselves: daily chores, alliance chores, and the gifts for staying online."""

from collections.abc import Sequence
from typing import NamedTuple

from tables import texts, write
from things import *


class Quests(NamedTuple):
    """Quests of one colour."""

    first: int  # number; the others follow
    times: Sequence[int]  # seconds that each takes
    rewards: dict[str, list]  # by name


def every(amount):
    """So much of each resource."""
    return [(good, amount) for good in (SILVER, FOOD, WOOD, STONE, ORE)]


def green(hurries):
    return [(HERO_EXP, 2500), *every(1500), (SPEED_UP_5_MINUTES, hurries)]


def blue(hurries):
    return [(HERO_EXP, 6000), *every(4000), (SPEED_UP_10_MINUTES, hurries)]


def purple(hurries):
    return [(HERO_EXP, 15000), *every(10000), (SPEED_UP_1_HOUR, hurries)]


def helping(exp, thanks, rewards):
    """Quests for the alliance bring experience and its thanks as well."""
    return {name: [(HERO_EXP, exp), (LOYALTY, thanks), (FUND, thanks), *reward] for name, reward in rewards.items()}


EXP = (HERO_EXP, 900)
DAILY = [
    Quests(65000, range(175, 196), {
        "Sweep the Square": [EXP, *every(500)],
        "Mend the Well Rope": [EXP, *every(525)],
        "Count the Geese": [EXP, *every(550)],
        "Whitewash the Fountain": [EXP, *every(575)],
        "Find the Baker's Cat": [EXP, *every(600)],
        "Oil the Gate": [EXP, *every(625)],
        "Air the Blankets": [EXP, *every(650)],
        "Sort the Nails": [EXP, *every(675)],
        "Scrub the Steps": [EXP, *every(700)],
        "Feed the Pigeons": [EXP, *every(725)],
        "Wind the Clock": [EXP, *every(750)],
        "Collect the Toll": [EXP, (SILVER, 1200)],
        "Pick the Windfalls": [EXP, (FOOD, 1200)],
        "Stack the Firewood": [EXP, (WOOD, 1200)],
        "Clear the Quarry Path": [EXP, (STONE, 1200)],
        "Sift the Slag": [EXP, (ORE, 1200)],
        "Hem the Awnings": [(LINEN_THREAD, 1), EXP, (SILVER, 900)],
        "Bait the Mouse Traps": [(BRASS_WIRE, 1), EXP, (SILVER, 900)],
        "Rake the Range": [(RESIN, 1), EXP, (SILVER, 900)],
        "Polish the Lantern": [(ROUGH_GARNET, 1), EXP, (SILVER, 500)],
        "Patch the Roof": [(ROUGH_EMERALD, 1), EXP, (SILVER, 500)],
    }),
    Quests(65500, range(900, 1500, 60), {
        "Read to the Guard": green(1),
        "Settle a Fence": green(2),
        "Taste the Cheese": green(1),
        "Walk the Wall": green(2),
        "Measure the Flour": green(1),
        "Judge the Pies": green(2),
        "Rename the Bridge": green(1),
        "Teach the Drummer": green(2),
        "Thin the Hedges": green(1),
        "Trace the Drain": green(2),
    }),
    Quests(66000, range(2700, 3180, 60), {
        "Receive an Envoy": blue(1),
        "Lose at Cards, Politely": blue(2),
        "Inspect the Armoury": blue(1),
        "Bless the Boats": blue(2),
        "Open the Fair": blue(1),
        "Hear the Bookkeeper": blue(2),
        "Audit the Cellar": blue(1),
        "Draw the New Map": blue(2),
    }),
    Quests(66500, range(7200, 7500, 60), {
        "Dine with a Rival": purple(1),
        "Find the Old Seal": purple(2),
        "Calm the Masons": purple(1),
        "Open the Sunken Vault": purple(2),
        "Translate the Oath": purple(1),
    }),
]
ALLIANCE = [
    Quests(67000, [177, 177, 177, 178, 178, 178, 179, 179, 179, 180, 180, 180, 182, 182], helping(900, 500, {
        **dict.fromkeys(["Carry a Letter", "Lend a Cart", "Share a Recipe", "Stand a Watch", "Repair a Milestone", "Shoe a Neighbour's Horse",
                         "Plant a Hedge", "Copy a Map", "Fill a Granary", "Borrow a Ladder"], every(500)),
        "Return a Ladder": [(OAK_PLANK, 1)],
        "Count the Banners": [(CHARCOAL, 1)],
        "Sound the Horn": [(ROUGH_ONYX, 1)],
        "Light the Beacon": [(SPEED_UP_5_MINUTES, 1)],
    })),
    Quests(67500, range(585, 606, 3), helping(1600, 2000, dict.fromkeys([
        "Escort a Caravan", "Bridge a Brook", "Feast the Scouts", "Drill Together", "Guard the Wells", "Raise a Barn", "Toast the Absent",
    ], every(1000)))),
    Quests(68000, range(2400, 3000, 120), helping(4000, 4000, dict.fromkeys([
        "Break a Siege Ladder", "Found a Market", "Hide the Treasury", "Train the Envoys", "Judge a Quarrel",
    ], every(2500)))),
    Quests(68500, range(6000, 6480, 120), helping(9000, 8000, dict.fromkeys([
        "Sign a Charter", "Sink a Raiding Boat", "Crown the May Queen", "Ring All the Bells",
    ], every(6000)))),
]
# Gifts for staying online go round; a few are agreed.
GIFTS = [
    (SPEED_UP_3_MINUTES, 2), (BASKET_OF_WOOD, 1), (SPEED_UP_5_MINUTES, 1), (BASKET_OF_STONE, 1), (GOLD, 5),
    (SPEED_UP_1_MINUTE, 3), (BASKET_OF_ORE, 1), (WORN_PRIMER, 1), (SACK_OF_FOOD, 1), (SPEED_UP_10_MINUTES, 1),
    (SMALL_GEM_BOX, 1), (SACK_OF_SILVER, 1), (DAILY_QUEST_PORTAL, 1), (SACK_OF_WOOD, 1), (SPEED_UP_5_MINUTES, 2),
    (SACK_OF_STONE, 1), (GOLD, 10), (SMALL_MATERIAL_BOX, 1), (SACK_OF_ORE, 1), (TRIAL_NOTES, 1)]
AGREED_GIFTS = {0: (CHEST_OF_FOOD, 1), 5: (SPEED_UP_1_MINUTE, 3), 20: (DAILY_QUEST_PORTAL, 1), 75: (CRATE_OF_ORE, 1)}


def rows(groups):
    return [{"Index": quests.first + place, "NeedTime": time, "Result": reward} for quests in groups
            for place, (time, reward) in enumerate(zip(quests.times, quests.rewards.values(), strict=True))]


def online_rows():
    """A gift every few minutes; the wait grows by half a minute."""
    for place in range(76):
        yield {"Index": 69000 + place, "NeedTime": 300 + 30 * place, "Result": [AGREED_GIFTS.get(place) or GIFTS[place % len(GIFTS)]]}


def generate():
    write("L_DailyQuest", rows(DAILY))
    write("L_AllianceQuest", rows(ALLIANCE))
    write("L_OnlineQuest", list(online_rows()))
    names = {f"name.{quests.first + place}": name for quests in DAILY + ALLIANCE for place, name in enumerate(quests.rewards)}
    names |= {f"name.{69000 + place}": f"Gift {place + 1} for Staying" for place in range(76)}
    texts("quests", names)
