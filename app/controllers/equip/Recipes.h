#pragma once

#include "app/constant/WholeDefineHero.h"
#include "app/controllers/base/SimpleControllerBase.h"
#include "engine/widget/ListView.h"

#include <functional>
#include <optional>
#include <string>

class BarrackTroopsSelectButton;

// Filters of the forge: what the smith can make now, for which level and for whom, over recipes or sets. Each player finds them
// as he left them.
class ForgeFilters {
public:
    ForgeFilters(Node& row, const std::string& list, const std::function<void()>& changed);

    bool allow(bool canBeMade, int lv, int heroCate) const;

private:
    BarrackTroopsSelectButton* made_;
    BarrackTroopsSelectButton* level_;
    BarrackTroopsSelectButton* post_;
};

// The kinds of pieces. Each leads to its recipes.
class EquipRecipesController final : public SimpleControllerBase {
public:
    explicit EquipRecipesController(Craft kind);
};

// The recipes of a kind, or of a set: what each asks and what it may become. One that can be made goes to the anvil.
class RecipesBaseController final : public SimpleControllerBase {
public:
    RecipesBaseController(int cateid, Craft kind);  // EquipCate, or the set in white

private:
    void viewDidLoad() override;
    void refreshViewdata() override;

    int cate_;
    Craft kind_;
    std::optional<ForgeFilters> filters_;  // a set is short enough
    ListView* list = nullptr;
};

// The sets, with the pieces that can be made now.
class SuitListLayer final : public SimpleControllerBase {
public:
    explicit SuitListLayer(Craft kind);

private:
    void viewDidLoad() override;
    void refreshViewdata() override;

    Craft kind_;
    ForgeFilters filters_;
    ListView* list = nullptr;
};
