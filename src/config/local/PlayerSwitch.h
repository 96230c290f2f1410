#pragma once
#include <optional>
#include <string>
#include <vector>

namespace QuarinGame {

// Something that the player switches on and off in the settings, kept on this device. Each is declared once,
// beside whoever heeds it:
//
//     static PlayerSwitch lessMotion("Image_motion", "E_LESS_MOTION", false);
//
// and has a widget of that name in panel_settings.prefab.
class PlayerSwitch {
public:
    PlayerSwitch(std::string widget, std::string key, bool isOnAtFirst, void (*onChange)(bool on) = nullptr);
    PlayerSwitch(const PlayerSwitch&) = delete;
    PlayerSwitch& operator=(const PlayerSwitch&) = delete;

    bool operator()() const;  // whether it is on
    void Set(bool on);        // setting what stands runs its change again
    void Restore();           // as the player left it, at the start

    const std::string& Widget() const { return m_widget; }
    static const std::vector<PlayerSwitch*>& All();

private:
    std::string m_widget, m_key;
    bool m_isOnAtFirst;
    void (*m_onChange)(bool);
    mutable std::optional<bool> m_isOn;
};

}  // namespace QuarinGame
