#pragma once

#include "app/constant/itemID.h"

#include <optional>
#include <string>
#include <string_view>
#include <vector>

// The category of an object, the library where the store house keeps it, and how high it stacks.
namespace ItemLibClassify {

// The category of an object id. An id without one is its own category, as gold and food are.
int GetCateIDOID(int objectId);
const ItemRange* GetRangeOID(int objectId);  // with its quality colour; nothing for an id outside all ranges

std::vector<int> GetLibraryList();
std::optional<int> GetLibraryCID(int cate);
int GetLibraryOID(int objectId);  // 0 also for an object that no library keeps
const std::vector<int>& GetCateIDListOfStore(int library);
std::optional<int> GetPileNumByCID(int cate);
std::vector<int> GetCateIDListByPileNum(int count);

}
