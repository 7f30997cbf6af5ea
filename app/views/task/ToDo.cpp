#include "app/views/task/ToDo.h"

#include "app/constant/WholeDefineTask.h"

#include <algorithm>
#include <utility>

std::vector<ToDo>& ToDo::entries()
{
    static std::vector<ToDo> all;
    return all;
}

const std::vector<ToDo>& ToDo::all()
{
    return entries();
}

int ToDo::readyCount()
{
    // look() comes last in the condition, so the two excluded categories aren't asked.
    return static_cast<int>(std::ranges::count_if(entries(), [](const ToDo& entry) {
        return entry.category != todoCate::challenge && entry.category != todoCate::quests && entry.look().number > 0;
    }));
}

ToDo::ToDo(int category, std::string_view title, std::string_view picture, std::function<State()> look, std::function<void()> go)
    : category(category), title(title), picture(picture), look(std::move(look)), go(std::move(go))
{
    auto& all = entries();
    // Keeps the list sorted, with equals in order of arrival: a new 3 in 1, 3, 5 goes right before
    // the 5.
    all.insert(std::ranges::upper_bound(all, category, {}, &ToDo::category), *this);
}
