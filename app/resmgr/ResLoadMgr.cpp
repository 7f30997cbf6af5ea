/*
 * Holds a list of pictures for each scene group, loads those lists on request and drops them
 * again. setTexture copies the lists it needs into a Load and asks the engine for its pictures
 * through next; each answer is counted there, and arrived schedules the end. Between calls only
 * loading_ owns the Load, while the answers hold it weakly, so replacing or resetting loading_
 * silences them. holderResource_ names the groups that count as loaded, and release asks it which
 * pictures another group still needs.
 */
#include "app/resmgr/ResLoadMgr.h"

#include "app/models/base/ModuleMgr.h"
#include "app/constant/WholeDefineNotice.h"
#include "engine/PictureGroups.h"
#include "engine/base/Scheduler.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

namespace {

// A group without an entry gets the empty list, which is how the language and the PVE battle
// groups begin. Both lists are static, so the returned reference stays good.
const std::vector<std::string>& baseOf(std::string_view group)
{
    static const std::map<std::string_view, std::vector<std::string>> groups{
        {TextureGroup::general, {"icons"}},
        {TextureGroup::login, {"login"}},
        // Every city begins as one of humans. Who lives elsewhere gets his floor behind the clouds.
        {TextureGroup::main, {"city-ground", "city"}},
        {TextureGroup::map, {"map-ground/ground_meadow", "map"}},
        {TextureGroup::copymap, {"map"}},
        // The enemies on the map are also people, not only beasts (res/art/figures.json).
        {TextureGroup::monster3dRes, {"figures-monster", "figures-human", "figures-orc", "figures-undead"}},
        {TextureGroup::battleModuleRes, {"battle", "backdrops/battle_forest"}},
        {TextureGroup::battlePVESelectRes, {"backdrops/battle_desert", "backdrops/battle_forest", "backdrops/battle_snow", "backdrops/battle_grave"}},
    };
    static const std::vector<std::string> none;
    const auto found = groups.find(group);
    return found == groups.end() ? none : found->second;  // all languages share the interface's pictures
}

}

// What one call of setTexture has to remember. `done` counts answers, and `end` is set once the
// finish is scheduled, which also marks the load as complete.
struct ResLoadMgr::Load {
    std::vector<std::string> groups;
    Pictures pictures;
    int done = 0;
    bool isLoadFirst = true;
    std::function<void()> finish;
    std::function<void(int, int)> progress;
    engine::Listener end;
};

ResLoadMgr::ResLoadMgr()
{
    for (const std::string_view group :
         {TextureGroup::general, TextureGroup::login, TextureGroup::main, TextureGroup::map, TextureGroup::language, TextureGroup::copymap,
          TextureGroup::monster3dRes, TextureGroup::battleModuleRes, TextureGroup::battleModulePveRes, TextureGroup::battlePVESelectRes})
        imageResource_.emplace(group, baseOf(group));
}

// Unlike baseOf, this throws for an unknown name. Every group therefore has to be entered in the
// constructor, even one that begins empty.
ResLoadMgr::Pictures& ResLoadMgr::picturesOf(std::string_view group)
{
    const auto found = imageResource_.find(group);
    if (found == imageResource_.end())
        throw std::logic_error("no pictures are grouped as " + std::string{group});
    return found->second;
}

void ResLoadMgr::setTexture(const Names& groups, std::function<void()> finish, std::function<void(int, int)> progress, bool isLoadFirst)
{
    const auto load = std::make_shared<Load>();
    loading_ = load;
    load->groups.assign(groups.begin(), groups.end());
    load->isLoadFirst = isLoadFirst;
    load->finish = std::move(finish);
    load->progress = std::move(progress);
    for (const std::string_view group : groups) {
        const Pictures& pictures = picturesOf(group);
        load->pictures.insert(load->pictures.end(), pictures.begin(), pictures.end());
    }
    if (isLoadFirst) {
        // The names go in before the pictures are there, so release already spares what this load
        // shares with another group. checkResLoad is true from here on as well.
        holderResource_.insert(groups.begin(), groups.end());
        for (std::size_t i = 0; i < load->pictures.size(); ++i)
            next(load, i);
        // With nothing to load no answer will ever report progress, so 1 of 1 brings a display to
        // its end.
        if (load->pictures.empty() && load->progress)
            load->progress(1, 1);
    } else if (!load->pictures.empty()) {
        next(load, 0);
    }
    // No answer will come to call arrived, so it is called here; 0 of 0 counts as complete.
    if (load->pictures.empty())
        arrived(*load);
}

void ResLoadMgr::next(const std::shared_ptr<Load>& load, std::size_t number)
{
    // An answer that comes after Refresh or a later setTexture finds its Load gone and does
    // nothing. `this` is used only once the lock has succeeded.
    engine::loadPictures(load->pictures[number], [this, wanted = std::weak_ptr{load}, number] {
        const auto still = wanted.lock();
        if (!still)
            return;
        ++still->done;
        if (still->progress)
            still->progress(still->done, int(still->pictures.size()));
        // One after the other: of three pictures, the answer to number 0 asks for 1, that to 1
        // asks for 2, and that to 2 asks for nothing more.
        if (!still->isLoadFirst && number + 1 < still->pictures.size())
            next(still, number + 1);
        arrived(*still);
    });
}

// The caller may not be ready for its answer yet.
void ResLoadMgr::arrived(Load& load)
{
    // Should the engine answer from within loadPictures, a nested next may have reached the end
    // already. `end` then keeps the finish from being scheduled twice.
    if (load.done < int(load.pictures.size()) || load.end)
        return;
    load.end = engine::scheduler().after({}, [this] {
        // loading_ is emptied before finish runs, so finish may itself call setTexture and its new
        // Load stays. `over` keeps the old one alive meanwhile.
        const auto over = std::exchange(loading_, nullptr);
        holderResource_.insert(over->groups.begin(), over->groups.end());
        if (over->finish)
            over->finish();
    });
}

bool ResLoadMgr::checkResLoad(const Names& groups) const
{
    return std::ranges::all_of(groups, [this](std::string_view group) { return holderResource_.contains(group); });
}

void ResLoadMgr::unloadTexture(const Names& groups)
{
    for (const std::string_view group : groups)
        release(group, picturesOf(group).size());
}

void ResLoadMgr::unloadTextureHalf(const Names& groups)
{
    // Drops the front half, rounded down: of the four pictures of monster3dRes the first two go. A
    // group that isn't held drops nothing, but its list is still reset by release.
    for (const std::string_view group : groups)
        release(group, checkResLoad({group}) ? picturesOf(group).size() / 2 : 0);
}

// Two scenes may share pictures: those of the map stay while its copy is open.
void ResLoadMgr::release(std::string_view group, std::size_t count)
{
    // The group has to leave the held names first, or the search below would find its own pictures
    // there and keep them all.
    if (const auto held = holderResource_.find(group); held != holderResource_.end())
        holderResource_.erase(held);
    Pictures& pictures = picturesOf(group);
    for (std::size_t i = 0; i < count; ++i) {
        // "map" belongs to both map and copymap: letting go of one keeps it as long as the other
        // is held.
        const bool isShared =
            std::ranges::any_of(holderResource_, [&](const std::string& other) { return std::ranges::count(picturesOf(other), pictures[i]) > 0; });
        if (!isShared)
            engine::dropPictures(pictures[i]);
    }
    pictures = baseOf(group);  // the battles' groups have grown
}

void ResLoadMgr::addResourceForBattleModule(const Names& figures)
{
    addFigures(TextureGroup::battleModuleRes, figures);
}

void ResLoadMgr::addResourceForBattlePveModule(const Names& figures)
{
    addFigures(TextureGroup::battleModulePveRes, figures);
}

// Has to come before setTexture, which copies the list. Figures without a picture group are passed
// over, and a picture already listed isn't added again, so it is loaded and counted once.
void ResLoadMgr::addFigures(std::string_view group, const Names& figures)
{
    Pictures& pictures = picturesOf(group);
    for (const std::string_view figure : figures)
        if (std::string picture = engine::pictureGroupOf(figure); !picture.empty() && std::ranges::count(pictures, picture) == 0)
            pictures.push_back(std::move(picture));
}

void ResLoadMgr::Refresh()
{
    loading_.reset();
}

ResLoadMgr& resLoadMgr()
{
    return gModuleMgr.sharedMgr<ResLoadMgr>();
}
