#pragma once

#include "app/views/city/BuildingFacts.h"
#include "engine/using.h"
#include "engine/widget/Button.h"
#include "engine/widget/ListView.h"

void tellOfUpKeep();  // why an army eats what farms make

// One thing that a building does at this moment. What it yields says so when the city's bad state takes a part of it.
class BuildingFactRow final : public Row {
public:
    BuildingFactRow();
    void setData(const BuildingFacts::Line& line);

private:
    Label* lab_name = nullptr;
    Label* lab_value = nullptr;
    Button* btn_help = nullptr;
};
