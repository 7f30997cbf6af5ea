/*
 * Three windows that take a written text, check it and send it off: a new name for a player or
 * city, a greeting, and the first names of a newcomer. The two for names share checked(), which
 * trims the text and gives the key of a refusal, and all three set up their fields with prepare().
 * The first two check when the button is tapped; the third checks at each change and keeps its
 * button disabled until its fields are good. The windows are opened by using items, from the list
 * of screens, or by askNewcomer().
 */
#include "app/views/player/ChangeNameWindow.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/player/PlayerLT.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineGuide.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/chat/ChatMgr.h"
#include "app/models/city/CityMgr.h"
#include "app/models/guide/GuideMgr.h"
#include "app/models/player/OtherMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/Windows.h"
#include "app/util/WrittenTexts.h"
#include "app/views/bag/ItemUse.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace {

constexpr int longestName = 16;
constexpr int longestForcedName = 24;

const ListedScreens changeName{[](ScreenList& list) {
    list.add<ChangeNameWindow>("ChangeNameWindow");
    list.add<FireworksWindow>("FireworksWindow");
    list.add<ForciblyChangeNameWindow>("ForciblyChangeNameWindow", [] {
        return std::make_unique<ForciblyChangeNameWindow>(ForciblyChangeNameWindow::Names{.player = true, .city = true});
    });
}};
const ItemUse forPlayer(SpecialItem::PLAYER_CHANGE_NAME, {}, [] { openWindow<ChangeNameWindow>(); });
// The city is looked up when the item is used, not when this constant is made.
const ItemUse forCity(SpecialItem::CITY_CHANGE_NAME, {}, [] { openWindow<ChangeNameWindow>(cityMgr().id()); });

const ItemUse greeting(SpecialItem::FIREWORLKS, {}, [] { openWindow<FireworksWindow>(); });

struct CheckedName {
    std::string name;
    // Views a literal, so it stays valid after checked() has returned.
    std::string_view refusal;  // a text's key; empty for a good name
};
CheckedName checked(const std::string& written)
{
    // Blanks alone count as nothing written. This comes first because confirm() treats that
    // refusal differently from the others.
    if (written.find_first_not_of(' ') == std::string::npos)
        return {written, "content_nil"};
    const auto name = functionCommon::trimStr(written);
    // The words are looked for in the trimmed text, and before the style, so a name that fails on
    // both counts is refused for its words.
    if (PlayerLT::CheckLeachKeyWord(name.text).found)
        return {name.text, "reenter_because_of_shielded"};
    return {name.text, name.acceptable ? "" : "content_wrong_style"};
}

void prepare(EditBox& field, int longest)
{
    field.setMaxLength(longest);
    field.setPlaceholder(textOf("textfield_input_name"));
    field.setFilter(functionCommon::ReplaceSpecialCharacters);
}

// Without a city the name is the player's own.
void rename(std::optional<ObjectId> city, const std::string& name)
{
    if (city)
        cityMgr().ChangeCityName(*city, name);
    else
        playerMgr().ChangeName(name);
}

}

ChangeNameWindow::ChangeNameWindow(std::optional<ObjectId> city) : WindowBase(textOf("title_change_name")), city_(city)
{
    setSpeaker(WhoSpeaks::steward);
    Node& layout = addToWindow(loadLayout("ying_xiong_gai_ming"));
    bindNodes(layout, {{"field_name", field_name}});
    // The same choice as in rename(): the item named in the text has to fit what will be renamed.
    const int item = city_ ? SpecialItem::CITY_CHANGE_NAME : SpecialItem::PLAYER_CHANGE_NAME;
    layout.get<Label>("lab_cost").setText(textOf("tip_rename_hero", {{"name", DescriptionLT::GetName(item)}}));
    prepare(*field_name, longestName);
    auto& button = layout.get<Button>("btn_confirm");
    button.setTitle(textOf("btn_change_name"));
    button.onTap([this] { confirm(); });
    fitTo(layout.height());
}

void ChangeNameWindow::confirm()
{
    const CheckedName name = checked(field_name->text());
    if (name.refusal.empty())
        rename(city_, name.name);
    else
        ErrHandle::PopupTip({.title = textOf("tip_error_title"), .content = textOf(name.refusal)});
    // With nothing written the window stays open for another try. After any other refusal it
    // closes along with a good name, and the tip is what remains.
    if (name.refusal != "content_nil")
        closeWindow();
}

FireworksWindow::FireworksWindow() : WindowBase(textOf("fireworks_title"))
{
    setSpeaker(WhoSpeaks::steward);
    Node& layout = addToWindow(loadLayout("ying_xiong_gai_ming"));
    bindNodes(layout, {{"field_name", field_name}});
    layout.get("lab_cost").setVisible(false);
    prepare(*field_name, longestName);
    // Replaces the placeholder that prepare() has set, so the field shows the wish that is sent if
    // it stays empty.
    field_name->setPlaceholder(textOf("ramadan_happy"));
    layout.get<Button>("btn_confirm").setTitle(textOf("btn_title_sure"));
    layout.get("btn_confirm").onTap([this] { confirm(); });
    fitTo(layout.height());
}

// Without blanks, and the usual wish if nothing was written.
void FireworksWindow::confirm()
{
    std::string words = field_name->text();
    // Blanks go from between the words too: "a b c" is sent as "abc". A text of blanks becomes
    // empty and gets the usual wish below.
    std::erase(words, ' ');
    if (words.empty())
        words = textOf("ramadan_happy");
    if (PlayerLT::CheckLeachKeyWord(words).found)
        ErrHandle::PopupTip({.title = textOf("tip_error_title"), .content = textOf("reenter_because_of_shielded")});
    else
        chatMgr().SendMarqueeChatMsg(words, SpecialItem::FIREWORLKS);
    closeWindow();
}

// Opens the window if a name still ends with the player's id and the item to change it is there.
// For id 1234 a lord or city called "Lord1234" counts as unnamed. Both names are compared with the
// player's id, and each needs its own item. Nothing happens without a city or once op_Rename is
// known.
void ForciblyChangeNameWindow::askNewcomer()
{
    auto& player = playerMgr();
    const auto city = otherMgr().getCityPoint(player.GetPlayerid());
    if (!city || guideMgr().isKnown(guideID::op_Rename))
        return;
    const std::string number = std::to_string(player.GetPlayerid());
    const Names names{.player = player.GetName().ends_with(number) && player.GetGoodsCount(SpecialItem::PLAYER_CHANGE_NAME) > 0,
                      .city = city->name.ends_with(number) && player.GetGoodsCount(SpecialItem::CITY_CHANGE_NAME) > 0};
    if (names.player || names.city)
        openWindow<ForciblyChangeNameWindow>(names);
}

ForciblyChangeNameWindow::ForciblyChangeNameWindow(Names names) : WindowBase(textOf("title_change_name"))
{
    setSpeaker(WhoSpeaks::steward);
    Node& layout = addToWindow(loadLayout("first_names"));
    bindNodes(layout, {{"btn_confirm", btn_confirm}});
    if (names.player)
        addField(false, "change_player_name");
    if (names.city)
        addField(true, "name_of_city");
    btn_confirm->onTap([this] { confirm(); });
    // The fields are still empty, so this disables the button and writes the first hints.
    check();
    fitTo(layout.height());
}

void ForciblyChangeNameWindow::addField(bool isCity, std::string_view title)
{
    // The row is renamed below, so that two rows from the same layout can be told apart.
    Node& row = get("fields").addChild(loadLayout("first_name"));
    row.setName(isCity ? "name_city" : "name_player");
    row.get<Label>("lab_title").setText(textOf(title));
    // The pointers only refer to nodes in the row; the row's parent owns it.
    Field field{isCity, &row.get<EditBox>("field_name"), &row.get<Label>("lab_hint")};
    prepare(*field.name, longestForcedName);
    // Connected after prepare(), so setting up the field doesn't run the check.
    keep(field.name->changed().connect([this] { check(); }));
    fields_.push_back(field);
}

// Brings the hints and the button up to date and tells whether the names may be sent. The loop
// doesn't stop at the first bad name, because the other field needs its hint as well.
bool ForciblyChangeNameWindow::check()
{
    bool areGood = true;
    for (const Field& field : fields_) {
        const bool isEmpty = field.name->text().empty();
        const CheckedName name = checked(field.name->text());
        const bool isGood = name.refusal.empty();
        // An untouched field shows the limit of 24 in the plain style, though it isn't good yet. A
        // field with blanks alone isn't empty, so it shows the refusal in the style for something
        // missing.
        field.hint->setText(isEmpty ? textOf("tip_permit_input", {{"num", longestForcedName}}) : isGood ? "" : textOf(name.refusal));
        applyStyle(*field.hint, isEmpty || isGood ? "label.small" : "label.small.missing");
        areGood = areGood && isGood;
    }
    btn_confirm->setEnabled(areGood);
    return areGood;
}

// Another lord may have the name: then the question is asked again, until the player has one of his own.
void ForciblyChangeNameWindow::confirm()
{
    if (!check())
        return;
    // Captures nothing of the window, so it can be called when the answer comes and the window has
    // long been closed. The next window asks for the player's name alone, as the city's has been
    // sent already.
    const auto told = [](bool isRenamed) {
        if (isRenamed)
            guideMgr().FinishGuideStep({guideID::op_Rename});
        else
            openWindow<ForciblyChangeNameWindow>(Names{.player = true});
    };
    for (const Field& field : fields_) {
        // The name is checked once more to get the trimmed form; the field still holds what was
        // written.
        const std::string name = checked(field.name->text()).name;
        if (field.isCity)
            cityMgr().ChangeCityName(cityMgr().id(), name);
        else
            playerMgr().ChangeName(name, told);
    }
    // With the city's field alone no call above carries told, so the step is finished here. If the
    // player's name is among them, it waits for the answer.
    if (std::ranges::all_of(fields_, &Field::isCity))  // cities may be called alike
        told(true);
    // Called by its full name on purpose: the window's own closeWindow() would leave the screen
    // below as well, which is meant for those who give no name.
    WindowBase::closeWindow();
}

void ForciblyChangeNameWindow::closeWindow()
{
    WindowBase::closeWindow();
    if (gNavigationController)
        gNavigationController->popViewControllerAnimated();
}
