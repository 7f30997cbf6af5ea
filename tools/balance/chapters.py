"""The thirteen chapters of the hero trials: places, creatures and the six who hold each of them.

A creature is (name, line, picture), the picture a file of the art package under `portraits/`. Every chapter has two kinds
of fighters, marksmen, casters, a brute and a pest. Its six captains are met three times each, the last of them last.
"""

from dataclasses import dataclass


@dataclass
class Chapter:
    name: str
    about: str
    castle: int  # opens at this castle level
    levels: tuple
    creatures: list
    captains: list
    places: list  # eighteen


CHAPTERS = [
    Chapter("The Near Wood", "It begins where the washing lines end.", 1, (1, 8), [
        ("Woodland Robber", "Robs the wood too: his fire is somebody's fence.", "humans/bandit"),
        ("Runaway Spearman", "Ran from the army. Kept the spear.", "humans/spearman"),
        ("Robber Bowman", "Shoots at hats. Sometimes he misses the hat.", "humans/bowman"),
        ("Hedge Wizard", "Knows two spells and a card trick.", "humans/dark-adept"),
        ("Angry Boar", "Nobody has asked what it is angry about.", "monsters/woodland_boar"),
        ("Cellar Rat", "Grew up on good cheese.", "monsters/giant-rat")], [
        ("Big Perrin", "Collects the bridge toll. There is no bridge.", "humans/thug"),
        ("Grey Tessa", "Never seen twice by the same guard.", "humans/outlaw+female"),
        ("Old Tusker", "The boar that other boars are angry about.", "monsters/woodland_boar"),
        ("Cross-Eyed Jory", "Hits whatever stands beside his target.", "humans/longbowman"),
        ("Madam Nettle", "Sells potions, then sells the cure.", "humans/dark-adept+female"),
        ("Captain Sorrel", "Was a real captain once, and still keeps the drum.", "humans/master-at-arms")],
        ["Washing Line", "Broken Stile", "Tusker's Wallow", "Charcoal Pits", "Hollow Oak", "Tollgate Without a Bridge",
         "Bramble Lane", "Cheese Cellar", "Boar Run", "Leaning Milestone", "Foxglove Hollow", "Jory's Perch", "Wet Camp",
         "Stolen Orchard", "Nettle's Kitchen", "Drummer's Path", "Palisade", "The Captain's Fire"]),
    Chapter("The Fen Road", "A road, on good days.", 2, (8, 15), [
        ("Fen Goblin", "Short, damp and numerous.", "goblins/spearman"),
        ("Goblin Impaler", "The long spear is his brother's.", "goblins/impaler"),
        ("Reed Slinger", "Throws whatever the fen gives him.", "merfolk/hunter"),
        ("Marsh Witch", "Boils frogs. The frogs complain in verse.", "humans/necromancer+female"),
        ("Mud Crawler", "Mostly road.", "monsters/giant-mudcrawler"),
        ("Fen Wolf", "Learned to swim. Didn't learn to share.", "wolves/wolf-dark")], [
        ("Snaggle", "Lost one tooth in every fight and kept count.", "goblins/rouser"),
        ("Sister Newt", "Sings travellers off the path.", "merfolk/enchantress"),
        ("The Ferry Eater", "Three ferries so far.", "monsters/crocodile"),
        ("Wolf-Mother Igga", "Her wolves eat first, and at the table.", "goblins/wolf-rider"),
        ("The Bog Lantern", "Shows the way. Not yours.", "monsters/fire_guardian"),
        ("King Snaggle the Second", "The first one is under the road.", "goblins/direwolver")],
        ["Last Dry Stone", "Plank Walk", "Ferry Landing", "Frog Chorus", "Sunken Cart", "Eater's Pool", "Reed Maze",
         "Peat Diggings", "Three Lost Ferries", "Goblin Toll", "Lantern Row", "Wolf Islet", "Drowned Inn", "Witch's Kettle",
         "Crooked Dyke", "Drum Marsh", "Stilt Village", "The Wet Throne"]),
    Chapter("The Salt Flats", "Nothing grows here but the distance.", 4, (15, 22), [
        ("Salt Nomad", "Owns a camel, a blade and an opinion.", "humans/javelineer"),
        ("Flat Raider", "Came for water. Will take the flask.", "orcs/grunt-3"),
        ("Dune Archer", "Shoots by the sound of your boots.", "orcs/archer"),
        ("Mirage Caller", "Only half of what he shows you is there.", "humans/mage-red"),
        ("Rock Scorpion", "Was the rock you sat on.", "monsters/scorpion-rock"),
        ("Fire Ant", "One is a nuisance. There is never one.", "monsters/fire_ant")], [
        ("Sting-Aunt", "Nurses her sting like a grudge.", "monsters/scorpion"),
        ("Hargash the Dry", "Hasn't had a drink since spring and wants yours.", "orcs/slayer"),
        ("The Salt Widow", "Married a mirage. It left her the house.", "humans/mage-arch+female"),
        ("The Ant Queen", "Nobody leaves her table hungry.", "monsters/giant_ant"),
        ("Two-Shadow Rafe", "One of the shadows has a knife.", "humans/assassin"),
        ("Old Pincer", "The flats belong to it. It has checked.", "monsters/scorpion-elder")],
        ["Last Tree", "Cracked Pan", "Sting-Aunt's Rock", "Camel Bones", "Dry Well", "Widow's House", "White Glare",
         "Ant Road", "Salt Pillars", "Raider Camp", "Broken Caravan", "Queen's Pantry", "Mirror Lake", "Lost Milestone",
         "Two Shadows", "Hot Stones", "Pincer's Larder", "Noon"]),
    Chapter("Nine Wells", "Eight of them are dry. The ninth is guarded.", 6, (22, 29), [
        ("Well Warden", "Guards a dry well out of habit.", "humans/halberdier"),
        ("Sand Duellist", "Bows, strikes, bows.", "humans/duelist"),
        ("Roof Slinger", "Knows every roof in nine villages.", "humans/trapper"),
        ("Bottled Wind", "Someone left it uncorked.", "monsters/jinn"),
        ("Brass Scarab", "Rolls what it finds. It found a cart.", "monsters/scarab"),
        ("Sand Serpent", "The rope you were about to pick up.", "nagas/dirkfang")], [
        ("Captain Ladle", "Decides who drinks.", "humans/sergeant"),
        ("The Cork", "Keeps the wind in. Mostly.", "dunefolk/herbalist"),
        ("Brassback", "Rolled a temple forty miles. Nobody knows why.", "monsters/scarab"),
        ("Dame Sirocco", "Enters through keyholes.", "humans/mage-silver+female"),
        ("The Eighth Warden", "His well dried up on his watch. He hasn't slept since.", "humans/royal-guard"),
        ("A Wish Gone Wrong", "It was supposed to be a pony.", "monsters/jinn")],
        ["First Well", "Rope Market", "Second Well", "Rooftops", "Third Well", "Scarab Track", "Fourth Well", "Shuttered Street",
         "Fifth Well", "Bottle Cellar", "Sixth Well", "Sirocco's Door", "Seventh Well", "Cistern", "Eighth Well",
         "Warden's Post", "Mint Garden", "Ninth Well"]),
    Chapter("The Wet Cemetery", "The Long Rain dug it up and nobody put it back.", 9, (29, 36), [
        ("Loose Skeleton", "Held together by stubbornness.", "undead/skeleton"),
        ("Grave Axe", "Buried with his axe. A mistake.", "undead/deathblade"),
        ("Bone Archer", "Uses ribs. Not always his own.", "undead/banebow"),
        ("Weeping Shade", "Nobody remembers why, the shade least of all.", "undead/ghost"),
        ("Ghoul", "Polite. Washes before meals.", "undead/ghoul"),
        ("Belfry Bat", "Misses the bell.", "monsters/bat")], [
        ("The Sexton", "Digs at night, fills at dawn, is paid by neither.", "humans/peasant"),
        ("Miss Hollow", "Waited at the altar. Is still waiting.", "undead/shadow"),
        ("Fat Gregor", "Ate the wake.", "undead/ghoul"),
        ("The Rib Collector", "Has two hundred and is missing one.", "undead/skeleton"),
        ("The Other Sexton", "They don't speak.", "humans/necromancer"),
        ("The Tenant of Row Nine", "Pays his rent in visitors.", "undead/revenant")],
        ["Lych Gate", "Row One", "Open Grave", "Leaning Angel", "Row Three", "Gregor's Table", "Yew Walk", "Flooded Crypt",
         "Row Five", "Bat Belfry", "Bone Shed", "Unpaid Tomb", "Row Seven", "Chapel of Drips", "Altar", "Row Eight",
         "Iron Railing", "Row Nine"]),
    Chapter("Bellringer's Hill", "When the bell rings, count your men.", 11, (36, 43), [
        ("Drowned Guard", "Still on duty. Nobody relieved him.", "undead/revenant"),
        ("Bell Cultist", "Deaf, and the better for it.", "humans/footpad"),
        ("Black Quarrel", "A crossbow with someone attached.", "humans/trapper"),
        ("Chorister", "Three notes. The third one hurts.", "humans/dark-adept"),
        ("Rope Giant", "Pulls the bell. Pulls other things.", "monsters/ogre"),
        ("Dread Bat", "Heard the bell once and never left.", "monsters/bat-dread")], [
        ("Brother Clapper", "Head like a bell, inside too.", "humans/ruffian"),
        ("The Soprano", "Windows fear her.", "humans/necromancer+female"),
        ("The Rope Twins", "One giant. Two opinions.", "monsters/young-ogre"),
        ("Verger Crake", "Keeps the keys of doors that drowned.", "humans/thief"),
        ("The Low Note", "You feel it before you hear it.", "undead/spectre"),
        ("The Bellringer", "Every stroke is a name. He is looking at you.", "undead/death-knight")],
        ["Foot of the Hill", "First Toll", "Pilgrim Steps", "Dumb Chapel", "Broken Glass", "Giant's Rope", "Verger's Lodge",
         "Second Toll", "Choir Stalls", "Candle Store", "Whisper Gallery", "Locked Door", "Tower Yard", "Third Toll",
         "Ringing Room", "Stair of Names", "Bell Frame", "The Bell"]),
    Chapter("The White Pass", "Closed from autumn to spring, and in summer for repairs.", 13, (43, 50), [
        ("Frost Clansman", "Thinks this is mild.", "humans/swordsman-2"),
        ("Ice Troll", "Thaws in a temper.", "trolls/troll"),
        ("Snow Stalker", "Three arrows, three prints, no noise.", "humans/huntsman"),
        ("Winter Shaman", "Hums, and the kettle freezes.", "trolls/troll-shaman"),
        ("White Ape", "Its mother is behind you.", "monsters/yeti"),
        ("Pale Wolf", "The snow with teeth in it.", "wolves/wolf-great")], [
        ("Frostbeard Olm", "The beard went first.", "dwarves/ulfserker"),
        ("Hums-to-Ice", "Knows a song for every avalanche.", "trolls/troll-shaman"),
        ("The Mother of Apes", "You met her children.", "monsters/yeti"),
        ("Sledge-Thief Una", "Your sledge is very fast with her on it.", "humans/footpad+female"),
        ("Icicle", "Patient, and directly above.", "monsters/big-icemonax"),
        ("The Toll of the Pass", "Takes one in ten. You may choose the ten.", "trolls/troll-hero")],
        ["Snow Gate", "Frozen Ford", "Sledge Yard", "Cairn of Gloves", "Blue Cleft", "Ape Ledge", "Una's Slide", "Hanging Ice",
         "Warm Cave", "Wolf Line", "White Steps", "Icicle Hall", "Quiet Slope", "Loud Slope", "Hut of No One", "Troll Bridge",
         "The Narrow", "Top of the Pass"]),
    Chapter("The Long Winter Camp", "They came for one season. That was nine seasons ago.", 16, (50, 57), [
        ("Camp Grunt", "Chops wood, heads and wood.", "orcs/grunt"),
        ("Winter Blade", "Sharpens it against the cold.", "orcs/warrior"),
        ("Camp Crossbow", "Shoots from bed.", "orcs/crossbowman"),
        ("Smoke Reader", "Today the smoke says: you.", "goblins/rouser-2"),
        ("Cook's Ogre", "Stirs the pot. Is not allowed to taste.", "monsters/ogre"),
        ("Sled Wolf", "Retired from pulling. Kept the biting.", "wolves/wolf-red")], [
        ("The Cook", "Everyone is afraid of the Cook.", "orcs/grunt-5"),
        ("One More Winter", "Says so every spring.", "orcs/grunt-6"),
        ("Ladle-Breaker", "The pot was full.", "monsters/young-ogre"),
        ("Grenna Longwatch", "Hasn't blinked since the last thaw.", "orcs/slurbow"),
        ("Smoke-in-Eyes", "Reads fires. Starts them to have something to read.", "orcs/assassin"),
        ("Warlord Urn", "Carries his father's ashes into battle and throws them.", "orcs/warlord")],
        ["Outer Fires", "Wood Line", "Kitchen", "Frozen Latrine", "Drill Yard", "The Great Pot", "Longwatch Post", "Dog Pits",
         "Ninth Winter's Stone", "Smoke Hut", "Boot Market", "Broken Ladle", "Shield Wall", "Armoury", "Drum Hall",
         "Ash Walk", "Chief's Row", "Urn's Tent"]),
    Chapter("The Drowned Wood", "The tops of the trees make a fair road.", 18, (57, 64), [
        ("Naga Guard", "Stands where the water ends. It moves.", "nagas/fighter"),
        ("Treetop Triton", "Climbed up with the flood and liked the view.", "merfolk/triton"),
        ("Net Thrower", "Throws first, looks later.", "merfolk/netcaster"),
        ("Drowned Singer", "The bubbles carry the tune.", "merfolk/priestess"),
        ("Walking Willow", "Weeps. On you, then at you.", "woses/wose"),
        ("Cuttlefish", "Signs its work.", "monsters/cuttlefish")], [
        ("The Fishmonger", "Sells what it catches. It caught a ship.", "monsters/deep-tentacle"),
        ("Lady Undertow", "Holds your hand and doesn't let go.", "merfolk/enchantress"),
        ("Old Willow", "Remembers being dry, and who to blame.", "woses/ancient-wose"),
        ("The Ring Caster", "Throws rings. Wear one and you are his.", "nagas/naga-ringcaster"),
        ("Mossback", "An island until this morning.", "monsters/sea-serpent"),
        ("The King of Carp", "Rules by staying exactly where he is.", "monsters/water-serpent")],
        ["Jetty of Branches", "Bird's Nest", "Fish Market", "Hanging Nets", "Mirror Pool", "Willow Door", "Singing Reeds",
         "Crown of an Oak", "Undertow", "Ring Throw", "Sunk Belltower", "New Island", "Mangrove Hall", "Pearl Steps",
         "Blind Channel", "Green Dark", "Carp Court", "The Deep Root"]),
    Chapter("The Old Bough", "Elves who stopped answering letters.", 20, (64, 71), [
        ("Silent Blade", "Has said nothing for a century. Nothing needed saying.", "elves/fighter"),
        ("Bough Rider", "The stag chose him.", "elves/scout"),
        ("Leaf Archer", "The arrow left before you came.", "elves/marksman"),
        ("Briar Sorceress", "Her garden has teeth.", "elves/sorceress"),
        ("Bough Gryphon", "Nests on shields.", "monsters/gryphon"),
        ("Hunting Falcon", "Brings back one eye at a time.", "monsters/falcon")], [
        ("The Gardener", "Prunes.", "elves/druid"),
        ("Letter Unopened", "He guards the post. All of it.", "elves/captain"),
        ("Feather-of-Iron", "The gryphon that teaches gryphons.", "monsters/gryphon"),
        ("Silence-on-Tuesday", "Fights the other days too.", "elves/ranger+female"),
        ("The Lady of Briars", "Roses at the door, thorns on the stairs.", "elves/shyde"),
        ("The Acorn's Uncle", "Means to be king until the acorn is ready. Then longer.", "elves/lord")],
        ["Green Gate", "Letterbox", "Rope Walk", "Pruned Avenue", "Falcon Mews", "Iron Nest", "Whispering Stair", "Dew Baths",
         "Unread Library", "Tuesday", "Stag Court", "Rose Steps", "Thorn Steps", "Moon Platform", "Regent's Chair",
         "Acorn Nursery", "High Branch", "The Uncle's Hall"]),
    Chapter("The Court Below", "The drowned court still sits. Bring papers.", 22, (71, 78), [
        ("Drowned Footman", "Opens the door. Closes it behind you.", "undead/skeleton"),
        ("Court Duellist", "You have insulted him by breathing.", "undead/draug"),
        ("Royal Archer", "Missed the king once. Only once.", "undead/banebow"),
        ("Clerk of Drips", "Everything in three copies.", "undead/lich"),
        ("Tax Collector", "Takes an arm.", "undead/ghoul"),
        ("Palace Wraith", "Late for supper since the flood.", "undead/wraith")], [
        ("The Usher", "You are not on the list. Nobody is.", "undead/revenant"),
        ("Madam Secretary", "Writes down your last words beforehand.", "undead/spectre"),
        ("The Royal Taster", "Poisoned every day for forty years. Likes it now.", "undead/ghoul"),
        ("The Fencing Master", "Lesson one is also the last.", "undead/draug"),
        ("The Keeper of the Seal", "The seal is a seal. It bites.", "undead/nightgaunt"),
        ("The King's Portrait", "Better likeness than the king.", "undead/ancient-lich")],
        ["Servants' Stair", "Cloakroom", "Queue", "Longer Queue", "Ministry of Drips", "Tasting Room", "Duelling Gallery",
         "Archive A", "Archive Z", "Ballroom", "Orchestra Pit", "Seal Basin", "Nursery", "Guard Room", "Mirror Hall",
         "Antechamber", "Throne Room", "Behind the Throne"]),
    Chapter("The Chancellor's Vault", "The books are balanced. The floor is not.", 25, (78, 86), [
        ("Vault Guard", "Bolted to the door. By choice.", "humans/iron-mauler"),
        ("Debtor", "Working it off.", "undead/deathblade"),
        ("Bolt Thrower", "Part of the wall until it isn't.", "dwarves/dragonguard"),
        ("Auditor", "Found a mistake. You.", "undead/lich"),
        ("Coin Golem", "Worth more than your army.", "dwarves/sentinel"),
        ("Purse Spider", "Keeps her savings in you.", "monsters/giant-spider")], [
        ("The Doorman", "A door that took up fighting.", "humans/heavy-infantry"),
        ("Compound Interest", "Gets worse the longer you wait.", "undead/shadow"),
        ("Aunt Eight", "Eight legs, eight keys, no patience.", "monsters/giant-spider"),
        ("The Goldsmith", "Hits thumbs. Not his own.", "dwarves/runemaster"),
        ("The Last Auditor", "Nobody has ever audited him twice.", "undead/ancient-lich"),
        ("The Balance", "Two pans, one blade.", "undead/death-knight")],
        ["Letter Slot", "Doormat", "First Lock", "Coin Stair", "Counting Room", "Second Lock", "Web of Savings", "Scales",
         "Third Lock", "Debtors' Row", "Bullion Lift", "Fourth Lock", "Quiet Ledger", "Loud Ledger", "Fifth Lock",
         "Golem Yard", "Red Ink", "The Balance"]),
    Chapter("The Glass Desert", "Something breathed on the sand, once.", 28, (86, 95), [
        ("Glass Drake", "See-through until the sun sets.", "drakes/fighter"),
        ("Ash Warden", "Guards the place where something was.", "drakes/warden"),
        ("Sky Spear", "Comes down point first.", "drakes/glider"),
        ("Flame Speaker", "One word. It is 'no'.", "drakes/flameheart"),
        ("Molten Brute", "Still setting.", "drakes/enforcer"),
        ("Cinder Wraith", "A campfire that got away.", "monsters/fire_wraith_A")], [
        ("Shard", "All edge.", "drakes/clasher"),
        ("The Kiln", "Was a hill. Is an oven.", "drakes/inferno"),
        ("The Burnt Ferryman", "The river is gone. He isn't.", "monsters/fire_guardian"),
        ("Mirror-Wing", "Beautiful. Look away.", "drakes/hurricane"),
        ("The Second Breath", "It was holding it.", "drakes/burner"),
        ("What Breathed on the Sand", "It remembers the taste of the old kingdom.", "monsters/fire-dragon")],
        ["Edge of the Glass", "Bright Steps", "Shard Field", "Sleeping Kiln", "Ferry Without River", "Hot Door", "Mirror Dune",
         "Cracked Sky", "Wing Shadow", "Melted Gate", "Slag Road", "Open Kiln", "White Noon", "Red Noon", "Second Breath",
         "Bones of a Hill", "The Long Claw", "The Breath"]),
]

for chapter in CHAPTERS:
    assert len(chapter.places) == 18 and len(chapter.captains) == 6 and len(chapter.creatures) == 6, chapter.name
