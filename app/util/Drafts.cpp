/*
 * Holds typed words in one map by player, subject and field, read from the preferences when the
 * manager is made and written back when it goes. keepDraft fills a field from it and then records
 * each change; forgetDraft empties a subject.
 */
#include "app/util/Drafts.h"

#include "app/models/base/ModuleMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "engine/Preferences.h"
#include "engine/base/LookUp.h"

#include <nlohmann/json.hpp>

#include <map>
#include <utility>

namespace functionCommon {

namespace {

class DraftMgr {
public:
    DraftMgr()
    {
        // A map whose keys are pairs becomes a JSON array. Broken text gives a discarded value
        // instead of an exception, and the drafts start empty.
        if (const auto kept = nlohmann::json::parse(engine::preferences().text("drafts"), nullptr, false); kept.is_array())
            kept.get_to(drafts_);
    }
    ~DraftMgr()
    {
        std::erase_if(drafts_, [](const auto& draft) { return draft.second.empty(); });
        // Without the replacing handler, invalid UTF-8 would throw out of a destructor and end the
        // program.
        engine::preferences().set("drafts", nlohmann::json(drafts_).dump(-1, ' ', false, nlohmann::json::error_handler_t::replace));
    }

    void Refresh() {}  // who comes back after a fallen line finds his words; others have their own

    auto& of(const std::string& about) { return drafts_[{playerMgr().keptAs(), about}]; }

private:
    std::map<std::pair<std::string, std::string>, std::map<std::string, std::string>> drafts_;  // by field
};

DraftMgr& drafts()
{
    return gModuleMgr.sharedMgr<DraftMgr>();
}

}

void keepDraft(EditBox& field, const std::string& about)
{
    const auto& known = drafts().of(about);
    if (const auto* const draft = lookUp(known, field.name()))
        field.setText(*draft);
    // The player is looked up again at each change, not remembered from the opening.
    field.keep(field.changed().connect([&field, about] { drafts().of(about)[field.name()] = field.text(); }));
}

void forgetDraft(const std::string& about)
{
    drafts().of(about).clear();
}

}
