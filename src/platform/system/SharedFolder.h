#pragma once
#include <functional>

#include "platform/system/Files.h"

namespace Platform {

// Several clients share a folder. The first one tidies up, while the others wait; as long as any of them
// runs, nobody does. A client uses one folder so at a time.
void UseTogether(const Folder& folder, const std::function<void()>& tidyUp);

}  // namespace Platform
