#pragma once

#include "engine/base/Clock.h"
#include "engine/base/Signal.h"

#include <map>
#include <memory>
#include <set>
#include <string>

// Pictures that a channel leaves out of the game and brings later. The list "flist_extra" says which there are. The first
// time one is to be shown it is fetched, and until it is there a sign turns in its place. Whoever shows a picture needs to
// know nothing of this.
class ExtraPictures {
public:
    ExtraPictures();
    ~ExtraPictures();
    ExtraPictures(const ExtraPictures&) = delete;

    void add(const std::string& path);  // one more that can be fetched

private:
    bool DownLoadIcon(const std::string& path);  // false if there is nothing to wait for
    void request(const std::string& path, int attempt);
    void end(const std::string& path);
    bool take(const std::string& path, const std::string& archive);

    std::map<std::string, std::string> extraResNameAndPath_;
    std::set<std::string> downloadList_;  // what is on its way
    engine::Listener turning_;            // of the signs
    std::map<std::string, engine::Listener> retries_;
    std::map<std::string, engine::Duration> failed_;  // when
    std::shared_ptr<int> alive_ = std::make_shared<int>();  // answers may come later than this lives
};
