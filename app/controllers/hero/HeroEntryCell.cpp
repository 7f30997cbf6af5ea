/*
 * Fills one row of a hero's page from a HeroEntry. The row is either a button alone, for a call or
 * an adventure, or a panel with texts and maybe a picture. setData decides that first and leaves
 * the panel's parts as they were when a button stands alone.
 */
#include "app/controllers/hero/HeroEntryCell.h"

#include "app/controllers/equip/Jewels.h"
#include "app/views/widget/PveEquipCell.h"

static void showAct(Button& button, const std::optional<HeroEntry::Act>& act)
{
    button.setVisible(act.has_value());
    if (!act)
        return;
    button.setTitle(act->title);
    // An act without a function still shows its title, but can't be pressed.
    button.setEnabled(static_cast<bool>(act->run));
    button.onTap(act->run);
}

HeroEntryCell::HeroEntryCell(std::string_view layout) : Row(layout)
{
    bindNodes(*this, {{"panel", panel},
                      {"place", place},
                      {"lab_name", lab_name},
                      {"lab_text", lab_text},
                      {"lab_note", lab_note},
                      {"img_ready", img_ready},
                      {"btn_call", btn_call},
                      {"btn_adventure", btn_adventure}});
    // Reads open_ at the tap, so setData can change it without binding again.
    panel->onTap([this] {
        if (open_)
            open_();
    });
}

void HeroEntryCell::setData(const HeroEntry& entry)
{
    open_ = entry.open;
    panel->setVisible(!entry.call && !entry.adventure);
    showAct(*btn_call, entry.call);
    showAct(*btn_adventure, entry.adventure);
    if (!panel->isVisible())
        return;
    const bool hasPicture = entry.cell.objectID.ObjectID != 0;
    place->setVisible(hasPicture);
    if (hasPicture) {
        // The former picture has to go first, or a row filled twice would hold two.
        place->removeChildren();
        auto& cell = heroEntries::addCell(*place, entry, place->width());
        cell.setPlacement({.middleX = true, .middleY = true});
        cell.setLvPanelVisible(false);
        showJewels(cell, entry.cell.objectID, entry.owner);
    }
    for (Node* const text : {static_cast<Node*>(lab_name), static_cast<Node*>(lab_text), static_cast<Node*>(lab_note)}) {
        // Copies the layout's placement so that only the left edge moves.
        Placement where = *text->placement();
        where.left = hasPicture ? 84 : 16;
        text->setPlacement(where);
    }
    lab_name->setText(entry.name);
    lab_text->setText(entry.text);
    lab_note->setText(entry.note);
    img_ready->setVisible(entry.isReady);
    panel->setName(entry.id);
}
