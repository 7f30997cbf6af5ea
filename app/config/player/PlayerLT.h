#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "app/config/PairList.h"

// A title that the lord of the throne confers, with the bonus that its holder receives.
struct ThroneTitle {
    int TitleID;
    int BuffItemID;
};

// How players look, what they may write, and the titles of the throne.
class PlayerLT {
public:
    // The file of a head picture: a built-in one by its number, else the picture of the object with this id.
    static std::string GetIcon(int iconId);
    static constexpr int lordIcon(int lord) { return 910'000 + lord; }  // of one whom nobody plays: his own face

    struct Avatar {
        int Index;
        std::string avararID;
    };
    static std::vector<Avatar> GetAllIcon(const std::vector<int>& ownedIcons);
    static const std::map<int, int>& AchieveIconList();  // special head -> the achievement that grants it

    struct Filtered {
        std::string masked;
        bool found = false;
    };
    static Filtered CheckLeachKeyWord(std::string_view text);

    struct MarchView {
        int iconID;
        int status;  // 0 until the player's own record says otherwise
        PairList buff;
    };
    static std::vector<MarchView> getAllMarchViewList();
    static std::optional<int> getMarchViewLockCond(int look);  // the achievement that grants it
    static std::optional<int> getMarchIDByIndex(int look);
    static const PairList* getMarchViewBuff(int look);
    static std::optional<bool> getMarchViewIsNotFree(int look);  // is it sold?

    static const std::vector<ThroneTitle>& getThroneTitleList();
};
