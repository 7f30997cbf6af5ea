#pragma once

#include <algorithm>
#include <array>
#include <string_view>

// The ground of a hero battle, as a picture: desert, forest, snow or graves. Other numbers are fought out in the desert.
inline std::string_view landscapePicture(int sceneIndex)
{
    constexpr std::array<std::string_view, 4> lands{"Model_Scene", "Model_Scene_senlin", "Model_Scene_xuedi", "Model_Scene_fenmu"};
    return sceneIndex >= 1 && sceneIndex <= int(lands.size()) ? lands[std::size_t(sceneIndex) - 1] : lands.front();
}

// Where the battles of a chapter are fought, by the number that TrialsLogic gives its map.
inline std::string_view battleLand(int mapIndex)
{
    return landscapePicture(std::clamp((mapIndex + 1) / 2, 1, 4));
}
