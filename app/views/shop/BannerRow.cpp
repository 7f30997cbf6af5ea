/*
 * Draws one Banner as a list row. setData copies the banner before all else, because the tap, the
 * reminder switch and the timer read the copy later. It then fills the widgets and, if the banner
 * has a time, asks for that every second through showTime.
 */
#include "app/views/shop/BannerRow.h"

#include "app/util/NumberTexts.h"
#include "app/views/widget/BadgeLayer.h"
#include "engine/base/Scheduler.h"
#include "engine/layout/Layout.h"

#include <algorithm>

using namespace std::chrono_literals;

BannerRow::BannerRow() : Row("banner_row")
{
    bindNodes(*this, {{"panel", panel},
                      {"img_banner", img_banner},
                      {"lab_title", lab_title},
                      {"lab_about", lab_about},
                      {"panel_time", panel_time},
                      {"lab_time", lab_time},
                      {"bar", bar},
                      {"check_remind", check_remind},
                      {"img_to", img_to}});
    panel->onTap([this] {
        if (banner_.isOpen && banner_.open)
            banner_.open();
    });
    keep(check_remind->changed().connect([this](bool isOn) { banner_.reminder->set(isOn); }));
}

void BannerRow::setData(const Banner& banner)
{
    banner_ = banner;
    img_banner->setPicture(banner.picture);
    img_banner->setGrey(!banner.isOpen);
    lab_title->setText(banner.title);
    lab_about->setText(banner.about);
    bar->setVisible(banner.progress.has_value());
    if (banner.progress) {
        const auto [now, all] = *banner.progress;
        // 150 of 200 gives 75, and 250 of 200 stays at 100. An all of 0 gives 0 instead of a
        // division by zero. The text below shows now uncapped.
        bar->setPercent(all > 0 ? 100 * float(std::min(now, all)) / float(all) : 0);
        bar->setText(functionCommon::convertkDecimalStyle(now) + " / " + functionCommon::convertkDecimalStyle(all));
    }
    check_remind->setVisible(banner.reminder.has_value());
    if (banner.reminder)
        check_remind->setChecked(banner.reminder->isOn);
    img_to->setVisible(banner.isOpen && banner.open);
    BadgeLayer::show(*panel, banner.badge, {.right = 4, .top = 4});
    // The row may get another banner, so an empty Listener replaces the earlier timer when the new
    // one has no time.
    tick_ = banner.time ? scheduler().every(1s, [this] { showTime(); }) : Listener{};
    // The first tick is a second away, so the time is shown once at once.
    showTime();
}

void BannerRow::showTime()
{
    const std::string time = banner_.time ? banner_.time() : std::string{};
    panel_time->setVisible(!time.empty());
    lab_time->setText(time);
}
