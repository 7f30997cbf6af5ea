#pragma once

#include "app/views/alliance/AllianceListCell.h"
#include "engine/widget/EditBox.h"

#include <cstdint>
#include <set>
#include <string>
#include <vector>

// The alliances of the server, the strongest first, and a search for one by its tag or name.
class AllianceListView final : public Node {
public:
    AllianceListView();

private:
    void refresh();
    void take();
    void ask() const;
    void search();
    void found(const std::string& text, std::int64_t aid, bool isTag);

    EditBox* edit_name = nullptr;
    ListView* list = nullptr;
    std::vector<std::int64_t> alliances_;
    bool isWhole_ = false;
    std::string wanted_;
    std::vector<std::int64_t> found_;    // by tag, while the name is looked for
    std::vector<std::int64_t> results_;  // all alliances while there are none
    Listener later_;
};

// Applications of the player to alliances, and their invitations to him.
class PlayerApplyAndInviteView final : public Node {
public:
    PlayerApplyAndInviteView();

private:
    void refresh();

    ListView* list = nullptr;
    std::set<std::int64_t> asked_;
};
