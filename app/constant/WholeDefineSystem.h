#pragma once

#include <array>
#include <string_view>

// Operations that a change may be; the wire spells them out.
namespace operate_type {
enum OperateType : int {
    ADD,
    CHANGE,
    REMOVE,
    REFRESHLIST,
};
}
using operate_type::OperateType;

inline OperateType toOperateType(std::string_view operation)
{
    if (operation == "ADD")
        return OperateType::ADD;
    if (operation == "REMOVE")
        return OperateType::REMOVE;
    if (operation == "REFRESHLIST")
        return OperateType::REFRESHLIST;
    return OperateType::CHANGE;
}

// Language ids of the game, the device and the wire.
namespace language_type {
enum LanguageType : int {
    ENGLISH = 0,
    CHINESE = 1,
    FRENCH = 2,
    ITALIAN = 3,
    GERMAN = 4,
    SPANISH = 5,
    DUTCH = 6,
    RUSSIAN = 7,
    KOREAN = 8,
    JAPANESE = 9,
    HUNGARIAN = 10,
    PORTUGUESE = 11,
    ARABIC = 12,
    NORWEGIAN = 13,
    POLISH = 14,
    TURKEY = 15,
    UKRAINIAN = 16,
    ROMANIAN = 17,
    BULGARIAN = 18,
    TraditionalChinese = 19,
    VIETNAM = 20,
    THAILAND = 21,
    PERSIAN = 22,
};
}
using language_type::LanguageType;

// The languages that an alliance can choose, in the order they are offered.
inline constexpr std::array languageType{
    LanguageType::ENGLISH,   LanguageType::CHINESE,    LanguageType::FRENCH,   LanguageType::ITALIAN,   LanguageType::GERMAN,
    LanguageType::SPANISH,   LanguageType::DUTCH,      LanguageType::RUSSIAN,  LanguageType::KOREAN,    LanguageType::JAPANESE,
    LanguageType::HUNGARIAN, LanguageType::PORTUGUESE, LanguageType::ARABIC,   LanguageType::NORWEGIAN, LanguageType::POLISH,
    LanguageType::TURKEY,    LanguageType::UKRAINIAN,  LanguageType::ROMANIAN, LanguageType::BULGARIAN, LanguageType::TraditionalChinese,
    LanguageType::VIETNAM,   LanguageType::THAILAND,   LanguageType::PERSIAN,
};

// Input mode of a text field.
namespace input_mode {
enum InputMode : int {
    ANY = 0,
    EMAIL_ADDRESS = 1,
    NUMERIC = 2,
    PHONE_NUMBER = 3,
    URL = 4,
    DECIMAL = 5,
    SINGLE_LINE = 6,
};
}
using input_mode::InputMode;

// Status of the whole game, global.gameStatus.
namespace game_status_enum {
enum gameStatusEnum : int {
    EnterLogin = 0,
    Home = 1,
    Waiting_data = 2,
    PlayGame = 3,
    EnterForeground = 4,
    Disconnect = 5,
    Reconnect = 6,
    Connecting = 7,
};
}
using game_status_enum::gameStatusEnum;

// Status of a server in the server list, global.svStatus.
namespace sv_status {
enum svStatus : int {
    new_ = 1,
    full = 2,
    maintain = 3,
    limit = 4,
    normal = 5,
    new_default = 6,
};
}
using sv_status::svStatus;

// Sizes in design points, and times in seconds.
namespace macros {
inline constexpr int controller_toplayer_height = 104;
inline constexpr int controller_bottomlayer_height = 138;
inline constexpr int controller_buildinglayer_height = 119;
inline constexpr int controller_center_top = 85;
inline constexpr int controller_center_bottom = 108;
inline constexpr int scrollView_alliance_top = 60;
inline constexpr int controller_TwoButton_Height = 110;
inline constexpr int scrollView_common_posy = 138;
inline constexpr int scrollView_common_width = 600;
inline constexpr int TitleLayerLan = 616;
inline constexpr int ONE_MINUTE_SEC = 60;
inline constexpr int ONE_HOUR_SEC = 3600;
inline constexpr int ONE_DAY_SEC = 86400;
inline constexpr int kCCHTTPRequestMethodGET = 0;
inline constexpr int kCCHTTPRequestMethodPOST = 1;
}

// Device in the push token message and the device notice.
namespace device_kind {
enum DeviceKind : int {
    Device_Other = 0,
    Device_Android = 1,
    Device_IOS = 2,
};
}
using device_kind::DeviceKind;

// Distribution channel, kind number in the push token message; 0 for any other channel.
namespace channel_type {
enum ChannelType : int {
    vorel_arb_ios = 1,
    vorel_arb_google = 2,
    vorel_tr_ios = 3,
    vorel_tr_google = 4,
    vorel_cn_ios = 5,
    vorel_cn_android = 6,
    vorel_zh_ios = 7,
    kiv2_vorel_arb_ios = 11,
    kiv2_vorel_arb_google = 12,
    formalkiv2_arb_ios = 13,
    formalkiv2_arb_google = 14,
    kiv2_brisaplay_arb_google = 15,
    kiv2_ombrasdk_arab_ios = 16,
    kiv2_yarp_android = 17,
    kiv2_dorvo_arb_android = 21,
    kiv2_tollan_cn_ios = 22,
    kiv2_tollan_cn_android = 23,
    noct_cn_android = 24,
    noct_yyb_android = 25,
    huawei_arb_android = 26,
};
}
using channel_type::ChannelType;

// Area of the channel, the launcher's pagelanguage; 0 for any other.
namespace channel_area {
enum channelArea : int {
    china = 1,
    turkey = 2,
};
}
using channel_area::channelArea;

// Targets of the module jump, below 1000; also values of the use condition PAGE_JUMP in the item data.
namespace module_id {
enum moduleID : int {
    module_error = 0,
    module_world = 1,
    module_hero = 2,
    module_task = 3,
    module_talk = 4,
    module_recharge = 5,
    module_alliance = 6,
};
}
using module_id::moduleID;

// Views of the main screen.
namespace main_city_view_type {
enum MainCityViewType : int {
    kViewCity = 0,
    kViewMap = 1,
};
}
using main_city_view_type::MainCityViewType;

// Toolbars of the world map header.
namespace world_view_type {
enum WorldViewType : int {
    kWorldViewFull = 1,
    kWorldViewShowToolbar = 2,
};
}
using world_view_type::WorldViewType;

// Push notices: settings rows, push settings on the wire, local notices.
namespace push_type {
enum PushType : int {
    PushBuildFinish = 1,
    PushArmyFinish = 2,
    PushTrapFinish = 3,
    PushTechnologyFinish = 4,
    PushTreatFinish = 5,
    PushBeAttack = 6,
    PushBeHelpArmyFinish = 7,
    PushBackCityFinish = 8,
    PushResourceMadeLimit = 9,
    PushGetAllianceGift = 10,
    PushBoxRefresh = 11,
    PushProtectExpire = 12,
    PushBenisonExpire = 13,
    PushVipExpire = 14,
    PushAllyRally = 15,
    PushAllyRequestResource = 16,
    PushDailyTaskRefresh = 17,
    PushAllianceTaskRefresh = 18,
    PushHeroBeCaptive = 19,
    PushHeroBekill = 20,
    PushPersonActivityFinish = 21,
    PushAllianceActivityFinish = 22,
    PushVitalityFree = 23,
    PushVitalityMax = 24,
    PushSkillPointMax = 25,
    PushForgeFinish = 26,
    PushVitality = 27,
    PushEnemyAttack = 28,
};
}
using push_type::PushType;

// Sound rows of the settings, apart from every push kind.
namespace music_type {
enum musicType : int {
    Music = 101,
    Sound = 102,
};
}
using music_type::musicType;

// Free-join row, apart from both.
namespace aliiance {
enum Aliiance : int {
    Free = 201,
};
}
using aliiance::Aliiance;
