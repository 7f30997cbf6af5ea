/*
 * Runs an order through its handler inside the turn that is already under way. What the turn holds
 * is remembered first, and an order that is refused or fails puts it back and returns an error
 * code. Only a disk error is passed on, to whoever runs the turn.
 */
#include "host/core/Orders.h"

#include "app/config/Certain.h"
#include "app/constant/ErrDefine.h"
#include "engine/base/Errors.h"
#include "engine/base/Log.h"
#include "host/core/Goods.h"
#include "host/core/Host.h"

int orders::give(const Request& lord, CommandMessage wish)
{
    const Handler* const handler = lord.host().handlerOf(wish);
    if (!handler)
        throw std::logic_error{"nobody answers the order " + std::to_string(wish.Action())};
    Turn& turn = lord.turn();
    const std::size_t said = turn.messages.size();
    const auto goods = turn.goods;
    const auto parts = turn.parts;
    int err = ErrDefine::Err_Fault;
    engine::Savepoint savepoint{lord.db()};
    try {
        turn.players.insert(lord.player);
        Request request{turn, lord.player, &handler->form};
        handler->answer(request, wish);
        savepoint.keep();
        return ErrDefine::Err_None;
    } catch (const Refused& refused) {
        err = refused.err;
    } catch (const engine::DiskError&) {
        throw;
    } catch (const BadMessage& error) {
        engine::logWarning("player {} sent {}", lord.player, error.what());
    } catch (const UnknownNumber& error) {
        engine::logWarning("player {} met {}", lord.player, error.what());
    } catch (...) {
        engine::reportError(std::current_exception());
    }
    // The savepoint covers the database alone, so what the turn gathered in memory is put back by
    // hand. Cached records go too, as they may have been read from rows that are gone now.
    savepoint.takeBack();
    turn.messages.resize(said);
    turn.goods = goods;
    turn.parts = parts;
    turn.known.clear();
    return err;
}
