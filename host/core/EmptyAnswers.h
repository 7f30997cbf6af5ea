#pragma once

#include "host/core/Feature.h"

// What games ask of features that the host doesn't have yet. They get an answer that says "nothing there", so that no
// screen waits. As soon as a feature answers a request itself, its line here no longer counts.
const Feature::Answers& emptyAnswers();
