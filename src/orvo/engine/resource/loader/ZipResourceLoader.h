#pragma once
#include "base/Result.h"
#include "base/Value.h"
#include "orvo/engine/resource/loader/ResourceLoader.h"

#include <vector>

namespace dunmire {

/// One file of an archive.
struct ZipEntry {
    std::string name, bytes;
};
/// The files in the order of the archive. What is damaged, or would grow beyond measure, is an error.
Result<std::vector<ZipEntry>> readZip(const std::string& archive);

/// An archive, stored as its files by name.
class ZipResourceLoader : public ResourceLoader {
public:
    static constexpr const char* CLASS = "orvo.engine.resource.loader::ZipResourceLoader";
    void unload() override;

protected:
    /// Makes the stored value out of the files, on another thread.
    using Processor = Result<Value> (*)(std::vector<ZipEntry> entries, const std::string& name);
    virtual Processor processZip() const;
    void source_load_onComplete(const Bytes& data) override;
};

/// An archive with one picture and what is said about it. The stored object has "bitmapData" or "ctex" for the
/// picture, and for what else there is: "xml" (atlas), "fnt" (font), "pex" (particles), "ske", "json" and
/// "atlas" (skeletons).
class TextureAtlasResourceLoader : public ZipResourceLoader {
public:
    static constexpr const char* CLASS = "orvo.engine.resource.loader::TextureAtlasResourceLoader";
    void unload() override;

protected:
    Processor processZip() const override;
};

}
