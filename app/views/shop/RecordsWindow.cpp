/*
 * Shows pages of records in one window, with a tab for each page if there are several. The
 * constructor makes the tabs, chooses one height for all pages and opens the first. showPage then
 * fills the sum, the note and the list from pages_, which the window owns. tabs_ follows the order
 * of pages_, so one index serves both.
 */
#include "app/views/shop/RecordsWindow.h"

#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/util/NumberTexts.h"
#include "engine/layout/Layout.h"
#include "engine/widget/Arrange.h"

#include <algorithm>

namespace {

using Record = RecordsWindow::Record;

// Draws one record. setData sets every part, also the hidden ones, so nothing of an earlier record
// stays in sight.
class RecordRow final : public Row {
public:
    RecordRow() : Row("record_row") {}
    void setData(const Record& record)
    {
        get("img_marked").setVisible(record.isMarked);
        get<Label>("lab_name").setText(record.name);
        get("lab_about").setVisible(!record.about.empty());
        get<Label>("lab_about").setText(record.about);
        get("img_count").setVisible(!record.picture.empty());
        get<Image>("img_count").setPicture(record.picture);
        get<Label>("lab_count").setText(functionCommon::convertkDecimalStyle(record.count));
        get("btn_look").setVisible(static_cast<bool>(record.look));
        get("btn_look").onTap(record.look);
    }
};

const ListedScreens recordsWindow{[](ScreenList& list) {
    list.add<RecordsWindow>("RecordsWindow", [] {
        const std::string gold = "icon_gold";
        const std::vector<Record> records{{.name = "Hedda Brook", .about = "12:30", .count = 120, .picture = gold, .isMarked = true},
                                          {.name = "Old Tobin", .about = "12:31", .count = 45, .picture = gold, .look = [] {}}};
        const std::string all = textOf("redbag_get_all_redbag_title");
        // The sum of the first page is that of its two records, 120 + 45. The second has no
        // records, so showPage shows lab_nothing there.
        const std::vector<RecordsWindow::Page> pages{
            {textOf("redbag_btn_collect_record"), all, 165, gold, records}, {textOf("redbag_btn_release_record"), all, 0, gold, {}}};
        return std::make_unique<RecordsWindow>(textOf("redbag_records"), pages);
    });
}};

}

RecordsWindow::RecordsWindow(const std::string& title, std::vector<Page> pages) : WindowBase(title, "Large"), pages_(std::move(pages))
{
    setSpeaker(WhoSpeaks::goblin);
    layout_ = &addToWindow(loadLayout("records_window"));
    bindNodes(*layout_, {{"list", list}});
    Node& bar = layout_->get("tabs");
    bar.setVisible(pages_.size() > 1);
    // With a single page no button is made and tabs_ stays empty, which makes the tab loop in
    // showPage do nothing.
    for (std::size_t i = 0; pages_.size() > 1 && i < pages_.size(); ++i) {
        auto& tab = bar.add<Button>();
        // The names count from 1 and the pages from 0: tab_1 opens page 0.
        tab.setName("tab_" + std::to_string(i + 1));
        tab.setPlacement({.grow = 1});
        tab.onTap([this, i] { showPage(i); });
        tabs_.push_back(&tab);
    }
    // Without pages the rest must not run: std::ranges::max needs at least one element, and
    // showPage(0) would read past the end.
    if (pages_.empty())
        return;
    // As high as the longest page, so that the tabs stay where they are.
    constexpr float aroundRecords = 190, rowHeight = 70;
    // The projection compares pages by their number of records; max returns the longest page
    // itself, hence the size taken of it afterwards.
    const std::size_t most = std::ranges::max(pages_, {}, [](const Page& page) { return page.records.size(); }).records.size();
    // Room for three rows at least: two records give 190 + 210 = 400, five give 540.
    fitTo(aroundRecords + rowHeight * float(std::max<std::size_t>(most, 3)));
    showPage(0);
}

void RecordsWindow::showPage(std::size_t number)
{
    // The number must be below pages_.size(); it isn't checked here. The tabs and the constructor
    // pass only such numbers.
    const Page& page = pages_[number];
    for (std::size_t i = 0; i < tabs_.size(); ++i) {
        // Every tab is styled again, not just the new one, so that the one open before loses its
        // look.
        applyStyle(*tabs_[i], i == number ? "button.tab.open" : "button.tab");
        tabs_[i]->setTitle(pages_[i].title);
    }
    layout_->get("panel_sum").setVisible(!page.sumOf.empty());
    layout_->get<Label>("lab_sum_of").setText(page.sumOf);
    layout_->get<Label>("lab_sum").setText(functionCommon::convertkDecimalStyle(page.sum));
    layout_->get("img_sum").setVisible(!page.picture.empty());
    layout_->get<Image>("img_sum").setPicture(page.picture);
    layout_->get("lab_note").setVisible(!page.note.empty());
    layout_->get<Label>("lab_note").setText(page.note);
    layout_->get("lab_nothing").setVisible(page.records.empty());
    list->show<RecordRow>(page.records);
}
