#pragma once
#include "base/Result.h"
#include "orvo/engine/resource/loader/ResourceLoader.h"

namespace dunmire {

/// Parses a file and stores the result under the resource's name. This base class stores the bytes.
///
/// Text is UTF-8, unless a byte-order mark says otherwise. If parsing fails, nothing is stored and the load
/// fails.
class DataResourceLoader : public ResourceLoader {
public:
    static constexpr const char* CLASS = "orvo.engine.resource.loader::DataResourceLoader";
    void unload() override;

protected:
    using Parser = Result<Value> (*)(std::string text);
    /// The function that parses the file; it runs on another thread.
    virtual Parser parser() const { return nullptr; }
    void source_load_onComplete(const Bytes& data) override;
    virtual void store(Value value);
};

class JSONResourceLoader : public DataResourceLoader {
public:
    static constexpr const char* CLASS = "orvo.engine.resource.loader::JSONResourceLoader";

protected:
    Parser parser() const override;
};

/// Stores the root element's children by their attribute "id".
class XMLResourceLoader : public DataResourceLoader {
public:
    static constexpr const char* CLASS = "orvo.engine.resource.loader::XMLResourceLoader";

protected:
    Parser parser() const override;
};

/// Reads a table: a line with column names, a line with types, then the rows. Each row is stored as an object
/// under the text of its first cell. A comma always separates cells; there is no quoting.
class CSVResourceLoader : public DataResourceLoader {
public:
    static constexpr const char* CLASS = "orvo.engine.resource.loader::CSVResourceLoader";

protected:
    Parser parser() const override;
};

/// Reads a table with tabs as separators. If it has at most two columns, each key's value is stored instead of
/// a row.
class TSVResourceLoader : public DataResourceLoader {
public:
    static constexpr const char* CLASS = "orvo.engine.resource.loader::TSVResourceLoader";

protected:
    Parser parser() const override;
};

}
