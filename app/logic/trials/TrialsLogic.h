#pragma once

// How the trials' zones are called: "2-4" is the fourth zone of the second chapter. An unknown zone has the numbers 0.
namespace TrialsLogic {

int changeZoneIdToChapter(int zone);  // hero trials; elite chapters count from 1 again
int changeZoneIdToLvel(int zone);
int changePVPZoneIdToChapter(int zone);  // troop trials
int changePVPZoneIdToLvel(int zone);

}
