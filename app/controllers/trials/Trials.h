#pragma once

// Where the trials begin for all others.

void openZoneWindow(int zone);  // of the hero trials, over the map of its chapter
void openVitalityWindow();      // the three free meals, and what can be bought
