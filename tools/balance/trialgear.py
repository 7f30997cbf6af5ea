"""What the equipment of the trials, its materials and the troop trials are called, in every language."""

from tables import texts
from tasks import LANGUAGES
from troops import TRIAL_CHAPTERS, TRIAL_ZONES

# Pieces by kind and by whom they suit: fighters, marksmen, casters.
GEAR = {
    1500000: [("Broad Sword", "阔剑", "闊劍", "سيف عريض"), ("Yew Bow", "紫杉弓", "紫杉弓", "قوس من الطقسوس"), ("Rowan Staff", "花楸木杖", "花楸木杖", "عصا من الغبيراء")],
    1510000: [("Iron Helm", "铁盔", "鐵盔", "خوذة حديدية"), ("Leather Hood", "皮兜帽", "皮兜帽", "قلنسوة جلدية"), ("Pointed Hat", "尖顶帽", "尖頂帽", "قبعة مدببة")],
    1520000: [("Plate Coat", "板甲", "板甲", "درع صفائحي"), ("Ring Mail", "环甲", "環甲", "درع حلقي"), ("Lined Robe", "夹里长袍", "夾裡長袍", "رداء مبطن")],
    1530000: [("Tower Shield", "塔盾", "塔盾", "ترس كبير"), ("Buckler", "小圆盾", "小圓盾", "ترس صغير"), ("Book of Charms", "护符书", "護符書", "كتاب التمائم")],
    1540000: [("Nailed Boots", "铁钉靴", "鐵釘靴", "حذاء مسمّر"), ("Soft Boots", "软靴", "軟靴", "حذاء لين"), ("Felt Slippers", "毡鞋", "氈鞋", "خف من اللباد")],
    1550000: [("Iron Ring", "铁戒指", "鐵戒指", "خاتم حديدي"), ("Archer's Ring", "弓手扳指", "弓手扳指", "خاتم الرامي"), ("Glass Ring", "琉璃戒指", "琉璃戒指", "خاتم زجاجي")],
}
ABOUT_GEAR = ("For heroes in the trials. It grows with its wearer.", "英雄在试炼中使用，会随佩戴者一起成长。", "英雄在試煉中使用，會隨佩戴者一起成長。",
              "للأبطال في التجارب. تنمو مع حاملها.")

MATERIALS = {
    320000: ("Lamp Oil", "灯油", "燈油", "زيت المصباح"), 321000: ("Grip Leather", "握把皮", "握把皮", "جلد المقبض"), 321001: ("Copper Rivets", "铜铆钉", "銅鉚釘", "براشيم نحاسية"),
    322000: ("Temper Salt", "淬火盐", "淬火鹽", "ملح السقاية"), 322001: ("Gilt Wire", "镀金丝", "鍍金絲", "سلك مذهب"), 322002: ("Bone Inlay", "骨镶片", "骨鑲片", "تطعيم عظمي"),
    323000: ("Starmetal Filings", "星铁屑", "星鐵屑", "برادة معدن النجوم"), 323001: ("Rune Wax", "符文蜡", "符文蠟", "شمع الرونات"), 323002: ("Heartwood Peg", "心材楔", "心材楔", "وتد من قلب الخشب"),
}
BADGES = {
    320300: ("Plain Ribbon", "素绶带", "素綬帶", "شريط بسيط"), 321300: ("Drill Sash", "操练肩带", "操練肩帶", "وشاح التدريب"), 321301: ("Field Badge", "野战徽章", "野戰徽章", "شارة الميدان"),
    322300: ("Marching Order", "行军令", "行軍令", "أمر المسير"), 322301: ("Silver Cord", "银穗带", "銀穗帶", "حبل فضي"), 322302: ("Wound Stripe", "战伤条", "戰傷條", "شريط الجرحى"),
    323300: ("Captain's Whistle", "队长哨", "隊長哨", "صافرة القائد"), 323301: ("Banner Scrap", "军旗残片", "軍旗殘片", "قطعة راية"), 323302: ("King's Letter", "国王手书", "國王手書", "رسالة الملك"),
}
ABOUT_MATERIAL = ("Raises equipment of the trials. Found there, too.", "用于提升试炼装备，也在试炼中获得。", "用於提升試煉裝備，也在試煉中獲得。",
                  "ترفع عتاد التجارب، وتوجد هناك أيضا.")
ABOUT_BADGE = ("Promotes heroes in the trials. Found there, too.", "用于在试炼中晋升英雄，也在试炼中获得。", "用於在試煉中晉升英雄，也在試煉中獲得。",
               "ترقي الأبطال في التجارب، وتوجد هناك أيضا.")

TROOP_BADGE = ("Company Badge", "连队徽章", "連隊徽章", "شارة السرية"), ("Companies that earn enough of these fight better in the trials.", "连队集齐后在试炼中作战更勇。",
                                                                  "連隊集齊後在試煉中作戰更勇。", "السرايا التي تكسب ما يكفي منها تقاتل أفضل في التجارب.")

FIELDS = [
    ("Sheep Common", "羊群草场", "羊群草場", "مرعى الغنم"), ("The Ford", "浅滩渡口", "淺灘渡口", "المخاضة"), ("Thorn Ridge", "荆棘岭", "荊棘嶺", "حافة الشوك"),
    ("Old Brickworks", "旧砖窑", "舊磚窯", "معمل الطوب القديم"), ("Three Mills", "三座磨坊", "三座磨坊", "الطواحين الثلاث"), ("Gallows Crossroads", "绞架路口", "絞架路口", "مفترق المشنقة"),
    ("Wet Meadows", "水草地", "水草地", "المروج المبللة"), ("Hill of Carts", "车丘", "車丘", "تل العربات"), ("The Long Hedge", "长篱", "長籬", "السياج الطويل"),
    ("Salt Pans", "盐田", "鹽田", "الملاحات"), ("Broken Aqueduct", "断水渠", "斷水渠", "القناة المكسورة"), ("Red Ferns", "红蕨坡", "紅蕨坡", "السرخس الأحمر"),
    ("Tax Road", "税道", "稅道", "طريق الضرائب"), ("Windy Gap", "风口", "風口", "ممر الريح"), ("The Burnt Vineyard", "焦葡萄园", "焦葡萄園", "الكرم المحروق"),
    ("Iron Steps", "铁阶", "鐵階", "الدرجات الحديدية"), ("Marsh Causeway", "沼泽堤道", "沼澤堤道", "جسر المستنقع"), ("Lions' Gate", "石狮门", "石獅門", "بوابة الأسود"),
    ("The Empty Barracks", "空兵营", "空兵營", "الثكنة الخالية"), ("Field of the Last King", "末王之野", "末王之野", "ساحة الملك الأخير"),
]
STATIONS = [("Pickets", "前哨", "前哨", "الحرس الأمامي"), ("Ditch", "壕沟", "壕溝", "الخندق"), ("Barricade", "路障", "路障", "المتاريس"), ("Archers' Bank", "弓手坡", "弓手坡", "ضفة الرماة"),
            ("Command Tent", "指挥帐", "指揮帳", "خيمة القيادة"), ("Reserve", "预备队", "預備隊", "الاحتياط"), ("Standard", "军旗", "軍旗", "الراية")]
ABOUT_FIELD = ("Seven lines of defence, and the seventh has had time to prepare.", "七道防线，第七道早有准备。", "七道防線，第七道早有準備。",
               "سبعة خطوط دفاع، والسابع أخذ وقته في الاستعداد.")


def generate():
    for place, language in enumerate(LANGUAGES):
        found = {}
        for things, about in ((BADGES, ABOUT_BADGE), (MATERIALS, ABOUT_MATERIAL)):
            for thing, names in sorted(things.items()):
                found |= {f"name.{thing}": names[place], f"des.{thing}": about[place]}
        for first, pieces in GEAR.items():
            for whom, names in enumerate(pieces):
                found |= {f"name.{first + 1000 * whom}": names[place], f"des.{first + 1000 * whom}": ABOUT_GEAR[place]}
        found |= {"name.89000": TROOP_BADGE[0][place], "des.89000": TROOP_BADGE[1][place]}
        for chapter in range(TRIAL_CHAPTERS):
            field = FIELDS[chapter][place]
            found |= {f"name.{310000 + chapter}": field, f"des.{310000 + chapter}": ABOUT_FIELD[place]}
            for zone, station in enumerate(STATIONS):
                found[f"name.{300000 + chapter * TRIAL_ZONES + zone}"] = f"{field}: {station[place]}"
        texts("trial_gear", found, language)
