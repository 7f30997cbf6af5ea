#pragma once

#include <functional>
#include <map>
#include <memory>
#include <set>
#include <string>
#include <string_view>
#include <vector>

// The pictures of whole scenes, by the names of TextureGroup. A picture comes by itself when it is first drawn and leaves
// when others need the room, so nothing waits for this. But a scene that asks here opens complete, and one that lets go
// gives the memory back at once.
//
// Layouts need no care: loadLayout reads each file once, and lists use their rows again.
class ResLoadMgr {
public:
    using Names = std::vector<std::string_view>;

    ResLoadMgr();

    // Calls back when all are there, never before it returns. A later call takes the place of this one, which then never
    // calls back. `isLoadFirst` false loads one after the other, for what may be needed later.
    void setTexture(const Names& groups, std::function<void()> finish = {}, std::function<void(int done, int total)> progress = {},
                    bool isLoadFirst = true);
    bool checkResLoad(const Names& groups) const;

    void unloadTexture(const Names& groups);
    void unloadTextureHalf(const Names& groups);  // of those that are loaded: whoever comes back soon finds the rest

    // The figures that the coming battle will show; setTexture then loads them with the battle's group.
    void addResourceForBattleModule(const Names& figures);
    void addResourceForBattlePveModule(const Names& figures);

    void Refresh();  // drops a load that is under way

private:
    struct Load;
    using Pictures = std::vector<std::string>;

    void next(const std::shared_ptr<Load>& load, std::size_t number);
    void arrived(Load& load);
    void addFigures(std::string_view group, const Names& figures);
    void release(std::string_view group, std::size_t count);
    Pictures& picturesOf(std::string_view group);

    std::map<std::string, Pictures, std::less<>> imageResource_;
    std::set<std::string, std::less<>> holderResource_;
    std::shared_ptr<Load> loading_;
};

ResLoadMgr& resLoadMgr();
