#pragma once

#include <string>
#include <vector>

// The phone's shops, help desk, browser and analytics. The desktop opens its browser and logs the rest.
class NativeServices {
public:
    virtual ~NativeServices() = default;

    virtual void openURL(const std::string& address);
    virtual void openHelpDesk(const std::vector<std::string>& who) { call("openHelpDesk", who); }
    virtual void storePayment(const std::string& product, int rechargeId);
    virtual void webPayment(const std::string& order) { call("webPayment", {order}); }

    // The phone's own functions by name. False where there is no such function, as on a desktop.
    virtual bool call(const std::string& function, const std::vector<std::string>& arguments);
    virtual bool ask(const std::string& function, std::string& answer);

    virtual void analyticsEvent(const std::string& name, const std::string& value);
};

NativeServices& nativeServices();
void useNativeServices(NativeServices* services);  // nullptr: the desktop's own
