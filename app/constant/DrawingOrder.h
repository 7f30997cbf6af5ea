#pragma once

// Drawing orders of what is added to the running scene.
namespace scene_order {
enum SceneOrder : int {
    Order_Window = 99,
    Order_Window2 = 100,
    Order_TodoDialogue = 102,
    Order_MovieSkip = 105,
    Order_Toast = 110,
    Order_News = 111,  // a toast of what others do to the player: nothing opens by itself before he has read it
    Order_LostReward = 149,
    Order_Popup = 199,
    Order_Error = 200,  // what went wrong must be read before anything that opens by itself
    Order_Guide = 253,
    Order_Cloud = 254,
    Order_Loading = 255,
    Order_ItemTip = 299,
    Order_Waiting = 999,
    Order_Ripple = 1000,
    Order_PowerChange = 9999,
};
}
using scene_order::SceneOrder;

// Drawing orders inside the main screen's layer.
namespace main_layer_order {
enum MainLayerOrder : int {
    Main_City = 0,
    Main_WorldMap = 0,
    Main_TimeQueue = 1,
    Main_MapHeader = 1,
    Main_CityHeader = 2,
    Main_ResourceBar = 3,
    Main_Navigation = 3,
    Main_Bottom = 4,
    Main_NavigationRaised = 5,
    Main_OpeningCloud = 1000,
    Main_InheritedCloud = 9999,
};
}
using main_layer_order::MainLayerOrder;
