#pragma once

namespace engine {
class Figure;
}

namespace functionCommon {

// Stands for a while, strikes once, and so on without end, for whoever is shown in a window. Who can't fight only stands.
void exercise(engine::Figure& figure);

}
