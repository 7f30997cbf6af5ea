/*
 * Shows a list of conditions through a private source that holds them and makes a plain heading
 * row or a resource cell for each. setConditions() replaces the source's data and refreshes the
 * list only if a line has changed in a way that its row can't follow by itself.
 */
#include "app/views/city/ResourceRewardLayer.h"

#include "app/views/city/ResourceCellLayer.h"
#include "engine/layout/Layout.h"

#include <algorithm>

namespace {

const bool isKnownToLayouts = [] {
    addKind<ResourceRewardLayer>("conditions");
    return true;
}();

} // namespace

// rowKind() gives 1 for a heading and 0 for the rest, so that the list can tell apart the two
// classes that makeRow() creates. fillRow() relies on that, because its cast is only valid on a
// row made for a line that is no heading.
class ResourceRewardLayer::Lines final : public ListSource {
public:
    std::size_t count() const override { return conditions.size(); }
    int rowKind(std::size_t index) const override { return isHeading(index); }
    std::string rowName(std::size_t index) const override { return "row_" + ResourceCellLayer::rowId(conditions[index]); }

    NodePtr<> makeRow(std::size_t index) override
    {
        return isHeading(index) ? NodePtr<>(std::make_unique<Row>("heading")) : NodePtr<>(std::make_unique<ResourceCellLayer>());
    }

    void fillRow(Node& row, std::size_t index, bool) override
    {
        if (isHeading(index)) {
            row.get<Label>("lab_title").setText(conditions[index].text);
            return;
        }
        auto& cell = static_cast<ResourceCellLayer&>(row);
        cell.setData(conditions[index]);
        cell.setBkState(static_cast<int>(index));
    }

    std::vector<Condition> conditions;

private:
    bool isHeading(std::size_t index) const { return conditions[index].kind == Condition::Kind::Heading; }
};

ResourceRewardLayer::ResourceRewardLayer()
{
    auto lines = std::make_unique<Lines>();
    // The plain pointer is taken before the move, as setSource() receives the ownership.
    lines_ = lines.get();
    setSource(std::move(lines));
}

void ResourceRewardLayer::setConditions(std::vector<Condition> conditions)
{
    const auto isSame = [](const Condition& one, const Condition& other) {  // each row follows its own resource
        return one.kind == Condition::Kind::Resource && one.kind == other.kind ? one.id == other.id && one.need == other.need : one == other;
    };
    // A resource that still needs 500 counts as the same line even if its other fields differ,
    // while 600 instead of 500 leads to a refresh.
    const bool isOld = std::ranges::equal(conditions, lines_->conditions, isSame);
    lines_->conditions = std::move(conditions);
    if (!isOld)
        refresh();
}
