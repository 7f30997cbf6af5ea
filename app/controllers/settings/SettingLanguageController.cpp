/*
 * Lists the languages the game can speak and changes to the one chosen. The constructor makes a
 * button for each language offered on this channel, and a tap opens a window that asks first. On a
 * yes, change() stores the choice, reloads the texts behind the clouds and enters the main scene
 * again, so that everything is built anew.
 */
#include "app/controllers/settings/SettingLanguageController.h"

#include "app/component/Language.h"
#include "app/component/Screens.h"
#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Scenes.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/SimpleWindow.h"
#include "app/views/overlay/CloudLayer.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Button.h"
#include "launcher/Launcher.h"

using namespace std::chrono_literals;

namespace {

const ListedScreens settingLanguage{[](ScreenList& list) { list.add<SettingLanguageController>("SettingLanguageController"); }};

// Everybody finds his own language, and is asked in it, whatever the game speaks now.
struct Offered {
    LanguageType language;
    std::string_view name, title, question, yes, no;
};
constexpr Offered languages[]{
    {LanguageType::CHINESE, "中文", "切换语言", "您确定要切换语言吗？", "确定", "取消"},
    {LanguageType::ENGLISH, "English", "Change", "Are you sure you want to change the language?", "OK", "Cancel"},
    {LanguageType::ARABIC, "عربي", "تغيير اللغة", "هل أنت متأكد من تغيير اللغة؟", "حسنًا", "إلغاء"},
    {LanguageType::RUSSIAN, "Русский", "Изменить язык", "Вы точно хотите изменить язык?", "ОК", "Отмена"},
    {LanguageType::TraditionalChinese, "繁體中文", "切換語言", "您確定要切換語言嗎?", "確定", "取消"},
};

// Russian is offered on two channels, and the others everywhere. The channel must match exactly.
bool isOffered(LanguageType language)
{
    return language != LanguageType::RUSSIAN || Launcher::channel == "vorel_tr_google" || Launcher::channel == "vorel_tr_ios";
}

// Kept before anything else: a game that stops meanwhile begins in the new language.
void change(LanguageType language)
{
    functionCommon::keepGameLanguage(language);
    CloudLayer::show([language] {
        // First of all the steps, since what follows should already find the new texts.
        gModuleMgr.reloadLanguageVersion(language);
        playerMgr().PlayerProperty();  // whoever has only a number is called by it in the new language
        // Pages like this one look up their titles when they are made, so a page left open would
        // keep the old language.
        screens().popToRootViewController();
        CloudLayer::hide();  // the new scene begins behind its own
        app::enterScene("MainScene");
    });
}

} // namespace

SettingLanguageController::SettingLanguageController()
{
    title = textOf("lab_set_language");
    setHorizon("place_talk");
    addChild(loadLayout("languages"));
    for (const Offered& offered : languages) {
        if (!isOffered(offered.language))
            continue;
        // The root node of the layout "language" must be a Button. The cast doesn't check it, so
        // another kind of root would be undefined behaviour.
        auto& button = static_cast<Button&>(get("choices").addChild(loadLayout("language")));
        // The name holds the number of the language in its enum, so renumbering the enum renames
        // the buttons.
        button.setName("language_" + std::to_string(offered.language));
        button.setTitle(std::string{offered.name});
        // The language in use gets its mark and no tap handler, so choosing it again does nothing
        // here.
        if (offered.language == functionCommon::getGameLanguage()) {
            button.setPictures("tab_open");
            button.get("img_spoken").setVisible(true);
            continue;
        }
        // Holding the entry by reference is fine even long after the loop: it belongs to the
        // constant table, which lives as long as the program.
        button.onTap([&offered] {
            // Just the left button has a callback, so a no leaves the language as it is.
            openWindow<SimpleWindow>(
                {.title = std::string{offered.title},
                 .content = std::string{offered.question},
                 .lBtnTitle = std::string{offered.yes},
                 .lBtnCallback = [&offered] { change(offered.language); },
                 .rBtnTitle = std::string{offered.no}});
        });
    }
}
