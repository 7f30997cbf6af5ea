#pragma once

#include "host/core/Registry.h"
#include "host/core/Request.h"

#include <functional>
#include <google/protobuf/descriptor.h>
#include <map>
#include <string>
#include <utility>

struct Handler {
    std::function<void(Request&, CommandMessage&)> answer;
    const google::protobuf::Descriptor* record = nullptr;  // what the body holds
};

// Wraps a function that takes the decoded record of a request, or none for an empty body. A record that doesn't decode
// never reaches it.
template <class Pb>
Handler handle(void (*answer)(Request&, const Pb&))
{
    return {[answer](Request& request, CommandMessage& message) {
                Pb record;
                message.ReadPb(record);
                answer(request, record);
            },
            Pb::descriptor()};
}

inline Handler handle(void (*answer)(Request&))
{
    return {[answer](Request& request, CommandMessage&) { answer(request); }};
}

// For a body of raw fields, which the function reads itself.
inline Handler handleRaw(void (*answer)(Request&, CommandMessage&))
{
    return {answer};
}

// One feature of the host: what it keeps, what it answers by (group, action), and what a new player is given.
//
//     const Feature shop{schema, {{{CMD_SHOP_MODULE, CTS_REQUEST_SHOP_BUY}, handle(buy)}}, firstGifts};
//
// A table names its player in a column `player`.
class Feature : Registry<Feature> {
public:
    using Answers = std::map<std::pair<int, int>, Handler>;
    using ForPlayer = void (*)(Request&);

    Feature(std::string schema, Answers answers, ForPlayer newPlayer = nullptr)
        : Registry(this), schema(std::move(schema)), answers(std::move(answers)), newPlayer(newPlayer)
    {
    }
    using Registry::all;

    const std::string schema;
    const Answers answers;
    const ForPlayer newPlayer;
};

// Told to a player unasked after each entry into the game.
class EntryNotice : Registry<EntryNotice> {
public:
    explicit EntryNotice(void (*send)(Request&)) : Registry(this), send(send) {}
    using Registry::all;

    void (*const send)(Request&);
};
