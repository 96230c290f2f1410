#pragma once
#include <zip.h>

#include <string>
#include <utility>
#include <vector>

// Creates a zip archive in memory, as for a bundle.
inline std::string Zip(const std::vector<std::pair<std::string, std::string>>& files) {
    zip_error_t error;
    auto* into = zip_source_buffer_create(nullptr, 0, 0, &error);
    auto* zip = zip_open_from_source(into, ZIP_TRUNCATE, &error);
    for (auto& [name, bytes] : files)
        zip_file_add(zip, name.c_str(), zip_source_buffer(zip, bytes.data(), bytes.size(), 0), 0);
    zip_source_keep(into);
    zip_close(zip);
    zip_source_open(into);
    zip_stat_t facts;
    zip_source_stat(into, &facts);
    std::string bytes(facts.size, '\0');
    zip_source_read(into, bytes.data(), bytes.size());
    zip_source_close(into);
    zip_source_free(into);
    return bytes;
}
