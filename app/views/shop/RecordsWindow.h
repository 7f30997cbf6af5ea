#pragma once

#include "app/views/WindowView/WindowBase.h"
#include "engine/widget/ListView.h"

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

// Records of who gave, got or won how much, on one page or several.
class RecordsWindow : public WindowBase {
public:
    struct Record {
        std::string name{}, about{};
        std::int64_t count = 0;
        std::string picture{};       // before the count
        bool isMarked = false;       // the luckiest, one's own
        std::function<void()> look{};  // a button that shows more of it
    };
    struct Page {
        std::string title{};  // of its tab
        std::string sumOf{};  // what the sum above the list is
        std::int64_t sum = 0;
        std::string picture{};  // before the sum
        std::vector<Record> records{};
        std::string note{};   // between the sum and the list
    };
    RecordsWindow(const std::string& title, std::vector<Page> pages);

private:
    void showPage(std::size_t page);

    std::vector<Page> pages_;
    std::vector<Button*> tabs_;
    ListView* list = nullptr;
    Node* layout_ = nullptr;
};
