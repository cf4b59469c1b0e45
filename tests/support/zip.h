/*
 * Builds a zip archive in memory with libzip and returns its bytes.
 */
#pragma once
#include <string>
#include <utility>
#include <vector>
#include <zip.h>

namespace dunmire {

/// A zip archive of these files, in this order.
inline std::string zipped(const std::vector<std::pair<std::string, std::string>>& files) {
    zip_source_t* memory = zip_source_buffer_create(nullptr, 0, 0, nullptr);
    // zip_close gives up the archive's reference to the buffer; this second one keeps it readable
    // afterwards.
    zip_source_keep(memory);
    zip_t* archive = zip_open_from_source(memory, ZIP_TRUNCATE, nullptr);
    for (const auto& [name, content] : files)
        zip_file_add(archive, name.c_str(), zip_source_buffer(archive, content.data(), content.size(), 0), 0);
    // Only this writes the archive, so its size is known afterwards.
    zip_close(archive);
    zip_stat_t facts;
    zip_source_stat(memory, &facts);
    std::string bytes(facts.size, '\0');
    zip_source_open(memory);
    zip_source_read(memory, bytes.data(), bytes.size());
    zip_source_close(memory);
    zip_source_free(memory);
    return bytes;
}

}
