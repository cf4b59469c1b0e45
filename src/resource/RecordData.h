#pragma once
#include "base/Value.h"

#include <string>

namespace dunmire {

class Files;

/// A small JSON record in the application's storage. It is read at the start, and written after every change.
class RecordData {
public:
    /// Reads the file. If there is none, the record holds the defaults. A damaged file is renamed to end in
    /// ".bad".
    RecordData(Files& files, std::string_view file, Value defaults = Value::object());
    virtual ~RecordData() = default;

    /// Sets an entry, and writes the file if the value differs. As in the data files, 0 equals the empty text,
    /// and none equals a missing entry.
    virtual void setData(std::string_view name, Value data);
    virtual Value getData(std::string_view name) const { return _data[name]; }

protected:
    bool writeJSON(); ///< false if the file could not be written
    Value _data;

private:
    Value load(const Value& defaults);

    Files& _files;
    std::string _path;
    bool _isLocked = false; ///< the file can be neither read nor copied, so it must not be overwritten
};

}
