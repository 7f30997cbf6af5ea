/*
 * Shows a kind of troops as a cell of a list. A TroopCard carries what the cell displays; ofPlayer
 * fills one from the barracks, and setData puts it on the widgets. A cell may be filled again with
 * another card, so setData sets every widget each time and leaves nothing of the card before.
 * heightOfOpen looks at the cards alone and tells how high the list must be.
 */
#include "app/views/troop/TroopCellLayer.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/config/troop/TroopLT.h"
#include "app/models/troop/BarracksMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/troop/TroopStep.h"
#include "engine/node/Action.h"

#include <algorithm>
#include <array>
#include <span>

using namespace std::chrono_literals;

std::string_view raceEmblem(int troop)
{
    static constexpr std::array<std::string_view, 6> emblems{
        "people_human", "people_orc", "people_elf", "people_academy", "people_dwarf", "people_undead"};
    // A kind without a race gets the first emblem, and at() throws for a race beyond the last. The
    // order above has to follow the race numbers.
    return emblems.at(std::size_t(TroopLT::GetTroopRace(troop).value_or(0)));
}

TroopCard TroopCard::ofPlayer(int troop)
{
    const auto& barracks = barracksMgr();
    return {.troop = troop,
            .level = barracks.getTroopLv(troop),
            .count = barracks.GetIdleTroopCount(troop),
            .isLocked = !barracks.CheckTroopLock(troop),
            .isReady = TroopStep::of(troop).isReady};
}

// One kind may be open far below the others, where no page has room for it.
float heightOfOpen(const std::vector<TroopCard>& cards)
{
    constexpr float heightOfRow = 232, part = 0.45f;  // which shows that there are more
    constexpr std::size_t inRow = 3;
    const auto isOpen = [](const TroopCard& card) { return !card.isLocked || card.isReady; };
    float rows = part;
    // Goes down row by row and stops at the first without an open card, or at the end, where the
    // span is empty. With 4 open cards before 3 closed ones two rows count: 2.45 * 232 = 568.4.
    for (std::span rest{cards}; std::ranges::any_of(rest.first(std::min(inRow, rest.size())), isOpen); ++rows)
        rest = rest.subspan(std::min(inRow, rest.size()));
    return rows * heightOfRow;
}

TroopCellLayer::TroopCellLayer() : Row("troop_cell")
{
    bindNodes(*this, {{"panel", panel},
                      {"img_race", img_race},
                      {"img_lock", img_lock},
                      {"img_ready", img_ready},
                      {"icon", icon},
                      {"lab_lv", lab_lv},
                      {"lab_name", lab_name},
                      {"lab_count", lab_count},
                      {"lab_more", lab_more}});
    get("img_bk").onTap([this] {
        if (const auto tapped = tapped_)  // the list may fill this card anew meanwhile
            tapped();
    });
}

void TroopCellLayer::setData(const TroopCard& card)
{
    tapped_ = card.tapped;
    panel->setName((card.isInCare ? "cure_" : "troop_") + std::to_string(card.troop));
    icon->setIconByOid(card.troop);
    icon->setGrey(card.isLocked || card.isInCare);
    img_race->setPicture(raceEmblem(card.troop));
    img_lock->setPicture(card.isInCare ? "sign_timer_sand" : "sign_lock");
    img_lock->setVisible(card.isInCare || card.isLocked);
    img_ready->setVisible(card.isReady);
    // The lock stirs when it can be opened, the arrow when the kind can be raised.
    for (Node* const mark : std::initializer_list<Node*>{img_lock, img_ready}) {
        // A cell filled anew may be caught halfway through a pulse of its former card.
        mark->stopActions();
        mark->setScale(1);
        if (card.isReady && (mark == img_lock) == card.isLocked)
            mark->run(forever(sequence(eased(ease::inOut, scaleTo(450ms, 1.25f)), eased(ease::inOut, scaleTo(450ms, 1)))));
    }
    lab_lv->setText(textOf("recharge_lv", {{"lv", card.level}}));
    lab_name->setText(DescriptionLT::GetName(card.troop));
    // count is tested for being there, not for its value: 0 is written out, and no count leaves
    // the text empty.
    lab_count->setText(card.isLocked ? textOf("troop_lock") : card.count ? functionCommon::convertkDecimalStyle(*card.count) : "");
    lab_more->setVisible(card.more > 0);
    lab_more->setText("+" + functionCommon::convertkDecimalStyle(card.more));
}
