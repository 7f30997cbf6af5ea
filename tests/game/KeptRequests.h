/*
 * Wraps the handlers of a host so that a request is written to the file as one line, the two
 * numbers of its command and the record as text, before the usual handler answers it. Without the
 * variable the host stays as it is.
 */
#pragma once

#include "host/core/Feature.h"
#include "host/core/Host.h"

#include <google/protobuf/dynamic_message.h>

#include <cstdlib>
#include <fstream>
#include <map>

// Requests that the game really makes, for tests that change them a little (tests/host/requests.txt): REALM_KEEP_REQUESTS=FILE
// adds all requests of a test to a file.
inline void keepRequests(Host& host)
{
    const char* const file = std::getenv("REALM_KEEP_REQUESTS");
    if (!file)
        return;
    // answerInstead goes by the second number alone, so a number that several handlers share is
    // left out.
    std::map<int, int> askedIn;
    for (const Feature* feature : Feature::all())
        for (const auto& [key, handler] : feature->answers)
            ++askedIn[key.second];
    for (const Feature* feature : Feature::all())
        for (const auto& [key, handler] : feature->answers)
            if (handler.record && askedIn[key.second] == 1)
                host.answerInstead(key.second, [file, command = key, &usual = handler](Request& request, CommandMessage& message) {
                    google::protobuf::DynamicMessageFactory factory;
                    const std::unique_ptr<google::protobuf::Message> record{factory.GetPrototype(usual.record)->New()};
                    // Read from a copy, so that the usual handler gets the message as it came.
                    CommandMessage copy = message;
                    copy.ReadPb(*record);
                    std::ofstream{file, std::ios::app} << command.first << ' ' << command.second << ' ' + record->ShortDebugString() + '\n';
                    usual.function(request, message);
                });
}
