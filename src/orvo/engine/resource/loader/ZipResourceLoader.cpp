/*
 * Unpacks a zip archive on another thread and stores its content as one value under the resource's
 * name. source_load_onComplete() has readZip() check and unpack the files, then passes them to the
 * function that processZip() has chosen. That function builds either an object with each file's
 * bytes by name, or a record for a texture atlas with members such as "bitmapData", "xml" and
 * "ske". An error on the way fails the load before anything is stored.
 */
#include "orvo/engine/resource/loader/ZipResourceLoader.h"

#include "base/Json.h"
#include "base/Loose.h"
#include "orvo/engine/debug/Console.h"
#include "orvo/engine/resource/Picture.h"
#include "orvo/engine/resource/ResourceManager.h"
#include "orvo/engine/resource/Xml.h"
#include "orvo/utils/decodeText.h"
#include "orvo/utils/getFilenameExtension.h"

#include <zip.h>

namespace dunmire {

namespace {

// 256 MiB of unpacked data, as a limit for a single file and for the whole archive.
constexpr uint64_t MOST_BYTES = 256 << 20;
constexpr zip_int64_t MOST_FILES = 10000;

struct Closer {
    // Closes the archive without writing anything and also frees its source.
    void operator()(zip_t* archive) const { zip_discard(archive); }
    void operator()(zip_file_t* file) const { zip_fclose(file); }
};

std::string escaped(std::string_view text) {
    std::string out;
    for (char c : text) {
        switch (c) {
        case '&': out += "&amp;"; break;
        case '<': out += "&lt;"; break;
        case '>': out += "&gt;"; break;
        case '"': out += "&quot;"; break;
        case '\'': out += "&apos;"; break;
        // Line breaks and tabs are written as character references, because an XML parser turns
        // raw ones inside an attribute into spaces.
        case '\n': out += "&#10;"; break;
        case '\r': out += "&#13;"; break;
        case '\t': out += "&#9;"; break;
        default: out += c;
        }
    }
    return out;
}

/// Converts a skeleton's atlas from JSON to the XML that TextureAtlas reads.
std::string atlasAsXml(const Value& atlas, const std::string& resource) {
    std::string xml =
        "<?xml version=\"1.0\" encoding=\"utf-8\"?>\n<TextureAtlas imagePath=\"" + escaped(resource) + "\">";
    for (const Value& region : atlas["SubTexture"].items()) {
        xml += "<SubTexture";
        // Only these five fields reach the XML; others in the JSON are dropped.
        for (const char* name : {"name", "x", "y", "width", "height"})
            xml += fmt::format(" {}=\"{}\"", name, escaped(toText(region[name])));
        xml += "/>";
    }
    return xml + "</TextureAtlas>";
}

/// Reads a file of the archive again. Only the archive stays in memory, because ETC2 data are several times
/// longer.
Picture::File fileIn(const Bytes& archive, const std::string& name) {
    // This unpacks the whole archive to get one file. The result is null if the archive can't be
    // read or has no such file.
    auto files = readZip(*archive);
    if (!files) return {};
    const auto file = std::ranges::find(*files, name, &ZipEntry::name);
    return file == files->end() ? nullptr : std::make_shared<const std::string>(std::move(file->bytes));
}

/// The member of the stored object that a file provides, with its value; an empty key if the file is ignored.
Result<Value::Entry> recordMember(ZipEntry& file, const std::string& resource, const Bytes& archive) {
    const std::string type = getFilenameExtension(file.name);
    // The text may be anywhere in the name, including a folder. So hero_ske.json is stored as
    // "ske", hero_tex.json is converted and stored as "xml", and hero.json is stored as "json".
    const bool skeleton = file.name.find("ske") != std::string::npos;
    if (type == "png" || type == "bmp" || type == "jpg") {
        auto picture = Picture::decode(std::move(file.bytes));
        if (!picture) return Error{picture.error()};
        return Value::Entry{"bitmapData", *picture};
    }
    if (type == "ctex") {
        // The function shares the packed archive, so the archive stays in memory as long as the
        // function exists.
        auto picture =
            Picture::decode(file.bytes, [archive, name = file.name] { return fileIn(archive, name); });
        if (!picture) return Error{picture.error()};
        return Value::Entry{"ctex", *picture};
    }
    if (type == "atlas") return Value::Entry{"atlas", decodeText(file.bytes)};
    if (type == "xml" || type == "pex" || type == "fnt") {
        auto xml = Xml::parse(decodeText(file.bytes));
        if (!xml) return Error{xml.error()};
        return Value::Entry{skeleton ? "ske" : type, *xml};
    }
    if (type == "json") {
        auto json = parseJson(decodeText(file.bytes));
        if (!json) return Error{json.error()};
        if (skeleton) return Value::Entry{"ske", *json};
        if (file.name.find("tex") == std::string::npos) return Value::Entry{"json", *json};
        // The converted atlas gets the same key as an atlas that was XML from the start, so users
        // of the record need to know only one format.
        auto xml = Xml::parse(atlasAsXml(*json, resource));
        if (!xml) return Error{xml.error()};
        return Value::Entry{"xml", *xml};
    }
    return Value::Entry{};
}

Result<Value> archiveRecord(std::vector<ZipEntry> files, const std::string& resource, const Bytes& archive) {
    Value record = Value::object();
    bool pictured = false;
    for (ZipEntry& file : files) {
        const std::string type = getFilenameExtension(file.name);
        const bool picture = type == "png" || type == "bmp" || type == "jpg" || type == "ctex";
        // if several files provide the same member, the first one counts
        if (picture && std::exchange(pictured, true)) continue;
        auto member = recordMember(file, resource, archive);
        if (!member) return Error{file.name + ": " + member.error()};
        // An empty key marks a file of an unknown type, which is ignored without an error.
        if (!member->key.empty() && !record.has(member->key)) record.set(member->key, member->value);
    }
    return record;
}

Result<Value> filesByName(std::vector<ZipEntry> files, const std::string&, const Bytes&) {
    Value byName = Value::object();
    for (ZipEntry& file : files) {
        // Names keep their folders, so equal file names in different folders don't collide. If a
        // full name occurs twice, the first file stays.
        if (!byName.has(file.name)) byName.set(file.name, make<ByteArray>(std::move(file.bytes)));
    }
    return byName;
}

}

Result<std::vector<ZipEntry>> readZip(const std::string& content) {
    // the library takes an empty file for an archive without files, so the screens would lack their pictures
    if (content.empty()) return Error{"empty file"};
    zip_error_t error;
    zip_error_init(&error);
    // The 0 tells the library not to free the buffer. It isn't copied either, so the content must
    // outlive the archive.
    zip_source_t* source = zip_source_buffer_create(content.data(), content.size(), 0, &error);
    std::unique_ptr<zip_t, Closer> archive(source ? zip_open_from_source(source, ZIP_RDONLY, &error) : nullptr);
    if (!archive) {
        // The message is copied before zip_error_fini(), which may free its text.
        std::string message = zip_error_strerror(&error);
        // The archive takes over the source only if it opens; after a failure the source must be
        // freed here.
        if (source) zip_source_free(source);
        zip_error_fini(&error);
        return Error{message};
    }
    const zip_int64_t count = zip_get_num_entries(archive.get(), 0);
    if (count > MOST_FILES) return Error{"too many files"};

    std::vector<ZipEntry> files;
    uint64_t total = 0;
    for (zip_int64_t i = 0; i < count; ++i) {
        zip_stat_t facts;
        if (zip_stat_index(archive.get(), zip_uint64_t(i), 0, &facts) != 0 || !(facts.valid & ZIP_STAT_SIZE) ||
            !(facts.valid & ZIP_STAT_NAME))
            return Error{"a file has no size or name"};
        total += facts.size;
        // Checked before the memory for the file is allocated. The single size is tested too,
        // because a size near the 64-bit limit could make the total wrap around to a small number.
        if (facts.size > MOST_BYTES || total > MOST_BYTES) return Error{"too large"};
        std::unique_ptr<zip_file_t, Closer> file(zip_fopen_index(archive.get(), zip_uint64_t(i), 0));
        ZipEntry entry{facts.name, std::string(facts.size, '\0')};
        // read beyond the last byte, because only then the library checks the checksum
        char beyond = 0;
        // The stated size must be exact: a shorter file fails the first read, and a longer one
        // gives another byte in the second.
        if (!file || zip_fread(file.get(), entry.bytes.data(), facts.size) != zip_int64_t(facts.size) ||
            zip_fread(file.get(), &beyond, 1) != 0)
            return Error{entry.name + " is damaged"};
        files.push_back(std::move(entry));
    }
    return files;
}

ZipResourceLoader::Processor ZipResourceLoader::processZip() const { return filesByName; }
ZipResourceLoader::Processor TextureAtlasResourceLoader::processZip() const { return archiveRecord; }

void ZipResourceLoader::source_load_onComplete(const Bytes& data) {
    // The processor and the name are copied now, so the work on the other thread doesn't touch the
    // loader. The shared bytes stay valid even if the loader is reset meanwhile.
    beside(
        [data, process = processZip(), resource = name]() -> Result<Value> {
            auto files = readZip(*data);
            return files ? process(*std::move(files), resource, data) : Error{files.error()};
        },
        [this](Result<Value> value) {
            if (!value) {
                Console::println("archive " + name + ": " + value.error(), LogType::ERROR);
                return failDamaged();
            }
            // This needs the value, so it must come before the value is moved into the manager.
            Picture::expect(*value);
            resourceManager->setData(name, *std::move(value));
            onLoaded();
        });
}

void ZipResourceLoader::unload() { resourceManager->setData(name, {}); }

void TextureAtlasResourceLoader::unload() {
    // The picture is found through the stored record, so it must be unloaded before the base class
    // clears that record.
    if (auto* picture = Picture::of(resourceManager->getData(name))) picture->unload();
    ZipResourceLoader::unload();
}

}
