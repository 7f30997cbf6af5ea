/*
 * Turns a battle record into text and back, with one description of the fields for both ways.
 * recordFields::visit names each field of a struct to a visitor: Writer appends what it is shown
 * to a string, Reader looks the name up in a parsed table and fills the field in. Lists, texts and
 * fighters live in the HRecordList and are known to a record only by range or index, so Writer
 * fetches them from there, while Reader adds them and stores the new index. Both recurse through
 * visit for nested groups.
 */
#include "app/battleModule/battleDirector/HBattleRecordText.h"

#include <cmath>

#include "app/battleModule/battleDirector/HBattleRecordFields.h"
#include "app/battleModule/battleDirector/TableText.h"
#include "app/battleModule/battleDirector/Utils.h"

using Utils::Value;

namespace {

// Appends entries of the form [name]=value, each ending in a comma and a line break. The outermost
// braces are left to the caller, who therefore gets at out directly.
class Writer {
public:
    explicit Writer(const HRecordList& all) : all_(all) {}

    template <class Number>
    void operator()(std::string_view name, Number number)
    {
        key(name);
        Utils::appendNumber(out, static_cast<double>(number));
        out += ",\n";
    }
    // Writing goes by the record's own answer whether a part is there; Reader's has() ignores that
    // answer and goes by the text. A part left out here is thus found missing on reading.
    bool has(std::string_view, bool is) const { return is; }

    template <class Group>
    void group(std::string_view name, Group value)
    {
        key(name);
        entry(value);
    }
    void numbers(std::string_view name, RecordRange range)
    {
        list(name, all_.numbers(range), [this](int number) {
            Utils::appendNumber(out, number);
            out += ",\n";
        });
    }
    void properties(std::string_view name, RecordRange range)
    {
        list(name, all_.properties(range), [this](const KeyValue& property) { entry(property); });
    }
    void castTargets(std::string_view name, RecordRange range)
    {
        list(name, all_.castTargets(range), [this](const RecCastTarget& target) { entry(target); });
    }
    void castTarget(std::string_view name, std::uint32_t index) { group(name, all_.castTargets({index, 1}).front()); }
    void fightPer(std::string_view name, std::uint32_t index) { group(name, all_.fightPer(index)); }
    void text(std::string_view name, std::uint32_t index)
    {
        key(name);
        Utils::appendText(out, all_.text(index));
        out += ",\n";
    }

    template <class Group>
    void entry(Group value)
    {
        out += "{\n";
        recordFields::visit(*this, value);
        out += "},\n";
    }

    std::string out;

private:
    void key(std::string_view name)
    {
        out += '[';
        Utils::appendText(out, name);
        out += "]=";
    }
    template <class List, class Each>
    void list(std::string_view name, const List& entries, Each each)
    {
        key(name);
        out += "{\n";
        // Positions count from 1, since Reader's each() starts looking there and stops at the
        // first gap.
        int position = 0;
        for (const auto& one : entries) {
            out.append("[").append(std::to_string(++position)).append("]=");
            each(one);
        }
        out += "},\n";
    }

    const HRecordList& all_;
};

// Fills structs from a parsed table. present_ is the table whose fields are being read, so it must
// be set through read() before any of the field methods runs.
class Reader {
public:
    explicit Reader(HRecordList& all) : all_(all) {}

    template <class Number>
    void operator()(std::string_view name, Number& number)
    {
        const Value* value = present_->find(name);
        // A missing field, or one that isn't a number, gives zero instead of failing the whole
        // text.
        number = value && value->number() ? within<Number>(*value->number()) : Number{};
    }
    bool has(std::string_view name, bool) const { return present_->find(name) != nullptr; }

    template <class Group>
    void group(std::string_view name, Group& value)
    {
        read(present_->find(name), value);
    }
    void numbers(std::string_view name, RecordRange& range)
    {
        std::vector<int> found;
        // An entry that isn't a number still takes its place as 0, so the later ones don't move
        // up.
        each(name, [&](const Value& value) { found.push_back(value.number() ? within<int>(*value.number()) : 0); });
        range = all_.addNumbers(found);
    }
    void properties(std::string_view name, RecordRange& range)
    {
        // The properties wait in properties_ until fightPer() hands them to the list together with
        // their fighter. The range stays empty here because their place in the record isn't known
        // yet.
        properties_.clear();
        each(name, [&](const Value& value) { read(&value, properties_.emplace_back()); });
        range = {};
    }
    void castTargets(std::string_view name, RecordRange& range)
    {
        std::vector<RecCastTarget> found;
        each(name, [&](const Value& value) { read(&value, found.emplace_back()); });
        // All targets are read before the first is added, so they lie side by side and a start and
        // a count can describe them. With 5 targets present and 2 found, the range is {5, 2}.
        range = {all_.castTargetCount(), static_cast<std::uint32_t>(found.size())};
        for (const RecCastTarget& target : found)
            all_.addCastTarget(target);
    }
    void castTarget(std::string_view name, std::uint32_t& index)
    {
        RecCastTarget target;
        read(present_->find(name), target);
        index = all_.addCastTarget(target);
    }
    void fightPer(std::string_view name, std::uint32_t& index)
    {
        RecFightPer per;
        // Must come before addFightPer, which is given both the filled struct and the properties
        // gathered so far.
        read(present_->find(name), per);
        index = all_.addFightPer(per, properties_);
    }
    void text(std::string_view name, std::uint32_t& index)
    {
        const Value* value = present_->find(name);
        index = all_.addText(value && value->text() ? *value->text() : "");
    }

    template <class Group>
    void read(const Value* from, Group& value)
    {
        static const Value nothing{Value::Table{}};
        // Groups nest, so the outer table is kept and put back afterwards; otherwise the fields
        // after a group would be looked up inside it.
        const Value* outer = present_;
        // Anything that isn't a table reads as an empty one, which gives every field its default
        // by the usual path.
        present_ = from && from->table() ? from : &nothing;
        recordFields::visit(*this, value);
        present_ = outer;
    }

private:
    template <class Number>
    static Number within(double number)
    {
        if constexpr (std::is_floating_point_v<Number>)
            return number;
        // Converting a double that the integer type can't hold is undefined, so larger ones become
        // zero: 3e9 gives 0 for an int. NaN fails the comparison and gives zero too. Fractions are
        // cut off.
        const double highest = sizeof(Number) > sizeof(int) ? 9e15 : 2e9;
        return std::abs(number) <= highest ? static_cast<Number>(number) : Number{};
    }
    template <class Each>
    void each(std::string_view name, Each each)
    {
        const Value* list = present_->find(name);
        for (std::int64_t position = 1; const Value* value = list ? list->at(position) : nullptr; ++position)
            each(*value);
    }

    HRecordList& all_;
    const Value* present_ = nullptr;
    std::vector<KeyValue> properties_;
};

}

std::string recordText(const HRecordList& record)
{
    Writer writer{record};
    writer.out = "{\n";
    int position = 0;
    for (const HSingleRecord& single : record.GetRecordVec()) {
        writer.out.append("[").append(std::to_string(++position)).append("]=");
        writer.entry(single);
    }
    writer.out += '}';
    // The string is a member of a local, which a plain return would copy.
    return std::move(writer.out);
}

std::string castsText(const std::vector<CheckRecord>& casts)
{
    Value::Table list;
    for (const CheckRecord& cast : casts) {
        Value::Table entry;
        // Every number is stored as a double, the form in which Reader takes numbers too.
        for (const auto& [name, number] :
             {std::pair{"uid", cast.uid}, std::pair{"times", cast.times}, std::pair{"step", cast.step}, std::pair{"cate", cast.cate}})
            entry.emplace_back(std::string(name), Value{static_cast<double>(number)});
        list.emplace_back(static_cast<std::int64_t>(list.size() + 1), Value{std::move(entry)});
    }
    return Utils::serialize(Value{std::move(list)});
}

std::optional<HRecordList> readRecordText(std::string_view text)
{
    const auto table = Utils::unserialize(text);
    if (!table || !table->table())
        return {};
    std::optional<HRecordList> record{std::in_place};
    Reader reader{*record};
    for (const auto& [key, value] : *table->table()) {
        // One wrong key or entry rejects the whole text, unlike a wrong field inside an entry,
        // which only falls back to its default.
        if (!std::holds_alternative<std::int64_t>(key) || !value.table())
            return {};
        HSingleRecord single;
        reader.read(&value, single);
        // An entry without a usable cate comes out as HA_None and is left out, while the rest of
        // the record is still read.
        if (single.cate != HBattleWholeDefine::HA_None)
            record->add(single);
    }
    return record;
}
