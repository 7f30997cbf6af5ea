#pragma once

#include "app/controllers/city/BuildingBaseController.h"
#include "app/views/TabBar/TabBar.h"

// The castle: what the city has, everything that stands in it, and the gifts for its levels.
class MainBuildViewController final : public BuildingBaseController {
public:
    explicit MainBuildViewController(ObjectId castle);

private:
    void tabBarCallBack(int tag);
    void addCurLayer(NodePtr<> layer);

    TabBarThreeBtnLayer& tabs_;
    NodeRef<> page_;
};
