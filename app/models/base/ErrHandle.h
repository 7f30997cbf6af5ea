#pragma once

#include "app/component/Screens.h"
#include "app/constant/ErrDefine.h"
#include "engine/base/Registry.h"

#include <functional>
#include <string>
#include <string_view>
#include <vector>

// Turns an error code of a reply into something that the player reads.
namespace ErrHandle {

// Shows nothing for Err_None. `text` takes the place of the code's own.
void Handle(int code, const std::string& text = {});

struct OwnText {
    int code;
    std::string_view key;
};
void Handle(int code, const std::vector<OwnText>& texts);
bool hasWorked(int code);  // if not, the player reads why

// Beside a manager's class, in its .cpp: what only this manager can say of an error.
class Explanation : engine::Registry<Explanation> {
public:
    using Explain = void (*)(TipWindow& tip);

    Explanation(int code, Explain explain) : Registry(this, code), code(code), explain(explain) {}
    using Registry::all;

    const int code;
    const Explain explain;
};

void PopupTip(const TipWindow& tip);

struct Question {
    std::string title{};
    std::string content{};
    std::function<void()> lBtnCallback{};
    std::function<void()> rBtnCallback{};
};
void SureTip(const Question& question);

void PopGoToRecharge();  // there is not enough gold
void rechargeCallBack();

}
