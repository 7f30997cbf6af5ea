/*
 * Copies a battle's record into its protobuf message and back by reflection. recordFields::visit
 * calls the Writer or the Reader with names and values; they look each name up in the message at
 * hand, and nested groups and lists start the same walk one level deeper. Texts, numbers, cast
 * targets and fighters lie in pools of the HRecordList, and a record holds indexes or ranges into
 * them: the Writer resolves these, the Reader adds to the pools and stores the new positions.
 */
#include "app/logic/battle/HRecordWire.h"

#include "app/battleModule/battleDirector/HBattleRecordFields.h"

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;
using google::protobuf::Reflection;

namespace {

// The field that carries a value of this kind.
std::string_view wireField(RecordField field, bool isTroop)
{
    // Indexed by the number of the RecordField, so the order here must follow that enum. With the
    // empty first name, field() looks for "value" as it stands.
    constexpr std::string_view names[] = {
        "",           "iValue",          "dValue",        "strValue",   "perValue",          "skillCastValue",  "cellTargetValue", "cellTriValue",
        "dodgeValue", "modifyPropValue", "damageHPValue", "addHPValue", "changeMoraleValue", "modifySurvValue", "resultKeyValue"};
    return isTroop ? "troopPerValue" : names[static_cast<std::size_t>(field)];
}

// Names of the record are names of the messages, so one walk over the record serves them all.
class Walker {
protected:
    const FieldDescriptor* field(std::string_view name) const
    {
        // Null for a name that the message doesn't have. Numbers are skipped then, but the calls
        // for groups, lists and texts don't test for it, so those names must exist.
        return message_->GetDescriptor()->FindFieldByName(std::string(name == "value" && !valueField_.empty() ? valueField_ : name));
    }
    const Reflection& reflection() const { return *message_->GetReflection(); }

    const Message* message_ = nullptr;
    std::string_view valueField_;  // while the walk is at the record itself
};

class Writer : Walker {
public:
    explicit Writer(const HRecordList& all) : all_(all) {}

    void write(const HSingleRecord& record, tutorial::HSingleRecordPB& message)
    {
        const RecordField kind = recordField(record.cate);
        // The kind is tested first, so that fightPer is asked for perValue records alone.
        valueField_ = wireField(kind, kind == RecordField::perValue && all_.fightPer(record).isTroop);
        fill(message, record);
    }

    template <class Number>
    void operator()(std::string_view name, Number number)
    {
        const FieldDescriptor* target = field(name);
        // A lone cast target goes out without these two fields; in a list of targets they are
        // written.
        if (!target || (isPartial_ && (name == "skillCellCate" || name == "cellObject")))
            return;
        // Whatever is neither int32 nor int64 goes through SetDouble, and reflection aborts the
        // program on a wrong type. A bool, float or enum field would need a case of its own, here
        // and in the Reader.
        switch (target->cpp_type()) {
        case FieldDescriptor::CPPTYPE_INT32: reflection().SetInt32(out_, target, static_cast<std::int32_t>(number)); break;
        case FieldDescriptor::CPPTYPE_INT64: reflection().SetInt64(out_, target, static_cast<std::int64_t>(number)); break;
        default: reflection().SetDouble(out_, target, static_cast<double>(number)); break;
        }
    }
    bool has(std::string_view, bool is) const { return is; }
    template <class Group>
    void group(std::string_view name, const Group& value)
    {
        fill(*reflection().MutableMessage(out_, field(name)), value);
    }
    void numbers(std::string_view name, RecordRange range)
    {
        for (const int number : all_.numbers(range))
            reflection().AddInt32(out_, field(name), number);
    }
    void properties(std::string_view name, RecordRange range) { addAll(name, all_.properties(range)); }
    void castTargets(std::string_view name, RecordRange range) { addAll(name, all_.castTargets(range)); }
    void castTarget(std::string_view name, std::uint32_t index)
    {
        isPartial_ = true;
        group(name, all_.castTargets({index, 1}).front());
        isPartial_ = false;
    }
    void fightPer(std::string_view name, std::uint32_t index) { group(name, all_.fightPer(index)); }
    void text(std::string_view name, std::uint32_t index) { reflection().SetString(out_, field(name), all_.text(index)); }

private:
    template <class List>
    void addAll(std::string_view name, const List& list)
    {
        for (const auto& one : list)
            fill(*reflection().AddMessage(out_, field(name)), one);
    }
    template <class Group>
    void fill(Message& message, Group value)
    {
        // Copies just the Walker part, message_ and valueField_, to be put back when a nested
        // message is done. out_ belongs to the Writer and is saved apart.
        const Walker outer = *this;
        Message* const outerOut = out_;
        // out_ is null only at the record itself, where "value" must still be renamed. Deeper down
        // a field called "value" goes by its own name.
        if (out_)
            valueField_ = {};
        message_ = out_ = &message;
        recordFields::visit(*this, value);
        static_cast<Walker&>(*this) = outer;
        out_ = outerOut;
    }

    const HRecordList& all_;
    Message* out_ = nullptr;
    bool isPartial_ = false;
};

class Reader : Walker {
public:
    explicit Reader(HRecordList& all) : all_(all) {}

    void read(const tutorial::HSingleRecordPB& message)
    {
        HSingleRecord record;
        const auto cate = static_cast<HBattleWholeDefine::HActionCate>(message.cate());
        const RecordField kind = recordField(cate);
        // An unset perValue reads as a default with uid 0, so troopPerValue is taken when it is
        // present and perValue names nobody. With neither, perValue is read and gives defaults.
        const bool isTroop = kind == RecordField::perValue && message.pervalue().uid() == 0 && message.has_trooppervalue();
        valueField_ = wireField(kind, isTroop);
        take(message, record);
        // A record of HA_None is dropped, though what it referred to has been added to the pools
        // by now.
        if (record.cate != HBattleWholeDefine::HA_None)
            all_.add(record);
    }

    template <class Number>
    void operator()(std::string_view name, Number& number)
    {
        const FieldDescriptor* source = field(name);
        if (!source)
            return;
        switch (source->cpp_type()) {
        case FieldDescriptor::CPPTYPE_INT32: number = static_cast<Number>(reflection().GetInt32(*message_, source)); break;
        case FieldDescriptor::CPPTYPE_INT64: number = static_cast<Number>(reflection().GetInt64(*message_, source)); break;
        default: number = static_cast<Number>(reflection().GetDouble(*message_, source)); break;
        }
    }
    // Tells whether the message type has such a field, not whether this message filled it in: an
    // absent part is read as defaults.
    bool has(std::string_view name, bool) const { return field(name) != nullptr; }
    template <class Group>
    void group(std::string_view name, Group& value)
    {
        take(reflection().GetMessage(*message_, field(name)), value);
    }
    void numbers(std::string_view name, RecordRange& range)
    {
        std::vector<int> found;
        for (int i = 0; i < reflection().FieldSize(*message_, field(name)); ++i)
            found.push_back(reflection().GetRepeatedInt32(*message_, field(name), i));
        range = all_.addNumbers(found);
    }
    // Kept aside, with the range untouched, until fightPer hands them to addFightPer. properties_
    // is no part of Walker, so it outlives the return from a nested message.
    void properties(std::string_view name, RecordRange&) { properties_ = takeAll<KeyValue>(name); }
    void castTargets(std::string_view name, RecordRange& range)
    {
        const auto found = takeAll<RecCastTarget>(name);
        // The range is taken before adding: with 7 targets stored and 3 found it is {7, 3}.
        range = {all_.castTargetCount(), static_cast<std::uint32_t>(found.size())};
        for (const RecCastTarget& target : found)
            all_.addCastTarget(target);
    }
    void castTarget(std::string_view name, std::uint32_t& index)
    {
        RecCastTarget target;
        group(name, target);
        index = all_.addCastTarget(target);
    }
    void fightPer(std::string_view name, std::uint32_t& index)
    {
        RecFightPer per;
        group(name, per);
        index = all_.addFightPer(per, properties_);
    }
    void text(std::string_view name, std::uint32_t& index) { index = all_.addText(reflection().GetString(*message_, field(name))); }

private:
    template <class Group>
    std::vector<Group> takeAll(std::string_view name)
    {
        std::vector<Group> found;
        for (int i = 0; i < reflection().FieldSize(*message_, field(name)); ++i)
            take(reflection().GetRepeatedMessage(*message_, field(name), i), found.emplace_back());
        return found;
    }
    template <class Group>
    void take(const Message& message, Group& value)
    {
        const Walker outer = *this;
        if (message_)
            valueField_ = {};
        message_ = &message;
        recordFields::visit(*this, value);
        static_cast<Walker&>(*this) = outer;
    }

    HRecordList& all_;
    std::vector<KeyValue> properties_;
};

}

tutorial::HRecordPB HBattleService::ConvertToProtobuf(const HRecordList& record)
{
    tutorial::HRecordPB message;
    Writer writer{record};
    for (const HSingleRecord& single : record.GetRecordVec())
        writer.write(single, *message.add_singlerecordvec());
    return message;
}

HRecordList HBattleService::ConvertToTable(const tutorial::HRecordPB& message)
{
    HRecordList record;
    Reader reader{record};
    for (const tutorial::HSingleRecordPB& single : message.singlerecordvec())
        reader.read(single);
    return record;
}
