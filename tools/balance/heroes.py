"""The heroes: who they are, how they fight, and every table that follows from it."""

from dataclasses import dataclass

from effects import *
from keys import *


@dataclass
class Hero:
    id: int
    name: str
    title: str
    about: str
    race: int
    post: int
    potential: int
    fighter: tuple  # career, attack type, primary property, place
    weapon: str
    skills: list  # active, two of the attack cycle, one that works by itself
    female: bool = False


TANK = (DEF, PHY, ARMOR, FRONT)
BRAWLER = (ATK, PHY, ARMOR, FRONT)
DUELIST = (ATK, PHY, FIRE, FRONT)
SKIRMISHER = (ATK, PHY, FIRE, MIDDLE)
ARCHER = (ATK, PHY, FIRE, BACK)
BATTLEMAGE = (ATK, ENERGY, TECH, MIDDLE)
MAGE = (ATK, ENERGY, TECH, BACK)
HEALER = (ASSIST, ENERGY, TECH, BACK)
HELPER = (ASSIST, ENERGY, TECH, MIDDLE)

HEROES = [
    Hero(10000, "Corwen Ashby", "Warden of the Gate",
         "He held the east gate alone for a night and still apologises for the state of the hinges.",
         HUMAN, COMMANDER, A, TANK, "Tower Shield", [
             ("Gatebreaker", "Charges through the front and middle rows for {num1} extra damage and stuns them for 3 seconds.",
              ACTIVE, [(ENEMY, FRONT_AND_MIDDLE, phy(15)), (ENEMY, FRONT_AND_MIDDLE, stun(3))]),
             ("Shield Rush", "Strikes one foe at the front for {num1} extra damage; half the time it is thrown back.",
              HITS, [(ENEMY, RANDOM_ONE, phy(13)), (ENEMY, RANDOM_ONE, push(1).chance(0.5))]),
             ("Stand Behind Me", "Raises a shield that takes {num1} damage, and gains {num2} morale.",
              HITS, [(OWN, SELF, shield(22, 8)), (OWN, SELF, morale(0.5))]),
             ("Heart of Oak", "Has {num1} more armour.",
              BEGINS, [(OWN, SELF, raises(10000, 3))])]),
    Hero(10001, "Maelis Ferran", "Red Magister",
         "Expelled from two towers for the same fire. She says the second one was damp.",
         HUMAN, COMMANDER, A, MAGE, "Spark", [
             ("Ember Tide", "Five waves of fire roll over the front row, each with {num1} extra damage. The last always finds a weak spot.",
              ACTIVE, [(ENEMY, FRONT_ROW, scene(169013))]),
             ("Three Cinders", "Throws three cinders at one foe, each with {num1} extra damage.",
              HITS, [(ENEMY, NEAREST, scene(169008))]),
             ("Backdraft", "A burst around a random foe deals {num1} extra damage and leaves a burn of {num2}.",
              HITS, [(ENEMY, AROUND_RANDOM, energy(7)), (ENEMY, AROUND_RANDOM, burn(6, 4))]),
             ("Short Temper", "Every blow she takes gives her {num1} morale.",
              STRUCK, [(OWN, SELF, morale(0.05))])], female=True),
    Hero(10002, "Iolwen Reed", "Archer of the Low Fens",
         "She learned to shoot from a punt, in fog, at ducks. Armies are larger and slower.",
         ELF, COMMANDER, A, ARCHER, "Fen Bow", [
             ("Rain of Reeds", "Looses {num2} volleys down one line, each arrow with {num1} extra damage.",
              ACTIVE, [(ENEMY, LINE, scene(169000))]),
             ("Pinning Shot", "Hits a foe at the back for {num1} extra damage and pins its weapon arm for 2 seconds.",
              HITS, [(ENEMY, BACK_ONE, phy(13)), (ENEMY, BACK_ONE, disarm(2))]),
             ("Two on the String", "Hits two random foes for {num1} extra damage.",
              HITS, [(ENEMY, RANDOM_TWO, phy(9))]),
             ("The Long Draw", "All comrades gain {num1} blade attack while she stands.",
              BEGINS, [(OWN, EVERYONE, aura(PHY_ATK, 4))])], female=True),
    Hero(10003, "Idris Sennar", "Keeper of the Noon Lens",
         "He measures the sun every day at noon. On cloudy days he is hard to live with.",
         ACADEMY, VINDICATOR, B, BATTLEMAGE, "Focused Light", [
             ("Noon Lens", "Four beams sweep the front row, each with {num1} extra damage.",
              ACTIVE, [(ENEMY, FRONT_ROW, scene(169002))]),
             ("Prism", "Deals {num1} extra damage and lowers the target's warding by {num2} for 6 seconds.",
              HITS, [(ENEMY, NEAREST, energy(20)), (ENEMY, NEAREST, lowers(ENERGY_DEF, 12, 6))]),
             ("Glare", "Hits a random foe for {num1} extra damage; it can't use skills for 3 seconds.",
              HITS, [(ENEMY, RANDOM_ONE, energy(24)), (ENEMY, RANDOM_ONE, silence(3))]),
             ("Measured Mind", "Has {num1} more spell attack.",
              BEGINS, [(OWN, SELF, raises(ENERGY_ATK, 5))])]),
    Hero(10004, "Odile Marchbank", "Quartermaster",
         "She counts spoons before a battle and soldiers after it, and has yet to lose a spoon.",
         HUMAN, AEDILES, B, HEALER, "Blessed Ladle", [
             ("Soup for the Brave", "Heals the weakest comrade five times, each time by {num1} and her own attack.",
              ACTIVE, [(OWN, LOWEST, scene(169001))]),
             ("Second Helping", "Heals the weakest comrade by {num1} and her own attack.",
              HITS, [(OWN, LOWEST, heal(28))]),
             ("Clean Bandages", "Lifts every ill from all comrades, who then mend {num1} a second for 4 seconds.",
              HITS, [(OWN, EVERYONE, clears_ills()), (OWN, EVERYONE, mend(7, 4))]),
             ("Full Larder", "All comrades gain {num1} armour while she stands.",
              BEGINS, [(OWN, EVERYONE, aura(PHY_DEF, 14))])], female=True),
    Hero(10010, "Roderic Vane", "Last of the Lances",
         "Ninety lances rode out in the Long Rain. He polishes all ninety saddles on the first of each month.",
         HUMAN, COMMANDER, S, TANK, "Heavy Lance", [
             ("Ninety Lances", "Six ghostly riders ride down the foe before him, each for {num1} extra damage.",
              ACTIVE, [(ENEMY, NEAREST, scene(169012))]),
             ("Couched Lance", "Pierces a whole line for {num1} extra damage.",
              HITS, [(ENEMY, LINE, phy(8))]),
             ("Empty Saddle", "Takes {num1} less blade damage for 8 seconds.",
              HITS, [(OWN, SELF, softens(PHY_DAMAGE_REDUCE_PER, 0.4, 0.002, 8))]),
             ("Oath of the Ninety", "All comrades gain {num1} health while he stands.",
              BEGINS, [(OWN, EVERYONE, aura(MAX_HP, 15))])]),
    Hero(10011, "Urdak Nine-Fires", "Warlord of the Salt Road",
         "Nine villages lit a fire to warn of him. He stopped at the ninth, sat down and asked for supper.",
         ORC, COMMANDER, S, DUELIST, "Salt Cleaver", [
             ("The Ninth Fire", "Five blows fall around the nearest foe, each with {num1} extra damage and a short stagger.",
              ACTIVE, [(ENEMY, AROUND_NEAREST, scene(169004))]),
             ("Split the Salt", "Deals {num1} extra damage; the wound bleeds for {num2}.",
              HITS, [(ENEMY, NEAREST, phy(16)), (ENEMY, NEAREST, bleed(10, 5))]),
             ("Roar of the Road", "The enemy's front row deals {num1} less blade damage for 6 seconds.",
              HITS, [(ENEMY, FRONT_ROW, lowers_share(PHY_ATK, 0.4, 0.001, 6))]),
             ("Supper First", "Heals himself by {num1}% of the damage he deals.",
              BEGINS, [(OWN, SELF, raises(BLOOD, 0.3))])]),
    Hero(10012, "Caerith Moonless", "Lady of the Drowned Wood",
         "The wood went under in the Long Rain. She went with it, and came back up without being asked.",
         ELF, COMMANDER, S, MAGE, "Cold Star", [
             ("Tide Over Treetops", "Four waves wash over the middle and back rows, each with {num1} extra damage.",
              ACTIVE, [(ENEMY, MIDDLE_AND_BACK, scene(169010))]),
             ("Lullaby of Leaves", "Hits a random foe for {num1} extra damage and puts it to sleep for 5 seconds.",
              HITS, [(ENEMY, RANDOM_ONE, energy(13)), (ENEMY, RANDOM_ONE, sleep(5))]),
             ("Still Water", "A veil over all comrades takes {num1} spell damage each.",
              HITS, [(OWN, EVERYONE, shield(10, 6, 33002))]),
             ("Roots Remember", "All comrades gain {num1} spell attack while she stands.",
              BEGINS, [(OWN, EVERYONE, aura(ENERGY_ATK, 4))])], female=True),
    Hero(10013, "Tobin Hask", "Ferryman's Son",
         "Signed up for the boots. The boots are excellent.",
         HUMAN, COMMANDER, D, TANK, "Boathook", [
             ("Man Overboard", "Sweeps the front row for {num1} extra damage and throws it back.",
              ACTIVE, [(ENEMY, FRONT_ROW, phy(13)), (ENEMY, FRONT_ROW, push(1))]),
             ("Boathook", "Deals {num1} extra damage.",
              HITS, [(ENEMY, NEAREST, phy(12))]),
             ("Good Boots", "Gains {num1} armour for 8 seconds.",
              HITS, [(OWN, SELF, raises(PHY_DEF, 35, 8))]),
             ("Never Seasick", "Has {num1} more health.",
              BEGINS, [(OWN, SELF, raises(MAX_HP, 30))])]),
    Hero(10014, "Yazin Veyl", "Herbalist of the Ninth Well",
         "Eight wells ran dry on him. The ninth tastes of mint, and he won't say why.",
         ACADEMY, AEDILES, A, HELPER, "Stinging Leaf", [
             ("Water of the Ninth Well", "Heals the three weakest comrades by {num1} and his own attack.",
              ACTIVE, [(OWN, EVERYONE, scene(169019))]),
             ("Bitter Root", "Deals {num1} extra damage and poisons for {num2}.",
              HITS, [(ENEMY, NEAREST, energy(9)), (ENEMY, NEAREST, poison(10, 5))]),
             ("Slow Brew", "Heals the weakest comrade by {num1} a second for 12 seconds.",
              HITS, [(OWN, LOWEST, scene(169020))]),
             ("Mint in the Air", "Every 5 seconds all comrades gain {num1} morale, and {num2} at once.",
              BEGINS, [(OWN, EVERYONE, scene(169003)), (OWN, EVERYONE, morale(0.3))])]),
    Hero(10015, "Borrin Deepkettle", "Brewmaster of Underhall",
         "His stout is carried in iron casks because it has eaten the wooden ones.",
         DWARF, AEDILES, C, TANK, "Cask Hammer", [
             ("Roll Out the Barrel", "A full cask hits the front row for {num1} extra damage and confuses it for 3 seconds.",
              ACTIVE, [(ENEMY, FRONT_ROW, phy(14)), (ENEMY, FRONT_ROW, daze(3))]),
             ("Cask Hammer", "Deals {num1} extra damage.",
              HITS, [(ENEMY, NEAREST, phy(13))]),
             ("Iron Stout", "Regains {num1} health a second for 6 seconds.",
              HITS, [(OWN, SELF, mend(6, 6))]),
             ("Thick Skin", "Takes {num1} less blade damage.",
              BEGINS, [(OWN, SELF, softens(PHY_DAMAGE_REDUCE_PER, 0.12, 0.001, -1))])]),
    Hero(10016, "Vespertine", "The Candle Lady",
         "She lights a candle for everyone who owes her something. Her house can be seen from the sea.",
         UNDEAD, COMMANDER, S, MAGE, "Candle Flame", [
             ("Snuffed Out", "Puts out one life in four draughts, each with {num1} extra damage.",
              ACTIVE, [(ENEMY, LOWEST, scene(169011))]),
             ("Dripping Wax", "Deals {num1} extra damage and takes {num2} morale.",
              HITS, [(ENEMY, NEAREST, energy(24)), (ENEMY, NEAREST, dishearten(16, 0.2))]),
             ("Borrowed Light", "A pale shield over the weakest comrade takes {num1} damage and feeds half of it back to her.",
              HITS, [(OWN, LOWEST, shield(30, 8).plus((33102, 2), (33103, 0.5)))]),
             ("Every Debt Is Paid", "All enemies lose {num1} warding while she stands.",
              BEGINS, [(ENEMY, EVERYONE, gloom(ENERGY_DEF, 14))])], female=True),
    Hero(10017, "Emmet Rook", "Poacher, Pardoned",
         "Pardoned on condition that he leaves the lord's deer alone. He now eats the neighbour's.",
         HUMAN, COMMANDER, C, ARCHER, "Hunting Bow", [
             ("Four in Hand", "Four quick arrows at the nearest foe, each with {num1} extra damage. What falls is replaced.",
              ACTIVE, [(ENEMY, NEAREST, scene(169005))]),
             ("Snare", "Hits a random foe for {num1} extra damage and holds it for 1 second.",
              HITS, [(ENEMY, RANDOM_ONE, phy(10)), (ENEMY, RANDOM_ONE, stun(1))]),
             ("Nightshade Tip", "Deals {num1} extra damage and poisons for {num2}.",
              HITS, [(ENEMY, NEAREST, phy(6)), (ENEMY, NEAREST, poison(8, 6))]),
             ("Light Sleeper", "Has {num1} more dodge.",
              BEGINS, [(OWN, SELF, raises(PHY_MISS, 4))])]),
    Hero(10018, "Gruzha Half-Ear", "Siege Crossbow",
         "The other half is nailed to the gate of a town that no longer has one.",
         ORC, COMMANDER, B, SKIRMISHER, "Siege Crossbow", [
             ("Last Bolt", "Four quick bolts at the nearest foe, then one that was made for a wall.",
              ACTIVE, [(ENEMY, NEAREST, scene(169022))]),
             ("Barbed Bolt", "Deals {num1} extra damage; the wound bleeds for {num2}.",
              HITS, [(ENEMY, NEAREST, phy(12)), (ENEMY, NEAREST, bleed(9, 4))]),
             ("Shoot the Captain", "Hits the foe with the strongest attack for {num1} extra damage.",
              HITS, [(ENEMY, HIGHEST, phy(12), PHY_ATK)]),
             ("Heavy Draw", "Her bolts ignore {num1} armour.",
              BEGINS, [(OWN, SELF, raises(PHY_PENETRATION, 20))])], female=True),
    Hero(10019, "Saelwyn Thorn", "Hedge Keeper",
         "She grows hedges that a boar won't enter. The boar was consulted.",
         ELF, AEDILES, B, HELPER, "Thorn", [
             ("Green Hour", "Heals all comrades four times, each time by {num1} and her own attack.",
              ACTIVE, [(OWN, EVERYONE, scene(169007))]),
             ("Bramble", "Deals {num1} extra damage and holds the target's weapon for 2 seconds.",
              HITS, [(ENEMY, NEAREST, energy(10)), (ENEMY, NEAREST, disarm(2))]),
             ("Thorn Coat", "A hedge around the weakest comrade takes {num1} damage and gives a third of it back.",
              HITS, [(OWN, LOWEST, shield(15, 8).plus((33102, 1), (33103, 0.35)))]),
             ("Spring Never Leaves", "Every 2 seconds all comrades mend a little, even after her death.",
              BEGINS, [(OWN, EVERYONE, scene(169029))])], female=True),
    Hero(10020, "Sahir the Unbottled", "Storm, Retired",
         "Three scholars share one wish and can't agree on the wording. He has been waiting since spring.",
         ACADEMY, COMMANDER, A, BATTLEMAGE, "Small Storm", [
             ("The First Wish", "Four winds tear at the front and middle rows, each with {num1} extra damage.",
              ACTIVE, [(ENEMY, FRONT_AND_MIDDLE, scene(169014))]),
             ("Sand in the Eyes", "Hits around a random foe for {num1} extra damage; they miss more often for 5 seconds.",
              HITS, [(ENEMY, AROUND_RANDOM, energy(8)), (ENEMY, AROUND_RANDOM, lowers(PHY_HIT, 0.3, 5))]),
             ("The Second Wish", "Four times out of five a random foe fights for the wrong side for 6 seconds. Sahir gains {num1} spell attack for as long.",
              HITS, [(ENEMY, ANY_ONE, turncoat(6).chance(0.8)), (OWN, SELF, raises(ENERGY_ATK, 3, 6))]),
             ("No Fixed Shape", "Takes {num1} less blade damage.",
              BEGINS, [(OWN, SELF, softens(PHY_DAMAGE_REDUCE_PER, 0.35, 0.003, -1))])]),
    Hero(10021, "Torvik Cloudstep", "Gryphon Rider",
         "A dwarf who likes heights is a scandal. A dwarf with a gryphon is an officer.",
         DWARF, COMMANDER, A, SKIRMISHER, "Beak and Axe", [
             ("Out of the Sun", "Strikes, then dives on the middle row, which lands fewer critical hits for 6 seconds.",
              ACTIVE, [(ENEMY, MIDDLE_ROW, scene(169024))]),
             ("Talon Rake", "Hits two random foes for {num1} extra damage.",
              HITS, [(ENEMY, RANDOM_TWO, phy(10))]),
             ("Fold the Wings", "Ignores all armour for 12 seconds and gains {num1} blade attack.",
              HITS, [(OWN, SELF, immune(IGNORE_PHY_DEF, 12)), (OWN, SELF, raises(PHY_ATK, 3, 12))]),
             ("High Seat", "Attacks faster and has {num1} more blade attack.",
              BEGINS, [(OWN, SELF, raises(PHY_ATK, 4)), (OWN, SELF, Cell(BUFF, [(ATTACK_SPEED, 0.15)], -1))])]),
    Hero(10022, "Brannoc Tull", "Two Shields",
         "He carries a second shield in case somebody needs one. Somebody always does.",
         HUMAN, VINDICATOR, C, TANK, "Mace", [
             ("Take Mine", "All comrades get a shield that takes {num1} damage.",
              ACTIVE, [(OWN, EVERYONE, shield(16, 8))]),
             ("Knock", "Deals {num1} extra damage and stuns for 1 second.",
              HITS, [(ENEMY, NEAREST, phy(10)), (ENEMY, NEAREST, stun(1))]),
             ("Over Here", "Stands before the weakest other comrade for 5 seconds and takes every blow meant for it, behind a shield of {num1}.",
              HITS, [(OTHERS, LOWEST, guard(5)), (OWN, SELF, shield(20, 5))]),
             ("Not Today", "Takes the one blow that would kill a comrade, who then gets a shield.",
              BEGINS, [(OTHERS, EVERYONE, last_guard(30))])]),
    Hero(10023, "Morg Red-Hand", "Butcher of Cold Ford",
         "He really is a butcher. The ford is known for its sausages.",
         ORC, COMMANDER, B, BRAWLER, "Cleaver", [
             ("Sunday Roast", "Carves everyone around the nearest foe for {num1} extra damage; they bleed for {num2}.",
              ACTIVE, [(ENEMY, AROUND_NEAREST, phy(17)), (ENEMY, AROUND_NEAREST, bleed(12, 5))]),
             ("Tenderise", "Deals {num1} extra damage; the target takes {num2} more blade damage for 5 seconds.",
              HITS, [(ENEMY, NEAREST, phy(11)), (ENEMY, NEAREST, exposes(PHY_DAMAGE_RAISE_PER, 0.15, 5))]),
             ("Taste for Blood", "Heals himself by {num1} and his own attack.",
              HITS, [(OWN, SELF, heal(20))]),
             ("Grudge", "When he falls, he takes {num1} extra damage out of everyone around the nearest foe.",
              DIES, [(ENEMY, AROUND_NEAREST, phy(40))])]),
    Hero(10024, "Aeveth Bannerleaf", "Herald of the Wood",
         "The banner is one leaf, pressed and mended. Nobody has managed to tread on it.",
         ELF, COMMANDER, B, DUELIST, "Leaf Blade", [
             ("Forward, Softly", "All comrades gain {num1} blade attack for 10 seconds.",
              ACTIVE, [(OWN, EVERYONE, raises(PHY_ATK, 3, 10))]),
             ("Leaf Cut", "Hits the front row for {num1} extra damage.",
              HITS, [(ENEMY, FRONT_ROW, phy(9))]),
             ("Hold the Leaf High", "Wakes and frees all comrades and gives them {num1} morale.",
              HITS, [(OWN, EVERYONE, clears_control()), (OWN, EVERYONE, morale(0.2))]),
             ("Seen From Afar", "Critical hits +{num1} for all comrades while he stands.",
              BEGINS, [(OWN, EVERYONE, aura(PHY_CRIT, 4))])]),
    Hero(10025, "Hroda Flint", "Master of the Long Gun",
         "Her gun is older than the town. Her patience is shorter than the fuse.",
         DWARF, VINDICATOR, B, ARCHER, "Long Gun", [
             ("Rolling Thunder", "Four shots into the front row, faster than anyone can duck.",
              ACTIVE, [(ENEMY, FRONT_ROW, scene(169025))]),
             ("Through Two Doors", "Shoots through a whole line for {num1} extra damage.",
              HITS, [(ENEMY, LINE, phy(12))]),
             ("Powder Burn", "Sets a random foe alight for {num1}.",
              HITS, [(ENEMY, RANDOM_ONE, burn(40, 5))]),
             ("Dry Powder", "Critical hits +{num1}.",
              BEGINS, [(OWN, SELF, raises(PHY_CRIT, 6))])], female=True),
    Hero(10026, "Sir Galt the Unburied", "Knight Without a Grave",
         "He would lie down if someone told him the war was over. Nobody is sure that it is.",
         UNDEAD, COMMANDER, A, TANK, "Rusted Greatsword", [
             ("Grave-Cold Steel", "Cuts the front row for {num1} extra damage and freezes it for 3 seconds.",
              ACTIVE, [(ENEMY, FRONT_ROW, phy(18)), (ENEMY, FRONT_ROW, freeze(3))]),
             ("Borrowed Years", "Deals {num1} extra damage and heals him by {num2}.",
              HITS, [(ENEMY, NEAREST, phy(13)), (OWN, SELF, heal(6))]),
             ("Levy of the Dead", "Takes {num1} blade attack from the front row and keeps it.",
              HITS, [(ENEMY, FRONT_ROW, scene(169018))]),
             ("Cannot Be Told Twice", "Poison and bleeding do nothing to him, and he has {num1} more health.",
              BEGINS, [(OWN, SELF, raises(MAX_HP, 50)), (OWN, SELF, immune(IMMUNE_POISON, -1)), (OWN, SELF, immune(IMMUNE_BLEED, -1))])]),
    Hero(10027, "Old Mugg", "Bone Reader",
         "The bones say it will rain. The bones have said so every day for sixty years.",
         ORC, AEDILES, C, HELPER, "Thrown Bones", [
             ("Bad Omen", "All enemies lose {num1} blade attack for 8 seconds.",
              ACTIVE, [(ENEMY, EVERYONE, lowers(PHY_ATK, 6, 8))]),
             ("Rattle", "Three knocks on one skull, each with {num1} extra damage. The first is always a bad one.",
              HITS, [(ENEMY, NEAREST, scene(169016))]),
             ("Chew This", "Heals the weakest comrade by {num1} and his own attack.",
              HITS, [(OWN, LOWEST, heal(9))]),
             ("Told You So", "Every blow he takes gives him {num1} morale.",
              STRUCK, [(OWN, SELF, morale(0.15))])]),
    Hero(10028, "Ithiren Hollowbough", "Green Regent",
         "He keeps the throne of the wood warm for a king who is an acorn. He has time.",
         ELF, COMMANDER, S, DUELIST, "Regent's Sword", [
             ("One Step, One Stroke", "Appears behind the enemy and strikes a certain critical blow. He gains {num1} blade attack for 12 seconds.",
              ACTIVE, [(ENEMY, NEAREST, scene(169015))]),
             ("Falling Leaves", "Hits three random foes for {num1} extra damage.",
              HITS, [(ENEMY, RANDOM_THREE, phy(11))]),
             ("Patience of Acorns", "Regains {num1} health a second for 8 seconds.",
              HITS, [(OWN, SELF, mend(7, 8))]),
             ("Regent's Measure", "His critical blows deal {num1}% of a blow more.",
              BEGINS, [(OWN, SELF, raises(MUST_KILL, 0.8))])]),
    Hero(10029, "Sennet Quill", "Painter of Mirrors",
         "She has painted herself eleven times. Two of the paintings answer letters.",
         ACADEMY, AEDILES, B, HELPER, "Silver Ink", [
             ("Self-Portrait", "Two painted likenesses of level {num1} step out and fight.",
              ACTIVE, [(OWN, SELF, summon(170000, 2, 1))]),
             ("Wet Paint", "Deals {num1} extra damage and freezes the target for 2 seconds.",
              HITS, [(ENEMY, NEAREST, energy(10)), (ENEMY, NEAREST, freeze(2))]),
             ("Erase", "Strips a random foe of every blessing and deals {num1} extra damage.",
              HITS, [(ENEMY, RANDOM_ONE, energy(8)), (ENEMY, RANDOM_ONE, clears_blessings())]),
             ("Varnish", "All comrades gain {num1} warding while she stands.",
              BEGINS, [(OWN, EVERYONE, aura(ENERGY_DEF, 16))])], female=True),
    Hero(10030, "Uncle Mould", "Somebody's Relative",
         "He came to a wake and never left. People have stopped asking whose.",
         UNDEAD, COMMANDER, D, TANK, "Damp Hands", [
             ("Family Embrace", "Hits the front row for {num1} extra damage and poisons it for {num2}.",
              ACTIVE, [(ENEMY, FRONT_ROW, phy(10)), (ENEMY, FRONT_ROW, poison(10, 6))]),
             ("Spores", "Deals {num1} extra damage and leaves two marks of rot, each worth 0.5% of full health a second.",
              HITS, [(ENEMY, NEAREST, phy(8)), (ENEMY, NEAREST, poison_mark(2, 8))]),
             ("Comfortable Chair", "Gains {num1} armour for 8 seconds.",
              HITS, [(OWN, SELF, raises(PHY_DEF, 30, 8))]),
             ("Something in the Air", "When he falls, everyone around the nearest foe is poisoned for {num1}.",
              DIES, [(ENEMY, AROUND_NEAREST, poison(100, 5))])]),
    Hero(10031, "Isaura Crane", "Guest at Every Wedding",
         "Nobody has ever invited her. The silver is always counted afterwards, and it is always short.",
         HUMAN, COMMANDER, B, SKIRMISHER, "Two Knives", [
             ("Last Dance", "Hits the weakest foe for {num1} extra damage, and always where it hurts most.",
              ACTIVE, [(ENEMY, LOWEST, phy(34).plus((20107, 1)))]),
             ("Cut Purse Strings", "Deals {num1} extra damage and takes {num2} morale.",
              HITS, [(ENEMY, NEAREST, phy(11)), (ENEMY, NEAREST, dishearten(10, 0.1))]),
             ("Behind the Curtain", "Hits a foe at the back for {num1} extra damage and silences it for 2 seconds.",
              HITS, [(ENEMY, BACK_ONE, phy(10)), (ENEMY, BACK_ONE, silence(2))]),
             ("Never on the List", "For 12 seconds she has {num1} more dodge, and each dodge gives {num2} morale.",
              BEGINS, [(OWN, SELF, scene(169017)), (OWN, SELF, raises(PHY_MISS, 3))])], female=True),
    Hero(10032, "Dhurak Stormtusk", "Chief of the High Camps",
         "Lightning struck him twice. The third time he struck first.",
         ORC, COMMANDER, A, BRAWLER, "Stone Maul", [
             ("Third Lightning", "Three blows shake the front row; each one stuns for 1 second.",
              ACTIVE, [(ENEMY, FRONT_ROW, scene(169021))]),
             ("Maul", "Deals {num1} extra damage and throws the target back.",
              HITS, [(ENEMY, NEAREST, phy(14)), (ENEMY, NEAREST, push(1))]),
             ("Thunder Belly", "Nothing can hold him for 6 seconds, and he gains {num1} blade attack.",
              HITS, [(OWN, SELF, immune(IMMUNE_CTRL, 6)), (OWN, SELF, raises(PHY_ATK, 8, 6))]),
             ("Mountain Blood", "Has {num1} more health.",
              BEGINS, [(OWN, SELF, raises(MAX_HP, 40))])]),
    Hero(10033, "Orsolf Runehand", "Smith of Small Words",
         "He can write 'no' so that a door understands it.",
         DWARF, AEDILES, A, BATTLEMAGE, "Rune Hammer", [
             ("The Word for Stone", "All comrades take {num1} less spell damage for 10 seconds and get a shield of {num2}.",
              ACTIVE, [(OWN, EVERYONE, softens(ENERGY_DAMAGE_REDUCE_PER, 0.2, 0.002, 10)), (OWN, EVERYONE, shield(12, 10))]),
             ("The Word for Fire", "Deals {num1} extra damage around the nearest foe.",
              HITS, [(ENEMY, AROUND_NEAREST, energy(10))]),
             ("The Word for Hush", "Hits the foe with the strongest spell attack for {num1} extra damage; it can't use skills for 4 seconds.",
              HITS, [(ENEMY, HIGHEST, energy(14), ENERGY_ATK), (ENEMY, HIGHEST, silence(4), ENERGY_ATK)]),
             ("The Word for No", "Ills don't stick to him, and he has {num1} more spell attack.",
              BEGINS, [(OWN, SELF, raises(ENERGY_ATK, 4)), (OWN, SELF, immune(IMMUNE_DEBUFF, -1))])]),
    Hero(10034, "The Pale Chancellor", "Treasurer to a Drowned Court",
         "The court drowned. The accounts did not, and they are still open.",
         UNDEAD, COMMANDER, S, MAGE, "Cold Ink", [
             ("Call In the Court", "Three drowned courtiers of level {num1} rise and fight for him.",
              ACTIVE, [(OWN, SELF, summon(170001, 3, 0))]),
             ("Overdue", "Deals {num1} extra damage, and the target takes {num2} more spell damage for 5 seconds.",
              HITS, [(ENEMY, NEAREST, energy(24)), (ENEMY, NEAREST, exposes(ENERGY_DAMAGE_RAISE_PER, 0.3, 5))]),
             ("Final Notice", "Three demands to one debtor, each with {num1} extra damage.",
              HITS, [(ENEMY, HIGHEST, scene(169009), MAX_HP)]),
             ("Interest", "All enemies lose {num1} warding while he stands.",
              BEGINS, [(ENEMY, EVERYONE, gloom(ENERGY_DEF, 14))])]),
]

# What a level adds, over all three primary properties, by potential; a star adds half of it again.
GROWTH = {S: 7.25, A: 6.45, B: 5.95, C: 5.5, D: 5.1}
SHARES = {ARMOR: (0.5194, 0.3256, 0.155), FIRE: (0.31, 0.51, 0.18), TECH: (0.27, 0.17, 0.56)}
START = {ARMOR: (16, 7, 8), FIRE: (11, 14, 6), TECH: (9, 6, 16)}
BODY = {  # at level 1, before the primary properties are turned into hit points and attack
    ARMOR: {"MaxHP": 304, "PhyAtk": 12, "EnergyAtk": 11, "PhyDef": 17, "EnergyDef": 2, "PhyCrit": 3},
    FIRE: {"MaxHP": 262, "PhyAtk": 17, "EnergyAtk": 8, "PhyDef": 11, "EnergyDef": 2, "PhyCrit": 60},
    TECH: {"MaxHP": 236, "PhyAtk": 8, "EnergyAtk": 19, "PhyDef": 8, "EnergyDef": 9, "PhyCrit": 0},
}
GRADES = {  # what one step of a grade gives, times the grade's number
    ARMOR: {"MaxHPUp": 45.3, "PhyAtkUp": 1.9, "PhyDefUp": 4, "EnergyDefUp": 7.2},
    FIRE: {"MaxHPUp": 34, "PhyAtkUp": 3.1, "PhyDefUp": 3, "EnergyDefUp": 5},
    TECH: {"MaxHPUp": 30, "EnergyAtkUp": 3.1, "PhyDefUp": 2.4, "EnergyDefUp": 6},
}
GRADE_BONUSES = ["MaxHPUp", "PhyAtkUp", "EnergyAtkUp", "PhyDefUp", "EnergyDefUp", "PhyCritUp", "EnergyCritUp",
                 "CritHurtUp", "DuctileUp", "PhyHitUp", "EnergyHitUp", "PhyMissUp", "EnergyMissUp", "ParryUp",
                 "DeParryUp", "BackUp", "DeBackUp", "MustKillUp", "DeMustKillUp", "MoraleUp", "MoraleRestoreUp",
                 "HPRestoreUp", "Blood", "AttackSpeedUp", "PhyPenetrationUp", "EnergyPenetrationUp"]
PROPERTIES = ["Armor", "Fire", "Tech", "MaxHP", "PhyAtk", "EnergyAtk", "PhyDef", "EnergyDef", "PhyCrit", "EnergyCrit",
              "Ductile", "PhyHit", "EnergyHit", "PhyMiss", "EnergyMiss", "Parry", "DeParry", "Back", "DeBack",
              "MustKill", "DeMustKill", "Morale", "MoraleRestore", "HPRestore", "Blood", "AttackSpeed",
              "PhyPenetration", "EnergyPenetration"]
HATE = {FRONT: 950, MIDDLE: 650, BACK: 350}  # the highest of a row stands in its middle
RANGE = {FRONT: 2, MIDDLE: 6, BACK: 10}

# The group of this number serves a hero with as many unlocked skills.
INIT_CYCLE, COMBAT_CYCLE = "0,0=0=2,0=3=2,0=3=2", "0,0=0=0=2,0=0=3=0=2,0=0=3=0=2"


def first_skill(hero):
    return 150002 + 4 * HEROES.index(hero)


def growth(hero, star):
    """What a level adds to armour, fire and tech at this star."""
    prop = hero.fighter[2]
    parts = [GROWTH[hero.potential] * share for share in SHARES[prop]]
    if hero.id == 10000:
        parts = [3.35, 2.1, 1.0]
    given = {(10000, 3): (6.69, 4.2, 2.0), (10000, 5): (10.03, 6.3, 3.0)}
    return given.get((hero.id, star)) or tuple(round(part * (1 + star) / 2, 2) for part in parts)


def fighter_row(hero):
    career, attack, prop, place = hero.fighter
    values = dict.fromkeys(PROPERTIES, 0) | BODY[prop] | dict(zip(("Armor", "Fire", "Tech"), START[prop]))
    values |= {"PhyHit": 95, "EnergyHit": 95, "AttackSpeed": 1}
    if career == DEF and hero.id != 10000:
        values |= {"Parry": 8, "Back": 10}
    if place == FRONT and hero.id != 10000:
        values["Morale"] = 60  # or it falls before it has cast once
    if place == MIDDLE and prop == FIRE:
        values |= {"PhyMiss": 60, "AttackSpeed": 1.1}
    if career == ASSIST:
        values |= {"Morale": 30, "MoraleRestore": 10}
    first = first_skill(hero)
    return {
        "HeroID": hero.id, "CareerType": career, "AtkType": attack, "PropType": prop, "PosType": place,
        "Sex": int(hero.female), "Hate": 955 if hero.id == 10000 else HATE[place] + 40 - HEROES.index(hero),
        **values, "Range": RANGE[place], "NormalSkillID": 158000 + hero.id - 10000,
        "SkillID1": first, "SkillID2": first + 1, "SkillID3": first + 2, "SkillID4": first + 3,
        "InitCycle": INIT_CYCLE, "CombatCycle": COMBAT_CYCLE, "TroopsSkillID": None,
        "TroopSkillID1": 156000 + prop if hero.id >= 10010 else None,  # the first five are still learning to lead
    }


def grade_rows(hero):
    given = {311: {"MaxHPUp": 226, "PhyAtkUp": 27, "PhyDefUp": 20, "EnergyDefUp": 36},
             312: {"MaxHPUp": 272, "PhyAtkUp": 11, "PhyDefUp": 24, "EnergyDefUp": 43},
             313: {"MaxHPUp": 317, "PhyAtkUp": 13, "PhyDefUp": 28, "EnergyDefUp": 50},
             314: {"MaxHPUp": 362, "PhyAtkUp": 15, "PhyDefUp": 32, "EnergyDefUp": 57}}
    for grade in range(GREEN, PURPLE_IV + 1):
        bonuses = {name: int(step * (grade - 306)) for name, step in GRADES[hero.fighter[2]].items()}
        if grade == GREEN:  # the first step is felt
            attack = "EnergyAtkUp" if hero.fighter[1] == ENERGY else "PhyAtkUp"
            bonuses[attack] = bonuses.get(attack, 0) + 18
        if hero.id == 10000:
            bonuses = given.get(grade, bonuses)
        yield grade, bonuses


def write_skills(book):
    for hero in HEROES:
        hit = 160001 if hero.fighter[1] == ENERGY else 160000
        book.add(158000 + hero.id - 10000, (hero.weapon, None, ATTACKS, [(ENEMY, NEAREST, hit)]), levels=1)
        for slot, skill in enumerate(hero.skills, 1):
            book.add(first_skill(hero) + slot - 1, skill, slot)


def fighters():
    return [fighter_row(hero) for hero in HEROES]


def orders():
    return [{"HeroID": hero.id, "OrderLv": grade} | dict.fromkeys(GRADE_BONUSES, 0) | bonuses
            for hero in HEROES for grade, bonuses in grade_rows(hero)]


def stars():
    return [{"HeroID": hero.id, "StarLv": star, **dict(zip(("ArmorUp", "FireUp", "TechUp"), growth(hero, star))),
             "Potential": hero.potential} for hero in HEROES for star in range(1, 6)]
