#pragma once

#include "host/core/Registry.h"
#include "host/core/Request.h"
#include "proto/LoginPB.pb.h"

#include <functional>
#include <string>
#include <vector>

// Says who may play. There is one.
class Gatekeeper : Registry<Gatekeeper> {
public:
    // Checks whose account it is and lists the roles that he may play. A newcomer gets the first one, if he may join.
    using Login = NCLogin::LoginPB (*)(Request& request, const NCLogin::LoginPB& wish, const std::string& challenge,
                                       const std::function<bool()>& mayJoin);
    // Players who must leave: their server or they themselves have been closed meanwhile, perhaps by another program.
    using Unwanted = std::vector<PlayerId> (*)(Host& host);

    // Gives him what he hasn't had yet, before any feature looks at him.
    using Welcome = void (*)(Request& request);

    Gatekeeper(Login login, Unwanted unwanted, Welcome welcome) : Registry(this, 1), login(login), unwanted(unwanted), welcome(welcome) {}
    static const Gatekeeper& get() { return *all().at(0); }

    const Login login;
    const Unwanted unwanted;
    const Welcome welcome;
};
