/*
 * Turns downloaded bytes into a value and stores it under the resource's name.
 * source_load_onComplete() gets a function from parser(), runs it with the text decoding on
 * another thread, and hands the result to store(), which saves it and ends the load. The
 * subclasses differ mainly in that function: JSON, XML children by id, or a table split at commas
 * or tabs. Without a parser the bytes are stored as they are.
 */
#include "orvo/engine/resource/loader/DataResourceLoader.h"

#include "base/Json.h"
#include "base/Loose.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/engine/resource/Picture.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/engine/resource/Xml.h"
#include "orvo/utils/decodeText.h"

namespace dunmire {

namespace {

Result<Value> parseXml(std::string text) {
    auto root = Xml::parse(std::move(text));
    if (!root) return Error{root.error()};
    Value byId = Value::object();
    // A child without an id goes under the empty key.
    for (const Ref<Xml>& child : (*root)->children()) byId.set(child->attribute("id"), child);
    return byId;
}

// --- tables

/// More columns than any table has. The limit keeps a file that isn't a table from filling the memory with
/// empty cells.
constexpr size_t MOST_COLUMNS = 1000;

// The order must match the names in typeNamed(), which turns a position into a Type.
enum class Type { integer, number, text, boolean, json, unknown };

Type typeNamed(std::string_view name) {
    constexpr std::string_view names[] = {"int", "number", "string", "boolean", "json"};
    // "string" is at position 2, which is text. A name that isn't found gives position 5, which is
    // unknown.
    return Type(std::ranges::find(names, name) - std::begin(names));
}

/// Splits a text at a separator, part by part.
class Parts {
public:
    Parts(std::string_view text, char separator) : _rest(text), _separator(separator) {}
    // "a,,b" gives "a", an empty part and "b". An empty text gives one empty part, and after the
    // last part the result is nullopt.
    std::optional<std::string_view> next() {
        if (_over) return {};
        const size_t end = _rest.find(_separator);
        const std::string_view part = _rest.substr(0, end);
        _over = end == _rest.npos;
        if (!_over) _rest.remove_prefix(end + 1);
        return part;
    }

private:
    std::string_view _rest;
    char _separator;
    bool _over = false;
};

// A missing cell (the line was too short) differs from an empty one: it becomes 0, NaN, no value
// or false, and for json an error. A boolean is true for any text that isn't empty, even "0".
Result<Value> convert(std::optional<std::string_view> cell, Type type) {
    switch (type) {
    case Type::integer: return Value(cell ? toInt32(*cell) : 0);
    case Type::number: return Value(cell ? toNumber(*cell) : NAN);
    case Type::text: return cell ? Value(*cell) : Value();
    case Type::boolean: return Value(cell && !cell->empty());
    case Type::json: return cell ? parseJson(*cell) : Error{"a json cell is missing"};
    case Type::unknown: break;
    }
    return Value();
}

Result<Value> parseTable(const std::string& text, char separator, bool singleValues) {
    Parts lines(text, '\n');
    std::vector<std::string> names;
    std::vector<Type> types;
    Parts header(lines.next().value_or(""), separator);
    while (auto name = header.next()) names.emplace_back(*name);
    if (names.size() > MOST_COLUMNS) return Error{"too many columns"};
    Parts typeLine(lines.next().value_or(""), separator);
    while (auto type = typeLine.next()) types.push_back(typeNamed(*type));
    // There are at least two types, so that types[1] exists below even for a table with one
    // column. Columns without a type become unknown and are left out of the rows; surplus types
    // are dropped.
    types.resize(std::max<size_t>(names.size(), 2), Type::unknown);
    singleValues = singleValues && names.size() <= 2;

    Value table = Value::object();
    while (auto line = lines.next()) {
        Parts cells(*line, separator);
        auto cell = cells.next();
        // The first call of next() always gives a part, so the cell exists. Blank lines, such as
        // the one after a final line break, have an empty key and are skipped.
        const std::string_view key = *cell;
        if (key.empty()) continue;
        if (singleValues) {
            auto value = convert(cells.next(), types[1]);
            if (!value) return value;
            table.set(key, *std::move(value));
            continue;
        }
        Value row = Value::object();
        for (size_t column = 0; column < names.size(); ++column) {
            // Column 0 uses the cell already read as the key, so a row also contains its key. The
            // next cell must be taken before unknown columns are skipped, or later values would
            // move to the wrong columns.
            if (column > 0) cell = cells.next();
            if (types[column] == Type::unknown) continue;
            auto value = convert(cell, types[column]);
            if (!value) return value;
            row.set(names[column], *std::move(value));
        }
        table.set(key, std::move(row));
    }
    return table;
}

}

void DataResourceLoader::source_load_onComplete(const Bytes& data) {
    // A plain function pointer carries nothing of this loader to the other thread.
    const Parser parse = parser();
    if (!parse) return store(make<ByteArray>(*data));
    beside([data, parse] { return parse(decodeText(*data)); },
           [this](Result<Value> value) {
               if (value) return store(*std::move(value));
               Console::println("json data parse error, url = " + url, LogType::ERROR);
               failDamaged();
           });
}

void DataResourceLoader::store(Value value) {
    // The value must be stored before onLoaded(), because listeners to "complete" may look it up.
    resourceManager->setData(name, std::move(value));
    onLoaded();
}

void DataResourceLoader::unload() { resourceManager->setData(name, {}); }

DataResourceLoader::Parser JSONResourceLoader::parser() const {
    return [](std::string text) { return parseJson(text); };
}

DataResourceLoader::Parser XMLResourceLoader::parser() const { return parseXml; }

DataResourceLoader::Parser CSVResourceLoader::parser() const {
    return [](std::string text) { return parseTable(text, ',', false); };
}

DataResourceLoader::Parser TSVResourceLoader::parser() const {
    return [](std::string text) { return parseTable(text, '\t', true); };
}

}
