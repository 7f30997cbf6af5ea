#pragma once

#include "app/models/base/CmdPB.h"
#include "app/models/base/ErrHandle.h"

#include <concepts>
#include <cstdint>
#include <functional>
#include <initializer_list>
#include <memory>
#include <utility>
#include <vector>

// The code of what went wrong, under the name that the record has for it.
template <class Reply>
int errorOf(const Reply& reply)
{
    if constexpr (requires { reply.err(); })
        return reply.err();
    else if constexpr (requires { reply.error(); })
        return reply.error();
    else if constexpr (requires { requires std::same_as<decltype(reply.result()), std::int32_t>; })
        return reply.result();
    else if constexpr (requires { reply.actionback(); })
        return reply.actionback();
    else
        return 0;
}

// Functions that follow an answer: one that takes the record, a shared pointer if it keeps it, or nothing; or the feature's
// own texts for some errors.
template <class Reply>
class Follows {
public:
    Follows() = default;

    template <class Call>
        requires std::invocable<Call&> || std::invocable<Call&, const Reply&> || std::invocable<Call&, const std::shared_ptr<Reply>&>
    Follows(Call call)
        : call_([call = std::move(call)](const std::shared_ptr<Reply>& reply) mutable {
              if constexpr (std::invocable<Call&>)
                  call();
              else if constexpr (std::invocable<Call&, const Reply&>)
                  call(*reply);
              else
                  call(reply);
          })
    {}

    Follows(std::initializer_list<ErrHandle::OwnText> texts)
        : Follows([texts = std::vector(texts)](const Reply& reply) { ErrHandle::Handle(errorOf(reply), texts); })
    {}

    explicit operator bool() const { return call_ != nullptr; }
    void operator()(const std::shared_ptr<Reply>& reply) const { call_(reply); }

private:
    std::function<void(const std::shared_ptr<Reply>&)> call_;
};

namespace CmdPB {

template <class Reply>
CommandCallback answering(Follows<Reply> worked, Follows<Reply> refused)
{
    return [worked = std::move(worked), refused = std::move(refused)](CommandMessage& message) {
        const std::shared_ptr<Reply> reply = cmdbintotable<Reply>(message);
        const int error = errorOf(*reply);
        const Follows<Reply>& next = error == 0 ? worked : refused;
        if (next)
            next(reply);
        else
            ErrHandle::Handle(error);
    };
}

// The way to ask the host something. What follows stands beside the question:
//
//     CmdPB::ask<tutorial::ShopPB>(CMD_SHOP_MODULE, CTS_REQUEST_SHOP_BUY, wish, [this](const tutorial::ShopPB& shop) { take(shop); });
//
// The player reads the error of a refusal, unless `refused` takes its place.
template <class Reply>
void ask(int cmd, int question, const google::protobuf::MessageLite& wish, Follows<Reply> worked = {}, Follows<Reply> refused = {})
{
    ask(
        cmd, question, [&](CommandMessage& message) { message.WritePb(wish); }, answering(std::move(worked), std::move(refused)),
        Reply::descriptor());
}

// A question that says everything by its number.
template <class Reply>
void ask(int cmd, int question, Follows<Reply> worked = {}, Follows<Reply> refused = {})
{
    ask(cmd, question, [](CommandMessage&) {}, answering(std::move(worked), std::move(refused)), Reply::descriptor());
}

} // namespace CmdPB
