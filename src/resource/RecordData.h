#pragma once
#include "base/Value.h"

#include <string>

namespace dunmire {

class Files;

/// A small JSON record in the application's storage: read whole at the start, written whole at every change.
class RecordData {
public:
    /// The defaults stand where there is no file yet. A damaged file is kept aside, with ".bad" at its end.
    RecordData(Files& files, std::string_view file, Value defaults = Value::object());
    virtual ~RecordData() = default;

    /// Writes only what differs. As in the data files, 0 and the empty text are the same, and so are none and
    /// an entry that isn't there.
    virtual void setData(std::string_view name, Value data);
    virtual Value getData(std::string_view name) const { return _data[name]; }

protected:
    void writeJSON();
    Value _data;

private:
    Value load(const Value& defaults);

    Files& _files;
    std::string _path;
    bool _isLocked =
        false; ///< the file holds something that could be neither read nor copied: it stays as it is
};

}
