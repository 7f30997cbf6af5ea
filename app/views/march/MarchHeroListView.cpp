/*
 * Lists heroes to be marked for a march and reports each tap. The constructor turns the given
 * heroes into choices, which hold the ids and marks; show builds the rows from them, and a tap on
 * a row leads back to toggle, which changes the mark, shows the list again and calls the callback.
 * The screen listed under its name shows the player's own leaders without a callback.
 */
#include "app/views/march/MarchHeroListView.h"

#include "app/config/DescriptionLT.h"
#include "app/config/Text.h"
#include "app/controllers/base/ScreenList.h"
#include "app/models/hero/HeroMgr.h"
#include "app/util/NumberTexts.h"
#include "app/views/WindowView/WindowBase.h"
#include "app/views/widget/ItemIcon.h"
#include "engine/widget/Label.h"
#include "engine/widget/ListView.h"

namespace {

const ListedScreens marchHeroes{[](ScreenList& list) {
    list.add<WindowBase>("MarchHeroListView", [] {
        auto window = std::make_unique<WindowBase>(textOf("title_select_hero"), "Medium");
        const auto heroes = heroMgr().GetSelfHeroItemListByType(HeroLine::Leader);
        // The first leader stands for the window; without any leader there is no front to ask for.
        if (!heroes.empty())
            window->setHero(heroes.front()->id().ObjectID);
        window->addToWindowTop(
            std::make_unique<MarchHeroListView>(MarchHeroListView::Param{.heroList = heroes, .callback = {}, .viewSize = window->getViewSize()}));
        return window;
    });
}};

class MarchHeroCell final : public engine::Row {
public:
    struct Entry {
        const HeroItem* hero;
        bool isSelect;
        std::function<void()> tapped;
    };
    MarchHeroCell() : Row("march_hero_cell")
    {
        get("btn_select").onTap([this] { entry_.tapped(); });
    }

    static int rowId(const Entry& entry) { return entry.hero->id().ObjectID; }
    void setData(const Entry& entry)
    {
        // The button's handler was set once in the constructor and reads this entry at the tap, so
        // a row filled again answers for its present hero.
        entry_ = entry;
        get<ItemIcon>("img_hero").setIconByOid(entry.hero->id().ObjectID);
        get<Label>("lab_hero_name").setText(entry.hero->name());
        get<Label>("lab_hero_level").setText(textOf("prison_lv", {{"lv", entry.hero->lv(HeroLine::Leader)}}));
        get("img_select").setVisible(entry.isSelect);
    }

private:
    Entry entry_{};
};

}

MarchHeroListView::MarchHeroListView(Param param) : param_(std::move(param))
{
    setSize(param_.viewSize);
    auto& list = add<ListView>();
    list.setName("list");
    list.setPlacement({.left = 0, .right = 0, .top = 0, .bottom = 0});
    // From here on only the ids count; show asks for the heroes again.
    for (const HeroItem* const hero : param_.heroList)
        choices_.push_back({hero->id(), false});
    show();
}

void MarchHeroListView::show()
{
    std::vector<MarchHeroCell::Entry> entries;
    // A hero who is no longer found gets no row but keeps his place in choices_. The tap carries
    // that place, not the row's number, so the rows after him still toggle the right choice.
    for (std::size_t i = 0; i < choices_.size(); ++i)
        if (const HeroItem* const hero = heroMgr().GetHeroItemByID(choices_[i].heroID))
            entries.push_back({hero, choices_[i].isSelect, [this, i] { toggle(i); }});
    get<ListView>("list").show<MarchHeroCell>(std::move(entries));
}

void MarchHeroListView::toggle(std::size_t place)
{
    choices_[place].isSelect = !choices_[place].isSelect;
    show();
    // The mark is set and the list shown before the callback hears of it.
    if (param_.callback)
        param_.callback(choices_[place]);
}
