#include "app/views/event/StepRow.h"

#include "app/views/widget/RewardLine.h"
#include "engine/widget/Button.h"

StepRow::StepRow() : Row("event_step") {}

void StepRow::setData(const EventStep& step)
{
    get<Label>("lab_title").setText(step.title);
    get<RewardLine>("rewards").show(step.rewards);
    get("img_done").setVisible(step.isDone);
    auto& btn_get = get<Button>("btn_get");
    btn_get.setVisible(step.fetch != nullptr);
    btn_get.setEnabled(step.canFetch);
    btn_get.onTap(step.fetch);
}
