#pragma once

namespace QuarinGame {

class AutoPlayer;

// Taps its way from any window to the main screen, one step with each call.
class MainScreenNavigator {
public:
    explicit MainScreenNavigator(AutoPlayer& player) : m_player(player) {}

    bool IsOnMainScreen() const;  // true if only the tutorial's window covers the main screen
    // Taps one button on the way there, such as a close button. False if there is none at the moment.
    bool TapTowardsMainScreen();
    bool FollowTutorial();  // taps where the tutorial points; false if the tutorial isn't in front

private:
    bool AnswerTalk();

    AutoPlayer& m_player;
    int m_nextAnswer = 0;  // changes with each answer, because a wrong one repeats the question
};

// Returns to the main screen by taps, from the start of the client or from any window, and closes everything
// in front of it. Quits jigsaws, incidents and paused searches, but waits for the end of a running search.
// Throws std::runtime_error if that doesn't succeed within 15 minutes.
void ReturnToMainScreen(AutoPlayer& player);

}  // namespace QuarinGame
