#include "app/component/Guide.h"

namespace {

Guide noGuide;
Guide* current = &noGuide;

} // namespace

Guide& guide()
{
    return *current;
}

void useGuide(Guide* guide)
{
    current = guide ? guide : &noGuide;
}
