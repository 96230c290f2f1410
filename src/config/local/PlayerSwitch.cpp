#include "config/local/PlayerSwitch.h"

#include "config/local/PlayerPrefTool.h"

namespace QuarinGame {

static std::vector<PlayerSwitch*>& Declared() {
    static std::vector<PlayerSwitch*> all;
    return all;
}
const std::vector<PlayerSwitch*>& PlayerSwitch::All() { return Declared(); }

PlayerSwitch::PlayerSwitch(std::string widget, std::string key, bool isOnByDefault, void (*onChange)(bool))
    : m_widget(std::move(widget)),
      m_key(std::move(key)),
      m_isOnByDefault(isOnByDefault),
      m_onChange(onChange) {
    Declared().push_back(this);
}

bool PlayerSwitch::IsOn() const {
    if (!m_isOn) m_isOn = PlayerPrefTool::GetBool(m_key, m_isOnByDefault);
    return *m_isOn;
}
void PlayerSwitch::Set(bool on) {
    m_isOn = on;
    PlayerPrefTool::SetBool(m_key, on);
    if (m_onChange) m_onChange(on);
}
void PlayerSwitch::Restore() {
    if (m_onChange) m_onChange(IsOn());
}

}  // namespace QuarinGame
