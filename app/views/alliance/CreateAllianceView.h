#pragma once

#include "engine/using.h"
#include "engine/widget/Button.h"
#include "engine/widget/EditBox.h"
#include "engine/widget/Image.h"
#include "engine/widget/ListView.h"

#include <string>

// How an alliance shows itself: its badge, name, tag and language. One page founds an alliance and changes the player's own;
// there only another name or tag costs an item.
class CreateAllianceView final : public Node {
public:
    explicit CreateAllianceView(bool isChange = false);

private:
    // A field that the player fills in, and whether what he writes can be had.
    struct Field {
        EditBox* edit = nullptr;
        Image* img_notice = nullptr;
        Label* lab_notice = nullptr;
        std::string own{};  // what the alliance has now
        bool isGood = false;
    };
    void startFromOwn();
    void takeOwn();
    void reset();
    void testName();
    void testSign();
    void answer(Field& field, const std::string& text, std::int64_t aid, std::string_view taken);
    void tell(Field& field, bool isGood, const std::string& text, std::string_view style, std::string_view picture = "");
    void refuse(Field& field, const std::string& why);
    void chooseBadge(int badge);
    void chooseLanguage(int language);
    void showState();
    void create();
    void change();
    void changeLooks();
    bool hasNewName() const { return name_.edit->text() != name_.own || sign_.edit->text() != sign_.own; }
    bool isOther() const { return hasNewName() || badge_ != ownBadge_ || language_ != ownLanguage_; }  // than the alliance now

    const bool isChange_;
    Field name_, sign_;
    int badge_;
    int flag_;
    int language_;
    int ownBadge_ = 0;
    int ownLanguage_ = 0;
    ListView* list_badges = nullptr;
    Button* btn_create = nullptr;
};
