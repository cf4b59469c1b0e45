#pragma once
#include "base/Result.h"
#include "base/Value.h"
#include "orvo/engine/resource/loader/ResourceLoader.h"

#include <vector>

namespace dunmire {

/// A file in an archive.
struct ZipEntry {
    std::string name, bytes;
};
/// Returns the files in the order of the archive. An error if a file is damaged or too large.
Result<std::vector<ZipEntry>> readZip(const std::string& archive);

/// Loads an archive and stores its files by name.
class ZipResourceLoader : public ResourceLoader {
public:
    static constexpr const char* CLASS = "orvo.engine.resource.loader::ZipResourceLoader";
    void unload() override;

protected:
    /// The function that converts the files to the stored value; it runs on another thread.
    using Processor = Result<Value> (*)(std::vector<ZipEntry> entries, const std::string& name,
                                        const Bytes& archive);
    virtual Processor processZip() const;
    void source_load_onComplete(const Bytes& data) override;
};

/// Loads an archive with a picture and its description. The stored object has the picture as "bitmapData" or
/// "ctex", and the other files as "xml" (atlas), "fnt" (font), "pex" (particles), "ske", "json" and "atlas"
/// (skeletons).
class TextureAtlasResourceLoader : public ZipResourceLoader {
public:
    static constexpr const char* CLASS = "orvo.engine.resource.loader::TextureAtlasResourceLoader";
    void unload() override;

protected:
    Processor processZip() const override;
};

}
