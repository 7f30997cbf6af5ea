#pragma once

#include "engine/Canvas.h"

#include <deque>
#include <filesystem>
#include <functional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

// The packed pictures by name. This knows where each one lies; the pixels of a page are loaded by PageStore, and only
// where there is something to draw on.
namespace engine {

struct AtlasPage {
    std::string file;
    std::string group;
    int width = 0;
    int height = 0;
    int filled = 0;  // rows from here down are free
    bool isShownSmall = false;  // often at half its size or less
};

class Atlas final : public Pictures {
public:
    // The folder that the art packer fills. Without it every name is missing, and everything still runs.
    explicit Atlas(std::filesystem::path folder);

    const Frame& frame(std::string_view name) override;
    bool has(std::string_view name) const override;
    const Motion* motion(std::string_view figure, std::string_view action) const override;
    bool add(std::string_view name, const std::filesystem::path& png) override;

    // Gets the pages of a group ready in the background. Calls back once on the main thread, whatever happens: also
    // when there is no such group, and without a window.
    void loadGroup(std::string_view group, std::function<void()> done = {});
    void dropGroup(std::string_view group);

    std::vector<std::string> figures() const;  // the names of all, in turn

    // The same picture with more to see in it, for where it is drawn much larger than it is: "NAME@fine" in the index.
    const Frame* finer(const Frame& frame) const;
    // The same picture no larger than a screen needs, on the page of what else it shows: "NAME@small".
    const Frame* smaller(const Frame& frame) const;

    const std::vector<AtlasPage>& pages() const { return pages_; }
    const std::filesystem::path& folder() const { return folder_; }

    // The loader has the pixels; set by the graphics side.
    class Loader {
    public:
        virtual ~Loader() = default;
        virtual void loadGroup(std::string_view group, std::function<void()> done) = 0;
        virtual void dropGroup(std::string_view group) = 0;
    };
    void useLoader(Loader* loader) { loader_ = loader; }

private:
    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };

    struct Range {  // pictures of numbered names, in turn
        std::string prefix;
        int first = 0;
        int last = 0;
        std::vector<const Frame*> frames;
    };

    void read();
    void readRecord(const std::vector<std::string_view>& fields);
    using Twins = std::unordered_map<const Frame*, const Frame*>;
    void matchTwins(std::string_view ending, Twins& twins);
    const Frame* numbered(std::string_view name) const;
    const Frame* plain(std::string_view name) const;

    std::filesystem::path folder_;
    std::vector<AtlasPage> pages_;
    std::deque<Frame> frames_;  // never move: nodes keep pointers
    std::unordered_map<std::string, const Frame*, Hash, std::equal_to<>> byName_;
    std::unordered_map<std::string, Frame*> tiles_;  // of names without a picture
    Twins finer_;
    Twins smaller_;
    std::vector<Range> ranges_;
    std::unordered_map<std::string, Motion> motions_;  // "human_infantry/walk"
    Loader* loader_ = nullptr;
};

// The name by which a picture is known: "#ui/btn_green.pvr.ccz" is "btn_green".
std::string_view pictureName(std::string_view name);

}  // namespace engine
