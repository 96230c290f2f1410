#pragma once
#include <cstdint>
#include <vector>

#include "events/SafeAction.h"

namespace QuarinGame {

class Mail;
enum class MailType;

namespace GameEvents::MailEvents {

inline constinit SafeAction<MailType, const std::vector<Platform::Weak<Mail>>&> OnMailListChanged;
inline constinit SafeAction<int64_t /*mail*/> OnReadMail;

}  // namespace GameEvents::MailEvents
}  // namespace QuarinGame
