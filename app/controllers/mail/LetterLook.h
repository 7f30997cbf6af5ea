#pragma once

#include "proto/MailPB.pb.h"

#include <string>

class ItemIcon;

// The picture of who or what a letter is about. The outcome of a battle stands in the frame.
void showPicture(ItemIcon& icon, const tutorial::Mail& letter);
std::string dayOf(const tutorial::Mail& letter);  // "12/31 18:20"
