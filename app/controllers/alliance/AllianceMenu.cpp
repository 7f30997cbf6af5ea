/*
 * Keeps the enrolled buttons of the alliance page sorted by place.
 */
#include "app/controllers/alliance/AllianceMenu.h"

#include <algorithm>
#include <utility>

namespace {

std::vector<AllianceEntry::Button>& buttons()
{
    // Made on first use, since entries enroll while the statics of other files are still being
    // built.
    static std::vector<AllianceEntry::Button> enrolled;
    return enrolled;
}

}

AllianceEntry::AllianceEntry(Button button)
{
    // Entries of equal place stay in the order of their enrolling.
    const auto place = std::ranges::upper_bound(buttons(), button.place, {}, &Button::place);
    buttons().insert(place, std::move(button));
}

const std::vector<AllianceEntry::Button>& AllianceEntry::all()
{
    return buttons();
}
