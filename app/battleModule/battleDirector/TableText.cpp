/*
 * Writes a Value as text and reads such text back. Reading goes down by recursion: a value may be
 * a table, whose entries are read as values again, one level deeper. Every step takes what it has
 * read off the front of the one remaining view, and a step that fails returns nothing, which each
 * caller passes up until the whole text is refused. Numbers are written with 14 digits, so a
 * double that needs more comes back slightly changed.
 */
#include "app/battleModule/battleDirector/TableText.h"

#include <charconv>

#include "app/battleModule/battleDirector/Utils.h"

namespace Utils {

namespace {

// Each nested table costs a level of recursion, so the limit keeps a text from using up the stack.
// The outermost table has depth 0: 64 tables inside one another are read, a 65th is refused.
constexpr int deepest = 64;

class Reader {
public:
    explicit Reader(std::string_view text) : rest_(text) {}

    // Only space may follow the value: "1 2" is refused, although the 1 could be read.
    std::optional<Value> whole()
    {
        auto value = readValue(0);
        skipSpace();
        return rest_.empty() ? value : std::nullopt;
    }

private:
    void skipSpace()
    {
        while (!rest_.empty() && (rest_.front() == ' ' || rest_.front() == '\n' || rest_.front() == '\t' || rest_.front() == '\r'))
            rest_.remove_prefix(1);
    }

    // Without a match only the space before the sign is gone, so a caller can go on and try
    // another sign.
    bool take(std::string_view sign)
    {
        skipSpace();
        if (!rest_.starts_with(sign))
            return false;
        rest_.remove_prefix(sign.size());
        return true;
    }

    std::optional<Value> readValue(int depth)
    {
        skipSpace();
        if (rest_.starts_with('"')) {
            auto text = readText();
            return text ? std::optional{Value{std::move(*text)}} : std::nullopt;
        }
        if (rest_.starts_with('{'))
            return readTable(depth);
        if (take("true"))
            return Value{true};
        if (take("false"))
            return Value{false};
        const auto number = readNumber<double>();
        return number ? std::optional{Value{*number}} : std::nullopt;
    }

    template <class Number>
    std::optional<Number> readNumber()
    {
        Number number;
        // from_chars skips no space, takes no plus sign and ignores the locale. It does read the
        // inf and nan that appendNumber can write.
        const auto [end, error] = std::from_chars(rest_.data(), rest_.data() + rest_.size(), number);
        if (error != std::errc{})
            return {};
        rest_.remove_prefix(static_cast<std::size_t>(end - rest_.data()));
        return number;
    }

    std::optional<std::string> readText()
    {
        std::string text;
        // Starts behind the opening quote, which the caller has seen but not taken. Without a
        // closing quote the loop runs out and nothing is returned.
        for (std::size_t i = 1; i < rest_.size(); ++i) {
            if (rest_[i] == '"') {
                rest_.remove_prefix(i + 1);
                return text;
            }
            if (rest_[i] != '\\') {
                text += rest_[i];
                continue;
            }
            // The reverse of appendText: 000 is a null character, r a carriage return, and any
            // other character stands for itself, a real line break included.
            const std::string_view escaped = rest_.substr(++i);
            if (escaped.starts_with("000")) {
                text += '\0';
                // Two here and one from the loop pass the three zeros.
                i += 2;
            } else if (!escaped.empty()) {
                text += escaped.front() == 'r' ? '\r' : escaped.front();
            }
        }
        return {};
    }

    std::optional<Value::Key> readKey()
    {
        skipSpace();
        if (rest_.starts_with('"')) {
            auto text = readText();
            return text ? std::optional{Value::Key{std::move(*text)}} : std::nullopt;
        }
        // A key such as 1.5 stops after the 1, and the table then fails for want of the bracket.
        const auto position = readNumber<std::int64_t>();
        return position ? std::optional{Value::Key{*position}} : std::nullopt;
    }

    std::optional<Value> readTable(int depth)
    {
        if (depth == deepest || !take("{"))
            return {};
        Value::Table table;
        while (!take("}")) {
            if (!take("["))
                return {};
            auto key = readKey();
            if (!key || !take("]") || !take("="))
                return {};
            // The comma is required behind the last entry too, as append writes it. Keys that
            // occur twice are both kept, and find and at return the first they meet.
            auto value = readValue(depth + 1);
            if (!value || !take(","))
                return {};
            table.emplace_back(std::move(*key), std::move(*value));
        }
        return Value{std::move(table)};
    }

    std::string_view rest_;
};

void append(std::string& to, const Value& value)
{
    if (const double* number = value.number())
        appendNumber(to, *number);
    else if (const bool* truth = value.truth())
        to += *truth ? "true" : "false";
    else if (const std::string* text = value.text())
        appendText(to, *text);
    else {
        to += "{\n";
        for (const auto& [key, entry] : *value.table()) {
            to += '[';
            if (const auto* position = std::get_if<std::int64_t>(&key))
                to += std::to_string(*position);
            else
                appendText(to, std::get<std::string>(key));
            to += "]=";
            append(to, entry);
            to += ",\n";
        }
        to += '}';
    }
}

}

void appendText(std::string& to, std::string_view text)
{
    to += '"';
    for (const char letter : text) {
        // These three get a backslash and are then written as they are, so a line break stays one
        // in the text. The two below are replaced.
        if (letter == '"' || letter == '\\' || letter == '\n')
            to += '\\';
        if (letter == '\r')
            to += "\\r";
        else if (letter == '\0')
            to += "\\000";
        else
            to += letter;
    }
    to += '"';
}

const Value* Value::find(std::string_view key) const
{
    if (const Table* entries = table())
        for (const auto& [name, value] : *entries)
            if (const auto* text = std::get_if<std::string>(&name); text && *text == key)
                return &value;
    return nullptr;
}

const Value* Value::at(std::int64_t position) const
{
    const Table* entries = table();
    if (!entries || position < 1)
        return nullptr;
    // Nearly always the entries stand in their order.
    const auto index = static_cast<std::size_t>(position - 1);
    // Position 3 is looked for at index 2 first; only if another key stands there is the whole
    // table searched.
    const auto is = [&](const auto& entry) { return entry.first == Key{position}; };
    if (index < entries->size() && is((*entries)[index]))
        return &(*entries)[index].second;
    for (const auto& entry : *entries)
        if (is(entry))
            return &entry.second;
    return nullptr;
}

std::string serialize(const Value& value)
{
    std::string text;
    append(text, value);
    return text;
}

std::optional<Value> unserialize(std::string_view text)
{
    return Reader{text}.whole();
}

}
