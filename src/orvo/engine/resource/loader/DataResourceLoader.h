#pragma once
#include "base/Result.h"
#include "orvo/engine/resource/loader/ResourceLoader.h"

namespace dunmire {

/// Stores what its bytes say under the resource's name. This base keeps the bytes themselves.
///
/// Text is UTF-8; a byte-order mark is obeyed. What can't be read is not stored, and fails the load.
class DataResourceLoader : public ResourceLoader {
public:
    static constexpr const char* CLASS = "orvo.engine.resource.loader::DataResourceLoader";
    void unload() override;

protected:
    using Parser = Result<Value> (*)(std::string text);
    /// Runs on another thread.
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

/// The children of the root element by their "id".
class XMLResourceLoader : public DataResourceLoader {
public:
    static constexpr const char* CLASS = "orvo.engine.resource.loader::XMLResourceLoader";

protected:
    Parser parser() const override;
};

/// A table: a line of names, a line of types, then the rows, each an object under the text of its first cell.
/// Commas always separate.
class CSVResourceLoader : public DataResourceLoader {
public:
    static constexpr const char* CLASS = "orvo.engine.resource.loader::CSVResourceLoader";

protected:
    Parser parser() const override;
};

/// The same with tabs; a table of no more than two columns is a value for each key.
class TSVResourceLoader : public DataResourceLoader {
public:
    static constexpr const char* CLASS = "orvo.engine.resource.loader::TSVResourceLoader";

protected:
    Parser parser() const override;
};

}
