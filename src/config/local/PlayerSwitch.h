#pragma once
#include <optional>
#include <string>
#include <vector>

namespace QuarinGame {

// A setting that the player can switch on and off, stored on this device. Declare each one
// next to the code that uses it:
//
//     static PlayerSwitch lessMotion("Image_motion", "E_LESS_MOTION", false);
//
// and add a widget with that name to panel_settings.prefab.
class PlayerSwitch {
public:
    PlayerSwitch(std::string widget, std::string key, bool isOnByDefault,
                 void (*onChange)(bool on) = nullptr);
    PlayerSwitch(const PlayerSwitch&) = delete;
    PlayerSwitch& operator=(const PlayerSwitch&) = delete;

    bool IsOn() const;
    void Set(bool on);  // also calls onChange if the value stays the same
    void Restore();     // calls onChange with the stored value, when the client starts

    const std::string& WidgetName() const { return m_widget; }
    static const std::vector<PlayerSwitch*>& All();

private:
    std::string m_widget, m_key;
    bool m_isOnByDefault;
    void (*m_onChange)(bool);
    mutable std::optional<bool> m_isOn;
};

}  // namespace QuarinGame
