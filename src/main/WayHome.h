#pragma once

namespace QuarinGame {

class AutoPlayer;

// What leads from anywhere to the main screen, tap by tap.
class WayHome {
public:
    explicit WayHome(AutoPlayer& player) : m_player(player) {}

    bool IsThere() const;  // nothing lies over the main screen but the guide
    // Takes presents, agrees to celebrations, hears a talk and answers it, tries a lost line again, and puts
    // away all else. False when nothing is to be put away, or it can't be yet.
    bool CloseFront();
    bool HeedGuide();  // false when nothing of it stands in front

private:
    bool Answer();

    AutoPlayer& m_player;
    int m_answers = 0;  // a wrong one brings the question again: each time another one is given
};

// By taps alone, from the start of the client or from wherever an evening has led, to the main screen with
// nothing over it. What lies paused is given up, as are a jigsaw and an incident; a search under way is not.
// Throws when there is no way.
void GoHome(AutoPlayer& player);

}  // namespace QuarinGame
