#pragma once

#include <memory>
#include <string>

struct Server;

// A manager has the first data that it asked the host for.
struct event_initnotice {
    std::string moduleName;
};

// The host fails to answer a manager's question for its first data.
struct event_first_data_fail {};

// Something that the login waits for has come: points for its progress bar.
struct event_resload_finish {
    int value;
    bool isTextureRes = false;
};

struct event_request_serverlist_success {};
struct event_select_server {
    std::shared_ptr<const Server> server;
};
struct event_login_account_success {};
struct event_close_login_view {};
struct event_cross_server_state_back {};
struct event_city_known {};  // once a login: all that the main screen asks for is on its way
struct event_new_day {};  // while the player is there: the main screen asks for everything again
