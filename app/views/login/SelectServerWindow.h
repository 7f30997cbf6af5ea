#pragma once

#include "app/models/httpnet/ServerMgr.h"
#include "app/views/WindowView/WindowBase.h"
#include "engine/widget/ListView.h"

#include <functional>

// One server or role to choose: a mark for its state, and its name.
class ServerCellView final : public Row {
public:
    struct Choice {
        ServerPtr server;
        std::string name;
        bool isMarked = false;  // the one of last time
        std::function<void()> choose;
        int id = 0;
    };

    ServerCellView();
    void setData(const Choice& choice);
    static int rowId(const Choice& choice) { return choice.id; }

private:
    Button* btn_server = nullptr;
    Image* img_server_state = nullptr;
    Label* lab_server_name = nullptr;
    std::function<void()> choose_;
};

// The choice of a server. Whoever opened the window hears event_select_server; the window closes by itself.
class SelectServerWindow final : public WindowBase {
public:
    enum class Purpose { Login, Move };  // a move offers only the other servers, and those that take strangers
    explicit SelectServerWindow(Purpose purpose = Purpose::Login);

private:
    void refresh();

    Purpose purpose_;
    ServerCellView* default_ = nullptr;
    Node* panel_default = nullptr;
    Label* lab_selected_explain = nullptr;
    ListView* listview = nullptr;
};
