#pragma once

#include "app/models/march/WarMgr.h"
#include "app/views/widget/ItemIcon.h"
#include "app/views/march/PlaceView.h"
#include "engine/node/Node.h"
#include "engine/widget/ProgressBar.h"

#include <string>

// Parts that the windows and lists about rallies share.

// A countdown, and a word in its place when it is over.
void showCountdown(engine::Node& panel, const TimeInfoPtr& timeInfo, const std::string& then);

void showRoom(engine::ProgressBar& bar, std::int64_t taken, std::int64_t most);
void showPlayer(ItemIcon& icon, engine::Label& name, std::int64_t player);      // with his alliance's tag
void showTarget(ItemIcon& icon, const tutorial::DeclareBattleSidePB& target);   // a lord, a monster, a site

PlaceLook lookOfSide(const tutorial::DeclareBattleSidePB& side, int cate);  // cate: what stands there

// The leader's city, the target, and the way between them.
void showWay(engine::Node& panel, const tutorial::DeclareBattleDataPB& war);

void showOnMap(const tutorial::MapPointPB& point);
void jumpTo(const tutorial::MapPointPB& point);  // after a question
