/*
 * Keeps a list of entries with one chosen, and unfolds it as a menu built anew at each opening.
 * The menu hangs under a full-size node on the screen's root, not under the button, so close() has
 * to remove it, also when the button leaves the screen. Tapping an entry leads to choose(), which
 * closes the menu, changes the title and then tells the listeners.
 */
#include "engine/widget/DropDown.h"

#include "engine/layout/Attributes.h"
#include "engine/layout/Layout.h"
#include "engine/node/Screen.h"
#include "engine/widget/Arrange.h"
#include "engine/widget/ColorLayer.h"
#include "engine/widget/ScrollView.h"

#include <algorithm>

namespace engine {

void DropDown::setEntries(std::vector<std::string> entries)
{
    // An open menu still has buttons for the old entries, whose numbers may not exist in the new
    // list.
    close();
    entries_ = std::move(entries);
    // With three new entries a choice of 4 becomes 2, and "nothing" becomes 0. An empty list also
    // gives 0, which is why the title is checked separately. Listeners of changed() aren't told.
    chosen_ = std::clamp(chosen_, 0, std::max(int(entries_.size()) - 1, 0));
    setTitle(entries_.empty() ? std::string() : entries_[std::size_t(chosen_)]);
}

void DropDown::choose(int entry)
{
    close();
    if (entry < nothing || entry >= int(entries_.size()) || entry == chosen_)
        return;
    chosen_ = entry;
    setTitle(entry == nothing ? std::string() : entries_[std::size_t(entry)]);
    changed_.dispatch(entry);
}

void DropDown::tapped()
{
    if (!isEnabled())
        return;
    Button::tapped();
    if (isOpen())
        close();
    else
        open();
}

void DropDown::open()
{
    if (isOpen() || entries_.empty())
        return;
    constexpr int aboveAll = 900;
    Node& root = screen().root();
    Node& catcher = root.addChild(std::make_unique<Node>(), aboveAll);  // a tap anywhere else folds it up
    catcher.setName("drop_down");
    catcher.setSize(root.size());
    catcher.onTap([this] { close(); });
    constexpr Color shade{0, 0, 0, 140};  // the page would shine through between the entries
    catcher.add<ColorLayer>(shade, root.size());
    menu_ = NodeRef<>(catcher);
    backKey_ = input().onBack([this] {
        close();
        return true;
    });

    const Rect own = worldBox();
    auto& view = catcher.add<ScrollView>();
    auto line = std::make_unique<Arrange>(Arrange::Kind::Column);
    line->setStretch(true);
    line->setGap(4);
    Node& column = view.setContent(std::move(line));
    for (int i = 0; i < int(entries_.size()); ++i) {
        auto& entry = column.add<Button>();
        applyStyle(entry, i == chosen_ && !chosenStyle_.empty() ? chosenStyle_ : entryStyle_);
        entry.setTitle(entries_[std::size_t(i)]);
        entry.setName("entry_" + std::to_string(i));
        entry.onTap([this, i] { choose(i); });
    }
    // Below the button, or above it where there is more room.
    column.setWidth(own.width);
    const float below = own.y - 8;
    const float above = root.height() - own.top() - 8;
    // With the button from y = 300 to 360 and a root 800 high, below is 292 and above 432. A
    // column of 400 keeps its height and goes above, at 360; one of 250 would fit below, at 50. A
    // longer one is cut to the larger room and scrolls.
    const float height = std::min(column.height(), std::max(below, above));
    view.setSize({own.width, height});
    view.placeAt({own.x, height <= below || below >= above ? own.y - height : own.top()});
}

void DropDown::close()
{
    // Harmless when nothing is open, which setEntries() and choose() rely on.
    backKey_.end();
    if (menu_)
        menu_->remove();
}

void DropDown::apply(const Attributes& attributes)
{
    Button::apply(attributes);
    attributes.read("entry_style", entryStyle_);
    attributes.read("chosen_style", chosenStyle_);
    if (std::vector<std::string> entries; attributes.read("entries", entries))
        setEntries(std::move(entries));
}

}  // namespace engine
