#pragma once

#include <functional>
#include <string>
#include <vector>

// The store's or channel's account: who plays on this device. Calls return at once, answers come through the callbacks.
// On a desktop there is one account, made at the first start.
class NativeLogin {
public:
    struct Callbacks {
        std::function<void(const std::string& openid, const std::string& userName)> loggedIn;
        std::function<void()> loggedOut;
        std::function<void()> shared;
    };

    virtual ~NativeLogin() = default;
    void setCallbacks(Callbacks callbacks) { callbacks_ = std::move(callbacks); }

    virtual void Login(bool again);
    virtual void GuestLogin();
    virtual void BeginAnew();  // with another account at this host, which knows the old one by another key
    void PlayAs(const std::string& account);  // at this host, whose only player is called so
    virtual void Logout();
    virtual void SDKLogout() { Logout(); }
    virtual bool IsGuest() const { return false; }
    virtual void Exit();
    void whenExiting(std::function<void()> exit) { exit_ = std::move(exit); }  // what ends the program
    virtual void UserCenter() {}
    virtual void SharedToFacebook(const std::string& link, const std::string& title, const std::string& subtitle, const std::string& picture,
                                  const std::string& description);
    virtual void SDKPayInfo(const std::string& order, const std::string& note, const std::string& shopId, const std::string& name, double amount,
                            int count);
    virtual void SDKupdateRoleInfo(const std::vector<std::string>& /*values*/) {}

protected:
    Callbacks callbacks_;
    std::function<void()> exit_ = [] {};
};

NativeLogin& nativeLogin();
void useNativeLogin(NativeLogin* login);  // nullptr: the desktop's own
