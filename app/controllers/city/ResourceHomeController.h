#pragma once

#include "app/controllers/city/BuildingViewBaseController.h"
#include "engine/widget/ListView.h"

// The yield of a field, mine or villa, or what the storehouse keeps from raiders. Gold and fairy wood are collected here,
// and more of every other resource can be had.
class ResourceHomeController final : public BuildingViewBaseController {
public:
    explicit ResourceHomeController(ObjectId building);

private:
    void viewDidLoad() override;
    void refreshViewdata() override { refreshResource(); }
    void refreshResource();
    void showStore();
    void getResource();
    void collect();

    ObjectId building_;
    ListView* listview = nullptr;
    Button* btn_collect = nullptr;
    Button* btn_conform = nullptr;
};
