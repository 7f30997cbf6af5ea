#pragma once

#include <string>

// Tells the makers of the game of a failure. Every error that ends a callback comes here by itself.
void sendErrReport(const std::string& message);

void reportErrorsOfTheGame();  // from now on
