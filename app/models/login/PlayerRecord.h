#pragma once

// Remembers how far the player got through the login, so that the next start can go straight on, or rather not.
class PlayerRecord {
public:
    PlayerRecord();

    void markServerIsSelected();
    bool getServerIsSelected() const { return serverSelected_; }
    void markRoleIsSelected();
    bool getRoleIsSelected() const { return roleSelected_; }
    void clearPlayerTrace();

    // An entry that began and never reached the main scene.
    void markStartEnterGame();
    void markEndEnterGame();
    void clearEnterGameMark();
    bool getLastTimeNotEnterGame() const;

    void setIsGuest(bool isGuest) { isGuest_ = isGuest; }
    bool getIsGuest() const { return isGuest_; }

private:
    bool serverSelected_;
    bool roleSelected_;
    bool isGuest_ = false;
};
