#include "platform/system/SharedFolder.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>

namespace Platform {

void ShareFolder(const Folder& folder, const std::function<void()>& tidyUp) {
    static int locked = -1;  // stays open, and with it the lock, until the process ends
    if (locked >= 0) ::close(locked);
    locked = ::open(folder.Path().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    bool othersUseIt = ::flock(locked, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
    if (!othersUseIt) tidyUp();
    ::flock(locked, LOCK_SH);
}

}  // namespace Platform
