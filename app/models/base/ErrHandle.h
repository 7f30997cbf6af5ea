#pragma once

#include "app/component/Screens.h"
#include "app/constant/ErrDefine.h"

#include <functional>
#include <string>

// Turns an error code of a reply into something that the player reads.
namespace ErrHandle {

void Handle(int code, const std::string& text = {});  // `text` takes the place of the code's own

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
