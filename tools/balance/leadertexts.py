"""The texts of what heroes learn as leaders, and of the equipment and materials that trial heroes grow with."""

import json

from leaders import ACTIVE, COMPANY, OWN, SLOT_SKILLS, TREES
from tables import phrase, project, texts

# In the place of %d stands the skill's number or range, which the screens know.
WORDS = {"en_us": ("{} +%d.", "{} +%d while enough of one kind march together.", "{} +%d for an hour."),
         "arab": ("{} +%d.", "{} +%d حين يزحف ما يكفي من نوع واحد معًا.", "{} +%d لمدة ساعة."),
         "zh_cn": ("{}+%d。", "同类部队足够多时，{}+%d。", "{}+%d，持续一小时。"),
         "cht": ("{}+%d。", "同類部隊足夠多時，{}+%d。", "{}+%d，持續一小時。")}

MATERIALS = {
    "en_us": ("Spent to raise a trial hero to the next rank.", "Spent to raise the equipment of a trial hero to the next rank.",
              ["Bread Crust", "Plain Ribbon", "Field Flask", "Silver Ribbon", "Honey Cake", "Captain's Map",
               "Golden Ribbon", "Old Wine", "Marshal's Map"],
              ["Iron Scrap", "Leather Strap", "Iron Rivet", "Waxed Strap", "Steel Rivet", "Blue Enamel",
               "Silk Strap", "Star Rivet", "Violet Enamel"]),
    "arab": ("يُصرف لرفع رتبة بطل التجارب.", "يُصرف لرفع رتبة عتاد بطل التجارب.",
             ["كسرة خبز", "شريط بسيط", "قارورة الميدان", "شريط فضي", "كعكة العسل", "خريطة النقيب", "شريط ذهبي", "نبيذ معتق", "خريطة المشير"],
             ["خردة حديد", "حزام جلد", "برشام حديد", "حزام مشمّع", "برشام فولاذ", "مينا زرقاء", "حزام حرير", "برشام النجمة", "مينا بنفسجية"]),
    "zh_cn": ("用于提升试炼英雄的品阶。", "用于提升试炼英雄装备的品阶。",
              ["面包皮", "素丝带", "行军水壶", "银丝带", "蜂蜜蛋糕", "队长地图", "金丝带", "陈年佳酿", "元帅地图"],
              ["碎铁", "皮带", "铁铆钉", "蜡皮带", "钢铆钉", "蓝珐琅", "丝绸束带", "星铆钉", "紫珐琅"]),
    "cht": ("用於提升試煉英雄的品階。", "用於提升試煉英雄裝備的品階。",
            ["麵包皮", "素絲帶", "行軍水壺", "銀絲帶", "蜂蜜蛋糕", "隊長地圖", "金絲帶", "陳年佳釀", "元帥地圖"],
            ["碎鐵", "皮帶", "鐵鉚釘", "蠟皮帶", "鋼鉚釘", "藍琺瑯", "絲帶扣", "星鉚釘", "紫琺瑯"]),
}
# By kind, for heroes of armour, of fire and of craft.
PIECES = {
    "en_us": {50: "Bulwark Axe;Quick Blade;Ash Wand", 51: "Pot Helm;Hunter's Hood;Reading Cap", 52: "Plated Coat;Studded Jerkin;Star Robe",
              53: "Iron Boots;Soft Boots;Sandals of the Dunes", 54: "Bear Tooth;Hawk Feather;Moon Drop", 55: "Ring of the Wall;Ring of the Chase;Ring of the Lamp"},
    "arab": {50: "فأس الحصن;النصل السريع;عصا الدردار", 51: "خوذة القدر;قلنسوة الصياد;قبعة القراءة", 52: "معطف مصفح;سترة مرصعة;رداء النجوم",
             53: "أحذية حديدية;أحذية ناعمة;صنادل الكثبان", 54: "ناب الدب;ريشة الصقر;قطرة القمر", 55: "خاتم السور;خاتم المطاردة;خاتم المصباح"},
    "zh_cn": {50: "壁垒之斧;疾风之刃;梣木法杖", 51: "锅形盔;猎人兜帽;读书帽", 52: "板甲外衣;铆钉皮衣;星辰长袍",
              53: "铁靴;软靴;沙丘凉鞋", 54: "熊牙;鹰羽;月滴", 55: "城墙指环;追猎指环;明灯指环"},
    "cht": {50: "壁壘之斧;疾風之刃;梣木法杖", 51: "鍋形盔;獵人兜帽;讀書帽", 52: "板甲外衣;鉚釘皮衣;星辰長袍",
            53: "鐵靴;軟靴;沙丘涼鞋", 54: "熊牙;鷹羽;月滴", 55: "城牆指環;追獵指環;明燈指環"},
}
WEARERS = {
    "en_us": ("Heroes of steel wear it in trials and in the arena.", "Heroes of fire wear it in trials and in the arena.",
              "Heroes of craft wear it in trials and in the arena."),
    "arab": ("يلبسه أبطال الفولاذ في التجارب والحلبة.", "يلبسه أبطال النار في التجارب والحلبة.", "يلبسه أبطال الصنعة في التجارب والحلبة."),
    "zh_cn": ("钢系英雄在试炼和竞技场中穿戴。", "火系英雄在试炼和竞技场中穿戴。", "技系英雄在试炼和竞技场中穿戴。"),
    "cht": ("鋼系英雄在試煉和競技場中穿戴。", "火系英雄在試煉和競技場中穿戴。", "技系英雄在試煉和競技場中穿戴。"),
}
BADGE = {"en_us": "Company Badge", "arab": "شارة السرية", "zh_cn": "连队徽章", "cht": "連隊徽章"}
MATERIAL_IDS = [0, 1000, 1001, 2000, 2001, 2002, 3000, 3001, 3002]


def skills():
    """Skill: its English name, what it raises, which of the descriptions fits."""
    found = {skill: (name, addition, 0) for tree in TREES.values() for skill, (name, addition, _) in tree.items()}
    found |= {skill: (entry[0], entry[1], 0) for skill, entry in SLOT_SKILLS.items()}
    found |= {skill: (entry[0], entry[1], 1) for skill, entry in COMPANY.items()}
    found |= {skill: (entry[0], entry[1], 2) for skill, entry in ACTIVE.items()}
    found |= {44800 + hero: (name, addition, 0) for hero, (name, addition) in OWN.items()}
    return found


def generate():
    for language, patterns in WORDS.items():
        additions = json.loads((project / f"data/text/{language}/additions.json").read_text())
        found = {}
        for skill, (name, addition, pattern) in sorted(skills().items()):
            if said := phrase(name, language):
                found[f"name.{skill}"] = said
            found[f"des.{skill}"] = patterns[pattern].format(additions[f"name.{addition}"])
        heroes, pieces, hero_names, piece_names = MATERIALS[language]
        for first, about, names in ((320300, heroes, hero_names), (320000, pieces, piece_names)):
            for offset, name in zip(MATERIAL_IDS, names):
                found |= {f"name.{first + offset}": name, f"des.{first + offset}": about}
        for kind, names in PIECES[language].items():
            for family, name in enumerate(names.split(";")):
                piece = 10000 * (100 + kind) + 1000 * family
                found |= {f"name.{piece}": name, f"des.{piece}": WEARERS[language][family]}
        found["name.89000"] = BADGE[language]  # raises troops of the trials
        texts("leader_skills", found, language)
