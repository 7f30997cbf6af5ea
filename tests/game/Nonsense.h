#pragma once

#include "app/config/city/BuildLT.h"
#include "app/constant/itemID.h"

#include <google/protobuf/dynamic_message.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <limits>
#include <random>
#include <string>
#include <vector>

// Messages that look nearly right: real records, filled with values that are real now and then.
class Nonsense {
public:
    Nonsense()
    {
        if (const char* seed = std::getenv("REALM_FUZZ_SEED"))
            random_.seed(static_cast<unsigned>(std::atoi(seed)));
    }

    unsigned below(unsigned end) { return random_() % end; }

    std::int64_t number()
    {
        using Limits = std::numeric_limits<std::int64_t>;
        switch (below(1000)) {  // a single absurd number is enough for a whole record to be refused
        case 0: return Limits::min();
        case 1: return Limits::max();
        default: break;
        }
        if (!known.empty() && below(2) == 0)
            return known[below(static_cast<unsigned>(known.size()))];
        switch (below(6)) {
        case 2: return -1;
        case 3: return BuildLT::GetBuildIDList()[below(static_cast<unsigned>(BuildLT::GetBuildIDList().size()))];
        case 4: return itemID[below(static_cast<unsigned>(itemID.size()))].ids.first;
        case 5: return 1001 + below(1100);
        default: return below(8);
        }
    }

    std::string text()
    {
        std::string text(below(50) == 0 ? below(5000) : below(12), ' ');
        for (char& letter : text)
            letter = static_cast<char>(below(3) == 0 ? random_() : 'a' + below(26));
        return text;
    }

    void fill(google::protobuf::Message& message, int depth = 0)
    {
        const auto* reflection = message.GetReflection();
        for (int i = 0; i < message.GetDescriptor()->field_count(); ++i) {
            const google::protobuf::FieldDescriptor* field = message.GetDescriptor()->field(i);
            if (below(3) == 0)
                continue;
            for (unsigned n = field->is_repeated() ? below(depth == 0 && below(200) == 0 ? 300 : 3) : 1; n > 0; --n)
                fillField(message, *reflection, field, depth);
        }
    }

    std::string spoil(std::string bytes)
    {
        for (unsigned n = below(4); n > 0 && !bytes.empty(); --n)
            bytes[below(static_cast<unsigned>(bytes.size()))] = static_cast<char>(random_());
        if (below(10) == 0)
            bytes.resize(below(static_cast<unsigned>(bytes.size()) + 1));
        return bytes;
    }

    std::vector<std::int64_t> known;  // numbers that mean something where it is said

private:
    void fillField(google::protobuf::Message& message, const google::protobuf::Reflection& reflection, const google::protobuf::FieldDescriptor* field,
                   int depth)
    {
        const bool many = field->is_repeated();
        using Limits = std::numeric_limits<std::int32_t>;
        const auto small = static_cast<std::int32_t>(std::clamp<std::int64_t>(number(), Limits::min(), Limits::max()));
        switch (field->cpp_type()) {
        case google::protobuf::FieldDescriptor::CPPTYPE_INT32:
            return many ? reflection.AddInt32(&message, field, small) : reflection.SetInt32(&message, field, small);
        case google::protobuf::FieldDescriptor::CPPTYPE_INT64:
            return many ? reflection.AddInt64(&message, field, number()) : reflection.SetInt64(&message, field, number());
        case google::protobuf::FieldDescriptor::CPPTYPE_DOUBLE: {
            const double value = below(1000) == 0 ? std::numeric_limits<double>::quiet_NaN() : static_cast<double>(number()) / 3;
            return many ? reflection.AddDouble(&message, field, value) : reflection.SetDouble(&message, field, value);
        }
        case google::protobuf::FieldDescriptor::CPPTYPE_BOOL:
            return many ? reflection.AddBool(&message, field, below(2)) : reflection.SetBool(&message, field, below(2));
        case google::protobuf::FieldDescriptor::CPPTYPE_STRING:
            return many ? reflection.AddString(&message, field, text()) : reflection.SetString(&message, field, text());
        case google::protobuf::FieldDescriptor::CPPTYPE_MESSAGE:
            if (depth < 3)
                fill(*(many ? reflection.AddMessage(&message, field) : reflection.MutableMessage(&message, field)), depth + 1);
            return;
        default: return;
        }
    }

    std::mt19937 random_;
};

// Longer in a night run: REALM_FUZZ_SECONDS=600
inline std::chrono::milliseconds timeToSpend()
{
    const char* seconds = std::getenv("REALM_FUZZ_SECONDS");
    return std::chrono::milliseconds{seconds ? 1000 * std::atoi(seconds) : 300};
}
