#pragma once

#include "engine/base/Registry.h"

#include <functional>
#include <memory>
#include <stdexcept>
#include <string>
#include <type_traits>
#include <typeinfo>
#include <utility>
#include <vector>

class LNetCenter;
class Svrconn;

// Holds everything that lives from the start of the game to its end: the fixed objects of the connection, and each
// manager from its first use on. A login resets the managers, it never replaces them.
class ModuleMgr {
public:
    // Beside a manager's class, in its .cpp: the manager is made before the first login, so that it hears the first
    // message. `firstRequests` go out each time the main screen is about to open.
    template <class Manager>
    struct StartsWithGame {
        StartsWithGame()
        {
            starters().push_back([](ModuleMgr& mgrs) { mgrs.sharedMgr<Manager>(); });
        }

        explicit StartsWithGame(void (Manager::*firstRequests)()) : StartsWithGame()
        {
            mainSceneRequests().push_back([=](ModuleMgr& mgrs) { (mgrs.sharedMgr<Manager>().*firstRequests)(); });
        }
    };

    // Beside their classes, in a .cpp: what begins with the connection.
    class FixedObjects : engine::Registry<FixedObjects> {
    public:
        using Make = void (*)(ModuleMgr&, Svrconn&, LNetCenter&);

        explicit FixedObjects(Make make) : Registry(this), make(make) {}
        using Registry::all;

        const Make make;
    };

    ModuleMgr() = default;
    ModuleMgr(const ModuleMgr&) = delete;
    ~ModuleMgr() { clear(); }

    void init(LNetCenter& net);  // makes the fixed objects
    void clear();                // the end of the game: the latest made goes first

    // The manager of that type, made when first asked for. It is given the connection if its constructor takes one.
    template <class Manager>
    Manager& sharedMgr()
    {
        Manager*& slot = slotOf<Manager>();
        if (!slot)
            slot = &make<Manager>();
        return *slot;
    }

    template <class Manager>
    bool hasMgr() const
    {
        return slotOf<Manager>() != nullptr;
    }

    // Fixed objects: the connection, GameTop, PlayerRecord, ModuleCntr.
    template <class Object>
    Object& setObject(std::shared_ptr<Object> object)
    {
        if (slotOf<Object>())
            throw std::logic_error(std::string("gModuleMgr.setObject() - ") + typeid(Object).name() + " already exists");
        Object& made = *object;
        slotOf<Object>() = &made;
        keep(std::move(object), [] {});
        return made;
    }

    template <class Object>
    Object& getObject() const
    {
        if (Object* object = slotOf<Object>())
            return *object;
        throw std::logic_error(std::string("gModuleMgr.getObject() - ") + typeid(Object).name() + " not exists");
    }

    void startManagers();
    void RefreshAllMgr();
    void RequestMainSceneData();
    void reloadLanguageVersion(int language);  // the caller enters the main scene again

private:
    using Step = std::function<void(ModuleMgr&)>;

    struct Kept {
        std::shared_ptr<void> object;
        std::function<void()> refresh;
        std::function<void()> forget;
    };

    // A plain pointer for each type: managers are asked for all the time.
    template <class Object>
    static Object*& slotOf()
    {
        static Object* slot = nullptr;
        return slot;
    }

    template <class Manager>
    Manager& make()
    {
        static bool underWay = false;
        if (underWay)
            throw std::logic_error(std::string("asked for while it is being made: ") + typeid(Manager).name());
        underWay = true;
        const std::unique_ptr<bool, void (*)(bool*)> done{&underWay, [](bool* flag) { *flag = false; }};

        std::shared_ptr<Manager> manager;
        if constexpr (std::is_constructible_v<Manager, Svrconn&>)
            manager = std::make_shared<Manager>(getObject<Svrconn>());
        else
            manager = std::make_shared<Manager>();
        Manager& made = *manager;
        keep(std::move(manager), [&made] { made.Refresh(); });
        return made;
    }

    template <class Object>
    void keep(std::shared_ptr<Object> object, std::function<void()> refresh)
    {
        kept_.push_back({std::move(object), std::move(refresh), [] { slotOf<Object>() = nullptr; }});
    }

    static std::vector<Step>& starters();
    static std::vector<Step>& mainSceneRequests();

    std::vector<Kept> kept_;
};

extern ModuleMgr gModuleMgr;
