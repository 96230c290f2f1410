#pragma once
#include <zip.h>

#include <string>
#include <utility>
#include <vector>

// Creates a zip archive in memory, as for a bundle.
inline std::string Zip(const std::vector<std::pair<std::string, std::string>>& files) {
    zip_error_t error;
    auto* archive = zip_source_buffer_create(nullptr, 0, 0, &error);
    auto* zip = zip_open_from_source(archive, ZIP_TRUNCATE, &error);
    for (auto& [name, bytes] : files)
        zip_file_add(zip, name.c_str(), zip_source_buffer(zip, bytes.data(), bytes.size(), 0), 0);
    zip_source_keep(archive);
    zip_close(zip);
    zip_source_open(archive);
    zip_stat_t info;
    zip_source_stat(archive, &info);
    std::string bytes(info.size, '\0');
    zip_source_read(archive, bytes.data(), bytes.size());
    zip_source_close(archive);
    zip_source_free(archive);
    return bytes;
}
