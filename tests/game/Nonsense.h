/*
 * Makes random protobuf records through reflection: fill writes a whole record, change alters
 * fields of a real one, and spoil damages bytes that are already serialized. They all draw from
 * one generator, so the same seed and the same calls give the same messages. A caller can fill
 * known, pairs and meant to have numbers that mean something turn up more often.
 */
#pragma once

#include "app/config/city/BuildLT.h"
#include "app/constant/ObjectId.h"
#include "app/constant/itemID.h"
#include "proto/ObjectID.pb.h"

#include <google/protobuf/dynamic_message.h>

#include <algorithm>
#include <chrono>
#include <cstdlib>
#include <functional>
#include <limits>
#include <random>
#include <string>
#include <vector>

// Messages that look nearly right: real records, filled with values that are real now and then.
class Nonsense {
public:
    // Without the variable the generator keeps its standard seed, so such runs are alike too. Text
    // that isn't a number counts as seed 0.
    Nonsense()
    {
        if (const char* seed = std::getenv("REALM_FUZZ_SEED"))
            random_.seed(static_cast<unsigned>(std::atoi(seed)));
    }

    // Gives 0 to end - 1. The end must not be 0, which is why callers look for empty lists first.
    unsigned below(unsigned end) { return random_() % end; }

    // Two calls in a thousand give a limit of the type. Of the rest, half take a known number if
    // there are some; otherwise it is -1, a building, an item, a number from 1001 to 2100 or, in
    // three cases of six, one from 0 to 7.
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
        // Mostly 0 to 11 letters, and once in fifty up to 4999. A third of the letters can be any
        // byte, so the text need not be valid UTF-8.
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
            // A repeated field gets 0 to 2 entries; once in 200, and just at the top level, up to
            // 299, since long lists inside long lists would grow too fast.
            for (unsigned n = field->is_repeated() ? below(depth == 0 && below(200) == 0 ? 300 : 3) : 1; n > 0; --n)
                fillField(message, *reflection, field, depth);
        }
    }

    std::string spoil(std::string bytes)
    {
        for (unsigned n = below(4); n > 0 && !bytes.empty(); --n)
            bytes[below(static_cast<unsigned>(bytes.size()))] = static_cast<char>(random_());
        // Cuts the end off, possibly everything. The + 1 allows the full length and keeps the
        // argument of below above 0 when there are no bytes.
        if (below(10) == 0)
            bytes.resize(below(static_cast<unsigned>(bytes.size()) + 1));
        return bytes;
    }

    // One or a few fields of a real record, anywhere in it.
    void change(google::protobuf::Message& message)
    {
        // Can be 0, so about one record in four stays as it was.
        for (unsigned n = below(4); n > 0; --n)
            changeOne(message);
    }

    std::vector<std::int64_t> known;  // numbers that mean something where it is said
    std::vector<ObjectId> pairs;      // so do these, together
    // Gives the numbers that suit a field of this name, or an empty list if there are none. It
    // returns a reference, so the list must live on after the call.
    std::function<const std::vector<std::int64_t>&(const std::string& field)> meant;

private:
    std::int64_t numberFor(const google::protobuf::FieldDescriptor& field)
    {
        if (meant && below(3) != 0)
            if (const auto& numbers = meant(field.name()); !numbers.empty())
                return numbers[below(static_cast<unsigned>(numbers.size()))];
        return number();
    }

    void changeOne(google::protobuf::Message& message)
    {
        const auto* reflection = message.GetReflection();
        std::vector<const google::protobuf::FieldDescriptor*> fields;
        reflection->ListFields(message, &fields);
        // ListFields names just the fields that are set; a record without any has nothing to
        // change and is filled instead.
        if (fields.empty())
            return fill(message);
        const auto* const field = fields[below(static_cast<unsigned>(fields.size()))];
        // Three times in four the change goes deeper, into the record or a random entry of the
        // list. A listed repeated field has at least one entry, so below gets no 0 here.
        if (field->cpp_type() == google::protobuf::FieldDescriptor::CPPTYPE_MESSAGE && below(4) != 0)
            return changeOne(field->is_repeated()
                                 ? *reflection->MutableRepeatedMessage(
                                       &message, field, static_cast<int>(below(static_cast<unsigned>(reflection->FieldSize(message, field)))))
                                 : *reflection->MutableMessage(&message, field));
        // A list is emptied half of the time and gets one new entry; otherwise the entry is added
        // to those it has.
        if (!field->is_repeated() || below(2) == 0)
            reflection->ClearField(&message, field);
        fillField(message, *reflection, field, 0);
    }

    void fillField(google::protobuf::Message& message, const google::protobuf::Reflection& reflection, const google::protobuf::FieldDescriptor* field,
                   int depth)
    {
        const bool many = field->is_repeated();
        using Limits = std::numeric_limits<std::int32_t>;
        const std::int64_t value = numberFor(*field);
        // Clamped, not cut: a value beyond 32 bits becomes the nearest limit instead of some
        // unrelated number.
        const auto small = static_cast<std::int32_t>(std::clamp<std::int64_t>(value, Limits::min(), Limits::max()));
        switch (field->cpp_type()) {
        case google::protobuf::FieldDescriptor::CPPTYPE_INT32:
            return many ? reflection.AddInt32(&message, field, small) : reflection.SetInt32(&message, field, small);
        case google::protobuf::FieldDescriptor::CPPTYPE_INT64:
            return many ? reflection.AddInt64(&message, field, value) : reflection.SetInt64(&message, field, value);
        case google::protobuf::FieldDescriptor::CPPTYPE_DOUBLE: {
            // Dividing by 3 half of the time gives fractions, and one value in a thousand is no
            // number at all.
            const double part = below(1000) == 0 ? std::numeric_limits<double>::quiet_NaN() : static_cast<double>(value) / (below(2) ? 1 : 3);
            return many ? reflection.AddDouble(&message, field, part) : reflection.SetDouble(&message, field, part);
        }
        case google::protobuf::FieldDescriptor::CPPTYPE_BOOL:
            return many ? reflection.AddBool(&message, field, below(2)) : reflection.SetBool(&message, field, below(2));
        case google::protobuf::FieldDescriptor::CPPTYPE_STRING:
            return many ? reflection.AddString(&message, field, text()) : reflection.SetString(&message, field, text());
        case google::protobuf::FieldDescriptor::CPPTYPE_MESSAGE:
            if (!pairs.empty() && field->message_type() == tutorial::ObjectID::descriptor() && below(3) != 0)
                return setPair(*(many ? reflection.AddMessage(&message, field) : reflection.MutableMessage(&message, field)));
            // The depth ends the descent for records that contain themselves: at depth 3 plain
            // fields are still filled, but no further records.
            if (depth < 3)
                fill(*(many ? reflection.AddMessage(&message, field) : reflection.MutableMessage(&message, field)), depth + 1);
            return;
        default: return;
        }
    }

    void setPair(google::protobuf::Message& message)
    {
        // Both numbers come from the same entry, as they mean something together only. They are
        // written by position, so the record's first two fields must stay in this order.
        const ObjectId pair = pairs[below(static_cast<unsigned>(pairs.size()))];
        const auto* reflection = message.GetReflection();
        reflection->SetInt32(&message, message.GetDescriptor()->field(0), pair.ObjectID);
        reflection->SetInt32(&message, message.GetDescriptor()->field(1), pair.PrivateID);
    }

    std::mt19937 random_;
};

// Longer in a night run: REALM_FUZZ_SECONDS=600
inline std::chrono::milliseconds timeToSpend()
{
    const char* seconds = std::getenv("REALM_FUZZ_SECONDS");
    // Gives 300 ms if the variable isn't set; 600 makes 600,000 ms.
    return std::chrono::milliseconds{seconds ? 1000 * std::atoi(seconds) : 300};
}
