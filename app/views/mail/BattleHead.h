#pragma once

#include "engine/using.h"
#include "proto/MailPB.pb.h"

#include <string>

// How a battle ended, over the two armies and their lords: the player's own side always on the left.
class BattleHead final : public Node {
public:
    struct Param {
        std::string outcome;
        bool isNew = false;      // it comes in with its sound
        bool hasPlaces = true;   // where the lords live, with a way to the enemy
    };
    BattleHead(const tutorial::MailBattleResultPB& battle, const Param& param);

private:
    void showSide(const tutorial::MailBattleSidePB& side, const std::string& suffix, bool hasPlace);
    void showEnemy(const tutorial::MailBattleResultPB& battle, const tutorial::MailBattleSidePB& side, bool hasPlace);
    void comeIn(bool isWon);
};

// Three soldiers of each of the kinds of which there are most, the player's own on the left and in blue. Nobody can tell who an
// unclear army is.
void drawUp(Node& field, const google::protobuf::RepeatedPtrField<tutorial::MailArmyPB>& armies, bool isOwn, bool isClear = true, int leader = 0);

// Sides of a battle: that of the reader, and that against him.
const tutorial::MailBattleSidePB& ownSide(const tutorial::MailBattleResultPB& battle);
const tutorial::MailBattleSidePB& enemySide(const tutorial::MailBattleResultPB& battle);
