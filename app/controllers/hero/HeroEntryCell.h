#pragma once

#include "app/controllers/hero/HeroEntries.h"
#include "engine/using.h"
#include "engine/widget/Button.h"
#include "engine/widget/Label.h"
#include "engine/widget/ListView.h"

#include <functional>
#include <optional>
#include <string>

// A row of a hero's page: a skill, a piece or a step with its picture, or a button alone.
class HeroEntryCell : public Row {
public:
    explicit HeroEntryCell(std::string_view layout = "hero_entry");
    static std::string rowId(const HeroEntry& entry) { return entry.id; }
    void setData(const HeroEntry& entry);

private:
    std::function<void()> open_;
    Button* panel = nullptr;
    Node* place = nullptr;
    Label* lab_name = nullptr;
    Label* lab_text = nullptr;
    Label* lab_note = nullptr;
    Node* img_ready = nullptr;
    Button* btn_call = nullptr;
    Button* btn_adventure = nullptr;
};

// What a skill of the trials does takes two lines.
class HeroSkillCell final : public HeroEntryCell {
public:
    HeroSkillCell() : HeroEntryCell("hero_skill_entry") {}
};
