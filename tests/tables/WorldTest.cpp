/*
 * Pins down what the tables for objects, players and the world map answer, and how the word filter
 * treats whole sentences. The lookups are static calls on fixed ids, so the cases share no state
 * and can run in any order. The filter has two cases: one for the exact bytes it masks, one for
 * long lists of phrases that must pass or be caught.
 */
#include <doctest/doctest.h>

#include "app/config/object/ObjectLT.h"
#include "app/config/player/PlayerLT.h"
#include "app/config/world/WorldMapLT.h"

TEST_CASE("using an item gives what its table says, a bonus gives each of its additions")
{
    CHECK(*ObjectLT::GetResult(95000) == ResultList{{342, 10, 1}});
    // An object without conditions gives a null pointer, not an empty list, so callers have to
    // test the result before they read it.
    CHECK(ObjectLT::GetCond(102018) == nullptr);
    CHECK(ObjectLT::GetCond(42000)->contains(351));
    CHECK(ObjectLT::GetNeedTime(42000) == 28800);
    CHECK_FALSE(ObjectLT::GetNeedTime(95000));
    const auto peace = ObjectLT::GetResultandType(42000);
    // Stops the case here if the size is wrong, since the next lines index the second entry.
    REQUIRE(peace.size() == 2);
    CHECK(peace[1].key == 456);
    CHECK(peace[1].value == 1);
    CHECK(ObjectLT::GetResult(1) == nullptr);
}

TEST_CASE("speed-ups know their seconds, march speed-ups are none")
{
    // at() throws if the object has no entry, so a missing speed-up fails the case as well as a
    // wrong number of seconds.
    CHECK(ObjectLT::speedUpTimes().at(46005) == 900);
    CHECK(ObjectLT::speedUpTimes().size() == 12);
    CHECK(SpecialIDSegmentLT::CheckObjectIDInObjectNotForSale(95002));
    CHECK(SpecialIDSegmentLT::CheckObjectIDInUnlockTechID(50005));
    CHECK_FALSE(SpecialIDSegmentLT::CheckObjectIDInUnlockTechID(50000));
}

TEST_CASE("offending words are masked byte by byte, and only where they stand alone")
{
    // What goes into the filter and the two things that come out: the text after masking, and
    // whether a rude word was found. They are separate because one can change without the other.
    struct Case {
        const char* text;
        const char* masked;
        bool found;
    };
    // One star stands for one byte, not one letter: three Arabic letters of two bytes each give
    // six stars, and so do two Chinese characters of three bytes each. "a/b" is changed though
    // nothing is found. Latin and Arabic words count only when they stand alone and in the listed
    // case, while the Chinese word is caught in the middle of a sentence. Once "idiot." has been
    // found, the same word is also masked inside "xidiot.", which passes when it comes alone.
    const Case cases[] = {
        {"a/b", "a*b", false},
        {"idiotic", "idiotic", false},
        {"xidiot", "xidiot", false},
        {"idiot.", "*****.", true},
        {"idiot idiot", "***** *****", true},
        {"idiot.xidiot.", "*****.x*****.", true},
        {"iDiot", "iDiot", false},
        {"fUCK", "fUCK", false},
        {"غبي ", "****** ", true},
        {"غبيا", "غبيا", false},
        {"你是混蛋啊", "你是******啊", true},
        {"他妈妈今日改变态度，国王八点回去死守", "他妈妈今日改变态度，国王八点回去死守", false},
        {"", "", false},
    };
    for (const Case& one : cases) {
        // Names the text in the report when a check below fails, as the loop would otherwise not
        // tell which row it was.
        CAPTURE(one.text);
        const auto result = PlayerLT::CheckLeachKeyWord(one.text);
        CHECK(result.masked == one.masked);
        CHECK(result.found == one.found);
    }
}

TEST_CASE("everyday speech and names pass the filter for rude words, and curses don't")
{
    // Phrases of one language. The name is only for the failure report; the filter is never told
    // which language it reads.
    struct Language {
        const char* name;
        std::vector<std::string> harmless;
        std::vector<std::string> rude;
    };
    // The harmless phrases contain a rude word in another sense, or its characters across the
    // border of two words, such as a name, an animal or a place. A new word for the filter has to
    // leave all of them alone, and a new exception must not let one of the rude ones through. Add
    // to both lists when you change the filter's words.
    const Language languages[] = {
        {"en_us",
         {"Dick Turpin",
          "Dick Whittington",
          "Tom, Dick and Harry",
          "Uncle Dick",
          "Deadeye Dick",
          "spotted dick",
          "Dick, my son",
          "bastard sword",
          "bastard file",
          "William the Bastard",
          "Bastard of Orléans",
          "prick up your ears",
          "a pin prick",
          "prick the bubble",
          "prick of conscience",
          "pond scum",
          "salt scum",
          "skim off the scum",
          "retard the enemy's march",
          "retard the spark",
          "retard the timer",
          "our moderator",
          "moderator wanted",
          "Moderator of the Kirk",
          "a gamemaster and four players",
          "Gamemaster's guide",
          "pussy willow",
          "pussy cat",
          "jackass penguin",
          "jackass rabbit",
          "The Village Idiot inn",
          "caber tosser",
          "coin tosser",
          "Alice Nutter",
          "I was stupid, sorry",
          "stupid lag",
          "crap, I forgot my shield",
          "piss and vinegar",
          "arse over tip",
          "witless goblins",
          "the witless hero",
          "Goddamn, well played",
          "the scum of the sea"},
         {"fuckin",   "fuckwit",   "fuckface",   "fuckhead", "fucktard", "mothafucka", "bitches", "idiots", "morons",
          "assholes", "arseholes", "bastards",   "cunts",    "dicks",    "pricks",     "sluts",   "twats",  "wankers",
          "retarded", "retards",   "cocksucker", "blowjob",  "shitface", "shithole",   "sh1t",    "fuk u",  "whoreson"}},
        {"zh_cn",
         {"我派兵去你的城市", "去你的城市",   "去你的联盟",   "去你的领地",   "去你的城堡", "去你的王国",   "去你的旁边", "回去你的主城",
          "送去你的仓库",     "失去你的支持", "失去你的消息", "除去你的那份", "过去你的城", "他妈的生日",   "他妈的电话", "你妈的菜真香",
          "你妈的生日",       "滚开的水",     "水滚开了",     "废物利用",     "废物回收",   "固体废物",     "明白痴情",   "坦白痴心",
          "复杂种族",         "混杂种植",     "杂种优势",     "家畜生病",     "牲畜生长",   "家禽兽医",     "飞禽兽类",   "收垃圾人手不够",
          "电脑残血",         "电脑残局",     "首脑残部",     "理智障碍",     "心智障碍",   "以弱智取",     "示弱智胜",   "神经病学",
          "视神经病变",       "尼玛县",       "扎西尼玛",     "尼玛次仁",     "武装逼近",   "武装逼迫",     "服装逼真",   "火牛逼近",
          "蛮牛逼近",         "第二逼近",     "周二逼近",     "火鸡巴掌大",   "贫贱人家",   "贵贱人人平等", "小狗屁股",   "放屁股下面",
          "怎么老不死",       "要不要脸盆",   "狗屎运",       "阿尼玛卿山",   "低贱货物",   "乌龟儿子",     "混蛋白粉",   "害死全家"},
         {"傻B",  "傻比", "傻叉", "傻X",    "煞比",   "傻缺", "操你", "草你妈", "日你妈", "曰你妈",   "狗日的",
          "狗逼", "臭逼", "妈逼", "你妈逼", "尼马的", "cnm",  "nmsl", "NMSL",   "肏",     "你妈死了", "王八羔子"}},
        {"cht",
         {"他媽的生日", "他媽的電話",   "你媽的菜真香", "你媽的生日",   "滾開的水",       "水滾開了", "廢物利用",     "廢物回收",   "固體廢物",
          "明白痴情",   "坦白痴心",     "複雜種族",     "混雜種植",     "雜種優勢",       "家禽獸醫", "飛禽獸類",     "電腦殘血",   "電腦殘局",
          "首腦殘部",   "理智障礙",     "心智障礙",     "以弱智取",     "示弱智勝",       "神經病學", "視神經病變",   "尼瑪縣",     "扎西尼瑪",
          "尼瑪次仁",   "武裝逼近",     "武裝逼迫",     "服裝逼真",     "火雞巴掌大",     "貧賤人家", "貴賤人人平等", "小狗屁股",   "放屁股下面",
          "怎麼老不死", "要不要臉盆",   "狗屎運",       "阿尼瑪卿山",   "低賤貨物",       "烏龜兒子", "混蛋白粉",     "害死全家",   "超屌的",
          "屌打對手",   "很屌",         "有夠屌",       "夭壽屌",       "家畜生病",       "牲畜生長", "去你的城市",   "去你的聯盟", "去你的領地",
          "去你的城堡", "回去你的主城", "送去你的倉庫", "失去你的支持", "收垃圾人手不夠", "第二逼近", "火牛逼近",     "蠻牛逼近"},
         {"幹你娘", "幹恁娘", "干恁娘", "幹您娘", "幹你老師", "幹你老母", "幹妳娘",   "肏",     "操機掰", "機掰",     "雞掰",   "破麻",   "臭婊",
          "北七",   "靠北",   "靠腰",   "塞你娘", "駛你娘",   "賽你娘",   "狗娘養的", "他媽逼", "媽逼",   "王八羔子", "龜孫子", "低能兒", "白癡"}},
        {"arab",
         {"متأخرا",         "مؤخرا",          "آخرا",
          "فخرا",           "مفتخرا",         "ذخرا",
          "مدخرا",          "ادخرا",          "ساخرا",
          "فاخرا",          "زاخرا",          "صخرا",
          "مسخرا",          "متبخرا",         "نخرا",
          "ماخرا",          "تأخرا",          "تفاخرا",
          "العين",          "مدينة العين",    "نور العين",
          "قرة العين",      "حور العين",      "رأس العين",
          "كحيل العين",     "بالعين المجردة", "والعين بالعين",
          "ماء للعين",      "مطلعين",         "متطلعين",
          "مولعين",         "ضالعين",         "مضطلعين",
          "طالعين",         "خالعين",         "راغبي الانضمام",
          "مشاغبي المدرسة", "زينب بنت جحش",   "عبد الله بن جحش",
          "بنو كلب",        "نهر الكلب",      "الكلب الأكبر (نجوم)",
          "كلب الصيد",      "كلب الحراسة",    "حمار الوحش",
          "الحمار والعربة", "مروان الحمار",   "اجتماع القواد",
          "كبار القواد",    "تحقير الخصم",    "أقذر معركة",
          "تخسيس الوزن",    "أسافل الجبل",    "سيارة جمع زبالة",
          "حثالة القهوة"},
         {"احمق",       "حمقى",   "غبية", "أغبياء",  "اغبياء", "غبى",   "حقيرة", "سافلة", "وسخة",   "كلبة", "يا كلاب", "ابن الحرام",
          "ابن الكلبة", "كس امك", "كسمك", "كس اختك", "انيكك",  "متناك", "منيك",  "شرموط", "شراميط", "قحاب", "طيز",     "يلعن ابوك"}},
    };
    for (const Language& language : languages) {
        CAPTURE(language.name);
        for (const std::string& text : language.harmless) {
            const auto result = PlayerLT::CheckLeachKeyWord(text);
            CHECK_MESSAGE(!result.found, text);
            // Checked besides the flag, because a text can be altered without anything being
            // found, as "a/b" is in the case above.
            CHECK(result.masked == text);
        }
        // Only the flag matters here; how the word is masked is left to the case above.
        for (const std::string& text : language.rude)
            CHECK_MESSAGE(PlayerLT::CheckLeachKeyWord(text).found, text);
    }
}

TEST_CASE("a player's head is an avatar, an object's picture, or the first avatar")
{
    // Avatars are counted from 1 while their pictures start at 10000, so 5 leads to 10004. An
    // object's id such as 7003 names its own picture, and a number that is neither falls back to
    // 10000.
    CHECK(PlayerLT::GetIcon(5) == "player_avatar_10004.pvr.ccz");
    CHECK(PlayerLT::GetIcon(7003) == "7003.pvr.ccz");
    CHECK(PlayerLT::GetIcon(999999) == "player_avatar_10000.pvr.ccz");
    CHECK(PlayerLT::GetAllIcon({7003}).size() == 13);
    CHECK(PlayerLT::getMarchViewIsNotFree(8001) == true);
    CHECK(PlayerLT::getMarchViewIsNotFree(8014) == false);
    // A march view without a bonus gives an empty list, an unknown id gives null; the pointer has
    // to be tested before the list is read.
    CHECK(PlayerLT::getMarchViewBuff(8000)->empty());
    CHECK(PlayerLT::getMarchViewBuff(1) == nullptr);
}

TEST_CASE("the map knows its tiles and reserved ground")
{
    CHECK(WorldMapLT::GetLV(30305) == 6);
    CHECK(WorldMapLT::GetMLV(30500) == 1);
    CHECK_FALSE(WorldMapLT::GetMLV(1));
    CHECK_FALSE(WorldMapLT::isPosCanBuild(175, 175));
    CHECK(WorldMapLT::isPosCanBuild(166, 175));
    CHECK(WorldMapLT::GetArmyViewConfig(8015) == true);
    CHECK(WorldMapLT::GetArmyViewConfig(8016) == false);
    CHECK_FALSE(WorldMapLT::GetArmyViewConfig(8000));
}

TEST_CASE("trial zones tell their waves, prices and places")
{
    // Wave 0 means the same as leaving the wave out.
    CHECK(WorldMapLT::GetPVEZoneMonster(340000, 0).size() == WorldMapLT::GetPVEZoneMonster(340000).size());
    const auto last = WorldMapLT::GetPVEZoneMonsterIII(340000);
    // The boss is found by its type instead of a fixed id, so the case survives a change of
    // monsters as long as the last list still has one of type 1.
    const auto boss = std::find_if(last.begin(), last.end(), [](const auto& monster) { return monster.monsterType == 1; });
    // Without a boss the iterator is the end of the list, and the next line would dereference it.
    REQUIRE(boss != last.end());
    CHECK(WorldMapLT::CheckMonsterIsBoss(340000, boss->monsterID));
    // An unknown zone gives a pair of zeros by value, so there is nothing to test for null here.
    CHECK(WorldMapLT::GetPVEZoneEnterCond(1) == Pair{0, 0});
    CHECK(WorldMapLT::GetPVEVitalityMaxNum(35) == 150);
    // Past 35 the answer drops to 0; it isn't held at the 150 of the last level.
    CHECK(WorldMapLT::GetPVEVitalityMaxNum(36) == 0);
    CHECK(WorldMapLT::GetPVEExploreMoney().value(1) == 400);
    CHECK(WorldMapLT::GetPVEVitalityBuyMax().value(0) == 1);
    CHECK(WorldMapLT::GetChapterMap(1) == 1);
    CHECK(WorldMapLT::GetChapterZoneLockCond(310000, 300001) == 300000);
    CHECK(WorldMapLT::GetAllMonsterByChapterID().empty());
    // Counted in seconds: 18 * 3600 = 64800, which is 18 hours.
    CHECK(WorldMapLT::L_FreePVEHeroVitalityReward()[1].beginSecond == 18 * 3600);
    // Every zone named as a source of this item must be one that can be fought again, or the
    // player would be sent to a place that can't give it twice.
    for (const auto& [zone, chapter] : WorldMapLT::GetGoodsPathList(46000))
        CHECK(WorldMapLT::CheckAgainAttack(zone));
}
