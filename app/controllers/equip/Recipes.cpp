/*
 * Shows which pieces and sets can be forged, what they need and what may come out, and hands the
 * materials of a recipe to the anvil. recipeFor() decides whether a piece can be made, and rows,
 * sorting and filters all rely on that answer. The pages hold no recipes between showings:
 * refreshViewdata() works them out anew, filters them and gives them to the list. A menu of kinds
 * leads to the ordinary recipes, a list of sets to those of one set.
 */
#include "app/controllers/equip/Recipes.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/equip/EquipGemLT.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/objectCateID.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/TitleBar.h"
#include "app/controllers/base/UINavigationController.h"
#include "app/controllers/equip/CraftController.h"
#include "app/controllers/equip/ObjCombineController.h"
#include "app/models/bag/ItemCenter.h"
#include "app/models/base/ErrHandle.h"
#include "app/models/city/CityMgr.h"
#include "app/models/equip/EquipCardMgr.h"
#include "app/models/hero/HeroMgr.h"
#include "app/models/player/PlayerMgr.h"
#include "app/util/NumberTexts.h"
#include "app/util/TimeTexts.h"
#include "app/util/Windows.h"
#include "app/views/WindowView/WindowWithALabel.h"
#include "app/views/hero/HeroTexts.h"
#include "app/views/widget/BarrackTroopsSelectButton.h"
#include "app/views/widget/ItemIcon.h"
#include "app/views/widget/MenuScrollView.h"
#include "engine/base/LookUp.h"
#include "engine/layout/Layout.h"

#include <algorithm>
#include <array>

#include <fmt/format.h>

namespace {

// Each colour has a column, lab_1 to lab_5 in the layout.
constexpr int colours = 5;  // white to orange

// The screen for a set takes the first one of the table, so the table must not be empty.
const ListedScreens recipeScreens{[](ScreenList& list) {
    list.add<EquipRecipesController>("EquipRecipesController", [] { return std::make_unique<EquipRecipesController>(Craft::Ordinary); });
    list.add<RecipesBaseController>("RecipesBaseController", [] {
        return std::make_unique<RecipesBaseController>(EquipCate::Weapon, Craft::Ordinary);
    });
    list.add<RecipesBaseController>("RecipesBaseController set", [] {
        return std::make_unique<RecipesBaseController>(EquipGemLT::SuitIDList().front()->SuitID, Craft::Suit);
    });
    list.add<SuitListLayer>("SuitListLayer", [] { return std::make_unique<SuitListLayer>(Craft::Suit); });
}};

struct Kind {
    const char* name;
    const char* picture;
    EquipCate cate;
};
// Serves both the menu and the titles. A number that isn't found here is taken for a set, whose
// name comes from DescriptionLT.
constexpr std::array kinds{
    Kind{"weapon", "icon_weapon", EquipCate::Weapon},          Kind{"helmet", "icon_helmet", EquipCate::Helmet},
    Kind{"armor", "icon_clothes", EquipCate::Armor},           Kind{"foot_armor", "icon_shoes", EquipCate::FootArmor},
    Kind{"accessory", "icon_accessory", EquipCate::Accessory}, Kind{"dragon_equip", "icon_dragonequip", EquipCate::DragonEquip}};

// `materials` has one entry for each unit, so a number may stand in it twice. `others` are the
// needs beside them, such as a hero's level. `canBeMade` requires both.
struct Recipe {
    int piece = 0;  // in white: the recipe's own number
    EquipGemLogic::Materials materials{};
    PairList others{};
    bool canBeMade = false;
};

// Counts the same units that stand before this one, so that one owned unit isn't used twice. For
// {A, A, B} with one A owned, place 0 asks 1 > 0 and is met, while place 1 asks 1 > 1 and is not.
bool isOwned(const EquipGemLogic::Materials& materials, std::size_t place)
{
    const auto unit = materials.begin() + static_cast<std::ptrdiff_t>(place);
    return playerMgr().GetGoodsCount(*unit) > std::count(materials.begin(), unit, *unit);
}

// The level of heroes is not a number of goods, so it is asked of heroMgr, where the highest one
// counts. Everything else is compared with the number owned.
bool hasReached(const Pair& need)
{
    return need.key == objectCateID::HERO_LV ? heroMgr().GetMaxHeroLV() >= need.value
                                             : static_cast<double>(playerMgr().GetGoodsCount(need.key)) >= need.value;
}

// Picks the materials with a view to what itemMgr holds, then tests the other needs and each unit
// by its place. A single one that is lacking makes the whole recipe impossible.
Recipe recipeFor(int piece)
{
    Recipe recipe{.piece = piece, .materials = EquipGemLogic::best(piece, itemMgr()), .others = EquipGemLogic::others(piece)};
    recipe.canBeMade = std::ranges::all_of(recipe.others, hasReached);
    for (std::size_t place = 0; place < recipe.materials.size(); ++place)
        recipe.canBeMade = recipe.canBeMade && isOwned(recipe.materials, place);
    return recipe;
}

// What can be made comes first, the best before all; then the rest, the nearest first.
template <class Entry, class LevelOf>
void sortForForge(std::vector<Entry>& entries, LevelOf levelOf)
{
    // false sorts before true, and the level is negated for what can be made. Levels 20 and 40
    // that can be made and 10 and 30 that cannot come out as 40, 20, 10, 30.
    std::ranges::stable_sort(entries, {}, [&](const Entry& entry) {
        const double level = levelOf(entry);
        return std::pair{!entry.canBeMade, entry.canBeMade ? -level : level};
    });
}

// `cate` is the number of a set for Craft::Suit and an EquipCate for Craft::Ordinary. A set that
// isn't in the table gives no recipes.
std::vector<Recipe> recipesOf(int cate, Craft kind)
{
    std::vector<Recipe> recipes;
    if (const EquipmentSuitRow* const suit = kind == Craft::Suit ? EquipGemLT::EquipmentSuit(cate) : nullptr)
        for (const int piece : suit->EquipID)
            recipes.push_back(recipeFor(piece));
    if (kind == Craft::Ordinary)
        for (const MergeEquipRow& row : EquipGemLT::MergeEquip())
            if (row.Type == cate - EquipCate::Weapon && !EquipGemLT::GetSuitId(row.Index).second)
                recipes.push_back(recipeFor(row.Index));
    // Sorted by the hero level that is asked for; a recipe that asks for none counts as 0.
    sortForForge(recipes, [](const Recipe& recipe) { return recipe.others.value(objectCateID::HERO_LV, 0); });
    return recipes;
}

// Posts are numbered one above hero categories: category 0 is post 1.
std::string forWhom(int heroCate)
{
    return textOf("hero_warm_cond", {{"herocate", heroTexts::post(heroCate + 1)}});
}

// The anvil lies below, unless the recipes were opened by themselves.
void layOnAnvil(const EquipGemLogic::Materials& materials, Craft kind)
{
    // While something is in the fire nothing may be laid, so the player gets a hint and stays on
    // this page.
    if (!equipCardMgr().crafting().empty())
        return ErrHandle::PopupTip({.content = textOf("tip_crafting")});
    // Walks up from the top page to the nearest CraftController. If there is one, all pages above
    // it are popped, so the player returns to the same anvil; if not, a new one is pushed. The
    // materials are laid only after that.
    UIViewController* below = gNavigationController->topViewController();
    while (below && !dynamic_cast<CraftController*>(below))
        below = below->parentViewController;
    while (below && gNavigationController->topViewController() != below)
        gNavigationController->popViewControllerAnimated();
    auto& anvil = below ? dynamic_cast<CraftController&>(*below) : gNavigationController->pushNew<CraftController>(kind);
    anvil.lay(materials);
}

// Carries the kind along with the recipe, because a row needs it for the anvil and to know whether
// to show the set's bonuses.
struct ShownRecipe {
    Recipe recipe;
    Craft kind;
};

// A row with what a recipe needs above and a table of values by colour below. setData() empties
// both parts before it fills them, so the same row can take another recipe, and the button reads
// shown_ at the tap rather than a recipe fixed when it was built.
class RecipesCellView final : public Row {
public:
    RecipesCellView() : Row("recipe")
    {
        bindNodes(*this, {{"panel", panel}, {"needs", needs}, {"values", values}});
        get<Button>("btn_craft").onTap([this] { layOnAnvil(shown_.recipe.materials, shown_.kind); });
    }
    static int rowId(const ShownRecipe& shown) { return shown.recipe.piece; }
    void setData(const ShownRecipe& shown)
    {
        constexpr float aboveNeeds = 122, needHeight = 36, valueHeight = 42, edge = 16;
        shown_ = shown;
        const int piece = shown.recipe.piece;
        get<ItemIcon>("icon").setIconByOid(piece);
        get<Label>("lab_obj_name").setText(DescriptionLT::GetName(piece));
        get<Label>("lab_desc").setText(forWhom(EquipGemLT::GetHeroCate(piece).value_or(0)));
        get<Button>("btn_craft").setEnabled(shown.recipe.canBeMade);
        needs->removeChildren();
        values->removeChildren();
        showNeeds(shown.recipe);
        showColours(shown);
        // Needs stand in two columns, so 5 of them take (5 + 1) / 2 = 3 lines and the values start
        // at 122 + 36 * 3 + 16 = 246. With 6 lines of values the panel is 246 + 42 * 6 + 16 = 514
        // high. Both parts must be filled before this, since their children are counted.
        const float top = aboveNeeds + needHeight * static_cast<float>((needs->children().size() + 1) / 2) + edge;
        values->setPlacement({.left = edge, .right = edge, .top = top});
        panel->setHeight(top + valueHeight * static_cast<float>(values->children().size()) + edge);
    }

private:
    // Without a value in `isMet` the entry is a plain fact and gets no sign. The icon is returned
    // so that the caller can give it another picture.
    ItemIcon& addNeed(int object, const std::string& text, std::optional<bool> isMet)
    {
        Node& need = needs->addChild(loadLayout("recipe_need"));
        auto& icon = need.get<ItemIcon>("icon");
        icon.setIconByOid(object);
        need.get<Label>("lab_name").setText(text);
        auto& state = need.get<Image>("img_state");
        state.setVisible(isMet.has_value());
        state.setPicture(isMet.value_or(true) ? "sign_check_green" : "sign_close_red");
        return icon;
    }

    void showNeeds(const Recipe& recipe)
    {
        const CityItem* const city = cityMgr().GetCurrentCityItem();
        // Without a current city there is no bonus, and the speed addition is 0.
        const auto seconds = EquipGemLogic::seconds(recipe.piece, city ? city->additionPercentage(PropertyAdditionID::MergeEquipSpeed) : 0);
        // Time is no object, so the icon gets 0 and then its picture by name. It has no state
        // either, as time can't be lacking.
        addNeed(0, textOf("forging_time", {{"time", functionCommon::getTimeStringBySeconds(seconds)}}), {}).setIconName("time");
        for (const Pair& other : recipe.others)
            addNeed(other.key,
                    other.key == objectCateID::HERO_LV ? textOf("hero_level", {{"level", static_cast<std::int64_t>(other.value)}})
                                                       : functionCommon::convertkDecimalStyle(static_cast<std::int64_t>(other.value)),
                    hasReached(other));
        // Each unit has its own entry, so of two equal ones the first may be ticked and the second
        // crossed.
        for (std::size_t place = 0; place < recipe.materials.size(); ++place)
            addNeed(recipe.materials[place], DescriptionLT::GetName(recipe.materials[place]), isOwned(recipe.materials, place));
    }

    // One column for each colour that may come out of the fire.
    template <class ValueOf>
    void addValues(const std::string& title, ValueOf valueOf, std::string_view style = "label.fact")
    {
        Node& row = values->addChild(loadLayout("recipe_colours"));
        row.get<Label>("lab_title").setText(title);
        for (int colour = 0; colour < colours; ++colour) {
            // Labels count from 1 and colours from WHITE: the first label holds the value for
            // WHITE, the fifth that for WHITE + 4.
            auto& label = row.get<Label>(fmt::format("lab_{}", colour + 1));
            applyStyle(label, style);
            label.setText(valueOf(Colors::WHITE + colour));
        }
    }

    void showColours(const ShownRecipe& shown)
    {
        const int piece = shown.recipe.piece;
        // Maps each colour to the piece that comes out in it. Each recipe must have an entry in
        // the table; a colour that is missing from it gives piece 0.
        const PairList& results = *EquipGemLT::GetMergeResult(piece);
        const auto madeOf = [&](int colour) { return static_cast<int>(results.value(colour, 0)); };
        addValues({}, [](int colour) { return heroTexts::colour(colour); }, "label.fact.head");
        addValues(textOf("equip_get_or_no"), [&](int colour) {
            // Every colour of a piece has a number of its own, so owning the white one doesn't
            // tick the others.
            const bool isThere =
                std::ranges::any_of(equipCardMgr().pieces(), [&](const auto& own) { return own->equipid().objectid() == madeOf(colour); });
            return textOf(isThere ? "equip_get_yes" : "equip_get_no");
        });
        // Odds are worked out only for a recipe that can be made. Otherwise the map is empty and
        // each column shows 0 percent.
        const auto odds = shown.recipe.canBeMade ? EquipGemLogic::odds(shown.recipe.materials) : std::map<int, double>{};
        addValues(textOf("craft_quality_rate"), [&](int colour) { return functionCommon::convertPercent(lookUp(odds, colour, 0)); });
        // The piece in white decides which properties get a line; each column then takes the value
        // of the piece in its colour, or 0 if that one lacks the property.
        for (const Pair& property : EquipGemLT::GetEquipProperty(piece).value_or(PairList{}))
            addValues(heroTexts::addition(property.key), [&](int colour) {
                return heroTexts::share(EquipGemLT::GetEquipProperty(madeOf(colour)).value_or(PairList{}).value(property.key, 0));
            });
        if (shown.kind == Craft::Suit)
            showSuit(*EquipGemLT::EquipmentSuit(EquipGemLT::GetSuitId(piece).first));
    }

    void showSuit(const EquipmentSuitRow& suit)
    {
        // Only a heading, so its columns are empty.
        addValues(textOf("equipinfo_suit_add"), [](int) { return std::string{}; });
        // In each bonus the key is how many pieces must be worn and the value is the addition.
        // MergeResult gives the set's number in each colour, under which the size of the bonus is
        // found.
        for (const Result& bonus : suit.Property)
            addValues(textOf("suit_num", {{"num", bonus.key}, {"bonus", heroTexts::addition(static_cast<int>(bonus.value))}}), [&](int colour) {
                const auto bonuses = EquipGemLT::GetSuitProperty(static_cast<int>(suit.MergeResult.value(colour, 0)));
                // The default iterator only gives both branches the same type; it is never
                // compared, since `bonuses` is tested first. A colour without bonuses for this
                // number of pieces stays blank.
                const auto group = bonuses ? bonuses->find(bonus.key) : std::map<int, PairList>::const_iterator{};
                return bonuses && group != bonuses->end() ? heroTexts::share(group->second.value(static_cast<int>(bonus.value), 0)) : std::string{};
            });
    }

    ShownRecipe shown_{};
    Node* panel = nullptr;
    Node* needs = nullptr;
    Node* values = nullptr;
};

// `row` points into the table and isn't owned. `makeable` holds the pieces that can be forged now,
// which the row shows as small icons.
struct Suit {
    const EquipmentSuitRow* row;
    std::vector<int> makeable;
    bool canBeMade;
    Craft kind;
};

class SuitListCell final : public Row {
public:
    SuitListCell() : Row("suit_cell")
    {
        // Opens the recipes of the set that the row shows at the time of the tap.
        get<Button>("btn_to").onTap([this] { gNavigationController->pushNew<RecipesBaseController>(shown_.row->SuitID, shown_.kind); });
    }
    static int rowId(const Suit& suit) { return suit.row->SuitID; }
    void setData(const Suit& suit)
    {
        constexpr float side = 44;
        constexpr std::array faces{0, 5, 2};  // a weapon for the field, a trinket for the city, armour for the wall
        shown_ = suit;
        // The place in EquipID depends on the hero category: category 1 shows the piece at place
        // 5. Only 0 to 2 are valid; at() throws for another, and EquipID needs at least six
        // pieces.
        const auto face = static_cast<std::size_t>(faces.at(static_cast<std::size_t>(suit.row->HeroCate)));
        get<ItemIcon>("icon").setIconByOid(suit.row->EquipID[face]);
        get<Label>("lab_suit_name").setText(DescriptionLT::GetName(suit.row->SuitID));
        get<Label>("lab_lv").setText(textOf("suit_lv", {{"lv", suit.row->Lv}}));
        get<Label>("lab_position").setText(forWhom(suit.row->HeroCate));
        get<Label>("lab_get").setText(textOf(suit.canBeMade ? "suit_lab_can_forge" : "equip_material_shortage"));
        Node& pieces = get("pieces");
        pieces.removeChildren();
        for (const int piece : suit.makeable)
            pieces.add<ItemIcon>(piece, side).setTouchable(false);
    }

private:
    Suit shown_{};
};

// A set can be made as soon as one of its pieces can. Each piece is judged by itself, so two that
// need the same single unit both count as makeable.
std::vector<Suit> suits(Craft kind)
{
    std::vector<Suit> all;
    for (const EquipmentSuitRow* const row : EquipGemLT::SuitIDList()) {
        Suit suit{.row = row, .makeable = {}, .canBeMade = false, .kind = kind};
        std::ranges::copy_if(row->EquipID, std::back_inserter(suit.makeable), [](int piece) { return recipeFor(piece).canBeMade; });
        suit.canBeMade = !suit.makeable.empty();
        all.push_back(std::move(suit));
    }
    sortForForge(all, [](const Suit& suit) { return suit.row->Lv; });
    return all;
}

} // namespace

// Puts three choosers into the row and keeps pointers to them; the row owns them. Each starts at
// all and tells the page through `changed`.
ForgeFilters::ForgeFilters(Node& row, const std::string& list, const std::function<void()>& changed)
{
    constexpr int all = SelectForgeType::select_all_type;
    const std::string player = playerMgr().keptAs();
    const auto add = [&](const char* name, const char* everything, std::vector<BarrackTroopsSelectButton::Option> options) {
        options.push_back({textOf("queue_all"), all});
        auto& filter = row.get(name).add<BarrackTroopsSelectButton>(BarrackTroopsSelectButton::Param{
            .selectButton = std::move(options),
            .defaultSelectValue = all,
            .buttonSaveDataKey = player + list + name,
            .callback = changed,
            .everything = textOf(everything)});
        filter.setPlacement({.left = 0, .right = 0, .middleY = true});
        return &filter;
    };
    made_ = add("ForgeType", "filter_all_recipes",
                {{textOf("equip_forge"), SelectForgeType::selectForgeType}, {textOf("equip_unforge"), SelectForgeType::selectUnForgeType}});
    std::vector<BarrackTroopsSelectButton::Option> levels;
    // The first name gets selectLV10down, each further one the next number, so the names must
    // stand in the order of the enum. The size is read before the new entry is added.
    for (const char* const band : {"equip_selectLV10down", "equip_selectLV10_19", "equip_selectLV20_29", "equip_selectLV30_39", "equip_selectLV40_49",
                                   "equip_selectLV50_59", "equip_selectLV60_69", "equip_selectLV79up"})
        levels.push_back({textOf(band), static_cast<int>(levels.size()) + SelectLVType::selectLV10down});
    level_ = add("LvType", "filter_all_levels", std::move(levels));
    post_ = add(
        "PositionType", "filter_all_posts",
        {{heroTexts::post(City_Position::Commander), City_Position::Commander}, {heroTexts::post(City_Position::Aediles), City_Position::Aediles}});
}

// True only if all three choosers agree; one that stands at all agrees with everything.
bool ForgeFilters::allow(bool canBeMade, int lv, int heroCate) const
{
    constexpr int all = SelectForgeType::select_all_type;
    constexpr int levelsInBand = 10;
    // Level 9 falls into the first band and level 35 into the fourth, since 35 / 10 = 3 is added
    // to the first. Level 85 would go beyond the last band and is held there.
    const int band = std::min(lv / levelsInBand + SelectLVType::selectLV10down, int{SelectLVType::selectLV79up});
    const int made = canBeMade ? SelectForgeType::selectForgeType : SelectForgeType::selectUnForgeType;
    const auto fits = [](const BarrackTroopsSelectButton& filter, int value) {
        return filter.getSelectType() == all || filter.getSelectType() == value;
    };
    // Hero categories start at 0 and posts at Commander, so the sum is comparable with the
    // chooser's value.
    return fits(*made_, made) && fits(*level_, band) && fits(*post_, heroCate + City_Position::Commander);
}

// A menu of the kinds of pieces. Each entry passes the craft it was opened with on to the page of
// recipes.
EquipRecipesController::EquipRecipesController(Craft kind)
{
    title = textOf("equip_recipes");
    setHorizon("place_smithy");
    std::vector<MenuScrollView::Entry> entries;
    for (const Kind& entry : kinds)
        entries.push_back({.title = textOf(entry.name), .icon = entry.picture, .callback = [cate = entry.cate, kind] {
                               gNavigationController->pushNew<RecipesBaseController>(cate, kind);
                           }});
    add<MenuScrollView>(std::move(entries)).setPlacement({.left = 0, .right = 0, .top = belowTitleBar, .bottom = 0});
}

// Serves for one kind of piece and for one set: `kind` tells which of the two `cateid` is.
RecipesBaseController::RecipesBaseController(int cateid, Craft kind) : cate_(cateid), kind_(kind)
{
    const auto entry = std::ranges::find(kinds, cateid, &Kind::cate);
    title = entry == kinds.end() ? DescriptionLT::GetName(cateid) : textOf(entry->name);
    setHorizon("place_smithy");
    addChild(loadLayout("recipes"));
    // Has to run before the filters are made, because their callback fills this list.
    bindNodes(*this, {{"list", list}});
    // Only ordinary recipes get choosers. For a set filters_ stays empty, which refreshViewdata()
    // reads as everything allowed, and the list moves up into the free room while keeping its
    // lower edge.
    if (kind == Craft::Ordinary)
        filters_.emplace(get("filters"), "", [this] { refreshViewdata(); });
    else
        list->setPlacement({.left = 12, .right = 12, .top = 116, .bottom = list->placement()->bottom});
    get<Button>("btn_more_info").onTap([] { openWindow<WindowWithALabel>(textOf("info_material"), textOf("desc_materials")); });
    get<Button>("btn_buy").onTap(buyMaterials);
}

// What can be made depends on items, and the line about owned pieces on equipCardMgr, so the page
// follows both.
void RecipesBaseController::viewDidLoad()
{
    redrawOn(equipCardMgr());
    keep(itemCenter().NOTICED.connect([this](ObjectId) { redrawLater(); }));
    refreshViewdata();
}

void RecipesBaseController::refreshViewdata()
{
    std::vector<ShownRecipe> shown;
    std::vector<Recipe> recipes = recipesOf(cate_, kind_);
    // Chosen before the filters are applied: a kind with no recipes at all has another text than
    // one whose recipes are all filtered out. The label is shown only if the list ends up empty.
    get<Label>("lab_none").setText(textOf(recipes.empty() ? "recipes_unwritten" : "equip_no_requirement"));
    // The recipe is moved into the list only after allow() has read it, and the order from
    // recipesOf() is kept.
    for (Recipe& recipe : recipes)
        if (!filters_ ||
            filters_->allow(recipe.canBeMade, EquipGemLT::GetEquipLV(recipe.piece).value_or(1), EquipGemLT::GetHeroCate(recipe.piece).value_or(0)))
            shown.push_back({std::move(recipe), kind_});
    get("lab_none").setVisible(shown.empty());
    list->show<RecipesCellView>(std::move(shown));
}

// The layout is loaded while filters_ is being built, because the choosers need their row in it.
// The body can therefore rely on the layout being there.
SuitListLayer::SuitListLayer(Craft kind)
    : kind_(kind), filters_(addChild(loadLayout("recipes")).get("filters"), "Suit", [this] { refreshViewdata(); })
{
    title = textOf("suit_craft");
    setHorizon("place_smithy");
    bindNodes(*this, {{"list", list}});
    get("panel_bottom").setVisible(false);
    // With the lower panel hidden the list may reach down to the edge; its other sides stay as the
    // layout has them.
    Placement where = *list->placement();
    where.bottom = 0;
    list->setPlacement(where);
}

// New items can make a piece of a set possible, so the sets are judged again then.
void SuitListLayer::viewDidLoad()
{
    keep(itemCenter().NOTICED.connect([this](ObjectId) { redrawLater(); }));
    refreshViewdata();
}

void SuitListLayer::refreshViewdata()
{
    std::vector<Suit> shown = suits(kind_);
    // A set is filtered as a whole, by its own level and hero category. Removing keeps the order
    // that suits() gave.
    std::erase_if(shown, [this](const Suit& suit) { return !filters_.allow(suit.canBeMade, suit.row->Lv, suit.row->HeroCate); });
    get("lab_none").setVisible(shown.empty());
    list->show<SuitListCell>(std::move(shown));
}
