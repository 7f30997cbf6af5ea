/*
 * Answers where an item is used, from two sources. Features register their items through ItemUse
 * objects, which fill one shared map, and a fixed table of id ranges covers the rest. ItemUse::of
 * asks the map first, for the item and then its category, and turns to the table last, so a
 * registration always outweighs a range. The returned pointers lead into these static tables and
 * aren't owned by the caller.
 */
#include "app/views/bag/ItemUse.h"

#include "app/constant/BuildCate.h"
#include "app/constant/IdRange.h"
#include "app/constant/PropertyAdditionID.h"
#include "app/constant/ShopGoods.h"
#include "app/constant/WholeDefineSystem.h"
#include "app/controllers/base/BuildingOpeners.h"
#include "app/controllers/base/ModuleOpeners.h"
#include "app/controllers/base/OpenScreen.h"
#include "app/controllers/base/ScreenList.h"
#include "app/controllers/base/ScreenWishes.h"
#include "app/logic/general/ItemLibClassify.h"
#include "engine/base/LookUp.h"

#include <map>
#include <stdexcept>

namespace {

std::map<int, ItemUse::Place>& places()
{
    // Created on first use, because ItemUse objects in other files register during static
    // initialisation, whose order between files isn't fixed. A plain global might not exist yet.
    static std::map<int, ItemUse::Place> byItem;
    return byItem;
}

std::function<void()> toModule(int module)
{
    return [module] { generalUtil::openModuleById(module); };
}

std::function<void()> toBuilding(int kind)
{
    return [kind] { functionCommon::openBuildingLayerByObjID(kind); };
}

std::function<void()> toScreen(std::string_view name)
{
    // Only the view is captured, not the characters, so the name has to outlive the function. The
    // string literals below do.
    return [name] { functionCommon::openListed(name); };
}

// Whole shelves of things whose feature has nothing more to say about them.
const ItemUse::Place* usualPlace(int item)
{
    struct Shelf {
        IdRange items;
        ItemUse::Place place;
    };
    // Both ends belong to a range: 47399 is still a speed-up, 47400 already a matter of marches,
    // and {102010, 102010} is a single item. An empty function means a text without a button.
    static const Shelf shelves[]{
        {{9000, 9003}, {"items_hint_chat", toScreen("ChatController")}}, // wishes
        {{46000, 47399}, {"items_hint_job", {}}},                        // speed-ups
        {{47400, 47999}, {"items_hint_march", {}}},
        {{97008, 97009}, {"items_hint_hero", toScreen("HeroViewController")}}, // books
        {{98001, 98002}, {"items_hint_hero", toScreen("HeroViewController")}},
        {{100000, 100022}, {"items_hint_collectors", {}}},
        {{100023, 100024}, {"items_hint_chat", toScreen("ChatController")}},
        {{100025, 100028}, {"items_hint_hero", toScreen("HeroViewPVEController")}},
        {{SpecialItem::FIREWORLKS, SpecialItem::FIREWORLKS}, {"items_hint_map", toModule(moduleID::module_world)}},
        {{100200, 100501}, {"items_hint_collectors", {}}},
        {{100650, 100652}, {"items_hint_barracks", toBuilding(Build_Cate::Build_Barrack)}},
        {{SpecialItem::REGRET_PORTIAL, SpecialItem::REGRET_PORTIAL}, {"items_hint_hero", toScreen("HeroSkillController")}},
        {{SpecialItem::SENIOR_PORTIAL, SpecialItem::TIME_SENIOR_PORTIAL}, {"items_hint_map", toModule(moduleID::module_world)}},
        {{102010, 102010}, {"items_hint_alliance", toModule(moduleID::module_alliance)}},
        {{102011, 102013}, {"items_hint_forge", toBuilding(Build_Cate::Build_Smithy)}},
        {{102015, 102015}, {"items_hint_hero", toBuilding(Build_Cate::Build_HeroCemetery)}},
        {{102016, 102019}, {"items_hint_building", {}}},
        {{102020, 102020}, {"items_hint_alliance", toModule(moduleID::module_alliance)}},
        {{102021, 102021}, {"items_hint_building", {}}},
        {{102026, 102026}, {"items_hint_hero", toModule(moduleID::module_hero)}},
        {{102027, 102027}, {"items_hint_hero", toBuilding(Build_Cate::Build_Prison)}},
        {{102029, 102046}, {"items_hint_building", {}}},
        {{210200, 210202}, {"items_hint_friends", {}}},
        {{210400, 210400}, {"buff_name_422", [] { functionCommon::openFor(AdditionWish{PropertyAdditionID::GatherSpeed}); }}},  // its shards
    };
    // The first range that contains the item wins, so a narrower one would have to stand before a
    // wider one around it.
    for (const Shelf& shelf : shelves)
        if (shelf.items.contains(item))
            return &shelf.place;
    return nullptr;
}

}

ItemUse::ItemUse(int item, std::string_view hint, std::function<void()> go) : ItemUse({item}, hint, std::move(go)) {}

ItemUse::ItemUse(std::initializer_list<int> items, std::string_view hint, std::function<void()> go)
{
    // try_emplace leaves an existing entry alone and reports it, so a double claim doesn't depend
    // on which file came first. Thrown from a static object, the error ends the program at its
    // start. Each item gets its own copy of the function.
    for (const int item : items)
        if (!places().try_emplace(item, Place{std::string(hint), go}).second)
            throw std::logic_error("two features take the item " + std::to_string(item));
}

const ItemUse::Place* ItemUse::of(int item)
{
    // The item's own id comes before its category, which lets one item differ from the rest of its
    // kind. The ranges are compared with the item's id only.
    for (const int key : {item, ItemLibClassify::GetCateIDOID(item)})
        if (const auto* const found = lookUp(places(), key))
            return found;
    return usualPlace(item);
}
