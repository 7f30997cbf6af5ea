#pragma once

#include "engine/widget/ScrollArea.h"

namespace engine {

// Pages side by side, one in view. It always comes to rest on a whole page; with wrapping the first follows the last.
class PageView : public ScrollArea {
public:
    PageView();

    Node& addPage(NodePtr<> page);
    int pageCount() const { return int(pages_.size()); }
    void showPage(int page, Seconds time = {});
    int page() const { return page_; }
    void setWraps(bool wraps)
    {
        wraps_ = wraps;
        x_.setBrakes(!wraps);
    }

    Signal<int>& turned() { return turned_; }  // to this page

    bool moveBy(Key key) override;
    std::string_view kind() const override { return "pages"; }
    std::string shownText() const override;

protected:
    void layOut() override;
    bool arrangesChildren() const override { return true; }
    void childLeaves(Node& child) override;
    void showOffset() override;
    void touchEnded(const Touch& touch) override;
    void touchCancelled(const Touch& touch) override;
    bool wheelTurned(Vec2 point, float steps) override;

private:
    void comeToRest(double speed);

    std::vector<Node*> pages_;
    Signal<int> turned_;
    int page_ = 0;
    bool wraps_ = false;
};

}  // namespace engine
