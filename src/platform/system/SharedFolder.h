#pragma once
#include <functional>

#include "platform/system/Files.h"

namespace Platform {

// Registers this process as a user of a folder that several clients share. tidyUp is called only
// if no other client uses the folder; clients that start meanwhile wait for it. A process can
// use one such folder at a time.
void ShareFolder(const Folder& folder, const std::function<void()>& tidyUp);

}  // namespace Platform
