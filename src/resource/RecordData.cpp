/*
 * Keeps a JSON object in memory and its file in step. The constructor fills _data through load(),
 * and setData() rewrites the whole file when an entry changes. If the old file can't be read, or
 * is damaged and can't be copied to the .bad path, load() sets _isLocked, and writeJSON() then
 * refuses to overwrite it.
 */
#include "resource/RecordData.h"

#include "base/Json.h"
#include "base/Log.h"
#include "base/Loose.h"
#include "base/Redact.h"
#include "platform/Files.h"

namespace dunmire {

// Plain values of different kinds are compared as numbers. Two of the same kind are not, so the
// texts "1" and "1.0" differ.
static bool looselyEqual(const Value& a, const Value& b) {
    if (a == b) return true;
    auto plain = [](const Value& value) { return value.isBoolean() || value.isNumber() || value.isText(); };
    return a.kind() != b.kind() && plain(a) && plain(b) && toNumber(a) == toNumber(b);
}

RecordData::RecordData(Files& files, std::string_view file, Value defaults)
    : _files(files), _path(fmt::format("{}/{}", files.storage(), file)) {
    logLine(LogType::DEBUG, "loader path: " + _path);
    _data = load(defaults);
}

Value RecordData::load(const Value& defaults) {
    if (!_files.exists(_path)) return defaults;
    auto text = _files.read(_path);
    if (!text) {
        logError(text.error());
        _isLocked = true;
        return defaults;
    }
    logLine(LogType::DEBUG, fmt::format("{}Load JSON :{}", _path, redactText(*text)));
    // An empty file gives an empty record, not the defaults.
    if (text->empty()) return Value::object();
    auto parsed = parseJson(*text);
    if (parsed && parsed->isObject()) return *parsed;
    logWarning(_path + " is damaged and was renamed to end in .bad");
    if (auto kept = _files.write(_path + ".bad", *text); !kept) {
        logError(kept.error());
        _isLocked = true;
    }
    return defaults;
}

void RecordData::setData(std::string_view name, Value data) {
    if (looselyEqual(_data[name], data)) return;
    _data.set(name, std::move(data));
    writeJSON();
}

bool RecordData::writeJSON() {
    if (_isLocked) {
        logWarning(_path + " is not written, because the existing file could not be read");
        return false;
    }
    std::string text = toJson(_data);
    const Status written = _files.write(_path, text);
    if (!written) logError(written.error());
    logLine(LogType::DEBUG, fmt::format("{}Write JSON :{}", _path, redactText(text)));
    return bool(written);
}

}
