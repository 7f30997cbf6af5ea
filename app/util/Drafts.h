#pragma once

#include "engine/using.h"
#include "engine/widget/EditBox.h"

#include <string>

// Drafts: what somebody writes is never lost. Whatever closes its page (he himself, a notice, a new login, the end of the
// program), his words lie there again when the page comes back, until they are sent.
namespace functionCommon {

// `about` says what the words are for, as "letter 1000003"; a page with several fields keeps them all under it. Call it when
// the field has its first text: a draft takes its place.
void keepDraft(EditBox& field, const std::string& about);
void forgetDraft(const std::string& about);

}
